// @vitest-environment node
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it } from 'vitest'
import type { Item } from '@/documents/item'
import type { SaleState } from '@/documents/openSale'
import type { PurchaseState } from '@/documents/openPurchase'
import type { Person } from '@/documents/person'
import type { Inventory } from '@/documents/stock'
import type { Purchase, Sale } from '@/documents/trade'
import { freePort, openTestShop, storedDocument, visitor } from './testing'
import { useTestShop } from './useTestShop'

/**
 * The helpers below work on this one shop with the admin's session. Tests that need another kind
 * of shop, an empty one or a mail port open their own and close it at the end.
 */
const { shop, admin: client } = useTestShop()

/**
 * Reads the document from the database itself, so a test sees what was saved and not what an
 * endpoint answered. T is only a claim about its shape; nothing checks it.
 */
const stored = <T>(id: string) => storedDocument<T>(shop, 'maindb', id)
/**
 * Gives the body alone. A test that cares about the status has to go through complete or
 * client.call instead.
 */
const recv = async (method: string, key: string, record?: object) =>
  (await client.call<PurchaseState>(method, `receivings/${key}`, record)).body
/**
 * The record is spread last, so one that brought its own uniqueDetails would replace the empty
 * list.
 */
const add = (record: object) => recv('PUT', 'additem2ReceivingsRestApi', { uniqueDetails: [], ...record })
const pay = (payment_type: string, amount_tendered: number) =>
  recv('POST', 'add_paymentRestApi', { payment_type, amount_tendered })
/**
 * Returns the whole response, unlike recv, because several tests expect a completion to be refused
 * with status 400.
 */
const complete = (record: object = {}) =>
  client.call<PurchaseState>('PUT', 'receivings/completeReceiveRestApi', record)

/** 2 Paracetamol at 100, 10 % off, 12 % tax. */
async function fillPurchase() {
  // The item is added once by its id and once by the text '8901001'. Both must find the same line,
  // which is how it comes to a quantity of 2.
  await add({ item: 1 })
  const { cart } = await add({ item: '8901001' })
  const expiry = '2028-03-31T00:00:00.000Z'
  // The price goes out as text, as a form would send it, and the figures that come back must still
  // be numbers. The rest of the line is returned as the server gave it, so only these four fields
  // change.
  const line = { ...cart[0], batchId: 'B3', purchasePrice: '100', discountId: 1, expiry }
  return recv('PUT', 'editRecvItemRestApi', line)
}

// Covers the purchase while it is open: a bare line is not ready for checkout, a line with batch,
// expiry and price is, and the state outlives the server process.
it('shows a purchase in progress, and keeps it for the employee through a restart', async () => {
  expect(await add({ item: 1 })).toMatchObject({
    bReadyForCheckout: false,
    cart: [{ batchId: '', quantity: 1 }],
  })
  // Without this the line just added would still be there, and fillPurchase would end with 3
  // pieces instead of 2.
  await recv('POST', 'cancelReceivingsRestApi')
  const state = await fillPurchase()
  // Traced through: 2 × 100 is 200, less 10 % is 180, and 12 % of that is 21.6, which makes 201.6.
  // The tax is split evenly into CGST and SGST, 10.8 each.
  const figures = { totalNoTaxNoDiscount: 200, subTotal: 180, totalTaxPercent: 12, total: 201.6 }
  expect(state).toMatchObject({
    cart: [{ line: 1, discount: 10, price: 100, mrp: 125, bReadyForCheckout: true, ...figures }],
    total: 201.6,
    taxes: { CGST: 10.8, SGST: 10.8 },
    bReadyForCheckout: true,
  })
  expect(state).not.toHaveProperty('supplier')
  await recv('PUT', 'addSupplier2RecRestApi', { supplier_id: '4' })
  // A purchase from another state bears one tax instead of two halves: 10.8 + 10.8 becomes IGST
  // 21.6, and the total stays at 201.6.
  const interState = await recv('POST', 'setLocalTax', { params: { bLocalTax: false } })
  expect(interState).toMatchObject({
    taxes: { IGST: 21.6 },
    total: 201.6,
    supplier: 'Medi Supply',
    state_name: '',
  })

  // The restart is followed by a new login, so the purchase has to be found again by the employee
  // and not by the old session. It is compared with toEqual, so no field may be lost or added.
  await shop.restart()
  await client.logIn('admin')
  expect(await recv('GET', 'getReceivingsRestApi')).toEqual(interState)
})

