// @vitest-environment node
import { beforeEach, describe, expect, it } from 'vitest'
import type { Batch, Item } from '@/documents/item'
import type { Inventory } from '@/documents/stock'
import type { Purchase } from '@/documents/trade'
import { Books } from './books'
import { bookPurchase, buy, undoPurchase, type BoughtBatch, type BoughtLine } from './purchases'
import { linesWithFactor } from './purchasedPrices'
import { sendBack, takeBack } from './returns'
import { sell } from './sales'
import { addBatch, addItem } from './stock'

const employee = { name: 'ravi', displayName: 'Ravi' }
const pay = (payment_amount: number) => [{ payment_type: 'Cash', payment_amount }]
const entry = { time: 1, employee, supplier_id: '', invoice_number: '', roundOffMethod: 'none', pay }

let books: Books
let number: number
/**
 * Read anew at each call, because beforeEach puts fresh books in place and a kept reference could
 * miss what a booking changed.
 */
const item = () => books.get<Item>('item_1')
/**
 * An object lists its key '0' before all others, so this is the opening line even when a purchase
 * has added more batches.
 */
const line = (): Batch => Object.values(item().batches)[0]!
const stock = () => books.get<Inventory>('inventory_1').quantity
/**
 * In this order: what the stock line costs, the price last paid for the item, and what the line
 * sells for. The first is an average, the second is not, so they often differ.
 */
const prices = () => [line().purchasePrice, item().info.purchasePrice, line().sellingPrice]

/**
 * Purchases and sales draw their ids from one counter. Tests that name an id outright, such as
 * parentId 1 or 'receiving_2', hold only as long as the order of bookings before it stays.
 */
const purchase = (bought: Omit<BoughtLine, 'item_id'>, discount?: Parameters<typeof buy>[1]['discount']) =>
  buy(books, { ...entry, receiving_id: ++number, discount, lines: [{ item_id: 1, ...bought }] })
const sale = (quantity: number, stockKey = line().stockKey) =>
  sell(books, { ...entry, sale_id: ++number, lines: [{ item_id: 1, stockKey, quantity }] })
const reject = (old: Purchase) => undoPurchase(books, old, employee)

/** As an edit does it: what is not named stays. */
function edit(stored: Purchase, change: Partial<Purchase['receiving_items'][0]> = {}, batch?: BoughtBatch) {
  // The factor has to be fixed before anything is undone: for lines without one, linesWithFactor
  // works it out from the stock movements of this purchase.
  const old = { ...stored, receiving_items: linesWithFactor(books, stored) }
  undoPurchase(books, old, employee, [])
  const [bought] = old.receiving_items
  // The batch as it is now, not as the purchase typed it. So an edit hands over the expiry date
  // that the line shows, even when a later purchase set it.
  const { batchId, expiry } = item().batches[bought!.stockKey]!
  return bookPurchase(books, {
    ...entry,
    receiving_id: old.receiving_id,
    replaced: old,
    rounding: { method: 'none' },
    lines: [{ line: { ...bought!, ...change }, batch: { batchId, expiry, ...batch } }],
  })
}

beforeEach(() => {
  books = new Books()
  number = 0
  addItem(books, 1, { name: 'Soap', purchasePrice: 100, sellingPrice: 150, mrp: 200 })
  addBatch(books, 1, { stockKey: '0', quantity: 10 }, { time: 0, user: employee, comment: 'Opening stock' })
})

