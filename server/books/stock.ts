/*
 * Keeps an item's stock in step across two documents: the item, whose `batches` describe each
 * stock line, and its inventory, which counts them. A new line is put among the item's batches
 * first and then filled by a movement, so opening stock leaves a trace like later stock does. Each
 * movement changes the item's total and the line's own count by the same quantity, marks the
 * numbered units, and is written into the history.
 */
import { withoutNoise } from '@/sharedRules/roundOff'
import { isSameUnit } from '@/sharedRules/uniqueUnits'
import type { Books, Seller } from './books'
import { withUnits } from './itemInfo'
import { plainItemInfo, type Batch, type Item, type ItemInfo } from '@/documents/item'
import { setLineCost } from './priceMemory'
import { addMovement } from './stockHistory'
import { noBatch, type Inventory, type StockLine, type UniqueUnit } from '@/documents/stock'

/** Puts a new item into the books, with an empty inventory: its stock comes by movements. */
export function addItem(
  books: Books,
  item_id: number,
  info: Partial<ItemInfo> & Pick<ItemInfo, 'name'>,
): void {
  const full = withUnits({ ...plainItemInfo, ...info })
  const { reorderLevel } = full
  const item: Item = { _id: `item_${item_id}`, item_id, info: full, batches: {} }
  const inventory: Inventory = {
    _id: `inventory_${item_id}`,
    quantity: 0,
    info: { reorderLevel },
    stock: {},
    transactions: {},
  }
  books.add(item, inventory)
}

export interface Change {
  stockKey: string
  /** Negative for stock that goes out. */
  quantity: number
  time: number
  user: Seller
  comment: string
  units?: UniqueUnit[]
}

/** Moves stock of one line, which must stand in the item's `batches`. */
export function moveStock(books: Books, item_id: number, change: Change): void {
  const { stockKey, quantity, time, user, comment, units = [] } = change
  // The item is only read here, for the batch and variant names that the movement carries. The
  // inventory is what changes.
  const { batches } = books.get<Item>(`item_${item_id}`)
  const { batchId, skuName } = batches[stockKey] ?? { batchId: noBatch, skuName: '' }
  const inventory = books.edit<Inventory>(`inventory_${item_id}`)
  const line = (inventory.stock[stockKey] ??= { quantity: 0 })
  inventory.quantity = withoutNoise(inventory.quantity + quantity)
  line.quantity = withoutNoise(line.quantity + quantity)
  // The sign decides for all units of the change: with 2 they come in and are unsold, with -2 they
  // are sold.
  for (const unit of units) moveUnit(line, unit, quantity > 0)
  addMovement(inventory, {
    trans_date: new Date(time).toISOString(),
    trans_user: user.name,
    trans_comment: comment,
    trans_inventory: quantity,
    trans_batchId: batchId,
    trans_skuName: skuName,
    trans_stockKey: stockKey,
  })
}

/**
 * A unit seen before keeps its entry and only changes sides, so selling and taking back the same
 * one leaves a single entry. Others are numbered by count: after u1 and u2 comes u3, which holds
 * as long as no entry is removed.
 */
function moveUnit(line: StockLine, unit: UniqueUnit, comesIn: boolean): void {
  const units = (line.uniqueDetails ??= {})
  const known = Object.values(units).find(({ info }) => isSameUnit(info, unit))
  if (known) known.sold = !comesIn
  else units[`u${Object.keys(units).length + 1}`] = { itemAvailable: true, sold: !comesIn, info: unit }
}

/** A new stock line with what is in it. */
export function addBatch(
  books: Books,
  item_id: number,
  given: Partial<Batch> & Pick<Batch, 'quantity'>,
  { time, user, comment }: Pick<Change, 'time' | 'user' | 'comment'>,
): string {
  const item = books.edit<Item>(`item_${item_id}`)
  const { purchasePrice, sellingPrice, mrp, conversionFactor } = item.info
  const { uniqueDetails: units, ...plain } = given
  const stockKey = given.stockKey ?? String(time)
  const prices = { purchasePrice, conversionFactor, sellingPrice, mrp }
  // Later spreads win: the given values replace the item's prices, and the key stands last so that
  // a missing one cannot wipe out the one made from the time.
  const batch = { batchId: noBatch, ...prices, discountId: 0, skuName: '', ...plain, stockKey }
  setLineCost(batch, item.info, batch)
  item.batches[stockKey] = batch
  // The batch must already stand in the item, as moveStock takes its names from there.
  moveStock(books, item_id, { stockKey, quantity: given.quantity, time, user, comment, units })
  return stockKey
}
