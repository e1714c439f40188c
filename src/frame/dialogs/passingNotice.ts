import { shallowRef } from 'vue'

export interface PassingNotice {
  text: string
  /** Something was not done: it stays twice as long. */
  isWarning?: boolean
  /** What can be done about it; there is more time for that. */
  offer?: { text: string; does(): void }
}

const duration = 2000

export const passingNotice = shallowRef<PassingNotice>()

/** Says what just happened, above the foot of the screen, and goes by itself. */
export function showPassingNotice(
  text: string,
  { isWarning, offer }: Omit<PassingNotice, 'text'> = {},
): void {
  const notice = { text, isWarning, offer }
  passingNotice.value = notice
  setTimeout(
    () => {
      if (passingNotice.value === notice) passingNotice.value = undefined
    },
    offer ? 5 * duration : isWarning ? 2 * duration : duration,
  )
}