describe('what goods cost', () => {
  it('is their average with what was there, discounts taken off', () => {
    // Both discounts together bring 250 down to 200, so the line costs (10 × 100 + 10 × 200) / 20
    // = 150. The item keeps the 250 that was typed.
    purchase({ quantity: 10, purchasePrice: 250, discount: 10 }, { method: 'onTaxable', percent: 10 })
    expect(prices()).toEqual([150, 250, 150])
    expect(sale(2).sales_info.cost).toBe(300)
    // Free goods halve the average, as 18 at 150 meet 18 at 0, but paidPrices skips them, so the
    // item stays at 250.
    purchase({ quantity: 18, purchasePrice: 0 })
    expect(prices()).toEqual([75, 250, 150])
  })

  it('loses the share of what is rejected, goes back or is corrected', () => {
    const first = purchase({ quantity: 10, purchasePrice: 200 })
    // Held are 20 at 150 by now: (20 × 150 + 20 × 300) / 40 = 225.
    const second = purchase({ quantity: 20, purchasePrice: 300 })
    expect(prices()).toEqual([225, 300, 150])
    edit(second)
    expect(prices()).toEqual([225, 300, 150])
    // At 150 the shares are 10 × 100, 10 × 200 and 20 × 150, which make 6000 / 40 = 150.
    edit(second, { purchasePrice: 150 })
    expect(prices()).toEqual([150, 150, 150])
    // The 10 at 200 leave, and 4000 / 30 remains. Only the cost share shrinks; the item's price
    // history keeps this purchase, which is why 200 comes back below.
    sendBack(books, { id: 1, time: 1, employee, parentId: 1, quantities: { 1: 10 }, comment: '' })
    expect(line().purchasePrice).toBeCloseTo(400 / 3)
    expect(first.bReturned).toBe(true)
    reject(books.get('receiving_2'))
    expect(prices()).toEqual([100, 200, 150])
  })

  it('comes back with what customers bring back, and leaves with what goes to the supplier', () => {
    const sold = sale(10)
    // Nothing is held when these arrive, so the line costs 200 flat and the old 100 has no weight
    // until customers bring goods back.
    const bought = purchase({ quantity: 10, purchasePrice: 200 })
    const back = (id: number, parentId: number, quantity: number) => ({
      id,
      time: 1,
      employee,
      parentId,
      quantities: { 1: quantity },
      comment: '',
    })
    takeBack(books, back(1, sold.sale_id, 5))
    expect(line().purchasePrice).toBeCloseTo(500 / 3)
    takeBack(books, back(2, sold.sale_id, 5))
    expect(line().purchasePrice).toBeCloseTo(150)
    sale(10)
    // takeCost scales the 4 up to the size of the shares: 4 × 20 / 10 = 8 of the 10 bought,
    // leaving (10 × 100 + 2 × 200) / 12, the same as 700 / 6.
    sendBack(books, back(1, bought.receiving_id, 4))
    // Five of each were left.
    expect(line().purchasePrice).toBeCloseTo(700 / 6)
  })

  it('is taxed as the whole pack was', () => {
    const rates = [
      { min: 0, max: 1000, percent: 5 },
      { min: 1001, max: 9000, percent: 25 },
    ]
    books.add({ _id: 'slab_1', taxName: 'IGST', rates })
    Object.assign(item().info, { bPPTaxInclusive: true, purchaseSlab: 1, conversionFactor: 10 })
    purchase({ quantity: 9, purchasePrice: 1250, discount: 50 })
    // The rate follows the pack price of 1250, so 25 percent is taken out of each piece at 62.5,
    // though 62.5 alone would fall under 5 percent. The opening pieces, at 100, hold 5 percent.
    const cost = (10 * (100 / 1.05) + 90 * (62.5 / 1.25)) / 100
    expect(sale(100).sale_items[0]!.purchasePrice).toBeCloseTo(cost)
  })

  it('holds the tax of its day, through later rates, other purchases and returns', () => {
    const tax = { _id: 'tax_1', name: 'GST', percent: 18 }
    books.add(tax)
    Object.assign(item().info, { bPPTaxInclusive: true, purchaseTaxes: [1] })
    purchase({ quantity: 10, purchasePrice: 118 })
    // Each call sells a piece. Two calls and the sale of 8 bring 20 down to 10, which is what
    // makes the next purchase of 10 weigh exactly half.
    const cost = () => sale(1).sale_items[0]!.purchasePrice
    const old = (100 / 1.18 + 100) / 2
    expect(cost()).toBeCloseTo(old)
    // The books see this change too: the later 256 holds 28 percent and so costs 200 without tax.
    tax.percent = 28
    expect(cost()).toBeCloseTo(old)
    const sold = sale(8)
    const later = purchase({ quantity: 10, purchasePrice: 256 })
    expect(cost()).toBeCloseTo((old + 200) / 2)
    reject(later)
    expect(cost()).toBeCloseTo(old)
    takeBack(books, {
      id: 1,
      time: 1,
      employee,
      parentId: sold.sale_id,
      quantities: { 1: 8 },
      comment: '',
    })
    expect(cost()).toBeCloseTo(old)
  })

  it('stays when only the comment of goods that are sold is changed', () => {
    const first = purchase({ quantity: 10, purchasePrice: 200 })
    sale(20)
    purchase({ quantity: 5, purchasePrice: 300 })
    // With everything sold, the shares of the first 20 have nothing left and weigh 0, so booking
    // this one again must not bring them back into the average.
    edit(first)
    expect(prices()).toEqual([300, 300, 150])
  })

  it('counts what a corrected quantity adds or takes as goods that were never sold', () => {
    const mistyped = purchase({ quantity: 10, purchasePrice: 200 })
    sale(16)
    // Of 20 pieces 4 are left, two of each cost. The 90 that are added all count as unsold, which
    // gives 92 at 200.
    edit(mistyped, { quantity_purchased: 100 })
    expect(line().purchasePrice).toBeCloseTo((2 * 100 + 92 * 200) / 94)
    sale(94)
    edit(books.get('receiving_1'), { quantity_purchased: 101 })
    expect(line().purchasePrice).toBeCloseTo(200)
  })

  it('is the latest price where nobody wants averages', () => {
    const [bought] = purchase({ quantity: 1, purchasePrice: 120 }).receiving_items
    const lines = [{ line: { ...bought!, purchasePrice: 200, stockKey: '' }, batch: {} }]
    const rounding = { method: 'none' }
    // Without averages the held quantity counts as 0, so older shares lose their weight. Once this
    // purchase is rejected no weight remains, and averageOf falls back to the last share's cost,
    // 120.
    const latest = bookPurchase(books, { ...entry, receiving_id: 9, lines, rounding, averages: false })
    expect(line().purchasePrice).toBe(200)
    reject(latest)
    expect(line().purchasePrice).toBe(120)
  })
})

