import { onScopeDispose } from 'vue'
import type { RootState } from '@/state/rootState'
import { createModal, removeModal, type Modal } from './modals'
import type { Template } from '../navigation/screen'

/** A dialog that belongs to a screen: made when it first opens, removed with the screen, which opens none afterwards. */
export function screenDialog(template: Template, screen: RootState) {
  let modal: Promise<Modal> | undefined
  let isLeft = false
  onScopeDispose(() => {
    isLeft = true
    void modal?.then((made) => made.remove())
  })
  return {
    async open() {
      if (isLeft) return
      modal ??= createModal(template, screen)
      ;(await modal).show()
    },
    close: async () => (await modal)?.hide(),
  }
}

/** For dialogs that a controller makes with its screen and that must not outlive it. */
export function withScreen(modal: Promise<Modal>): Promise<Modal> {
  onScopeDispose(() => void modal.then(removeModal))
  return modal
}
