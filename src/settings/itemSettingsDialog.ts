import { rootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { createMasterDialog, type MasterScreen } from './masterDialog'
import { settingsDataSvc } from './settingsDataSvc'
import { isOn } from '@/documents/settingsDocument'

type ItemSetting = 'allowExpiredStockSale' | 'enableLowInventoryNotification'

export type ItemSettingsScope = ReturnType<typeof itemSettingsDialog>

/** Two switches of the shop's settings; each saves at once. */
export function itemSettingsDialog(screen: MasterScreen) {
  const scope = install(
    createMasterDialog(screen, () => ({})),
    {
      isSettingOn: (name: ItemSetting): boolean => isOn(rootState.ConfigurationsData?.itemSettings?.[name]),

      async updateItemSettings(name: ItemSetting, value: boolean): Promise<void> {
        const settings = rootState.ConfigurationsData!
        settings.itemSettings = { ...settings.itemSettings, [name]: value }
        scope.message = ''
        try {
          const { statusText } = await settingsDataSvc.updateSettings(settings)
          if (statusText === 'OK') scope.displayMessage('"Successfully Saved Item Settings"')
        } catch (error) {
          scope.handleError(error)
        }
      },
    },
  )
  return scope
}
