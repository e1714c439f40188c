import { shallowRef } from 'vue'

export interface PassingNotice {
  text: string
  /** Something was not done: it stays twice as long. */
  isWarning?: boolean
}

const duration = 2000

export const passingNotice = shallowRef<PassingNotice>()

/** Says what just happened, above the foot of the screen, and goes by itself. */
export function showPassingNotice(text: string, { isWarning }: Omit<PassingNotice, 'text'> = {}): void {
  const notice = { text, isWarning }
  passingNotice.value = notice
  setTimeout(
    () => {
      if (passingNotice.value === notice) passingNotice.value = undefined
    },
    isWarning ? 2 * duration : duration,
  )
}
