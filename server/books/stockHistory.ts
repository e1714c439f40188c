import { withoutNoise } from '@/frame/roundOff'
import type { Inventory, Movement } from '@/documents/stock'

/** An item that sells all day would carry thousands of movements to every till with each sale. */
const longest = 80
const lastSales = 30

const isOfTill = ({ trans_comment }: Movement) => trans_comment.startsWith('POS')

/** Adds a movement. The till's older ones become one a month for each stock line; all sums stay as they are. */
export function addMovement(inventory: Inventory, movement: Movement): void {
  const { transactions } = inventory
  const keys = Object.keys(transactions)
  const last = Number(keys.at(-1)?.slice(1)) || keys.length
  transactions[`m${last + 1}`] = movement
  if (keys.length < longest) return

  const entries = Object.entries(transactions)
  const older = entries.filter(([, one]) => isOfTill(one)).slice(0, -lastSales)
  const months: Inventory['transactions'] = {}
  for (const [, one] of older) {
    const month = one.trans_date.slice(0, 7)
    const total = (months[`${month}_${one.trans_stockKey}`] ??= {
      ...one,
      trans_user: '',
      trans_comment: `POS ${month}, in total`,
      trans_inventory: 0,
    })
    total.trans_inventory = withoutNoise(total.trans_inventory + one.trans_inventory)
    if (one.trans_date > total.trans_date) total.trans_date = one.trans_date
  }
  const merged = new Set(older.map(([key]) => key))
  const rest = entries.filter(([key]) => !merged.has(key))
  inventory.transactions = { ...months, ...Object.fromEntries(rest) }
}
