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

/** A dialog that begins with the settings as they are, and drops what was typed and not saved. */
export function settingsPage(template: string, screen: RootState & { dropSettingsChanges(): void }) {
  const { open, close } = screenDialog(template, screen)
  const afresh = (show: () => Promise<void>) => () => {
    screen.dropSettingsChanges()
    return show()
  }
  return { open: afresh(open), close: afresh(close) }
}
