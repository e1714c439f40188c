import { reactive } from 'vue'
import { rootState } from '@/state/rootState'
import { titleInFront } from './openDialogs'

/**
 * One overlay for the whole app with two layers: requests show and hide the plain one all the time, while a notice
 * ("Logging in...") stays until the one who showed it takes it away.
 */
export const loadingOverlay = reactive({
  requestText: undefined as string | undefined,
  noticeText: undefined as string | undefined,
  /** What opens soon, and what that waits for. People may change their minds: it takes no taps. */
  opening: undefined as string | undefined,
  /** An answer is late: people are told so, and go on meanwhile. */
  isLate: false,
  /** The form of the last request, until that is answered. */
  waitingFor: '',
  /** How much of what the notice speaks of is done, where that is known. */
  done: undefined as number | undefined,

  showLoading(text = '') {
    this.requestText = text
    // The home screen bears the shop's name.
    this.waitingFor = rootState.currentState === 'app.permitted_modules' ? '' : titleInFront()
  },
  hideLoading() {
    this.requestText = undefined
  },
  /** An answer came. */
  endLoading() {
    this.hideLoading()
    this.waitingFor = ''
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