describe('selling prices', () => {
  it('change where they are typed, and come back with a rejected purchase', () => {
    const typo = purchase({ quantity: 1, purchasePrice: 100, batch: { sellingPrice: 10 } })
    purchase({ quantity: 1, purchasePrice: 100 })
    expect([line().sellingPrice, item().info.sellingPrice]).toEqual([10, 10])
    // The first typed price also recorded the 150 it replaced, under receiving_id 0, and that
    // entry is what is left to return to.
    reject(typo)
    expect([line().sellingPrice, item().info.sellingPrice]).toEqual([150, 150])
  })

  it('leave the item with the line that they were typed on', () => {
    const [one, other] = ['B1', 'B2'].map((batchId) => ({
      item_id: 1,
      quantity: 1,
      purchasePrice: 100,
      batch: { batchId },
    }))
    Object.assign(one!.batch, { sellingPrice: 999 })
    const stored = buy(books, { ...entry, receiving_id: 1, lines: [one!, other!] })
    expect(item().info.sellingPrice).toBe(999)
    undoPurchase(books, stored, employee, [])
    const lines = [{ line: stored.receiving_items[1]!, batch: { batchId: 'B2' } }]
    // The line with 999 is gone from the purchase, and the one that stays was not sold at that
    // price, so the item gives it up.
    bookPurchase(books, { ...entry, receiving_id: 1, replaced: stored, rounding: { method: 'none' }, lines })
    expect([item().info.sellingPrice, item().info.purchasePrice]).toEqual([150, 100])
  })

  it('stay the item’s when another line goes, though their batch was priced anew', () => {
    const lines = [{ sellingPrice: 999 }, {}].map((typed, at) => ({
      item_id: 1,
      quantity: 1,
      purchasePrice: 100,
      batch: { batchId: `B${at}`, ...typed },
    }))
    const stored = buy(books, { ...entry, receiving_id: 1, lines })
    Object.values(item().batches).find(({ batchId }) => batchId === 'B0')!.sellingPrice = 950
    // The edit books only the first line again, so B1 goes. The 999 is still in the price history
    // of B0, and that keeps it on the item despite the 950.
    edit(stored)
    expect(item().info.sellingPrice).toBe(999)
  })

  it('stay when they were changed since', () => {
    const old = purchase({ quantity: 1, purchasePrice: 100, batch: { sellingPrice: 118.5 } })
    for (const priced of [item().info, line()]) priced.sellingPrice = 125
    edit(old)
    expect(line().sellingPrice).toBe(125)
    // The 125 set by hand matches no remembered price, so changePrices records it before the 130.
    // That is how it can return when both purchases are gone.
    const later = purchase({ quantity: 1, purchasePrice: 100, batch: { sellingPrice: 130 } })
    reject(books.get(old._id))
    expect(line().sellingPrice).toBe(130)
    reject(later)
    expect([line().sellingPrice, item().info.sellingPrice]).toEqual([125, 125])
  })
})

