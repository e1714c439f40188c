// @vitest-environment node
import { expect, it } from 'vitest'
import type { Person } from '@/documents/person'
import type { Inventory } from '@/documents/stock'
import type { Purchase, PurchaseReturn, Sale, SaleReturn } from '@/documents/trade'
import { storedDocument } from './testing'
import { useTestShop } from './useTestShop'

const { shop, admin: client } = useTestShop()

const stored = <T>(id: string) => storedDocument<T>(shop, 'maindb', id)
/**
 * Hands back the body alone. giveBack below calls the client directly, because its tests look at
 * the status too.
 */
const post = async <T = { sale_id: string }>(key: string, record: object) =>
  (await client.call<T>('POST', key, record)).body

/**
 * Sells item 3 to customer 3 through the same requests as the till and returns the number of the
 * sale. The price is before tax: at 18 percent, two pieces at 100 come to 236, which the payments
 * have to cover.
 */
async function sell(quantity: number, price: number, payments: Record<string, number>): Promise<number> {
  const { cart } = await post<{ cart: object[] }>('sales/additemRestApi', { item: 3 })
  // The added line is sent back with quantity and price replaced, as an edit names its line.
  await post('sales/editItemRestApi', { ...cart[0], quantity, price })
  await post('sales/addCustomer2SaleRestApi', { customer_id: '3' })
  for (const [payment_type, amount_tendered] of Object.entries(payments)) {
    await post('sales/add_paymentRestApi', { payment_type, amount_tendered })
  }
  // 'POS 12' gives 12, which is also the end of the document's id, sale_12.
  return Number((await post('sales/completeSaleRestApi', {})).sale_id.replace('POS ', ''))
}

/**
 * Returns pieces of the first line. The total is the sum of the payments, so a test sets the worth
 * of a return just by the amounts it pays out.
 */
const giveBack = (parentId: number, quantity: number, amounts: Record<string, number>, kind = 'sales') => {
  const payments = Object.entries(amounts).map(([payment_type, payment_amount]) => ({
    payment_type,
    payment_amount,
  }))
  const total = payments.reduce((sum, { payment_amount }) => sum + payment_amount, 0)
  const request = { parentId, items: [{ line: 1, quantity }], payments, total, comment: 'damaged' }
  return client.call<{ message: string }>('POST', `${kind}/completeReturn`, request)
}

it('gives back what was paid, never more, however each return is rounded', async () => {
  const { body: settings } = await client.call('GET', 'applicationSettings/getApplicationSettings')
  const save = (numberFormat: object) =>
    client.call('PUT', 'applicationSettings/updateApplicationSettings', { ...settings, numberFormat })
  await save({ roundOffMethod: 'upward', decimalDigits: 2 })
  // 10.10 with tax, three times: 31 after rounding.
  const id = await sell(3, 10.1 / 1.18, { Cash: 31 })
  // The returns are made under another rounding than the sale, which must not let them add up to
  // more than the 31 paid.
  await save({ roundOffMethod: 'none', decimalDigits: 2 })

  // One piece is worth 10.10: 11 may be given back for it, but not 12.
  expect(await giveBack(id, 1, { Cash: 12 })).toMatchObject({ status: 400 })
  expect(await giveBack(id, 1, { Cash: 11 })).toMatchObject({ status: 200 })
  expect(await giveBack(id, 1, { Cash: 11 })).toMatchObject({ status: 200 })
  // Two of the three pieces are back by now, so the quantity is refused whatever the amount.
  expect(await giveBack(id, 2, { Cash: 9 })).toMatchObject({
    body: { message: 'Only 1 of Cough syrup can still be returned' },
  })
  // The last piece gets what is left: 31 - 11 - 11 = 9.
  expect(await giveBack(id, 1, { Cash: 11 })).toMatchObject({
    body: { message: 'This return is worth 9, not more' },
  })
  expect(await giveBack(id, 1, { Cash: 9 })).toMatchObject({ status: 200 })

  const sale = await stored<Sale>(`sale_${id}`)
  expect(sale).toMatchObject({ bReturned: true, sales_info: { total: 31 } })
  // The sale lists its returns in mods. There are three, so the refused attempts left none behind.
  const returns = await Promise.all(sale.mods.map((mod) => stored<SaleReturn>(`saleReturn_${mod}`)))
  expect(returns.map(({ info }) => info.total)).toEqual([11, 11, 9])
  expect(returns[0]).toMatchObject({ info: { invoicePrefix: 'SR', customer_id: '3', parentId: id } })
})

it('counts what was given back, less than the goods are worth where the shop keeps a charge', async () => {
  const id = await sell(2, 100, { Cash: 236 })
  // One piece is worth 118 with tax. Paying out 106.20 leaves 11.80, which is stored as the
  // returnCharge.
  expect(await giveBack(id, 1, { Cash: 106.2 })).toMatchObject({ status: 200 })
  const [mod] = (await stored<Sale>(`sale_${id}`)).mods
  expect((await stored<SaleReturn>(`saleReturn_${mod}`)).info).toMatchObject({
    subtotal: 100,
    total: 106.2,
    returnCharge: 11.8,
  })
  // The charge kept before does not raise the worth of the second piece: 129.80 of the payment is
  // still there, yet more than 118 is refused.
  expect(await giveBack(id, 1, { Cash: 119 })).toMatchObject({ status: 400 })
  expect(await giveBack(id, 1, { Cash: 118 })).toMatchObject({ status: 200 })
})

it('takes credit back up to what is open on the bill; the bill itself stays', async () => {
  const owed = async () => (await stored<Person>('customer_3')).credit_balance
  const quantity = async () => (await stored<Inventory>('inventory_3')).quantity
  // Read before the sale, so the end can be compared with the start without fixed numbers.
  const before = [await owed(), await quantity()]
  // Of the 236, 10 stay owed. The first return takes 8 of them back, so the second can take 2 and
  // not 3.
  const id = await sell(2, 100, { 'Sale on credit': 10, Cash: 226 })
  expect(await giveBack(id, 1, { 'Sale on credit': 8, Cash: 110 })).toMatchObject({ status: 200 })
  expect(await giveBack(id, 1, { 'Sale on credit': 3, Cash: 115 })).toMatchObject({
    body: { message: 'Only 2 is still open on this bill' },
  })
  expect(await giveBack(id, 1, { 'Sale on credit': 2, Cash: 116 })).toMatchObject({ status: 200 })
  // The bill keeps the 10 it was made with, although nothing of it is open any more.
  expect((await stored<Sale>(`sale_${id}`)).sales_info.pending_amount).toBe(10)
  // With both pieces back and all credit cancelled, debt and stock are where they began.
  expect([await owed(), await quantity()]).toEqual(before)
})

it('sends goods back to the supplier at what they cost', async () => {
  expect(await giveBack(1, 9, { Cash: 100 }, 'receivings')).toMatchObject({
    body: { message: 'Only 8 of Paracetamol can still be returned' },
  })
  // One piece costs 85 before tax and 95.20 with 12 percent on top.
  expect(await giveBack(1, 1, { Cash: 95.2 }, 'receivings')).toMatchObject({ status: 200 })
  // The newest return stands last in mods, so this works even if the purchase had returns before.
  const id = (await stored<Purchase>('receiving_1')).mods.at(-1)
  expect(await stored<PurchaseReturn>(`receivingReturn_${id}`)).toMatchObject({
    status: { suppliers: { supplier_4: {} } },
    info: { total: 95.2, subtotal: 85, supplier_id: '4', comment: 'damaged' },
  })
})