// On the taxable amount, 5 % is taken of the 200 before the line's own discount: 200 - 20 - 10 is
// 170, and with 12 % tax 190.4. On the total, 5 % of 201.6 is 10.08, which leaves 191.52. The
// third row gives the same 10.08 as a fixed sum and must end at the same total.
it.each([
  ['onTaxable', 5, true, [190.4, 10]],
  ['onTotal', 5, true, [191.52, 10.08]],
  ['onTotal', 10.08, false, [191.52, 10.08]],
])('takes a discount off the whole purchase: %s %d', async (method, value, bPercent, [total, amount]) => {
  await fillPurchase()
  const params = { method, value, bPercent, percent: 0, amount: 0 }
  expect(await recv('POST', 'setGlobalDiscount', { params })).toMatchObject({ total, discount: { amount } })
})

// Follows one purchase through its whole life: completed, printed, edited and rejected. After each
// stage the stock, the item's prices and the supplier's balance have to agree with it.
it('books goods on the line of their batch, makes their prices the item’s, and owes the supplier', async () => {
  // The stock is noted first because later checks are relative to it: 3 more after the edit, and
  // exactly this number again after the rejection.
  const before = await stored<Inventory>('inventory_1')
  await fillPurchase()
  // Nothing has been paid and no supplier chosen yet, so completion is refused. The purchase stays
  // open and the next steps build on it.
  expect(await complete()).toMatchObject({ status: 400 })
  await recv('PUT', 'addSupplier2RecRestApi', { supplier_id: '4' })
  await pay('Cash', 100)
  // 100 in cash and 101.6 on credit make up the 201.6, so no amount is due. Only the credit part
  // becomes pending_amount and the supplier's balance.
  await pay('Purchase On Credit', 101.6)
  const { body: done } = await complete({ invoice_number: 'MS-900', timeStamp: '2026-06-01T05:00:00.000Z' })
  expect(done).toMatchObject({ supplier: 'Medi Supply', invoiceNumber: 'MS-900', amountDue: 0 })
  // print_after_sale belongs to the moment of completion, so it is left out before the receipt is
  // compared with the one printed later from the stored purchase.
  const { print_after_sale: _, ...receipt } = done
  const id = `receiving_${done.receiving_id}`
  expect(await stored<Purchase>(id)).toMatchObject({
    status: { suppliers: { supplier_4: {} } },
    receivings_info: {
      total: 201.6,
      pending_amount: 101.6,
      payment_type: 'Cash 100, Purchase On Credit 101.6',
    },
  })
  expect(await recv('GET', 'printPurchase', { purchaseId: id })).toMatchObject(receipt)
  expect((await stored<Person>('supplier_4')).credit_balance).toBe(101.6)

  // An edit that turns 2 into 3 leaves everything as if it had been 3.
  await recv('PUT', 'initEditPurchase', { receivingId: id })
  // The batch number decides which line this joins: B3 is there already, so its quantity goes from
  // 2 to 3. The expiry sent here differs on purpose and must not replace that of the line, as the
  // last check on the batch shows.
  await add({ item: 1, batchId: 'B3', expiry: new Date().toISOString() })
  // Three pieces cost 3 × 100.8 = 302.4. The credit of 101.6 is kept, so the cash has to be
  // entered anew as 200.8.
  await recv('GET', 'delete_paymentRestApi', { payment_id: 'Cash' })
  await pay('Cash', 200.8)
  // An edit must name the purchase it replaces. Without purchaseIdToEdit the completion is
  // refused, and the same cart then goes through once the id is given.
  expect(await complete()).toMatchObject({ status: 400 })
  expect((await complete({ purchaseIdToEdit: done.receiving_id })).body).toMatchObject({ total: 302.4 })
  const { stock, quantity } = await stored<Inventory>('inventory_1')
  // The edit replaces the first booking: 3 more than before, not 2 + 3 = 5. The goods also share
  // one new stock entry.
  expect(quantity).toBe(before.quantity + 3)
  expect(Object.keys(stock)).toHaveLength(Object.keys(before.stock).length + 1)
  const { info, batches } = await stored<Item>('item_1')
  expect(info).toMatchObject({ purchasePrice: 100, sellingPrice: 112 })
  expect(Object.values(batches).at(-1)).toMatchObject({ batchId: 'B3', expiry: '2028-03-31T00:00:00.000Z' })

  // Rejecting undoes the purchase as it was last edited, so all 3 pieces leave the stock and the
  // supplier is owed nothing.
  expect(await recv('PUT', 'rejectPurchase', { receiving_id: done.receiving_id })).toBe('Purchase rejected')
  expect((await stored<Inventory>('inventory_1')).quantity).toBe(before.quantity)
  expect((await stored<Person>('supplier_4')).credit_balance).toBe(0)
})

