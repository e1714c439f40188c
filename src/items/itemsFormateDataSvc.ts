import type { Batch, Item, ItemInfo } from '@/documents/item'
import type { Inventory, StockLine } from '@/documents/stock'
import { loggerSvc } from '@/logging/loggerSvc'

/** The category's name comes from the category, which may be renamed. */
export type ItemFields = Omit<ItemInfo, 'category'> & { _id: string; item_id: number }

/** An item's document or its record. */
interface StockedItem extends Pick<Item, 'item_id' | 'batches'> {
  info: Pick<ItemInfo, 'reorderLevel' | 'hasVariants'>
}

export interface BatchFields {
  /** "itemBatch_" and the item's id. */
  _id: string
  item_id: number
  reorderLevel: number
  hasVariants: boolean
  /** In the order in which stock is used up. */
  batches: Batch[]
}

/** The live stock of an item. Its movements stay in the database: a busy shop has hundreds of thousands. */
export interface InventoryRecord {
  _id: string
  quantity: number
  stock: Record<string, StockLine>
  deleted?: string
}

/** From the shop's documents to what all screens read. */
export const itemsFormateDataSvc = {
  getFormattedBatchDataFromItem: ({ item_id, info, batches }: StockedItem): BatchFields => ({
    _id: `itemBatch_${item_id}`,
    item_id,
    reorderLevel: info.reorderLevel,
    hasVariants: info.hasVariants ?? false,
    batches: Object.values(batches ?? {}),
  }),

  formatInventoryData: ({ _id, quantity, stock, deleted }: Inventory): InventoryRecord => ({
    _id,
    quantity,
    stock,
    deleted,
  }),

  /** The batches as they are in stock now, with the units that can be sold. */
  fillDetailsFromInventory: (batches: Batch[], { _id, stock }: InventoryRecord): Batch[] =>
    batches.map((batch) => {
      const line = stock?.[batch.stockKey]
      if (!line) {
        loggerSvc.error(`Missing stockKey<${batch.stockKey} in Inventory Document ${_id}`)
        return batch
      }
      const { quantity, uniqueDetails } = line
      if (!uniqueDetails) return { ...batch, quantity }
      const offered = Object.values(uniqueDetails).filter((unit) => unit.itemAvailable && !unit.sold)
      return { ...batch, quantity, uniqueDetails: offered.map(({ info }) => info) }
    }),
}
