import { installCommonToolkit } from '@/frame/commonControllerValidationSvc'
import { installMasterDialogs } from '@/settings/applicationCommonSettingsSvc'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { catalogue } from './catalogue'
import { itemForms } from './itemEditor'
import { itemFiles } from './itemFiles'
import { itemDialogs, type ItemScreen } from './itemScreen'
import { kitPicking } from './kits/kitPicking'
import { labels } from './labels/labels'
import { stockDialogs } from './stock/stockDialogs'

/** The shop's goods: found, entered, changed and counted. */
export function ItemsCntrlr(screen: RootState): ItemScreen {
  const toolkit = installMasterDialogs(installCommonToolkit(screen))
  const scope = install(toolkit, { itemCreateOrUpdateResponseMessage: '' }) as object as ItemScreen
  for (const part of [itemDialogs, catalogue, itemForms, itemFiles, stockDialogs, kitPicking, labels])
    install(scope, part(scope))

  if (rootState.isAddItemSale) void scope.addNewItem()
  return scope
}
