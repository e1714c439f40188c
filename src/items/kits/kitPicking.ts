import { go, stateParams } from '@/frame/navigation/navigation'
import { showPassingNotice } from '@/frame/dialogs/passingNotice'
import { showPopup } from '@/frame/dialogs/popups'
import { isDayOver } from '@/frame/writing/shopDates'
import { itemDataSvc } from '../itemDataSvc'
import type { ItemRecord } from '../itemRecords'
import type { ItemScreen } from '../itemScreen'
import { inSellingOrder } from '@/sharedRules/batchOrder'
import { hasUniqueNumbers } from '@/sharedRules/uniqueUnits'
import { itemKitsDataSvc } from './itemKitsDataSvc'

/** The Items screen while items are picked for a kit. */
export interface KitPicking {
  /** The kit screen opened it. */
  isAddItem2Kit: boolean
  /** How many items the kit has. */
  readonly kitCount: number
  addItem2CartExpiryCheck(item: ItemRecord): Promise<void>
  /** Back to the kit. */
  addItem2kit(): void
}

declare module '../itemScreen' {
  interface ItemScreen extends KitPicking {}
}

/** The batch that would be sold next has expired. */
function isExpired({ item_id, hasExpiryDate }: ItemRecord): boolean {
  const { batches = [] } = itemDataSvc.getBatchesByItemId(item_id) ?? {}
  const [next] = inSellingOrder(batches, isDayOver)
  return !!hasExpiryDate && isDayOver(next?.expiry)
}

export const kitPicking = (screen: ItemScreen): KitPicking => ({
  isAddItem2Kit: stateParams().from === 'app.itemKits',
  get kitCount() {
    return Object.keys(itemKitsDataSvc.itemKitListStruct()).length
  },

  async addItem2CartExpiryCheck(item) {
    const question = 'This Item is Expired. Do you still want to add this product to Kit?'
    if (isExpired(item) && !(await showPopup({ title: 'Warning', text: question }))) return
    if (item.bOTG)
      return screen.showAlert({ title: "can't add OTG item to Kit cart", text: "OTG item can't be added" })
    // The till asks for each unit by its number, and sells kits whole.
    if (hasUniqueNumbers(item))
      return screen.showAlert({
        title: 'Warning',
        text: `${item.name} has serial numbers and can't be added`,
      })
    itemKitsDataSvc.addthisItem2ItemKit(item)
    showPassingNotice(`${item.name} Added to Cart`)
  },

  addItem2kit: () => void go('app.itemKits'),
})
