import type { RootState } from '@/state/rootState'
import { withScreen } from '@/frame/commonControllerValidationSvc'
import { createModal } from '@/frame/modals'

/** A dialog that is made with the settings screen and removed with it. */
export function screenDialog(template: string, screen: RootState) {
  const modal = withScreen(createModal(`Settings/${template}`, screen))
  return {
    open: async () => (await modal).show(),
    close: async () => (await modal).hide(),
  }
}
