import { getCurrentScope } from 'vue'
import type { RootState } from '@/state/rootState'
import { withScreen } from './commonControllerValidationSvc'
import { createModal, type Modal } from './modals'

/** One dialog of a screen at a time: until it is closed, nothing opens another, and a second tap does nothing. */
export function soleDialog() {
  const owner = getCurrentScope()!
  let dialog: Promise<Modal> | undefined

  return {
    get isOpen(): boolean {
      return !!dialog
    },

    async open(template: string, scope: RootState, dismiss: () => unknown): Promise<void> {
      if (dialog) return
      dialog = owner.run(() => withScreen(createModal(template, scope, { dismiss })))!
      ;(await dialog).show()
    },

    async close(): Promise<void> {
      const closing = dialog
      dialog = undefined
      ;(await closing)?.remove()
    },
  }
}
