/*
 * Builds the stock lists from the item records in memory and the `inventory_` documents in the
 * local database. Its public methods start from the same list of items, filtered and sorted by id.
 * The plain stock list is answered from memory at once, while the two reports with sales read the
 * documents chunk by chunk through one async generator. Each document's transactions are boiled
 * down to a sold quantity, and the finished rows go to `reportOf` for the totals.
 */
import { kassaroPouchSvc } from '@/connection/kassaroPouchSvc'
import type { Inventory } from '@/documents/stock'
import { isLow, onShelf } from '@/sharedRules/reports/stock'
import { withoutNoise } from '@/sharedRules/roundOff'
import { itemDataSvc } from '@/items/itemDataSvc'
import type { ItemRecord } from '@/items/itemRecords'
import type { ShowDone } from './tradeQueries'
import { batchText } from './stockLists'

interface Quantities {
  /** In stock now. */
  quantity: number
  /** Through the till, less what came back. */
  soldQuantity: number
  /**
   * What is left plus what was sold: 12 in stock and 5 sold make 17.
   */
  totalQuantity: number
}

export interface StockRow {
  name: string
  quantity: number
  reorderLevel: number
}

export type InventoryRow = StockRow & Quantities

export interface BatchCheckRow extends Quantities {
  name: string
  batchId: string
  reorderLevel?: number
}

export interface InventoryReport<Row> extends Quantities {
  data: Row[]
}

const CHUNK_SIZE = 1000

/**
 * Without the flag, whatever is not 'Prepared' passes. `filter` makes a new array, so the sort
 * doesn't reorder the list of the service.
 */
const stockedItems = (bLowInventory = false): ItemRecord[] =>
  itemDataSvc
    .getAllItems()
    .filter(
      (item) => item.ItemType !== 'Prepared' && (!bLowInventory || isLow(item.quantity, item.reorderLevel)),
    )
    .sort((one, other) => one.item_id - other.item_id)

const stockRow = ({ item_id, name, reorderLevel }: ItemRecord): StockRow => ({
  name,
  quantity: onShelf(itemDataSvc.getItemInventoryById(`inventory_${item_id}`)?.stock),
  reorderLevel,
})

const soldOf = ({ transactions = {} }: Partial<Inventory>, stockKey?: string): number => {
  // Movements carry the sign of the shelf, so they are subtracted: a sale of -3 and a return of +1
  // give 2 sold. Without a `stockKey` the batches count together.
  let sold = 0
  for (const { trans_comment, trans_stockKey, trans_inventory } of Object.values(transactions)) {
    if (trans_comment?.startsWith('POS') && (!stockKey || trans_stockKey === stockKey))
      sold -= trans_inventory
  }
  // Should rounding leave a negative zero, adding 0 makes it a plain one.
  return withoutNoise(sold) + 0
}

/** With the movements of thousands of items in memory at once, a phone would run out of it. */
async function* inventoriesOf(
  items: readonly ItemRecord[],
  showDone: ShowDone,
): AsyncGenerator<{ item: ItemRecord; inventory: Partial<Inventory> }> {
  for (let start = 0; start < items.length; start += CHUNK_SIZE) {
    const chunk = items.slice(start, start + CHUNK_SIZE)
    const ids = chunk.map(({ item_id }) => `inventory_${item_id}`)
    const docs = await kassaroPouchSvc.getThisLocalPouchDB('maindb')!.getMany<Inventory>(ids)
    // `ids` and `chunk` run in the same order, so `place` fits both. An item without a document
    // still comes out, with an empty inventory.
    for (const [place, item] of chunk.entries()) yield { item, inventory: docs.get(ids[place]!) ?? {} }
    // Reached once the caller has taken the whole chunk. With 2500 items it tells 0.4, 0.8 and
    // then 1, where 3000 / 2500 is capped.
    showDone(Math.min(1, (start + CHUNK_SIZE) / items.length))
  }
}

function reportOf<Row extends Quantities>(data: Row[]): InventoryReport<Row> {
  // Stock below zero counts as none here, though its row keeps the figure: rows of -2 and 5 sum to
  // 5.
  const quantity = data.reduce((sum, row) => sum + Math.max(row.quantity, 0), 0)
  const soldQuantity = data.reduce((sum, row) => sum + row.soldQuantity, 0)
  return {
    data,
    quantity: withoutNoise(quantity),
    soldQuantity: withoutNoise(soldQuantity),
    totalQuantity: withoutNoise(quantity + soldQuantity),
  }
}

/** The stock of the shop as it is now. */
export const inventoryRep = {
  /** What is in memory already: there at once, however long the shop has been selling. */
  getStock: (bLowInventory?: boolean): StockRow[] => stockedItems(bLowInventory).map(stockRow),

  /** For callers to come: with what was sold, for which all movements are read. */
  async getInvRep(
    bLowInventory?: boolean,
    showDone: ShowDone = () => {},
  ): Promise<InventoryReport<InventoryRow>> {
    const data: InventoryRow[] = []
    for await (const { item, inventory } of inventoriesOf(stockedItems(bLowInventory), showDone)) {
      const { name, reorderLevel } = item
      const quantity = onShelf(inventory.stock)
      const soldQuantity = soldOf(inventory)
      const totalQuantity = withoutNoise(quantity + soldQuantity)
      data.push({ name, quantity, reorderLevel, totalQuantity, soldQuantity })
    }
    return reportOf(data)
  },

  /** What each batch has in stock. */
  async getInvCheckRep(showDone: ShowDone = () => {}): Promise<InventoryReport<BatchCheckRow>> {
    const data: BatchCheckRow[] = []
    for await (const { item, inventory } of inventoriesOf(stockedItems(), showDone)) {
      const batches = itemDataSvc.getBatchesByItemId(item.item_id)?.batches ?? []
      // One row per stock entry, so an item without stock entries has none. An entry whose batch
      // is not in the item's list goes by the item's name alone.
      for (const [stockKey, { quantity }] of Object.entries(inventory.stock ?? {})) {
        const batch = batches.find((batch) => batch.stockKey === stockKey)
        const name = [item.name, batch?.skuName].filter(Boolean).join(' ')
        const batchId = batchText(batch?.batchId)
        const soldQuantity = soldOf(inventory, stockKey)
        const totalQuantity = withoutNoise(quantity + soldQuantity)
        const reorderLevel = inventory.info?.reorderLevel
        data.push({ name, batchId, quantity, reorderLevel, soldQuantity, totalQuantity })
      }
    }
    return reportOf(data)
  },
}
