// @vitest-environment node
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it } from 'vitest'
import type { ItemInfo } from '@/documents/item'
import type { SettingsDocument } from '@/documents/settingsDocument'
import type { SaleState } from '@/documents/openSale'
import type { Inventory } from '@/documents/stock'
import type { Person } from '@/documents/person'
import type { Sale, StoredSaleLine } from '@/documents/trade'
import { Books } from './books/books'
import { saleSums } from './books/sales'
import { salesTaxes } from './books/taxes'
import type { Doc } from './storage/store'
import { storedDocument } from './testing'
import { useTestShop } from './useTestShop'

/**
 * Both objects stay the same for the whole run, while the hooks fill `shop` anew before each test.
 * Its fields, such as the folder, have to be read inside a test: here they are still undefined.
 */
const { shop, admin: client } = useTestShop()

/**
 * The status is dropped and a refusal does not throw: its body, a text or an object with a
 * message, comes back in place of a state. Tests that need the status use client.call directly.
 */
const till = async (method: string, key: string, record?: object) =>
  (await client.call<SaleState>(method, `sales/${key}`, record)).body
const add = (item: number | string, more = {}) => till('POST', 'additemRestApi', { item, ...more })
const edit = (line: object) => till('POST', 'editItemRestApi', line)
const pay = (payment_type: string, amount_tendered: number | string) =>
  till('POST', 'add_paymentRestApi', { payment_type, amount_tendered })
/**
 * The settings go back whole, and each section named in `sections` takes the place of the one that
 * was read. To keep the other fields of a section, the caller has to spread them in, as the test
 * of the customer's message does.
 */
const changeSettings = async (sections: object) => {
  const { body } = await client.call('GET', 'applicationSettings/getApplicationSettings')
  await client.call('PUT', 'applicationSettings/updateApplicationSettings', { ...body, ...sections })
}

/** 3 Cough syrup at 100 without tax and 10 % off, 2 Paracetamol at 112 with tax. */
async function fillCart() {
  const { cart } = await add(3)
  await edit({ ...cart[0], quantity: '3', discount: 10 })
  // The stockKey picks the batch. A second add of the same batch raises the quantity of its line,
  // so the cart ends with two lines and the next new item becomes cart[2].
  await add(1, { stockKey: '1777519800000' })
  return add(1, { stockKey: '1777519800000' })
}

const figures = (state: SaleState) => [
  state.noTaxNoDiscountNoCharges,
  state.discount,
  state.discounted_subtotal,
  state.totalTax,
  state.total,
]

// Without a bill discount, 300 - 30 + 200 is 470, and 18 % on 270 plus 12 % on 200 make 72.6 of
// tax. 10 % "onTotal" takes a tenth off 470, off the tax and off 542.6, hence 54.26. "other" takes
// 10 % of the 500 before discounts: the syrup gets 20 % off, and tax is due on 240 and 180.
// Rounding changes the total alone.
it.each([
  ['onTotal', 'none', 0, [500, 30, 470, 72.6, 542.6], 0],
  ['onTotal', 'none', 10, [500, 77, 423, 65.34, 488.34], 54.26],
  ['other', 'none', 10, [500, 80, 420, 64.8, 484.8], 50],
  ['onTotal', 'round', 10, [500, 77, 423, 65.34, 488], 54.26],
  ['onTotal', 'downward', 10, [500, 77, 423, 65.34, 488], 54.26],
  ['onTotal', 'upward', 10, [500, 77, 423, 65.34, 489], 54.26],
])(
  'prices a cart: discount %s, rounding "%s", %i percent',
  async (method, roundOffMethod, value, sums, amt) => {
    await changeSettings({
      salesConfig: { discountMethod: method },
      numberFormat: { roundOffMethod, decimalDigits: 3 },
    })
    await fillCart()
    const state = await till('POST', 'setGlobalDiscount', { value, bPercent: true })
    expect(figures(state)).toEqual(sums)
    expect(state.globalDiscountInfo).toEqual({ percent: value, amt })
  },
)

