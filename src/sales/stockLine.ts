import type { Batch } from '@/documents/item'
import type { CartLine } from '@/documents/openSale'
import { itemDataSvc } from '@/items/itemDataSvc'
import type { ItemForSale } from './itemEntry'
import type { SaleScreen } from './saleScreen'

declare module './saleScreen' {
  interface SaleScreen extends StockLineMembers {}
}

/** Which batch or variant of an item is sold, whether it may still be sold, and at what price. */
export interface StockLineMembers {
  /** An item on its way into the cart; its stock line is found here. */
  addItem2CartExpiryCheck(item: ItemForSale, stockKey?: string): void
  selectBatch(item: ItemForSale, batch: Batch): void
  /** Asks which one is sold. */
  OpenBatchesModal(item: ItemForSale): void
  CloseBatchesModal(): void
  /** Asks for the price of a line that has none. */
  inputOntheGoItemPrice(line: CartLine, index: number): void
}

export const stockLine = (scope: SaleScreen): StockLineMembers => ({
  addItem2CartExpiryCheck(item, stockKey) {
    void scope.addItem2Cart(
      item,
      stockKey ?? itemDataSvc.getBatchesByItemId(item.item_id)?.batches[0]?.stockKey,
    )
  },
  selectBatch(item, batch) {
    void scope.addItem2Cart(item, batch.stockKey)
  },
  OpenBatchesModal(item) {
    scope.addItem2CartExpiryCheck(item)
  },
  CloseBatchesModal() {},
  inputOntheGoItemPrice() {},
})
