import { reactive } from 'vue'

/**
 * One overlay for the whole app with two layers: requests show and hide the plain one all the time, while a notice
 * ("Logging in...") stays until the one who showed it takes it away.
 */
export const loadingOverlay = reactive({
  requestText: undefined as string | undefined,
  noticeText: undefined as string | undefined,

  showLoading(text = '') {
    this.requestText = text
  },
  hideLoading() {
    this.requestText = undefined
  },
  showNotice(text: string) {
    this.noticeText = text
  },
  hideNotice() {
    this.noticeText = undefined
  },
})
