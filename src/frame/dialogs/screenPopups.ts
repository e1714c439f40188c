import { onScopeDispose } from 'vue'
import { isOn } from '@/documents/settingsDocument'
import { rootState } from '@/state/rootState'
import { messageOf } from '../writing/errorMessage'
import type { PopupText } from '../writing/markup'
import { loadingOverlay } from './loadingOverlay'
import { openPopups, popupButtons, showPopup, type Popup, type PopupButton } from './popups'

/** Questions and messages of a screen. */
export interface ScreenPopups {
  /** A question or an error popup is shown: screens keep the focus away from their search box meanwhile. */
  isPopupOpen: boolean
  /** Set while a create or update request runs, so that a second press does nothing. */
  elementAddCall: boolean
  /** The screen is gone, though answers to what it asked for may still come. */
  readonly isLeft: boolean
  handleError(error?: unknown): void
  /** A question that ends with the screen: it closes unanswered, or does not open at all. */
  ask(title: PopupText, question: PopupText, buttons?: PopupButton[]): Promise<boolean | undefined>
  confirmPopup(text?: PopupText, title?: PopupText, yes?: (answer: true) => unknown, no?: () => unknown): void
  showErrorPopUp(text: PopupText, title?: PopupText): void
  showAlertPopup(title: PopupText, text: PopupText): void
  resposePopup(text: PopupText): void
  numberPopup(text: PopupText): void

  /** Tills define these two, to move the keyboard focus to a popup and back. */
  focusOnPopUp?(): void
  resetFocusToSearch?(): void
}

const focusDelay = 200

const offline = 'Offline'

function whatIsUnanswered(): string {
  const { waitingFor } = loadingOverlay
  return `Server is not Connected${waitingFor && `. No answer came to “${waitingFor}”.`}`
}

export function screenPopups(screen: ScreenPopups): ScreenPopups {
  let isLeft = false
  const questions = new Set<Popup>()
  onScopeDispose(() => {
    isLeft = true
    for (const popup of questions) if (openPopups.includes(popup)) popup.close()
  }, true)

  return {
    isPopupOpen: false,
    elementAddCall: false,

    get isLeft() {
      return isLeft
    },

    handleError(error) {
      screen.elementAddCall = false
      loadingOverlay.hideLoading()
      screen.showErrorPopUp(messageOf(error))
    },

    showErrorPopUp(text, title = 'Error') {
      const shown = rootState.isKassaroServerAvailable
        ? ([title, text] as const)
        : ([offline, whatIsUnanswered()] as const)
      // Several requests fail at once then: closing the first of two such messages would seem to do nothing.
      if (shown[0] === offline && openPopups.some(({ title }) => title === offline)) return
      screen.isPopupOpen = true
      setTimeout(() => screen.focusOnPopUp?.(), focusDelay)
      void showPopup(...shown, popupButtons.close).then(() => {
        screen.isPopupOpen = false
        setTimeout(() => screen.resetFocusToSearch?.(), focusDelay)
      })
    },

    ask(title, question, buttons = popupButtons.cancelOrOk) {
      if (isLeft) return Promise.resolve(undefined)
      const answer = showPopup(title, question, buttons)
      const popup = openPopups.at(-1)!
      questions.add(popup)
      void answer.then(() => questions.delete(popup))
      return answer
    },

    confirmPopup(text, title, yes, no) {
      if (isOn(rootState.mergedConfigurationsData?.easyProcess?.value)) return void yes?.(true)
      screen.isPopupOpen = true
      void screen.ask(title || 'Message', text || 'No Message').then((answer) => {
        if (answer) yes?.(true)
        else no?.()
        screen.isPopupOpen = false
      })
    },

    showAlertPopup: (title, text) => void showPopup(title, text, popupButtons.ok),

    resposePopup: (text) =>
      void showPopup('ERROR', text, popupButtons.cancelOrOk).then(() => {
        screen.elementAddCall = false
      }),

    numberPopup: (text) => void showPopup('ERROR', text, popupButtons.cancelOrOk),
  }
}
