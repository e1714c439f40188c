import type { Item } from '@/documents/item'
import type { Handlers } from './request'

/** The columns of item files, in their order. */
const columns = [
  ...(['name', 'item_number', 'uniqueItemCode', 'category', 'description', 'hsn'] as const),
  ...(['purchasePrice', 'sellingPrice', 'mrp', 'reorderLevel', 'reorderQuantity'] as const),
]

const rowOf = ({ item_id, info }: Item) => ({
  item_id,
  ...Object.fromEntries(columns.map((name) => [name, info[name] ?? ''])),
})

export const itemFiles: Handlers = {
  async 'items/export'({ shop }) {
    const all = await shop.maindb.all<Item>('item_')
    return { items: all.filter(({ deleted }) => deleted !== '1').map(rowOf) }
  },

  'items/excel': () => `${columns.join(',')}\r\n`,
}