it('takes what is added after free goods for paid', async () => {
  const { cart } = await add({ item: 1 })
  // Typing a price of 0 makes this line a gift. What is added later must not be counted on it, or
  // paid goods would come in free.
  await recv('PUT', 'editRecvItemRestApi', { ...cart[0], purchasePrice: 0 })
  // The first round opens a second line at the usual price of 100, the second one counts on that
  // line. The free line keeps its single piece both times.
  for (const quantity of [1, 2]) {
    const { cart } = await add({ item: 1 })
    expect(cart).toMatchObject([
      { quantity: 1, purchasePrice: 0 },
      { quantity, purchasePrice: 100 },
    ])
  }
})

// The counterpart of the free goods above: here 0 is also the price in the register, so the next
// piece belongs on the same line.
it('counts samples on one line, which cost nothing in the register either', async () => {
  const item = { name: 'Sample', categoryId: 1, purchasePrice: 0, sellingPrice: 0 }
  const { body } = await client.call<{ item_id: number }>('POST', 'items/create', { item })
  const { cart } = await add({ item: body.item_id })
  // The line is sent back unchanged. The price of 0 is thereby accepted, and the purchase is ready
  // for checkout.
  await recv('PUT', 'editRecvItemRestApi', cart[0])
  expect(await add({ item: body.item_id })).toMatchObject({
    bReadyForCheckout: true,
    cart: [{ quantity: 2 }],
  })
})

// Without a batch number the expiry is what tells lines apart.
it('keeps goods apart that have no batch numbers and expire at different times', async () => {
  const cream = { name: 'Cream', categoryId: 1, purchasePrice: 50, sellingPrice: 70, hasExpiryDate: true }
  const { body } = await client.call<{ item_id: number }>('POST', 'items/create', { item: cream })
  const addExpiring = (expiry?: string) => add({ item: body.item_id, expiry })
  // Makes three lines, the last without a date. The 2029 date is then added again and must be
  // counted on the second line, leaving the others at 1.
  for (const expiry of ['2028-03-31T00:00:00.000Z', '2029-03-31T00:00:00.000Z', undefined])
    await addExpiring(expiry)
  expect((await addExpiring('2029-03-31T00:00:00.000Z')).cart).toMatchObject([
    { quantity: 1 },
    { quantity: 2, expiry: '2029-03-31T00:00:00.000Z' },
    { quantity: 1 },
  ])
})

// A strip is bought whole and sold by the piece. With a factor of 10, one strip at 90 adds 10
// pieces at 9 each.
it('counts stock in selling units, and knows what one of them cost', async () => {
  const strip = {
    name: 'Strip of ten',
    categoryId: 1,
    conversionFactor: 10,
    purchasePrice: 90,
    sellingPrice: 15,
  }
  const { body } = await client.call<{ item_id: number }>('POST', 'items/create', {
    item: { ...strip, mrp: 15, hasBatchNumber: false, initialStock: [{ quantity: 5, purchasePrice: 90 }] },
  })
  await add({ item: body.item_id })
  await pay('Cash', 90)
  await complete()
  // 5 pieces from the start and 10 from the strip give 15. Counted in strips it would be 6.
  expect((await stored<Inventory>(`inventory_${body.item_id}`)).quantity).toBe(15)
  await client.call('POST', 'sales/additemRestApi', { item: body.item_id })
  const { cart } = (await client.call<SaleState>('GET', 'sales/getSalesRestApi')).body
  expect(cart).toMatchObject([{ purchasePrice: 9 }])
})

