import { onScopeDispose } from 'vue'
import type { RootState } from '@/state/rootState'
import { createModal, type Modal } from './modals'
import type { Template } from '../navigation/screen'

/**
 * A dialog that belongs to a screen: made when it first opens, removed with the screen, which opens none afterwards.
 *
 * An answer may come when the dialog is the next record's, with what was typed there. What closes it after a request asks
 * first whether it is still the same:
 *
 *   const isSame = dialog.sameLater()
 *   await save()
 *   if (isSame()) void dialog.close()
 */
export function screenDialog(template: Template, screen: RootState) {
  let modal: Promise<Modal> | undefined
  let isLeft = false
  let openings = 0
  onScopeDispose(() => {
    isLeft = true
    void modal?.then((made) => made.remove())
  })
  return {
    async open() {
      if (isLeft) return
      openings++
      modal ??= createModal(template, screen)
      ;(await modal).show()
    },
    close: async () => (await modal)?.hide(),
    sameLater() {
      const opening = openings
      return () => opening === openings
    },
  }
}
