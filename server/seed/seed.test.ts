// @vitest-environment node
import { describe, expect, it } from 'vitest'
import { startingShop } from './'
import { shopKinds, type ShopKind } from '../appTypes'
import type { Item } from '@/documents/item'
import type { Person } from '@/documents/person'
import type { Inventory } from '@/documents/stock'
import type { Purchase, PurchaseReturn, Sale, SaleReturn } from '@/documents/trade'
import type { Doc } from '../storage/store'

/**
 * Fixed, so that each run builds the same shop. Months count from 0 here, so 11 is December.
 */
const today = Date.UTC(2026, 11, 24)

function shopOf(kind: ShopKind) {
  const docs = new Map(startingShop(kind, today).maindb.map((doc) => [doc._id, doc]))
  return {
    get: <T extends Doc>(id: string) => docs.get(id) as T,
    // The underscore belongs to the prefix: without it 'sale' would also find saleReturn_1.
    ofType: <T extends Doc>(type: string) =>
      [...docs.values()].filter(({ _id }) => _id.startsWith(`${type}_`)) as T[],
  }
}

describe('the known figures of the pharmacy', () => {
  const shop = shopOf('pharmacy')

  // Profit is subtotal less cost: 230 - 190 = 40 and 423 - 340 = 83. Only the figures listed are
  // compared.
  it.each([
    ['sale_1', { cost: 190, subtotal: 230, discount: 20, profit: 40, total: 261, pending_amount: 0 }],
    [
      'sale_12',
      { cost: 340, subtotal: 423, discount: 77, profit: 83, total: 488.34, pending_amount: 288.34 },
    ],
  ])('%s', (id, figures) => {
    expect(shop.get<Sale>(id).sales_info).toMatchObject(figures)
  })

  it('spot discount, taxes by rate, returns and stock', () => {
    const { sales_info, sale_items } = shop.get<Sale>('sale_12')
    // The 10 percent is taken from the total with tax: 542.60 less 54.26 leaves 488.34.
    expect(sales_info.globalDiscountInfo).toEqual({ percent: 10, amt: 54.26, discountMethod: 'onTotal' })
    expect(sale_items.map((line) => line.gDiscountPercent)).toEqual([9, 10])
    // Each rate is split into two equal halves: 12 percent of 180 is 21.60, so 10.80 twice. The
    // two totals, 201.60 and 286.74, add up to the sale's 488.34.
    expect(sales_info.taxDetailed).toEqual({
      12: { taxable: 180, total: 201.6, taxes: { 'CGST-6': 10.8, 'SGST-6': 10.8 } },
      18: { taxable: 243, total: 286.74, taxes: { 'CGST-9': 21.87, 'SGST-9': 21.87 } },
    })
    expect(shop.get<SaleReturn>('saleReturn_1').info).toMatchObject({ subtotal: 90, total: 101, parentId: 1 })
    expect(shop.get<Purchase>('receiving_1').receivings_info).toMatchObject({
      subtotal: 850,
      total: 952,
      discount: { amount: 50 },
    })
    expect(shop.get<PurchaseReturn>('receivingReturn_1').info).toMatchObject({ subtotal: 170, total: 190.4 })
    // The quantity is the sum of its stock lines, 7 + 8.
    expect(shop.get<Inventory>('inventory_1')).toMatchObject({
      quantity: 15,
      stock: { 1777519800000: { quantity: 7 }, 1777606200000: { quantity: 8 } },
    })
    // What sale_12 left unpaid is all that this customer owes.
    expect(shop.get<Person>('customer_3').credit_balance).toBe(288.34)
  })
})

it.each(['lodging', 'petrolbunk'] as const)('%s: nothing has an MRP, which no form would show', (kind) => {
  const items = shopOf(kind).ofType<Item>('item')
  // Batches carry prices of their own, so they are checked along with the item.
  const prices = items.flatMap(({ info, batches }) => [info, ...Object.values(batches)])
  expect(prices.filter(({ mrp }) => mrp)).toEqual([])
})

it.each(shopKinds)('%s: stock, credit and prices agree with what was traded', (kind) => {
  const shop = shopOf(kind)
  for (const { _id, quantity, stock, transactions } of shop.ofType<Inventory>('inventory')) {
    const sum = (numbers: number[]) => numbers.reduce((total, number) => total + number, 0)
    expect(sum(Object.values(stock).map((line) => line.quantity)), _id).toBe(quantity)
    // The opening stock counts as a movement too, so the movements add up from zero to what is
    // there now.
    expect(sum(Object.values(transactions).map((move) => move.trans_inventory)), _id).toBe(quantity)
    const { batches } = shop.get<Item>(_id.replace('inventory', 'item'))
    expect(Object.keys(batches).sort(), _id).toEqual(Object.keys(stock).sort())
  }
  const owed: Record<string, number> = {}
  for (const { sales_info, payments } of shop.ofType<Sale>('sale')) {
    const { customer_id, pending_amount, total, sale_time } = sales_info
    // Adds up what each customer left unpaid, to be compared with the balances below.
    owed[customer_id] = (owed[customer_id] ?? 0) + pending_amount
    // A sale on credit also has a payment line for its full amount, so payments cover the total
    // even when money is pending.
    expect(payments.reduce((sum, payment) => sum + payment.payment_amount, 0)).toBeCloseTo(total)
    expect(sale_time).toBeLessThan(today)
  }
  // Balances can be compared with sales alone because the simulation takes goods back only from
  // sales with nothing pending.
  for (const { person_id, credit_balance } of shop.ofType<Person>('customer')) {
    if (person_id) expect(credit_balance).toBeCloseTo(owed[person_id] ?? 0)
  }
})