// A completed purchase may write prices into the register, but only those that were typed. The
// price is changed by other means while a purchase is open, and must not fall back to the one the
// cart was filled with.
it('leaves prices alone that nobody typed, however long a purchase stays open', async () => {
  const priceOf = async () => (await stored<Item>('item_2')).info.sellingPrice
  const { info } = await stored<Item>('item_2')
  const setPrice = (sellingPrice: number) =>
    client.call('PUT', 'items/update', { item: { ...info, item_id: 2, sellingPrice } })
  // Adds item 2 with the fields a line needs, lets typed override any of them, and pays exactly
  // the total that the server worked out.
  const fill = async (typed: object) => {
    const { cart } = await add({ item: 2 })
    const expiry = '2028-03-31T00:00:00.000Z'
    const { total } = await recv('PUT', 'editRecvItemRestApi', {
      ...cart[0],
      batchId: 'S9',
      expiry,
      ...typed,
    })
    await pay('Cash', total)
  }
  await fill({ purchasePrice: 0 })
  // The cart already holds the older selling price at this point. Completing must leave 61 alone,
  // since only the purchase price was typed.
  await setPrice(61)
  const { receiving_id } = (await complete()).body
  expect(receiving_id).toBeDefined()
  expect(await priceOf()).toBe(61)

  await recv('PUT', 'initEditPurchase', { receivingId: receiving_id })
  // The same for an edit: the stored purchase knows an earlier price, and completing it again with
  // a mere comment must not bring that back.
  await setPrice(62)
  await complete({ comment: 'a gift', purchaseIdToEdit: receiving_id })
  expect(await priceOf()).toBe(62)

  await fill({ sellingPrice: 6 })
  const typo = (await complete()).body.receiving_id
  expect(await priceOf()).toBe(6)
  // A typed price of 6 does reach the register. Rejecting the purchase takes it back to 62, the
  // price from before it.
  await recv('PUT', 'rejectPurchase', { receiving_id: typo })
  expect(await priceOf()).toBe(62)
})

it('says that an item of the purchase was deleted meanwhile', async () => {
  const { body } = await client.call<{ item_id: number }>('POST', 'items/create', {
    item: { name: 'Short-lived', categoryId: 1, purchasePrice: 5, initialStock: [{ quantity: 0 }] },
  })
  // The order matters: the item is in the cart and paid for before it is deleted, so only the
  // completion can notice.
  await add({ item: body.item_id })
  await pay('Cash', 5)
  await client.call('DELETE', 'items/delete', { item: { item_id: body.item_id } })
  expect(await complete()).toMatchObject({
    body: { message: expect.stringContaining('Short-lived is no longer in the register') },
  })
})

it('owes nothing to a supplier who was deleted meanwhile', async () => {
  // Credit has to be allowed, with a limit above the 201.6, for the payment on credit to be
  // accepted at all. The failure then comes from the deletion alone.
  const supplier = { first_name: 'Gone', allow_credit: 'Allow', credit_limit: 1000 }
  await client.call('POST', 'suppliers/create', { supplier })
  const { body } = await client.call<{ Suppliers: Person[] }>('GET', 'suppliers/getSuppliersRestAPI')
  const { person_id } = body.Suppliers.find(({ first_name }) => first_name === 'Gone')!
  const { total } = await fillPurchase()
  await recv('PUT', 'addSupplier2RecRestApi', { supplier_id: person_id })
  await pay('Purchase On Credit', total)
  await client.call('DELETE', 'suppliers/delete', { supplier: { person_id } })
  expect((await complete()).body).toMatchObject({ message: 'Gone is no longer in the register' })
})

