import { reactive } from 'vue'

/**
 * One overlay for the whole app with two layers: requests show and hide the plain one all the time, while a notice
 * ("Logging in...") stays until the one who showed it takes it away.
 */
export const loadingOverlay = reactive({
  requestText: undefined as string | undefined,
  noticeText: undefined as string | undefined,
  /** How much of what the notice speaks of is done, where that is known. */
  done: undefined as number | undefined,

  showLoading(text = '') {
    this.requestText = text
  },
  hideLoading() {
    this.requestText = undefined
  },
  showNotice(text: string) {
    this.noticeText = text
  },
  showDone(done: number) {
    loadingOverlay.done = done
  },
  hideNotice() {
    this.noticeText = undefined
    this.done = undefined
  },
})