it('takes a discount off as the amount that was typed, whatever the cart holds', async () => {
  // Compares what the bill really lost with the amount that the server reports. toFixed drops the
  // dust of binary fractions.
  const off = async (state: SaleState | Promise<SaleState>) => {
    const { totalNoSpotDiscount, total, globalDiscountInfo } = await state
    return [Number((totalNoSpotDiscount - total).toFixed(2)), globalDiscountInfo.amt]
  }
  await fillCart()
  expect(await off(till('POST', 'setGlobalDiscount', { value: 8, bPercent: false }))).toEqual([8, 8])
  const { cart } = await add(2)
  // Forty pieces raise the total far above what it was when the 8 was typed: a discount kept as a
  // percentage would grow with it.
  expect(await off(edit({ ...cart[2], quantity: 40 }))).toEqual([8, 8])
  await pay('Cash', 10_000)
  const { sale_id } = await till('POST', 'completeSaleRestApi', {})
  const saleId = sale_id!.replace('POS ', '')
  // Opens the finished sale again, so the 8 also has to survive being stored.
  await till('PUT', 'initSalesEdit', { saleId })
  expect(await off(till('POST', 'DeleteItemFromCartRestApi', { item: 3 }))).toEqual([8, 8])
  // From the last line to the first, because the lines are numbered anew after each deletion. An
  // emptied cart forgets the discount, so the next item sells at its full price.
  for (const item of [2, 1]) await till('POST', 'DeleteItemFromCartRestApi', { item })
  expect(await off(add(2))).toEqual([0, 0])
})

it('begins new bills with the discount that everybody gets, and tells the customer of the finished one', async () => {
  // A till that waits for its next customer.
  await till('GET', 'getSalesRestApi')
  const { body } = await client.call<SettingsDocument>('GET', 'applicationSettings/getApplicationSettings')
  const { discount, enableSMS } = body
  // The empty bill was begun under the old settings and still has to take up the new default.
  await changeSettings({
    discount: { ...discount, defaultSalesDiscount: '10' },
    enableSMS: { ...enableSMS, value: true, afterSale: true, toCustomer: true },
    numberFormat: { roundOffMethod: 'none', decimalDigits: 'two' },
  })
  expect(await fillCart()).toMatchObject({ total: 488.34, globalDiscountInfo: { percent: 10 } })
  await till('POST', 'setGlobalDiscount', { value: 0, bPercent: true })
  // A 0 set by hand counts as a choice: the default of 10 must not come back with the next item.
  expect((await add(3)).globalDiscountInfo.percent).toBe(0)
  const { total } = await till('POST', 'setGlobalDiscount', { value: 10, bPercent: true })
  await pay('Cash', total)
  await till('POST', 'completeSaleRestApi', { wcInfo: { name: 'Uma', phone_number: '98000 00077' } })
  const outbox = join(shop.folder, 'outbox')
  const messages = readdirSync(outbox).map((name) => readFileSync(join(outbox, name), 'utf8'))
  // The list is compared as a whole, so exactly one message may be there. The typed space is gone
  // from the phone number.
  expect(messages).toEqual([
    expect.stringMatching(
      new RegExp(`^To: 9800000077\\n\\nDear Uma, Your bill is Rs. ${total} against Invoice INV`),
    ),
  ])
})

it('takes all of a discount off where some goods are free already', async () => {
  await changeSettings({ salesConfig: { discountMethod: 'onTaxable' } })
  const { cart } = await fillCart()
  // With the syrup free, the 200 of the other line is all that is left. The whole 50 has to come
  // off that line, down to 150; a share given to the free one would be lost.
  const before = await edit({ ...cart[0], discount: 100 })
  const { discounted_subtotal } = await till('POST', 'setGlobalDiscount', { value: 50, bPercent: false })
  expect(before.discounted_subtotal - discounted_subtotal).toBeCloseTo(50, 2)
})

