import { onScopeDispose } from 'vue'
import type { RootState } from '@/state/rootState'
import type { CommonToolkit } from '@/frame/commonToolkit'
import type { installMasterDialogs } from '@/settings/applicationCommonSettingsSvc'
import { createModal, removeModal, type Modal } from '@/frame/dialogs/modals'
import type { Template } from '@/frame/navigation/screen'

/**
 * The Items screen, as the files of its members and its dialogs know it. Each file declares what it adds:
 *
 *   declare module './itemScreen' { interface ItemScreen extends InventoryCheck {} }
 */
export interface ItemScreen extends RootState, CommonToolkit, MasterDialogs, ItemDialogs {
  /** What the server said to the last change. */
  itemCreateOrUpdateResponseMessage: string
}

/** Masters that are missing in a choice are made on the spot. */
type MasterDialogs = Pick<ReturnType<typeof installMasterDialogs>, 'AppConfigCardClick'>

export interface ItemDialogs {
  /**
   * Shows a template over the screen, on a scope made with `createScope`. It opens once however often it is asked for,
   * and goes with the screen.
   */
  openDialog(template: Template, scope: RootState): Promise<void>
  closeDialog(template: Template): void
  /** After a change that the server took: its message stands on the list, and all dialogs close. */
  closeModals(message?: string): void
}

/** As the server's texts are shown. */
export const quoted = (reply: unknown): string => JSON.stringify(reply) ?? ''

const messageDuration = 2000

export function itemDialogs(screen: ItemScreen): ItemDialogs {
  const open = new Map<Template, Modal | 'opening'>()

  function close(template: Template): void {
    const modal = open.get(template)
    if (modal !== 'opening') removeModal(modal)
    open.delete(template)
  }
  onScopeDispose(() => [...open.keys()].forEach(close))

  return {
    async openDialog(template, scope) {
      if (open.has(template)) return
      open.set(template, 'opening')
      const modal = await createModal(template, scope)
      if (!open.has(template)) return removeModal(modal)
      open.set(template, modal)
      modal.show()
    },
    closeDialog: close,
    closeModals(message) {
      for (const template of [...open.keys()]) close(template)
      if (message !== undefined)
        screen.showFlashMessage(quoted(message), messageDuration, 'itemCreateOrUpdateResponseMessage')
    },
  }
}
