/*
 * Values the present stock item by item, joining each item with its inventory document and pricing
 * its batches at cost. Deleted and prepared items are left out, and the rows are in the order of
 * the item ids.
 */
import type { Item } from '@/documents/item'
import type { Inventory } from '@/documents/stock'
import { isLow, onShelf } from '@/sharedRules/reports/stock'
import { money } from '@/sharedRules/roundOff'
import { sumOf } from '../books/books'
import { pieceCost } from '../books/priceMemory'
import type { Shop } from '../data'

/** What lies on the shelf, and what the shop paid for it. */
export async function stockValue({ maindb }: Shop) {
  const inventories = await maindb.all<Inventory>('inventory_')
  // Keyed by the id of the item, so inventory_3 is found as item_3.
  const stored = new Map(
    inventories.map((inventory) => [inventory._id.replace('inventory', 'item'), inventory]),
  )
  const items = (await maindb.all<Item>('item_'))
    .filter(({ deleted, info }) => deleted !== '1' && info.ItemType !== 'Prepared')
    .sort((one, other) => one.item_id - other.item_id)
  const rows = items.map(({ _id, info, batches }) => {
    const { stock, quantity } = stored.get(_id) ?? {}
    // A batch without stock counts as 0, and so does one below zero: 10 pieces at 8 and -2 at 5
    // are worth 80, not 70.
    const lines = Object.values(batches).map((batch) => ({
      sellingPrice: batch.sellingPrice,
      cost: pieceCost(batch, info),
      quantity: Math.max(stock?.[batch.stockKey]?.quantity ?? 0, 0),
    }))
    return {
      name: info.name,
      itemNum: info.item_number,
      description: info.description,
      location: '1',
      quantity: onShelf(stock),
      isLow: isLow(quantity, info.reorderLevel),
      reorder: info.reorderLevel,
      cost: money(lines[0]?.cost ?? 0),
      unit: lines[0]?.sellingPrice ?? 0,
      subtotal: money(sumOf(lines, ({ quantity, cost }) => quantity * cost)),
    }
  })
  // Adds the rounded subtotals, so the total is the sum of the rows as shown.
  return { rows, counted: ['quantity', 'reorder'], total: money(sumOf(rows, ({ subtotal }) => subtotal)) }
}
