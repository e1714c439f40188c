import { withoutNoise } from '@/sharedRules/roundOff'
import type { Inventory, Movement } from '@/documents/stock'

/** An item that sells all day would carry thousands of movements to every till with each sale. */
const mostSales = 60
const latestSales = 30

const isSale = ([key, { trans_comment }]: [string, Movement]) =>
  key.startsWith('m') && trans_comment.startsWith('POS')

/** Adds a movement. The till's older ones become one a month for each stock line; all sums stay as they are. */
export function addMovement(inventory: Inventory, movement: Movement): void {
  const { transactions } = inventory
  const keys = Object.keys(transactions)
  const last = Number(keys.at(-1)?.slice(1)) || keys.length
  transactions[`m${last + 1}`] = movement
  if (keys.length < mostSales) return
  const sales = Object.entries(transactions).filter(isSale)
  if (sales.length > mostSales) addUp(inventory, sales.slice(0, -latestSales))
}

function addUp(inventory: Inventory, sales: [string, Movement][]): void {
  const rest = { ...inventory.transactions }
  const months: Inventory['transactions'] = {}
  for (const [key, sale] of sales) {
    delete rest[key]
    const month = sale.trans_date.slice(0, 7)
    const id = `total_${month}_${sale.trans_stockKey}`
    const before = months[id] ?? rest[id]
    delete rest[id]
    months[id] = {
      ...sale,
      trans_date: before && before.trans_date > sale.trans_date ? before.trans_date : sale.trans_date,
      trans_user: '',
      trans_comment: `POS ${month}, in total`,
      trans_inventory: withoutNoise((before?.trans_inventory ?? 0) + sale.trans_inventory),
    }
  }
  // The newest stands last: the next one is numbered after it.
  inventory.transactions = { ...months, ...rest }
}
