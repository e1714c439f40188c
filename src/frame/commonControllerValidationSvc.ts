import { onScopeDispose } from 'vue'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { isOn } from '@/documents/settingsDocument'
import { loadingOverlay } from './dialogs/loadingOverlay'
import type { PopupText } from './writing/markup'
import { createModal, type Modal } from './dialogs/modals'
import type { Template } from './navigation/screen'
import { showForAWhile } from './dialogs/passingText'
import { openPopups, popupButtons, showPopup, type Popup, type PopupButton } from './dialogs/popups'
import { searchText, type SearchText } from './finding/searchText'

/** For callers to come: dialogs that a screen keeps and asks about. */
interface KeptDialogs {
  bModalOpen(modal?: Modal): boolean
  bModalIsNotOpen(modal?: Modal): boolean
  bMultipleModalsOpen(modals: Modal[]): boolean
  createModalInstance(template: Template, existing?: Modal): Promise<Modal | undefined>
}

/** What every screen can do: questions, error messages, dialogs and small record operations. */
export interface CommonToolkit extends KeptDialogs {
  /** A question or an error popup is shown: screens keep the focus away from their search box meanwhile. */
  isPopupOpen: boolean
  /** Set while a create or update request runs, so that a second press does nothing. */
  elementAddCall: boolean
  searchText: SearchText
  decimalsLimit: number
  phoneNoRestrictLim: number
  /** The screen is gone, though answers to what it asked for may still come. */
  readonly isLeft: boolean
  cleanSearchBox(): void
  handleError(error?: unknown): void
  /** A question that ends with the screen: it closes unanswered, or does not open at all. */
  ask(title: PopupText, question: PopupText, buttons?: PopupButton[]): Promise<boolean | undefined>
  confirmPopup(text?: PopupText, title?: PopupText, yes?: (answer: true) => unknown, no?: () => unknown): void
  showErrorPopUp(text: PopupText, title?: PopupText): void
  showAlertPopup(title: PopupText, text: PopupText): void
  resposePopup(text: PopupText): void
  numberPopup(text: PopupText): void
  /** For callers to come: a person's dates as the server keeps them. */
  dateConvertion<P extends PersonDates>(person: P): P
  showFlashMessage(message: string, duration: number, field: string): void

  /** Tills define these two, to move the keyboard focus to a popup and back. */
  focusOnPopUp?(): void
  resetFocusToSearch?(): void
}

interface PersonDates {
  anniversary?: string | Date | null
  customer_since?: string | Date | null
  birth_date?: string | Date | null
}

const personDates = ['anniversary', 'customer_since', 'birth_date'] as const

const focusDelay = 200

const offline = 'Offline'

function whatIsUnanswered(): string {
  const { waitingFor } = loadingOverlay
  return `Server is not Connected${waitingFor && `. No answer came to “${waitingFor}”.`}`
}

/** The error's own message, else the one its reply carries, else the text itself. */
export function messageOf(error: unknown): string {
  if (typeof error === 'string') return error
  const { message, data } = (error ?? {}) as { message?: string; data?: { message?: string } }
  return message || data?.message || 'Unknown message'
}

/** Installed first on every screen scope; what a later installer or the screen defines under the same name wins. */
export function installCommonToolkit<S extends RootState>(scope: S): S & CommonToolkit {
  const self = scope as S & CommonToolkit
  searchText.searchObj.searchField = ''

  let isLeft = false
  const questions = new Set<Popup>()
  onScopeDispose(() => {
    isLeft = true
    for (const popup of questions) if (openPopups.includes(popup)) popup.close()
  }, true)

  return install<S, CommonToolkit>(scope, {
    isPopupOpen: false,
    elementAddCall: false,
    searchText,
    decimalsLimit: 2,
    phoneNoRestrictLim: 15,

    get isLeft() {
      return isLeft
    },

    cleanSearchBox() {
      self.searchText.searchObj.searchField = ''
    },

    handleError(error) {
      self.elementAddCall = false
      loadingOverlay.hideLoading()
      self.showErrorPopUp(messageOf(error))
    },

    showErrorPopUp(text, title = 'Error') {
      const shown = rootState.isKassaroServerAvailable
        ? ([title, text] as const)
        : ([offline, whatIsUnanswered()] as const)
      // Several requests fail at once then: closing the first of two such messages would seem to do nothing.
      if (shown[0] === offline && openPopups.some(({ title }) => title === offline)) return
      self.isPopupOpen = true
      setTimeout(() => self.focusOnPopUp?.(), focusDelay)
      void showPopup(...shown, popupButtons.close).then(() => {
        self.isPopupOpen = false
        setTimeout(() => self.resetFocusToSearch?.(), focusDelay)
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
      self.isPopupOpen = true
      void self.ask(title || 'Message', text || 'No Message').then((answer) => {
        if (answer) yes?.(true)
        else no?.()
        self.isPopupOpen = false
      })
    },

    showAlertPopup: (title, text) => void showPopup(title, text, popupButtons.ok),

    resposePopup: (text) =>
      void showPopup('ERROR', text, popupButtons.cancelOrOk).then(() => {
        self.elementAddCall = false
      }),

    numberPopup: (text) => void showPopup('ERROR', text, popupButtons.cancelOrOk),

    dateConvertion(person) {
      for (const field of personDates) {
        const value = person[field]
        if (value) person[field] = new Date(value)
      }
      return person
    },

    bModalOpen: (modal) => !!modal?.isShown(),
    bModalIsNotOpen: (modal) => !modal?.isShown(),
    bMultipleModalsOpen: (modals) => modals.length > 0 && !modals.some((modal) => modal.isShown()),

    async createModalInstance(template, existing) {
      if (existing?.isShown()) return undefined
      const modal = await createModal(template, scope)
      modal.show()
      return modal
    },

    showFlashMessage: (message, duration, field) =>
      showForAWhile(self as object as Record<string, string>, field, message, duration),
  })
}

export const removeModal = (modal?: Modal): void => modal?.remove()

/** For dialogs that a controller makes with its screen and that must not outlive it. */
export function withScreen(modal: Promise<Modal>): Promise<Modal> {
  onScopeDispose(() => void modal.then(removeModal))
  return modal
}

const addedByLists = ['$index', '_rev', '_id', 'person_id']

/** Takes out of every row what only the app needs. */
export function formatExportDat<Row extends object>(rows: Row[]): Row[] {
  for (const row of rows) for (const field of addedByLists) Reflect.deleteProperty(row, field)
  return rows
}

/** Every unit an item can be counted in, with the number of base units in one of it. */
export type UnitFactors = Record<string | number, { factor?: number; purchasePrice?: number } | undefined>

/** Quantity in `unit` × factor = quantity in the item's base unit. */
export const getFactor = (unit: number, baseUnit: number, unitsInfo: UnitFactors): number =>
  unit === baseUnit ? 1 : (unitsInfo[unit]?.factor ?? 1)

/** Quantity in unit A × factor = quantity in unit B. */
export const getFactorAB = (a: number, b: number, baseUnit: number, unitsInfo: UnitFactors): number =>
  getFactor(a, baseUnit, unitsInfo) / getFactor(b, baseUnit, unitsInfo)
