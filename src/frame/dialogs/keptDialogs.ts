/*
 * Opens dialogs on a screen's own scope and answers whether given ones are shown, reading each
 * dialog's own flag and keeping no list.
 */
import type { RootState } from '@/state/rootState'
import type { Template } from '../navigation/screen'
import { createModal, type Modal } from './modals'

/** For callers to come: dialogs that a screen keeps and asks about. */
export interface KeptDialogs {
  bModalOpen(modal?: Modal): boolean
  bModalIsNotOpen(modal?: Modal): boolean
  bMultipleModalsOpen(modals: Modal[]): boolean
  createModalInstance(template: Template, existing?: Modal): Promise<Modal | undefined>
}

export const keptDialogs = (screen: RootState): KeptDialogs => ({
  bModalOpen: (modal) => !!modal?.isShown(),
  bModalIsNotOpen: (modal) => !modal?.isShown(),
  // True when none of the given dialogs is shown; an empty list gives false.
  bMultipleModalsOpen: (modals) => modals.length > 0 && !modals.some((modal) => modal.isShown()),

  async createModalInstance(template, existing) {
    // Only a shown dialog stops a new one; a hidden one is left as it is.
    if (existing?.isShown()) return undefined
    const modal = await createModal(template, screen)
    modal.show()
    return modal
  },
})