it('sells in parts and on credit: the stock falls, the customer owes, the till is empty', async () => {
  const stock = async () => storedDocument<Inventory>(shop, 'maindb', 'inventory_3')
  const before = await stock()
  await fillCart()
  await till('POST', 'addCustomer2SaleRestApi', { customer_id: '3' })
  await pay('Cash', 540)
  // The balance ends at 290.94 with 2.60 more on it, so 288.34 was owed before: another 50 would
  // make 338.34, above the limit of 300. The refused payment leaves 2.60 to pay.
  expect(await pay('Sale on credit', 50)).toContain('above the credit limit')
  const paid = await pay('Sale on credit', '2.60')
  expect(paid).toMatchObject({ payments_cover_total: 1, amount_due: 0, customer_credit_limit: 300 })

  const timeStamp = '2026-06-01T05:00:00.000Z'
  const done = await till('POST', 'completeSaleRestApi', {
    timeStamp,
    comment: 'gift',
    print_after_sale: true,
  })
  expect(done).toMatchObject({ total: 542.6, customer: 'Anu Rao', sale_time: timeStamp, comment: 'gift' })
  // 05:00 UTC is written as 10:30, five and a half hours ahead. The document below holds the same
  // moment in milliseconds.
  expect(done.transaction_time).toBe('2026-06-01 10:30:00')

  const id = Number(done.sale_id!.replace('POS ', ''))
  const sale = await storedDocument<Sale>(shop, 'maindb', `sale_${id}`)
  expect(sale).toMatchObject({
    sale_id: id,
    payments: [
      { payment_type: 'Cash', payment_amount: 540 },
      { payment_type: 'Sale on credit', payment_amount: 2.6 },
    ],
    sales_info: { total: 542.6, pending_amount: 2.6, customer_id: '3', sale_time: Date.parse(timeStamp) },
  })
  expect(sale.sale_items[0]).not.toHaveProperty('mrp')
  const after = await stock()
  expect(after.quantity).toBe(before.quantity - 3)
  expect(Object.values(after.transactions).at(-1)).toMatchObject({
    trans_comment: `POS ${id}`,
    trans_inventory: -3,
  })
  expect(await storedDocument<Person>(shop, 'maindb', 'customer_3')).toMatchObject({ credit_balance: 290.94 })
  expect(await till('GET', 'getSalesRestApi')).toMatchObject({ cart: [], payments: [], total: 0 })
})

it('tells on each line what invoices say of goods, and stores none of it', async () => {
  const facts = { item_number: '8901001', hsn: '3004', batchId: 'B1' }
  const { total } = await add(1, { stockKey: '1777519800000' })
  const { sale_id, cart } = await till('POST', 'quickSaleRestApi', { amount_tendered: total })
  expect(cart).toMatchObject([facts])
  const id = sale_id!.replace('POS ', 'sale_')
  // The stored line has no hsn, yet the printed sale shows it: it is looked up when the sale is
  // read.
  expect((await till('GET', 'printSaleRestApi', { saleId: id })).cart).toMatchObject([facts])
  const { sale_items } = await storedDocument<Sale>(shop, 'maindb', id)
  expect(Object.keys(sale_items[0]!)).not.toEqual(expect.arrayContaining(['hsn']))
})

it('adds by id, kit and code, takes off again, and keeps the line numbers without gaps', async () => {
  await add(2)
  await add('KIT 3')
  await add('08901002')
  const state = await add('C100')
  // Four adds make three lines: goods that are in the cart already raise the quantity of their
  // line, whichever way they were named.
  expect(state.cart.map(({ line, item_id, quantity }) => [line, item_id, quantity])).toEqual([
    [1, 2, 2],
    [2, 1, 2],
    [3, 3, 1],
  ])
  await till('POST', 'removeitemRestApi', { item: 1 })
  expect((await till('POST', 'removeitemRestApi', { item: 1 })).cart).toMatchObject([
    { line: 1 },
    { line: 2 },
  ])
  // Deleting takes the line with both its pieces at once, which leaves item 3.
  expect((await till('POST', 'DeleteItemFromCartRestApi', { item: 1 })).cart).toMatchObject([{ item_id: 3 }])
  expect(await add('nothing')).toBe('There is no item "nothing"')
})

it('names the kit that has to be edited when one of its items is gone', async () => {
  await client.call('DELETE', 'items/delete', { item: { item_id: 1 } })
  expect(await add('KIT 3')).toMatch(/^Paracetamol in Cold pack is no longer .* edit Cold pack/)
})

