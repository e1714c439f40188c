// @vitest-environment node
import { expect, it } from 'vitest'
import type { Inventory, Movement } from '@/documents/stock'
import { addMovement } from './stockHistory'

// Covers 500 days, since 3000 movements come four hours apart. From January 2026 that reaches into
// 17 months, each with up to two stock lines.
it('keeps years of sales short: every sum, the latest sales and all else stay as they are', () => {
  const inventory: Inventory = { _id: 'inventory_1', quantity: 0, stock: {}, transactions: {} }
  const all = Array.from({ length: 3000 }, (_, number): Movement => {
    const isPurchase = number % 100 === 0
    return {
      trans_date: new Date(Date.UTC(2026, 0, 1, number * 4)).toISOString(),
      trans_user: 'ravi',
      trans_comment: isPurchase ? `REC ${number}` : `POS ${number}`,
      trans_inventory: isPurchase ? 100 : -0.1,
      trans_batchId: 'B1',
      trans_skuName: '',
      trans_stockKey: String(number % 2),
    }
  })
  for (const movement of all) addMovement(inventory, movement)

  const kept = Object.values(inventory.transactions)
  // 30 purchases, a total for each month and line, and room for the single sales, which are added
  // up once there are more than 60.
  expect(kept.length).toBeLessThan(30 + 17 * 2 + 80)
  expect(kept.slice(-20)).toEqual(all.slice(-20))
  const isSold = ({ trans_comment }: Movement) => trans_comment.startsWith('POS')
  expect(kept.filter((one) => !isSold(one))).toEqual(all.filter((one) => !isSold(one)))
  const soldFrom = (key: string, list: Movement[]) =>
    list
      .filter((one) => isSold(one) && one.trans_stockKey === key)
      .reduce((sum, { trans_inventory }) => sum + trans_inventory, 0)
  for (const key of ['0', '1']) expect(soldFrom(key, kept)).toBeCloseTo(soldFrom(key, all))
})
