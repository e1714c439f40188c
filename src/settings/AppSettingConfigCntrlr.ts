/*
 * Prepares the settings screen for masters by adding the common toolkit, then the master dialogs,
 * to the scope it receives.
 */
import { rootState, type RootState } from '@/state/rootState'
import { installCommonToolkit } from '@/frame/commonToolkit'
import { go } from '@/frame/navigation/navigation'
import { installMasterDialogs } from './applicationCommonSettingsSvc'

export type AppSettingConfigScope = ReturnType<typeof AppSettingConfigCntrlr>

export function AppSettingConfigCntrlr(screen: RootState) {
  // Read once on entry, so `goBack` keeps leading to that state.
  const { previousState, currentState } = rootState
  // Opened again from the menu, it would lead back to itself.
  if (previousState && previousState !== currentState) rootState.goBack = () => go(previousState)
  return installMasterDialogs(installCommonToolkit(screen))
}