it('sells the batch that expires first where none is named, as with kits, and none that is empty', async () => {
  // Neither the order of entry nor the date alone gives the right answer: EMPTY would expire first
  // but holds nothing, and OLD has expired. SOON gives its 2 pieces, and the third comes from
  // LATER.
  const batches: [string, number, string][] = [
    ['EMPTY', 0, '2090-01-31'],
    ['OLD', 5, '2020-01-31'],
    ['LATER', 5, '2092-01-31'],
    ['SOON', 2, '2091-01-31'],
  ]
  const initialStock = batches.map(([batchId, quantity, expiry]) => ({ batchId, quantity, expiry }))
  const item = { name: 'Drops', categoryId: 1, sellingPrice: 9, hasBatchNumber: true, initialStock }
  const { item_id } = (await client.call<{ item_id: number }>('POST', 'items/create', { item })).body
  for (let piece = 0; piece < 2; piece++) await add(item_id)
  expect((await add(item_id)).cart).toMatchObject([
    { batchId: 'SOON', quantity: 2 },
    { batchId: 'LATER', quantity: 1 },
  ])
})

it('books taxes on charges under the names of those taxes, so that they add up', () => {
  const gst = ['CGST', 'SGST'].map((name) => ({ name, percent: 9 }))
  const charged = {
    item_id: 1,
    quantity_purchased: 2,
    sellingPrice: 118,
    bSPTaxInclusive: true,
    purchasePrice: 80,
    discount_percent: 10,
    gDiscountPercent: 5,
    itemTaxList: gst,
    chargesList: [{ name: 'Service', percent: 2 }],
    chargesTaxList: gst,
  } as StoredSaleLine
  // 118 with 18 % tax is 100 without. Two pieces less 10 + 5 % make 170, and the 2 % charge adds
  // 3.40: 173.40. Each tax is 9 % of that, 15.606, and both are 31.212. Each figure is rounded on
  // its own, so the shown halves add up to 31.22 beside a Total of 31.21.
  expect(saleSums([charged], { method: 'none' })).toMatchObject({
    taxes: { CGST: 15.61, SGST: 15.61, IGST: 0, Total: 31.21 },
    total: 204.61,
  })
})

// 1000.5 lies between the two slabs and takes the upper rate, 2500 still belongs to its slab, and
// a price above the last slab keeps the last rate.
it.each([
  [500, 5],
  [1000.5, 12],
  [2500, 12],
  [99_999, 12],
])('taxes goods of a slab at any price: %f', (price, percent) => {
  const rates = [
    { min: 0, max: 1000, percent: 5 },
    { min: 1001, max: 2500, percent: 12 },
  ]
  const books = new Books([{ _id: 'slab_1', taxName: 'IGST', rates } as Doc])
  // salesSlab 1 leads to the document "slab_1"; the item names no taxes of its own.
  const info = { salesTaxes: [], salesSlab: 1 } as unknown as ItemInfo
  expect(salesTaxes(books, info, price).itemTaxList).toEqual([{ name: 'IGST', percent }])
})

it('gives change on cash only, and books what stays', async () => {
  await add(2)
  expect(await pay('Debit Card', 100)).toMatchObject({ amount_due: -41 })
  // The price is 59, so the card is 41 over, and the sale cannot be completed until that payment
  // is taken away.
  expect(await client.call('POST', 'sales/completeSaleRestApi', {})).toMatchObject({ status: 400 })
  // The query encodes the percent sign once more, so the handler receives "Debit%20Card" and has
  // to decode it itself.
  await till('GET', 'delete_paymentRestApi', { payment_id: 'Debit%20Card' })
  await pay('Debit Card', 50)
  const quick = { payment_type: 'Cash', amount_tendered: 59, bQuickOrder: false }
  const done = await till('POST', 'quickSaleRestApi', quick)
  // The 50 by card and the 59 in cash must not add up to 109.
  expect(done).toMatchObject({ payments_total: 59, amount_change: 0 })
  expect(await client.call('POST', 'sales/quickSaleRestApi', quick)).toMatchObject({
    status: 400,
    body: { message: 'The sale is empty' },
  })

  await add(2)
  await pay('Cash', 100)
  const changed = await till('POST', 'completeSaleRestApi', {})
  // The reply shows the 100 handed over and the 41 given back, while the document keeps the 59
  // that stay in the till.
  expect(changed).toMatchObject({ payments: [{ payment_amount: 100 }], amount_change: 41 })
  const sale = await storedDocument<Sale>(shop, 'maindb', changed.sale_id!.replace('POS ', 'sale_'))
  expect(sale.payments).toEqual([{ payment_type: 'Cash', payment_amount: 59 }])
})
