/*
 * Turns a production plan into a printable receipt, replacing item and unit ids by names. The
 * receipt goes to the printer where isAppRunOnNW holds, and in either case its page is shown in a
 * dialog. The scope carries the page's address to the dialog, so showReceiptModal sets it before
 * opening.
 */
import { configDataSvc } from '@/api/configDataSvc'
import type { PlannedItem, ProductionPlan } from '@/documents/item'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import { printHelperSvc, shownPageUrl } from '@/printing/printHelperSvc'
import type { PrintedPlan } from '@/receipts/records'
import type { RootState } from '@/state/rootState'
import { createScope, install } from '@/state/scope'
import { AppSettingDataSvc } from '@/settings/AppSettingDataSvc'
import { itemDataSvc } from '../itemDataSvc'

type Shown = Pick<ProductionPlan, 'bomList' | 'ingredientList'> & PrintedPlan['ppModalData']

/**
 * An item that is no longer there prints with an empty name, so one deleted item does not stop the
 * whole plan.
 */
const printed = ({ item_id, quantity, unitId }: PlannedItem) => ({
  name: itemDataSvc.getItemCollectionItemById(item_id)?.name ?? '',
  bomQuantity: quantity,
  unitName: AppSettingDataSvc.getUnitName(unitId),
})

/** Prints a plan on desktops, and shows it everywhere. */
export function planPrinting(screen: RootState) {
  const scope = install(createScope(screen), {
    title: 'Production Plan',
    address: '',
    close: () => void dialog.close(),
  })
  const dialog = screenDialog(() => import('@/screens/Common/printSheet.vue'), scope)

  return {
    async showReceiptModal({ bomList, ingredientList, name, ppTimeStamp, status }: Shown): Promise<void> {
      // Lines keep unitName and repeat it as bomUnitName or ingUnitName, depending on their list.
      const receipt: PrintedPlan = {
        bomListReceiptData: bomList.map(printed).map((line) => ({ ...line, bomUnitName: line.unitName })),
        ingListReceiptData: ingredientList
          .map(printed)
          .map((line) => ({ ...line, ingUnitName: line.unitName })),
        ppModalData: { name, ppTimeStamp, status },
      }
      if (configDataSvc.isAppRunOnNW()) printHelperSvc.printPPlaning(receipt)
      scope.address = shownPageUrl('productionPlanPrint', { receiptData: receipt })
      await dialog.open()
    },
  }
}
