import { shallowRef } from 'vue'

const duration = 2000

export const passingNotice = shallowRef<{ text: string }>()

/** Says what just happened, above the foot of the screen, and goes by itself. */
export function showPassingNotice(text: string): void {
  const notice = { text }
  passingNotice.value = notice
  setTimeout(() => {
    if (passingNotice.value === notice) passingNotice.value = undefined
  }, duration)
}
