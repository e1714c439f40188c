import { onScopeDispose } from 'vue'
import { isOn } from '@/documents/settingsDocument'
import { rootState } from '@/state/rootState'
import { messageOf } from '../writing/errorMessage'
import type { PopupText } from '../writing/markup'
import { loadingOverlay } from './loadingOverlay'
import { openPopups, popupButtons, showPopup, type Popup, type PopupButton, type TitledText } from './popups'

type Yes = (answer: true) => unknown

/** Questions and messages of a screen. */
export interface ScreenPopups {
  /** A question or an error popup is shown: screens keep the focus away from their search box meanwhile. */
  isPopupOpen: boolean
  /** Set while a create or update request runs, so that a second press does nothing. */
  elementAddCall: boolean
  /** The screen is gone, though answers to what it asked for may still come. */
  readonly isLeft: boolean
  handleError(error?: unknown): void
  showError(error: { title?: PopupText; text: PopupText }): void
  showAlert(alert: TitledText): void
  /** A question that ends with the screen: it closes unanswered, or does not open at all. */
  ask(question: TitledText, buttons?: PopupButton[]): Promise<boolean | undefined>
  /** Such a question too, but Easy Mode answers it with yes. */
  confirm(question: TitledText, yes?: Yes, no?: () => unknown): void
  resposePopup(text: PopupText): void
  numberPopup(text: PopupText): void

  /** `showError` with its texts one by one. `handleError` goes through it, so a screen may replace it. */
  showErrorPopUp(text: PopupText, title?: PopupText): void
  /** For callers to come: `showAlert` with its texts one by one. */
  showAlertPopup(title: PopupText, text: PopupText): void
  /** For callers to come: `confirm` with its texts one by one, both of which may be missing. */
  confirmPopup(text?: PopupText, title?: PopupText, yes?: Yes, no?: () => unknown): void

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

    showError({ title = 'Error', text }) {
      const shown = rootState.isKassaroServerAvailable
        ? { title, text }
        : { title: offline, text: whatIsUnanswered() }
      // Several requests fail at once then: closing the first of two such messages would seem to do nothing.
      if (shown.title === offline && openPopups.some(({ title }) => title === offline)) return
      screen.isPopupOpen = true
      setTimeout(() => screen.focusOnPopUp?.(), focusDelay)
      void showPopup(shown, popupButtons.close).then(() => {
        screen.isPopupOpen = false
        setTimeout(() => screen.resetFocusToSearch?.(), focusDelay)
      })
    },

    showAlert: (alert) => void showPopup(alert, popupButtons.ok),

    ask(question, buttons) {
      if (isLeft) return Promise.resolve(undefined)
      const answer = showPopup(question, buttons)
      const popup = openPopups.at(-1)!
      questions.add(popup)
      void answer.then(() => questions.delete(popup))
      return answer
    },

    confirm(question, yes, no) {
      if (isOn(rootState.mergedConfigurationsData?.easyProcess?.value)) return void yes?.(true)
      screen.isPopupOpen = true
      void screen.ask(question).then((answer) => {
        if (answer) yes?.(true)
        else no?.()
        screen.isPopupOpen = false
      })
    },

    resposePopup: (text) =>
      void showPopup({ title: 'ERROR', text }).then(() => {
        screen.elementAddCall = false
      }),

    numberPopup: (text) => void showPopup({ title: 'ERROR', text }),

    showErrorPopUp: (text, title) => screen.showError({ title, text }),
    showAlertPopup: (title, text) => screen.showAlert({ title, text }),
    confirmPopup: (text, title, yes, no) =>
      screen.confirm({ title: title || 'Message', text: text || 'No Message' }, yes, no),
  }
}
