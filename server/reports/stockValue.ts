import type { Item } from '@/documents/item'
import type { Inventory } from '@/documents/stock'
import { money } from '@/sharedRules/roundOff'
import { sumOf } from '../books/books'
import { pieceCost } from '../books/priceMemory'
import type { Shop } from '../data'

/** What lies on the shelf, and what the shop paid for it. */
export async function stockValue({ maindb }: Shop) {
  const inventories = await maindb.all<Inventory>('inventory_')
  const stocks = new Map(inventories.map(({ _id, stock }) => [_id.replace('inventory', 'item'), stock]))
  const items = (await maindb.all<Item>('item_'))
    .filter(({ deleted, info }) => deleted !== '1' && info.ItemType !== 'Prepared')
    .sort((one, other) => one.item_id - other.item_id)
  const rows = items.map(({ _id, info, batches }) => {
    const lines = Object.values(batches).map((batch) => ({
      sellingPrice: batch.sellingPrice,
      cost: pieceCost(batch, info),
      quantity: Math.max(stocks.get(_id)?.[batch.stockKey]?.quantity ?? 0, 0),
    }))
    return {
      name: info.name,
      itemNum: info.item_number,
      description: info.description,
      location: '1',
      quantity: sumOf(lines, ({ quantity }) => quantity),
      reorder: info.reorderLevel,
      cost: money(lines[0]?.cost ?? 0),
      unit: lines[0]?.sellingPrice ?? 0,
      subtotal: money(sumOf(lines, ({ quantity, cost }) => quantity * cost)),
    }
  })
  return { rows, total: money(sumOf(rows, ({ subtotal }) => subtotal)) }
}