it.each(['petrolbunk', 'lodging', 'retail'] as const)('buys the goods of a shop: %s', async (appType) => {
  // The kind of shop is fixed when it is opened, so each row needs a shop of its own.
  const other = await openTestShop({ appType })
  const { call, logIn } = visitor(other)
  await logIn('admin')
  const form = { name: 'Own goods', categoryId: 1, purchasePrice: 90, sellingPrice: 100 }
  const { body } = await call<{ item_id: number }>('POST', 'items/create', {
    item: { ...form, initialStock: [{ quantity: 0 }] },
  })
  // The line is not edited afterwards, so bReadyForCheckout shows what this kind of shop still
  // asks for when goods have no mrp.
  const added = await call<PurchaseState>('PUT', 'receivings/additem2ReceivingsRestApi', {
    item: body.item_id,
  })
  // Only goods in packs have a price printed on them.
  expect(added.body.bReadyForCheckout).toBe(appType !== 'retail')
  await other.close()
})

it('tells what runs low', async () => {
  const listed = async () => {
    const { body } = await client.call<{ data: { data: object[] } }>('GET', 'reports/LowInventoryRestAPI')
    return body.data.data.find((row) => (row as Item).item_id === 3)
  }
  expect(await listed()).toBeUndefined()
  const { quantity } = await stored<Inventory>('inventory_3')
  // newQuantity is a difference, not the new level: with 30 in stock it would be -25, which leaves
  // the 5 that the report must show.
  const change = { item_id: 3, stockKey: '1777519800002', newQuantity: 5 - quantity }
  await client.call('PUT', 'items/saveInventoryRestApi', change)
  expect(await listed()).toMatchObject({ name: 'Cough syrup', quantity: 5, receiving_quantity: 20 })
})

it('mails orders to suppliers who have an address', async () => {
  // The port is chosen first because the shop needs it on opening and the request below has to
  // name the same one.
  const orderMailPort = await freePort()
  const mailing = await openTestShop({ orderMailPort })
  const order = (emailid: string) => {
    const query = new URLSearchParams({
      Content: 'Syrup\t20',
      email: 'shop@example.com',
      email_password: 'x',
      emailid,
    })
    const path = 'kassaroRestSvc_retail/PHPMailer/examples/gmail_sample.php'
    return fetch(`http://127.0.0.1:${orderMailPort}/${path}?${query}`)
  }
  expect((await order('')).status).toBe(400)
  expect((await order('orders@example.com')).status).toBe(200)
  const outbox = join(mailing.folder, 'outbox')
  // The accepted order is written to the outbox folder as a file, so the test can read the mail
  // without any mail server.
  const [mail] = readdirSync(outbox)
  // [^]* matches across line breaks, from the header to the body. The tab has to survive the trip
  // through the query string.
  expect(readFileSync(join(outbox, mail!), 'utf8')).toMatch(/To: orders@example.com[^]*Syrup\t20/)
  await mailing.close()
})

