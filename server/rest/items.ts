import type { Doc } from '../store'
import type { Handlers } from './request'

interface Item extends Doc {
  item_id: number
  info: Record<string, unknown>
  deleted?: string
}

/** The columns of item files, in their order. */
const columns = [
  'name',
  'item_number',
  'uniqueItemCode',
  'category',
  'description',
  'hsn',
  'purchasePrice',
  'sellingPrice',
  'mrp',
  'reorderLevel',
  'reorderQuantity',
]

const rowOf = ({ item_id, info }: Item) => ({
  item_id,
  ...Object.fromEntries(columns.map((name) => [name, info[name] ?? ''])),
})

export const items: Handlers = {
  async 'items/export'({ shop }) {
    const all = await shop.maindb.all<Item>('item_')
    return { items: all.filter(({ deleted }) => deleted !== '1').map(rowOf) }
  },

  'items/excel': () => `${columns.join(',')}\r\n`,
}