describe('pack sizes', () => {
  beforeEach(() => void (item().info.conversionFactor = 10))

  it.each(['as they are stored now', 'as they were stored before'])('are those of the day, %s', (age) => {
    const old = purchase({ quantity: 5, purchasePrice: 1000 })
    const other = purchase({ quantity: 2, purchasePrice: 1000 })
    if (age.endsWith('before')) {
      // Without the stored factor it has to come from the movements: 50 pieces for 5 packs make
      // 10, not the 15 the item has by then.
      for (const { receiving_items } of [old, other]) delete receiving_items[0]!.conversionFactor
      delete line().costShares
      delete item().priceChanges
    }
    item().info.conversionFactor = 15
    expect(stock()).toBe(80)
    sendBack(books, { id: 1, time: 1, employee, parentId: 2, quantities: { 1: 1 }, comment: '' })
    expect(stock()).toBe(70)
    const edited = edit(old, { quantity_purchased: 4 })
    expect(stock()).toBe(60)
    expect(sale(1).sales_info.cost).toBe(100)
    // A pack of 10 at 1200 makes 120 a piece: (40 × 120 + 20 × 100) / 60 is 113.33, or 1133.33 a
    // pack.
    edit(edited, { purchasePrice: 1200 })
    // Where nothing is known of the others, the correction holds for all that is there.
    expect(line().purchasePrice).toBeCloseTo(age.endsWith('now') ? 1133.33 : 1200, 1)
    reject(edited)
    expect(stock()).toBe(19)
  })
})

it('sends nothing back that is no longer there', () => {
  purchase({ quantity: 5, purchasePrice: 100 })
  sale(12)
  const quantities = { 1: 4 }
  expect(() => sendBack(books, { id: 1, time: 1, employee, parentId: 1, quantities, comment: '' })).toThrow(
    'Only 3 of Soap can go back: the rest is sold',
  )
})

describe('a corrected batch number', () => {
  const stockOf = () =>
    Object.values(item().batches).map(({ batchId, stockKey }) => [
      batchId,
      books.get<Inventory>('inventory_1').stock[stockKey]!.quantity,
    ])
  const bought = (batchId: string, purchasePrice = 100) =>
    purchase({ quantity: 10, purchasePrice, batch: { batchId } })

  it('renames the batch that was sold from', () => {
    const old = bought('B1')
    sale(4, old.receiving_items[0]!.stockKey)
    edit(old, {}, { batchId: 'B2' })
    expect(stockOf().slice(1)).toEqual([['B2', 6]])
  })

  it('takes what was sold along to a batch that is there', () => {
    const old = bought('B1')
    bought('B2', 200)
    sale(4, old.receiving_items[0]!.stockKey)
    // B1 has no other goods to cover the 4 sold, so they move too: 6 unsold at 100 join 10 at 200.
    edit(old, {}, { batchId: 'B2' })
    expect(stockOf().slice(1)).toEqual([
      ['B1', 0],
      ['B2', 16],
    ])
    expect(Object.values(item().batches).at(-1)!.purchasePrice).toBe((6 * 100 + 10 * 200) / 16)
  })

  it('leaves the batch that was meant by mistake the date that it had', () => {
    const dates = () => Object.values(item().batches).map(({ expiry }) => expiry?.slice(0, 4))
    purchase({ quantity: 10, purchasePrice: 100, batch: { batchId: 'B1', expiry: '2027-06-30' } })
    const batch = { batchId: 'B1', expiry: '2028-05-31' }
    const mistyped = purchase({ quantity: 10, purchasePrice: 100, batch })
    expect(dates()).toEqual([undefined, '2028'])
    const corrected = edit(mistyped, {}, { batchId: 'B2' })
    expect(dates()).toEqual([undefined, '2027', '2028'])
    edit(corrected, {}, batch)
    reject(books.get(mistyped._id))
    expect(dates()[1]).toBe('2027')
  })

  it('leaves a batch the date that later goods confirm', () => {
    const [first, ...others] = [2028, 2027, 2027].map((year) =>
      purchase({ quantity: 10, purchasePrice: 100, batch: { batchId: 'B1', expiry: `${year}-01-20` } }),
    )
    const date = () => Object.values(item().batches).at(-1)!.expiry
    reject(others[0]!)
    expect(date()).toBe('2027-01-20')
    // An edit hands over the date the line shows, here 2027. It must not count as a confirmation,
    // or 2027 would outlive both purchases that typed it.
    edit(first!, { quantity_purchased: 8 })
    reject(others[1]!)
    expect(date()).toBe('2028-01-20')
  })

  it('leaves the goods of other purchases under theirs, and takes the selling price along', () => {
    bought('B1')
    const old = bought('B1')
    sale(4, old.receiving_items[0]!.stockKey)
    item().info.sellingPrice = 160
    // Here the other purchase covers the 4 sold, so all 10 move and B1 keeps 20 - 4 - 10 = 6. The
    // new batch sells at 150 as before, not at the item's new 160.
    edit(old, {}, { batchId: 'B2' })
    expect(stockOf().slice(1)).toEqual([
      ['B1', 6],
      ['B2', 10],
    ])
    expect(Object.values(item().batches).at(-1)!.sellingPrice).toBe(150)
  })
})