it('pays open bills, the oldest first, and never more than is open', async () => {
  // The goods cost 59: the given amount goes on credit and the rest is paid in cash. Each sale
  // therefore starts with two payments, which slice(2) skips further down.
  const sell = async (amount: number, timeStamp: string): Promise<number> => {
    const till = (key: string, record: object) =>
      client.call<{ sale_id: string }>('POST', `sales/${key}`, record)
    // Left to the shop, the batch, and with it the price, would depend on what has expired.
    await till('additemRestApi', { item: 2, stockKey: '1777519800001' })
    await till('addCustomer2SaleRestApi', { customer_id: '3' })
    await till('add_paymentRestApi', { payment_type: 'Sale on credit', amount_tendered: amount })
    await till('add_paymentRestApi', { payment_type: 'Cash', amount_tendered: 59 - amount })
    return Number((await till('completeSaleRestApi', { timeStamp })).body.sale_id.replace('POS ', ''))
  }
  // The later bill is sold first and also listed first in the payment. Only the time of sale can
  // put the bill of 2.2 ahead of the one of 1.1.
  const later = await sell(1.1, '2026-06-03T05:00:00.000Z')
  const first = await sell(2.2, '2026-06-02T05:00:00.000Z')
  const owed = (await stored<Person>('customer_3')).credit_balance
  const payCredit = async (payments: object) =>
    (
      await client.call('POST', 'sales/makeCustomerCreditPayment', {
        customerId: '3',
        payments,
        paymentsView: [{ payment_type: 'Cheque', payment_amount: 1.3, ref_no: '77' }],
        pendingTransactions: [{ sale_id: later }, { sale_id: first, sales_info: { sale_time: 'text' } }],
        comment: 'paid',
      })
    ).body
  // Open are 2.2 + 1.1 = 3.3, so a single hundredth more is refused. The bills must still be
  // untouched afterwards for the real payment to fit.
  expect(await payCredit({ Cash: 3.31 })).toEqual({ error: 'Only 3.3 is open on these bills' })
  for (const payments of [{}, { 'Gift Card': 1 }]) expect(await payCredit(payments)).toHaveProperty('error')
  // The older bill takes all the cash, 2, and 0.2 of the cheque. The remaining 1.1 of the cheque
  // closes the later one, so both end with nothing pending.
  expect(await payCredit({ Cash: 2, Cheque: 1.3 })).toMatchObject({ employee: 'Admin', paymentId: 1 })

  const [one, other] = [await stored<Sale>(`sale_${first}`), await stored<Sale>(`sale_${later}`)]
  // Each payment carries the number of the credit document it came from, which leads to the
  // saleCredit_ record checked at the end.
  const number = one.payments.at(-1)!.payment_sale_id
  expect(one.payments.slice(2)).toMatchObject([
    { payment_type: 'Cash', payment_amount: 2 },
    { payment_type: 'Cheque', payment_amount: 0.2, ref_no: '77' },
  ])
  expect(other.payments.slice(2)).toMatchObject([{ payment_type: 'Cheque', payment_amount: 1.1 }])
  expect([one.sales_info.pending_amount, other.sales_info.pending_amount]).toEqual([0, 0])
  // Sums of decimal fractions are not exact in floating point, hence toBeCloseTo.
  expect((await stored<Person>('customer_3')).credit_balance).toBeCloseTo(owed - 3.3)
  expect(await stored(`saleCredit_${number}`)).toMatchObject({
    payments: { Cash: 2, Cheque: 1.3 },
    bills: [
      { sale_id: first, amount: 2.2 },
      { sale_id: later, amount: 1.1 },
    ],
  })
})

it('keeps a variant that comes at another price on a line of its own', async () => {
  const variant = { item: 1, attributeInfo: { 1: 2 }, skuName: 'L', sellingPrice: 112, mrp: 125, quantity: 1 }
  // The third piece costs 100 again and must find the first line, though the line at 90 came in
  // between: 2 at 100 and 1 at 90.
  for (const purchasePrice of [100, 90, 100]) await add({ ...variant, purchasePrice })
  const { cart } = await recv('GET', 'getReceivingsRestApi')
  expect(cart.map(({ purchasePrice, quantity }) => [purchasePrice, quantity])).toEqual([
    [100, 2],
    [90, 1],
  ])
})

