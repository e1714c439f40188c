import type { Add2CartParams } from '@/api/salesServerApis'
import type { Batch, ItemKit } from '@/documents/item'
import type { CartLine } from '@/documents/openSale'
import type { UniqueUnit } from '@/documents/stock'
import { isOn } from '@/documents/settingsDocument'
import { showPopup } from '@/frame/dialogs/popups'
import { stillInFront } from '@/frame/dialogs/modals'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import { isDayOver } from '@/frame/writing/shopDates'
import { itemDataSvc } from '@/items/itemDataSvc'
import type { ItemRecord } from '@/items/itemRecords'
import { inSellingOrder } from '@/sharedRules/batchOrder'
import { hasUniqueNumbers } from '@/sharedRules/uniqueUnits'
import { rootState } from '@/state/rootState'
import { follow, isSameLine } from './cartLines'
import { cartUse } from './cartUse'
import type { ItemForSale } from './itemEntry'
import type { SaleScreen } from './saleScreen'

declare module './saleScreen' {
  interface SaleScreen extends StockLineMembers {}
}

/** Which batch or variant of an item is sold, whether it may still be sold, and at what price. */
export interface StockLineMembers {
  /** The item whose stock lines are offered. */
  selected_item?: ItemForSale
  /** The line that still needs a price. */
  OTGItem?: CartLine
  /** Printed on that line's batch. */
  mrpOfaddedItem: number

  /** An item on its way into the cart; its stock line is found here, or asked for. */
  addItem2CartExpiryCheck(item: ItemForSale, stockKey?: string): void
  selectBatch(item: ItemForSale, batch: Batch): void
  /** Resolves with false when nothing was added. */
  addThisItemForSale(item: ItemForSale, batch: Batch, unit?: UniqueUnit): Promise<boolean>

  /** Whether it is sold all the same, where the settings leave that to the till. */
  askAboutExpired(item: ItemForSale): Promise<boolean>
  /** Those of its goods that would be taken from expired stock. */
  expiredOf(kit: ItemKit): ItemRecord[]

  /** Asks which one is sold. */
  OpenBatchesModal(item: ItemForSale): void
  CloseBatchesModal(): void
  /** Closes the choice if it is about this item. */
  endChoice(item: Add2CartParams['item']): void

  /**
   * Of what was just added without one, line after line: what is being typed for one is never taken away. Older lines
   * are free on purpose.
   */
  askForPrices(added?: CartLine[]): void
  /** Of all goods that have none of their own: the page may have been loaded anew before anybody gave one. */
  askForMissingPrices(): void
  /** Asks for the price of a line that has none. */
  inputOntheGoItemPrice(line: CartLine, index: number): void
  saveOTGItemPrice(line: CartLine): Promise<void>
  /** Without a price, what was just added is not sold. */
  CloseInputOntheGoItemPrice(): Promise<void>
}

const askExpired = 'This Item is Expired. Do you still want to sell this product?'
const refuseExpired =
  'Please enable Allow Expired Stock Sale under setting tab of "Item Management" for selling expired item'

const batchOf = ({ item_id, stockKey }: CartLine): Batch | undefined =>
  itemDataSvc.getBatchesByItemId(item_id)?.batches.find((batch) => batch.stockKey === stockKey)

const hasOwnPrice = (line: CartLine): boolean => !!batchOf(line)?.sellingPrice

export function stockLine(scope: SaleScreen): StockLineMembers {
  const batchList = screenDialog(() => import('@/screens/Sales/itemBatches.vue'), scope)
  const pricePrompt = screenDialog(() => import('@/screens/Common/OntheGoItemPrice.vue'), scope)

  const unpriced: CartLine[] = []

  /** What the sale leaves of a stock line. A stored one took its goods when it was made. */
  function leftOf({ stockKey, quantity }: Batch, item_id: number): number {
    const { is, opened } = cartUse()
    const countOf = (cart: CartLine[] = []) =>
      cart
        .filter((line) => line.item_id === item_id && line.stockKey === stockKey)
        .reduce((sum, line) => sum + line.quantity, 0)
    return quantity + countOf(is === 'storedSale' ? opened?.cart : []) - countOf(scope.sale.cart)
  }

  return {
    mrpOfaddedItem: 0,

    addItem2CartExpiryCheck(item, stockKey) {
      scope.itemForSale = item
      const [batch, ...others] = itemDataSvc.getBatchesByItemId(item.item_id)?.batches ?? []
      if (batch && !others.length) scope.selectBatch(item, batch)
      else if (stockKey && !hasUniqueNumbers(item)) void scope.addItem2Cart(item, stockKey)
      else scope.OpenBatchesModal(item)
    },

    selectBatch(item, batch) {
      if (hasUniqueNumbers(item)) scope.showUniqueItems(item, batch)
      else void scope.addThisItemForSale(item, batch)
    },

    async addThisItemForSale(item, batch, unit) {
      const needsCheck = itemDataSvc.getItemByItemId(item.item_id)?.hasExpiryDate && isDayOver(batch.expiry)
      // Without a question the item keeps its place among quick scans.
      if (needsCheck && !(await scope.askAboutExpired(item))) return false
      return scope.addItem2Cart(item, batch.stockKey, unit)
    },

    async askAboutExpired({ name }) {
      if (isOn(rootState.mergedConfigurationsData?.itemSettings.allowExpiredStockSale))
        return !!(await showPopup({ title: 'Warning', text: `${name}: ${askExpired}` }))
      scope.showError({ title: 'Item Expired', text: `${name}: ${refuseExpired}` })
      return false
    },
    expiredOf: ({ itemKitItems }) =>
      itemKitItems.flatMap(({ item_id, quantity }) => {
        const item = itemDataSvc.getItemByItemId(item_id)
        if (!item?.hasExpiryDate) return []
        // As the server chooses.
        const left = item.stockLines.batches.map((batch) => ({ ...batch, quantity: leftOf(batch, item_id) }))
        return isDayOver(inSellingOrder(left, isDayOver, Number(quantity))[0]?.expiry) ? item : []
      }),

    OpenBatchesModal(item) {
      scope.selected_item = item
      void batchList.open()
    },
    CloseBatchesModal: () => void batchList.close(),
    endChoice(item) {
      if (scope.selected_item?.item_id === item) scope.CloseBatchesModal()
    },

    askForPrices(added = []) {
      unpriced.push(...added)
      while (unpriced.length && !scope.OTGItem) {
        const next = unpriced.shift()
        const lines = scope.sale.cart ?? []
        const index = lines.findIndex((line) => isSameLine(line, next) && line.price === 0 && line.quantity)
        if (index >= 0) scope.inputOntheGoItemPrice(lines[index]!, index)
      }
    },
    askForMissingPrices: () => scope.askForPrices(scope.sale.cart?.filter((line) => !hasOwnPrice(line))),
    inputOntheGoItemPrice(line) {
      scope.OTGItem = follow(line)
      scope.mrpOfaddedItem = batchOf(line)?.mrp ?? 0
      void pricePrompt.open()
    },
    async saveOTGItemPrice(line) {
      const { price, discount } = line
      const isInFront = stillInFront()
      if (!(await scope.saveTyped(line, { price, discount })) || !isInFront()) return
      scope.OTGItem = undefined
      void pricePrompt.close()
      scope.askForPrices()
    },
    async CloseInputOntheGoItemPrice() {
      const line = scope.OTGItem
      scope.OTGItem = undefined
      void pricePrompt.close()
      if (!line) return
      await scope.removeitemFromCart(line)
      scope.askForMissingPrices()
    },
  }
}
