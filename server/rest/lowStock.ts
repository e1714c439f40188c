/*
 * Lists the items whose stock is at or under their reorder level. The lookup files such stock
 * records under a single key; the handler turns their ids into item ids, loads those items and
 * joins the quantities back on by id.
 */
import type { Item } from '@/documents/item'
import type { Inventory } from '@/documents/stock'
import type { Lookup } from '../storage/lookup'
import type { Handlers } from './request'

const low = 'low'

/** A level of 0 is none. */
const byLevel: Lookup<Inventory> = {
  type: 'inventory_',
  // With a level of 5, a quantity of 5 is listed and 6 is not.
  keysOf: ({ quantity, info }) => (info?.reorderLevel && quantity <= info.reorderLevel ? [low] : []),
}

export const lowStock: Handlers = {
  /** What should be ordered again. Prepared dishes have no stock of their own. */
  async 'reports/LowInventoryRestAPI'({ shop: { maindb } }) {
    const inventories = await maindb.find(byLevel, low)
    // The ids differ in their first word alone: inventory_12 becomes item_12, which fetches the
    // item and later finds its quantity again.
    const quantities = new Map(
      inventories.map(({ _id, quantity }) => [_id.replace('inventory', 'item'), quantity]),
    )
    const items = await maindb.getMany<Item>([...quantities.keys()])
    const rows = items
      .filter(({ deleted, info }) => deleted !== '1' && info.ItemType !== 'Prepared')
      .map(({ _id, item_id, info }) => ({
        item_id,
        name: info.name,
        quantity: quantities.get(_id)!,
        receiving_quantity: info.reorderQuantity,
        reorderLevel: info.reorderLevel,
      }))
      .sort((one, other) => one.name.localeCompare(other.name))
    return { data: { data: rows, summary_data: {} } }
  },
}