it('buys units with numbers once, and sends back only what the shop still has', async () => {
  const retail = await openTestShop({ appType: 'retail' })
  const { call, logIn } = visitor(retail)
  await logIn('admin')
  const { items } = (await call<{ items: { item_id: number; name: string }[] }>('PUT', 'items/export')).body
  const { item_id: item } = items.find(({ name }) => name === 'Feature phone')!
  // Each number gets its own pair of IMEIs: unit 1 ends in 02 and 03, unit 2 in 04 and 05, so
  // different units never share one.
  const unit = (number: number) => ({
    serialnumber: `NEW-${number}`,
    imeiNumbers: [350000000000000 + number * 2, 350000000000001 + number * 2],
  })
  const buy = (...units: object[]) =>
    call<PurchaseState>('PUT', 'receivings/additem2ReceivingsRestApi', { item, uniqueDetails: units })
  // The same unit twice in one request is refused. Further down, a unit from a completed purchase
  // is refused as well.
  expect(await buy(unit(1), unit(1))).toMatchObject({ status: 400 })
  expect((await buy(unit(1), unit(2), unit(3))).body.cart).toMatchObject([{ quantity: 3 }])
  await call('POST', 'receivings/add_paymentRestApi', { payment_type: 'Cash', amount_tendered: 5000 })
  const { body } = await call<PurchaseState>('PUT', 'receivings/completeReceiveRestApi', {})
  expect(await buy(unit(2))).toMatchObject({ body: { message: expect.stringContaining('in stock already') } })

  const inventory = await storedDocument<Inventory>(retail, 'maindb', `inventory_${item}`)
  // The shop may hold other phones of this item, so the stock entry of this purchase is found by a
  // serial number that only it contains.
  const line = Object.entries(inventory.stock).find(([, { uniqueDetails }]) =>
    Object.values(uniqueDetails!).some(({ info }) => info.serialnumber === 'NEW-1'),
  )!
  // Selling NEW-1 leaves 2 of the 3 units. From here a return of 3 and a rejection of the whole
  // purchase must both fail, while a return of one unsold unit works.
  await call('POST', 'sales/additemRestApi', { item, stockKey: line[0], uniqueDetails: unit(1) })
  await call('POST', 'sales/quickSaleRestApi', { amount_tendered: 1499 })
  const sendBack = (quantity: number, uniqueDetails?: object[]) =>
    call('POST', 'receivings/completeReturn', {
      parentId: body.receiving_id,
      total: 1,
      payments: [],
      comment: '',
      items: [{ line: 1, quantity, uniqueDetails }],
    })
  expect(await sendBack(3)).toMatchObject({
    body: { message: 'Only 2 of Feature phone can go back: the rest is sold' },
  })
  expect(await call('PUT', 'receivings/rejectPurchase', { receiving_id: body.receiving_id })).toMatchObject({
    body: { error: expect.stringContaining('NEW-1 is no longer in stock') },
  })
  expect(await sendBack(1, [unit(3)])).toMatchObject({ status: 200 })
  const { stock } = await storedDocument<Inventory>(retail, 'maindb', `inventory_${item}`)
  // Units stay in the record after they leave, marked as sold, so they are filtered out before
  // looking at what is left.
  const units = Object.values(stock[line[0]]!.uniqueDetails!).filter(({ sold }) => !sold)
  expect(units.map(({ info }) => info.serialnumber)).toContain('NEW-2')
  expect(units.map(({ info }) => info.serialnumber)).not.toContain('NEW-3')
  await retail.close()
})

// The rate rises to 28 % between the purchase and its correction. The correction must go on using
// 12 %.
it('keeps the taxes of its day when a purchase is corrected', async () => {
  const setTax = (percent: number) =>
    client.call('PUT', 'globalConfigs/updateTax', { id: 1, name: 'GST', percent })
  await fillPurchase()
  await pay('Cash', 201.6)
  const { receiving_id } = (await complete()).body
  await setTax(28)
  const { cart } = await recv('PUT', 'initEditPurchase', { receivingId: receiving_id })
  // 2 × 50 less 10 % is 90, and 12 % of it is 10.8, or 5.4 each. At 28 % it would be 25.2.
  // Switching to another state and back must not pick up the new rate either.
  const { taxes } = await recv('PUT', 'editRecvItemRestApi', { ...cart[0], purchasePrice: 50 })
  const crossing = await recv('POST', 'setLocalTax', { params: { bLocalTax: false } })
  const back = await recv('POST', 'setLocalTax', { params: { bLocalTax: true } })
  expect(taxes).toEqual({ CGST: 5.4, SGST: 5.4 })
  expect([crossing.taxes, back.taxes]).toEqual([{ IGST: 10.8 }, taxes])
})

it('gives a stored purchase the kind of tax of the supplier that it is moved to', async () => {
  // A GSTIN begins with the code of the state, here 33 for Tamil Nadu.
  const supplier = { company_name: 'Far Away', gstin_number: '33ABCDE1234F1Z5' }
  await client.call('POST', 'suppliers/create', { supplier })
  await fillPurchase()
  await pay('Cash', 201.6)
  const recv_id = (await complete()).body.receiving_id
  const before = await stored<Purchase>(`receiving_${recv_id}`)
  const { body } = await client.call<{ Suppliers: Person[] }>('GET', 'suppliers/getSuppliersRestAPI')
  const far = body.Suppliers.find(({ company_name }) => company_name === 'Far Away')!

  // Only the supplier is changed, on a purchase already stored. The kind of tax follows, and 201.6
  // stays the total.
  await recv('GET', 'saveRecvEditRestApi', { recv_id, supplier_id: far.person_id })
  expect(await stored<Purchase>(before._id)).toMatchObject({
    receivings_info: { interState: true, state_name: 'Tamil Nadu', total: 201.6, taxes: { IGST: 21.6 } },
  })
  // The bare number is enough here, while an earlier test passes the full id with its receiving_
  // prefix. Both have to work.
  expect((await recv('GET', 'printPurchase', { purchaseId: recv_id })).taxes).toEqual({ IGST: 21.6 })
  await recv('GET', 'saveRecvEditRestApi', { recv_id, supplier_id: '' })
  // Everything is back as it was at first. Only _rev may differ, since each write gives a document
  // a new revision.
  expect(await stored<Purchase>(before._id)).toEqual({ ...before, _rev: expect.any(String) })
})

