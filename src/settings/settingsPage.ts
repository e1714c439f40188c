import type { Template } from '@/frame/navigation/screen'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import type { SettingsDraft } from './settingsDraft'

/** A dialog that begins with the settings as they are, and drops what was typed and not saved. */
export function settingsPage(template: Template, screen: SettingsDraft) {
  const dialog = screenDialog(template, screen)
  function close() {
    screen.dropSettingsChanges()
    return dialog.close()
  }
  return { open: dialog.open, close }
}
