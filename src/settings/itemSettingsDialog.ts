/*
 * Keeps two item switches of the shop, each saved on its own as soon as it is pressed. A press
 * goes into the draft first and then into the stored settings, and the draft's change is dropped
 * once the configuration changes or the saving fails. The master dialog beneath supplies the
 * message line; its form stays empty.
 */
import { watch } from 'vue'
import { rootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { createMasterDialog, type MasterScreen } from './masterDialog'
import { installSettingsDraft } from './settingsDraft'
import { settingsDataSvc } from './settingsDataSvc'
import { isOn } from '@/documents/settingsDocument'
import { writeSetting } from './settingRows'

type ItemSetting = 'allowExpiredStockSale' | 'enableLowInventoryNotification'

export type ItemSettingsScope = ReturnType<typeof itemSettingsDialog>

/** Two switches of the shop's settings; each saves at once. */
export function itemSettingsDialog(screen: MasterScreen) {
  const scope = install(installSettingsDraft(createMasterDialog(screen, () => ({}))), {
    // Reads the draft, not the stored settings, so a press shows before the server has answered.
    isSettingOn: (name: ItemSetting): boolean => isOn(scope.draft?.itemSettings?.[name]),

    async updateItemSettings(name: ItemSetting, value: boolean): Promise<void> {
      scope.changeSetting(['itemSettings', name], value)
      scope.message = ''
      try {
        const { statusText } = await settingsDataSvc.updateSettings((settings) =>
          writeSetting(settings, ['itemSettings', name], value),
        )
        if (statusText === 'OK') scope.displayMessage('"Successfully Saved Item Settings"')
      } catch (error) {
        // Without this the switch would go on showing a value that was not saved.
        scope.dropSettingsChanges()
        scope.handleError(error)
      }
    },
  })
  // A switch shows what was pressed until the stored settings say the same.
  watch(() => rootState.ConfigurationsData, scope.dropSettingsChanges)
  return scope
}