it('is in the state that its GSTIN names', async () => {
  const empty = await openTestShop({ empty: true })
  const owner = visitor(empty)
  await owner.logIn('admin')
  const settings = async () =>
    (await owner.call<{ ownersInfo: object }>('GET', 'applicationSettings/getApplicationSettings')).body
  expect((await settings()).ownersInfo).toMatchObject({ state: '' })
  // The second round starts with Kerala already filled in, so the state must follow each change of
  // the GSTIN and not only fill a gap. The codes are text, as 07 would lose its zero as a number.
  for (const [gstin, state] of [
    ['32ABCDE1234F1Z5', 'Kerala'],
    ['07ABCDE1234F1Z5', 'Delhi'],
  ]) {
    const before = await settings()
    const changed = { ...before, ownersInfo: { ...before.ownersInfo, gstin } }
    await owner.call('PUT', 'applicationSettings/updateApplicationSettings', changed)
    expect((await settings()).ownersInfo).toMatchObject({ state })
  }
  await empty.close()
})

// The same correction is made once on the first line and once on the second, so that the outcome
// cannot depend on the order of lines.
it.each([0, 1])(
  'corrects the batch of line %d alone, and what was sold stays sold of the other',
  async (place) => {
    const form = { name: `Twice ${place}`, categoryId: 1, purchasePrice: 5, sellingPrice: 9, mrp: 9 }
    const created = { item: { ...form, hasBatchNumber: true, hasExpiryDate: true } }
    const item = (await client.call<{ item_id: number }>('POST', 'items/create', created)).body.item_id
    const [K1, K2] = [2027, 2029].map((year, at) => ({
      batchId: `K${at + 1}`,
      expiry: `${year}-06-30T00:00:00.000Z`,
    }))
    const bought = [
      { quantity: 2, purchasePrice: 4 },
      { quantity: 10, purchasePrice: 5 },
    ]
    // The order is turned round for place 1, so cart[place] is the line of 2 pieces at 4 in both
    // runs. Both lines have the batch K1 and differ only in price. Together they cost 2 × 4 + 10 ×
    // 5 = 58.
    for (const line of place ? bought.toReversed() : bought) await add({ item, ...K1, ...line })
    await pay('Cash', 58)
    const receivingId = (await complete()).body.receiving_id
    for (let count = 0; count < 3; count++) await client.call('POST', 'sales/additemRestApi', { item })
    await client.call('POST', 'sales/quickSaleRestApi', { amount_tendered: 27 })

    const { cart } = await recv('PUT', 'initEditPurchase', { receivingId })
    // Moves the 2 pieces to batch K2, after 3 pieces at 9 were sold from K1.
    await recv('PUT', 'editRecvItemRestApi', { ...cart[place], ...K2 })
    expect(await complete({ purchaseIdToEdit: receivingId })).toMatchObject({ status: 200 })
    const { stock } = await stored<Inventory>(`inventory_${item}`)
    const batches = Object.values((await stored<Item>(`item_${item}`)).batches)
    // The item holds the batches and the inventory their quantities, joined by stockKey. The 3
    // sold pieces count against the 10 that stay in K1, which leaves 7, and K2 has its full 2.
    expect(batches.map((batch) => ({ ...batch, quantity: stock[batch.stockKey]!.quantity }))).toMatchObject([
      { ...K1, quantity: 7, purchasePrice: 5 },
      { ...K2, quantity: 2, purchasePrice: 4 },
    ])
  },
)
