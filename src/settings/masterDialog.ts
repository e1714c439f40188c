import type { RootState } from '@/state/rootState'
import { createScope, install } from '@/state/scope'
import type { CommonToolkit } from '@/frame/commonToolkit'
import { showForAWhile } from '@/frame/dialogs/passingText'
import type { HttpReply } from '@/api/http'
import type { Masters } from '@/documents/masters'
import { AppSettingDataSvc } from './AppSettingDataSvc'

/** A screen on which these dialogs open. */
export type MasterScreen = RootState & CommonToolkit & { closeMasterDialog(): void }

const messageDuration = 2000

/** One or two digits, perhaps with one or two decimals: 0 to 99.99. */
export const isPercent = (value: unknown): boolean => /^\d{1,2}(\.\d{1,2})?$/.test(String(value ?? ''))

export const isName = (text: string | undefined): text is string => !!text?.trim()

/** The part that the dialogs of all masters share: the add form, the message line, and how a change is sent. */
export function createMasterDialog<Form extends object>(screen: MasterScreen, emptyForm: () => Form) {
  const scope = install(createScope(screen), {
    form: emptyForm(),
    message: '',
    isSending: false,

    displayMessage: (text: string): void => showForAWhile(scope, 'message', text, messageDuration),

    emptyForm(): void {
      scope.form = emptyForm()
    },

    /** Says so when the name is in use. */
    isNew(kind: keyof Masters, master: { name: string; percent?: unknown }): boolean {
      const isFree = !AppSettingDataSvc.isTaken(kind, master)
      if (!isFree) scope.handleError(`${master.name} already exist`)
      return isFree
    },

    /**
     * True when the server took the change. Lists show it when the stored document arrives. One at a time: a second
     * press of Enter would add the same master again.
     */
    async send(change: () => Promise<HttpReply>, doneText?: string, emptiesForm = true): Promise<boolean> {
      if (scope.isSending) return false
      scope.isSending = true
      const sent = JSON.stringify(scope.form)
      try {
        const { statusText } = await change()
        if (doneText && statusText === 'OK') {
          scope.displayMessage(doneText)
          // What was typed while the answer was on its way is the next one.
          if (emptiesForm && sent === JSON.stringify(scope.form)) scope.emptyForm()
        }
        return true
      } catch (error) {
        scope.handleError(error)
        return false
      } finally {
        scope.isSending = false
      }
    },
  })
  return scope
}
