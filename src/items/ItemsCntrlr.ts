/*
 * Builds the Items screen by laying its parts onto one scope: first the common toolkit and the
 * master dialogs, then the item parts in the order of the list. The parts call each other through
 * that scope, so what one installs is open to the rest.
 */
import { installCommonToolkit } from '@/frame/commonToolkit'
import { stateParams } from '@/frame/navigation/navigation'
import { installMasterDialogs } from '@/settings/applicationCommonSettingsSvc'
import type { RootState } from '@/state/rootState'
import { install, installAll } from '@/state/scope'
import { catalogue } from './catalogue'
import { itemForms } from './editor/itemEditor'
import { itemFiles } from './itemFiles'
import { itemDialogs, type ItemScreen } from './itemScreen'
import { kitPicking } from './kits/kitPicking'
import { labels } from './labels/labels'
import { stockDialogs } from './stock/stockDialogs'

/** The shop's goods: found, entered, changed and counted. */
export function ItemsCntrlr(screen: RootState): ItemScreen {
  const toolkit = installMasterDialogs(installCommonToolkit(screen))
  install(toolkit, { itemCreateOrUpdateResponseMessage: '' })
  const installers = [itemDialogs, catalogue, itemForms, itemFiles, stockDialogs, kitPicking, labels]
  const scope = installAll<ItemScreen>(toolkit, installers)

  // Comes after installAll because it needs the finished scope. The form is not waited for, so the
  // screen is returned at once.
  if (stateParams().itemRequest) void scope.addNewItem()
  return scope
}
