// @vitest-environment node
import { describe, expect, it } from 'vitest'
import type { Item } from '@/documents/item'
import type { SaleState } from '@/documents/openSale'
import type { LoyaltyCard } from '@/documents/loyalty'
import type { Person } from '@/documents/person'
import type { Inventory } from '@/documents/stock'
import type { Sale } from '@/documents/trade'
import { openTestShop, storedDocument, visitor, type TestShop } from './testing'
import { useTestShop } from './useTestShop'

/**
 * Taken from the helper's return type, so the till functions below follow whatever a visitor
 * offers.
 */
type Visitor = ReturnType<typeof visitor>

/**
 * Hands back only the body and drops the status. A refusal therefore arrives as a plain message or
 * an object with `error`, although the type says SaleState; tests that need the status use
 * `client.call` instead.
 */
const callTill = (client: Visitor) => async (method: string, key: string, record?: object) =>
  (await client.call<SaleState>(method, `sales/${key}`, record)).body

/**
 * Each call makes a new visitor with its own login, so two tills of the same user are separate
 * sessions with separate carts.
 */
async function openTill(shop: TestShop, name: 'admin' | 'ravi') {
  const client = visitor(shop)
  await client.logIn(name)
  return callTill(client)
}

describe('in a pharmacy', () => {
  const { shop, admin: client } = useTestShop()
  const till = callTill(client)

  // Reads a document as the shop has stored it, not as a till shows it. One that is gone does not
  // throw but comes back with `error: 'not_found'`, which the tests on deletion look for.
  const stored = <T>(id: string) => storedDocument<T>(shop, 'maindb', id)
  const quantity = async (id: number) => (await stored<Inventory>(`inventory_${id}`)).quantity
  // Customer 3, Anu Rao, is the one to whom `sellOnCredit` sells, so this figure moves with each
  // of those sales.
  const balance = async () => (await stored<Person>('customer_3')).credit_balance

  // Sells one unit with 2 left owing and the rest paid from 500 in cash. Credit goes first, so
  // that the cash covers only what remains: for item 3 at 118 that is 116. The customer must be
  // set before, as somebody has to owe the 2. Returns the bare number, 7 for "POS 7".
  async function sellOnCredit(item: number): Promise<number> {
    await till('POST', 'additemRestApi', { item })
    await till('POST', 'addCustomer2SaleRestApi', { customer_id: '3' })
    await till('POST', 'add_paymentRestApi', { payment_type: 'Sale on credit', amount_tendered: 2 })
    await till('POST', 'add_paymentRestApi', { payment_type: 'Cash', amount_tendered: 500 })
    const { sale_id } = await till('POST', 'completeSaleRestApi', { timeStamp: '2026-06-01T05:00:00.000Z' })
    return Number(sale_id!.replace('POS ', ''))
  }

  // The bill is made at 18 percent and the tax is raised to 28 before it is opened again. At a
  // price of 100 the old rate gives 9 and 9, where the new one would give 14 and 14.
  it('keeps the taxes of its day when a bill is corrected', async () => {
    const setTax = (percent: number) =>
      client.call('PUT', 'globalConfigs/updateTax', { id: 2, name: 'GST', percent })
    const saleId = await sellOnCredit(2)
    await setTax(28)
    const { cart } = await till('PUT', 'initSalesEdit', { saleId })
    await till('POST', 'setLocalTax', { bLocalTax: true })
    const { taxes } = await till('POST', 'editItemRestApi', { ...cart[0], price: 100 })
    // Switching to a sale across the border and back works the tax out anew each time. Both
    // results must still come from the stored 18 percent: once as a single IGST of 18, then again
    // as the two halves.
    const crossing = await till('POST', 'setLocalTax', { bLocalTax: false })
    const back = await till('POST', 'setLocalTax', { bLocalTax: true })
    expect(taxes).toEqual({ CGST: 9, SGST: 9 })
    expect([crossing.taxes, back.taxes]).toEqual([{ IGST: 18 }, taxes])
  })

  // The discount and the part payment are there to be lost: the answer to the last payment is kept
  // in `paid` and compared in full with what another till gets after the restart.
  it('keeps a suspended sale whole, for any till and through a restart', async () => {
    await till('POST', 'additemRestApi', { item: 2 })
    await till('POST', 'addCustomer2SaleRestApi', { customer_id: '3' })
    await till('POST', 'setGlobalDiscount', { value: 10, bPercent: true })
    const paid = await till('POST', 'add_paymentRestApi', { payment_type: 'Cash', amount_tendered: 20 })
    expect(await till('PUT', 'suspendSaleRestApi')).toMatchObject({ cart: [], payments: [] })
    // The cart is empty after the first suspension, and an empty sale cannot be suspended.
    expect(await client.call('PUT', 'sales/suspendSaleRestApi')).toMatchObject({ status: 400 })

    await shop.restart()
    const other = await openTill(shop, 'ravi')
    // Gives Ravi a sale of his own in progress, so that resuming the other one has something to
    // push aside.
    await other('POST', 'additemRestApi', { item: 3 })
    const list = async () =>
      (await other('GET', 'allSuspendedSalesRestApi')) as unknown as { sale_id: number }[]
    const [first] = await list()
    expect(first).toMatchObject({
      customer: 'Anu Rao',
      customer_id: '3',
      employee: 'Admin',
      total: paid.total,
      goods: [paid.cart[0]!.name],
    })
    // Called twice. The first call swaps the sales: Admin's comes into the cart and Ravi's,
    // without a customer, takes its place in the list. The second finds the number used up and
    // must leave that list as it is.
    const resume = () => other('POST', 'unsuspendSaleRestApi', { suspended_sale_id: first!.sale_id })
    expect(await resume()).toEqual(paid)
    expect(await resume()).toBe('This sale is no longer suspended')
    expect(await list()).toMatchObject([{ customer_id: '', employee: 'Ravi Kumar' }])
  })

  // An edit first has to undo the old sale and then apply the new one; stock, credit and number
  // together show whether either half is missing or done twice.
  it('replaces an edited sale: same number, stock and credit as if it had always been so', async () => {
    // Read before the first sale, so that the final figures cover the sale and its edit together.
    const [stock, owed] = [await quantity(3), await balance()]
    const id = await sellOnCredit(3)
    const before = await stored<Sale>(`sale_${id}`)
    // Left unfinished on purpose: loading the edit must put this cart aside rather than mix it in
    // or lose it.
    await till('POST', 'additemRestApi', { item: 2 })

    // Here the sale is named by its document id, while other tests pass the bare number or "POS"
    // and a number; all three forms are accepted.
    const loaded = await till('PUT', 'initSalesEdit', { saleId: `sale_${id}`, num: id, prefix: 'INV' })
    // Of the 502 tendered only 118 count as paid, the 2 on credit and 116 in cash: the change is
    // not part of the payments.
    expect(loaded).toMatchObject({
      cart: [{ item_id: 3 }],
      customer_id: '3',
      payments_total: 118,
      sale_time: '2026-06-01T05:00:00.000Z',
    })
    expect(await till('GET', 'allSuspendedSalesRestApi')).toContainEqual(
      expect.objectContaining({ customer: '', employee: 'Admin' }),
    )
    // While a sale is being edited it can neither be suspended nor give way to a suspended one.
    expect(await client.call('PUT', 'sales/suspendSaleRestApi')).toMatchObject({ status: 400 })
    expect(await till('POST', 'unsuspendSaleRestApi', { suspended_sale_id: 1 })).toContain('being edited')
    await till('POST', 'additemRestApi', { item: 3 })
    await till('POST', 'add_paymentRestApi', { payment_type: 'Cash', amount_tendered: 118 })
    // Completing must name the very sale that is loaded. Without a number, or with that of another
    // sale, it is refused and the edit stays open for the right call below.
    for (const wrong of [{}, { saleIdToEdit: 12 }]) {
      expect(await client.call('POST', 'sales/completeSaleRestApi', wrong)).toMatchObject({ status: 400 })
    }
    const done = await till('POST', 'completeSaleRestApi', { saleIdToEdit: id })
    expect(done).toMatchObject({ sale_id: `POS ${id}`, total: 236 })

    const after = await stored<Sale>(`sale_${id}`)
    // Number and time must be those of the first version, although the sale is completed a second
    // time.
    const { num, sale_time } = before.sales_info
    expect(after.sales_info).toMatchObject({ num, sale_time, total: 236, pending_amount: 2 })
    // One unit became two and the 2 on credit stayed. Had the old version not been taken back,
    // three units would be gone and 4 would be owed.
    expect([await quantity(3), await balance()]).toEqual([stock - 2, owed + 2])
  })

  it('edits a sale by the rules that it was made with', async () => {
    const { body: settings } = await client.call('GET', 'applicationSettings/getApplicationSettings')
    // Sends the settings back whole with two groups exchanged. The spread is shallow, so
    // `numberFormat` and `salesConfig` hold just what is given here.
    const save = (roundOffMethod: string, discountMethod: string) =>
      client.call('PUT', 'applicationSettings/updateApplicationSettings', {
        ...settings,
        numberFormat: { roundOffMethod, decimalDigits: 2 },
        salesConfig: { discountMethod },
      })
    await save('upward', 'onTotal')
    await till('POST', 'additemRestApi', { item: 3 })
    await till('POST', 'setGlobalDiscount', { value: 1.5, bPercent: false })
    const { total, sale_id } = await till('POST', 'quickSaleRestApi', { amount_tendered: 200 })
    // 118 less 1.50 is 116.50, rounded upward to 117. Without rounding the total could not be 117,
    // which is what makes the later comparison tell.
    expect(total).toBe(117)
    await save('none', 'onTaxable')
    await till('PUT', 'initSalesEdit', { saleId: sale_id })
    // Adding a customer returns the sale with its total after both settings have changed, so an
    // equal total shows that the sale's own rules were used.
    expect(await till('POST', 'addCustomer2SaleRestApi', { customer_id: '3' })).toMatchObject({ total })
  })

  it('overwrites no sale that has changed since it was loaded', async () => {
    const id = await sellOnCredit(3)
    await till('PUT', 'initSalesEdit', { saleId: id })
    // Changes the stored sale behind the open edit, if only by its comment. That is enough for
    // completing to be refused, since the edit would otherwise overwrite the comment.
    await till('GET', 'saveEditSalesRestApi', { sale_id: id, customer_id: '3', comment: 'changed' })
    expect(await client.call('POST', 'sales/completeSaleRestApi', { saleIdToEdit: id })).toMatchObject({
      body: { message: expect.stringContaining('changed meanwhile') },
    })
  })

  it('takes what a gift card paid off it, also when the sale is edited, and gives it back once', async () => {
    const card = { customersLoyality_number: 'G1', value: '150', person_id: '3' }
    await client.call('POST', 'customersLoyality/createOrUpdateCustomersLoyality', card)
    // The card's value as the shop lists it: a text with two decimals, whereas the receipt below
    // gives the number 32.
    const left = async () => {
      const { body } = await client.call<{ customersLoyality: LoyaltyCard[] }>(
        'GET',
        'customersLoyality/customersLoyalityValue',
        { customer_id: '3' },
      )
      return body.customersLoyality.find(({ customersLoyality_number }) => customersLoyality_number === 'G1')
        ?.value
    }
    const payWithCard = (customersLoyalityAmt: number) =>
      till('POST', 'add_paymentRestApi', {
        payment_type: 'Gift Card',
        amount_tendered: 'G1',
        customersLoyalityAmt,
      })
    await till('POST', 'additemRestApi', { item: 3 })
    // One hundredth above the value is refused with a message, and no payment is entered; the next
    // one of 118 then covers the sale alone.
    expect(await payWithCard(150.01)).toBe('There is only 150.00 on this gift card')
    await payWithCard(118)
    const done = await till('POST', 'completeSaleRestApi', {})
    expect([done.cur_customersLoyality_value, await left()]).toEqual([32, '32.00'])

    const sale_id = Number(done.sale_id!.replace('POS ', ''))
    await till('PUT', 'initSalesEdit', { saleId: sale_id })
    // The payment is named by its type, with the space encoded.
    await till('GET', 'delete_paymentRestApi', { payment_id: 'Gift%20Card' })
    await payWithCard(100)
    await till('POST', 'add_paymentRestApi', { payment_type: 'Cash', amount_tendered: 18 })
    await till('POST', 'completeSaleRestApi', { saleIdToEdit: sale_id })
    // The edit gives the first 118 back and takes 100: 32 + 118 - 100 = 50.
    expect(await left()).toBe('50.00')
    await till('PUT', 'rejectSale', { sale_id })
    // Rejecting has already returned the 100, so deleting the rejected sale must not do it again:
    // the card ends at 150, not 250.
    await till('GET', 'deleteSaleRestApi', { sale_id })
    expect(await left()).toBe('150.00')
  })

  it('finds the gift card of a stored sale under its new number, and edits the sale when the card is gone', async () => {
    const cardNumbered = async (number: string) => {
      const holder = { customer_id: '3' }
      const { body } = await client.call<{ customersLoyality: LoyaltyCard[] }>(
        'GET',
        'customersLoyality/customersLoyalityValue',
        holder,
      )
      return body.customersLoyality.find((card) => card.customersLoyality_number === number)!
    }
    // The number stands after the spread and wins over the one in `card`. Given a card that was
    // read from the shop, this renumbers it, as its id goes along; given only a value and a
    // person, it makes a new card.
    const saveCard = (customersLoyality_number: string, card: Partial<LoyaltyCard>) =>
      client.call('POST', 'customersLoyality/createOrUpdateCustomersLoyality', {
        ...card,
        customersLoyality_number,
      })
    // Pays the full 118 by card, so a card worth 118 is left with nothing.
    const sellByCard = async (amount_tendered: string) => {
      await till('POST', 'additemRestApi', { item: 3 })
      const payment = { payment_type: 'Gift Card', amount_tendered, customersLoyalityAmt: 118 }
      await till('POST', 'add_paymentRestApi', payment)
      return Number((await till('POST', 'completeSaleRestApi', {})).sale_id!.replace('POS ', ''))
    }
    await saveCard('L1', { value: '118', person_id: '3' })
    const rejected = await sellByCard('L1')
    // The card that paid becomes L2, and a different card then takes over the number L1. Rejecting
    // the sale must return the 118 to L2 and leave the new L1 at 5, so the number noted at the
    // sale is not enough to find the card.
    await saveCard('L2', await cardNumbered('L1'))
    await saveCard('L1', { value: '5', person_id: '3' })
    await till('PUT', 'rejectSale', { sale_id: rejected })
    expect([(await cardNumbered('L1')).value, (await cardNumbered('L2')).value]).toEqual(['5.00', '118.00'])

    const sale_id = await sellByCard('L2')
    const { customersLoyality_id } = await cardNumbered('L2')
    // With the card gone there is nothing to return the 118 to or take it from, yet completing the
    // unchanged edit must still succeed.
    await client.call('GET', 'customersLoyality/delete', { customersLoyality_id })
    await till('PUT', 'initSalesEdit', { saleId: sale_id })
    expect(await till('POST', 'completeSaleRestApi', { saleIdToEdit: sale_id })).toMatchObject({ total: 118 })
  })

  // An edit can be dropped without loss because the stored sale still stands; a new sale exists
  // only in the cart and has to survive the login.
  it('drops an edit when its till logs in again, and keeps a new sale', async () => {
    const logInAgain = async () => {
      await client.logIn('admin')
      return (await till('GET', 'getSalesRestApi')).cart
    }
    await till('PUT', 'initSalesEdit', { saleId: await sellOnCredit(3) })
    expect(await logInAgain()).toEqual([])
    await till('POST', 'additemRestApi', { item: 2 })
    expect(await logInAgain()).toMatchObject([{ item_id: 2 }])
  })

  it('puts a sale aside, with what was taken for it, when somebody else logs in', async () => {
    const browser = visitor(shop)
    await browser.logIn('admin')
    await browser.call('POST', 'sales/additemRestApi', { item: 2 })
    await browser.call('POST', 'sales/add_paymentRestApi', { payment_type: 'Cash', amount_tendered: 1 })
    await browser.logIn('ravi')
    const { body } = await browser.call<{ sale_id: number }[]>('GET', 'sales/allSuspendedSalesRestApi')
    // The sale put aside last has the highest number, whatever else is waiting in the list.
    const again = { suspended_sale_id: Math.max(...body.map(({ sale_id }) => sale_id)) }
    const { body: sale } = await browser.call('POST', 'sales/unsuspendSaleRestApi', again)
    expect(sale).toMatchObject({ cart: [{ item_id: 2 }], payments: [{ payment_amount: 1 }] })
  })

  // Both logins go out together from one session, so the second may arrive while the first is
  // still moving the cart. The list is read through another visitor, and it must grow by exactly
  // one.
  it('puts it aside once when that login is sent again before it is answered', async () => {
    const browser = visitor(shop)
    await browser.logIn('admin')
    await browser.call('POST', 'sales/additemRestApi', { item: 2 })
    const waiting = async () =>
      (await client.call<object[]>('GET', 'sales/allSuspendedSalesRestApi')).body.length
    const before = await waiting()
    await Promise.all([browser.logIn('ravi'), browser.logIn('ravi')])
    expect(await waiting()).toBe(before + 1)
  })

  // Two ways back are compared with the figures from before: rejecting and then deleting one sale,
  // and deleting another outright. Each must return its unit and its 2 of credit a single time.
  it('takes rejected and deleted sales back once, but none with a history', async () => {
    const before = [await quantity(3), await balance()]
    const id = await sellOnCredit(3)
    expect(await till('PUT', 'rejectSale', { sale_id: id })).toBe('Sale rejected')
    expect(await till('PUT', 'rejectSale', { sale_id: id })).toBe('This sale is rejected already')
    expect(await stored<Sale>(`sale_${id}`)).toMatchObject({
      bRejected: true,
      sales_info: { pending_amount: 0 },
    })
    await till('GET', 'deleteSaleRestApi', { sale_id: id })
    expect(await stored<Sale>(`sale_${id}`)).toMatchObject({ error: 'not_found' })
    await till('GET', 'deleteSaleRestApi', { sale_id: await sellOnCredit(3) })
    expect([await quantity(3), await balance()]).toEqual(before)

    const withReturn = 'This bill has returns: it stays as it is'
    // Sale 1 has returns, so rejecting, editing and deleting are all refused. Rejecting answers
    // with the text directly under `error`, editing with a status of 400 and the text one level
    // deeper.
    expect(await till('PUT', 'rejectSale', { sale_id: 1 })).toEqual({ error: withReturn })
    expect(await client.call('PUT', 'sales/initSalesEdit', { saleId: 'POS 1' })).toMatchObject({
      status: 400,
      body: { error: { message: withReturn } },
    })
    expect(await client.call('GET', 'sales/deleteSaleRestApi', { sale_id: 1 })).toMatchObject({ status: 400 })
  })

  it('moves the open amount with the bill, to nobody who may not owe it', async () => {
    const id = await sellOnCredit(3)
    // Read after the sale, so it already contains the 2 that are to move.
    const owed = await balance()
    const save = (customer_id: string) =>
      till('GET', 'saveEditSalesRestApi', { sale_id: id, customer_id, employee_id: 'ravi', comment: '' })
    // With 2 still open the bill needs somebody who owes it: neither no customer nor customer 2
    // will do.
    expect(await save('')).toHaveProperty('error')
    expect(await save('2')).toHaveProperty('error')

    let other: Person
    // Looks for a customer who may buy on credit and has room for 2 more. It ends only when it
    // finds one, so the test data must hold such a customer from number 13 on.
    for (let number = 13; ; number++) {
      other = await stored<Person>(`customer_${number}`)
      if (other.allow_credit === 'Allow' && other.credit_limit! >= other.credit_balance + 2) break
    }
    expect(await save(other.person_id)).toEqual({ message: 'Sale saved' })
    // The balances are sums of decimals, so they are compared with a small tolerance.
    expect(await balance()).toBeCloseTo(owed - 2)
    expect((await stored<Person>(other._id)).credit_balance).toBeCloseTo(other.credit_balance + 2)
    expect((await stored<Sale>(`sale_${id}`)).sales_info).toMatchObject({
      employee: 'Ravi Kumar',
      customer: `${other.first_name} ${other.last_name}`,
    })
  })

  it('bills an open order once, at whichever counter', async () => {
    await till('POST', 'additemRestApi', { item: 2 })
    expect(await till('GET', 'saveTwoTerminalOdersRestApi', { customer_id: '3' })).toMatchObject({ cart: [] })
    await till('POST', 'additemRestApi', { item: 2 })
    const delivery = await till('POST', 'saveDeliveryRetailRestApi', { customer_id: '3' })
    expect(delivery).toMatchObject({ customer: 'Anu Rao', cart: [{ item_id: 2 }] })
    // The counter order was saved just before the delivery and both draw on the same run of
    // numbers, so its number is one less.
    const order = Number(delivery.sale_id) - 1
    expect(await stored(`counterOrder_${order}`)).toMatchObject({ customer_name: 'Anu Rao', totalItems: 1 })

    const other = await openTill(shop, 'ravi')
    // Both tills load the same order and take the full 59 for it, so each is ready to bill it.
    // Only the first to complete may succeed.
    for (const counter of [till, other]) {
      await counter('GET', 'unsuspendOrders4TwoTerminalRestApi', { sale_id: String(order) })
      await counter('POST', 'add_paymentRestApi', { payment_type: 'Cash', amount_tendered: 59 })
    }
    const bill = { sale_id: String(order) }
    expect(await other('GET', 'completeSale4TwoTerminalRestApi', bill)).toMatchObject({ total: 59 })
    expect(await stored(`counterOrder_${order}`)).toMatchObject({ error: 'not_found' })
    // Nothing more is tendered, as the 59 are in the cart already. The refusal comes from the
    // order being gone, which has to be looked up again at completion.
    expect(await client.call('POST', 'sales/quickSaleRestApi', { amount_tendered: 0 })).toMatchObject({
      body: { message: 'This order is no longer open' },
    })

    await till('GET', 'unsuspendDeliveryRestApi', { sale_id: delivery.sale_id })
    const { sale_id } = await till('POST', 'quickSaleRestApi', { amount_tendered: 59 })
    // Turns the printed number into the document id, "POS 7" into "sale_7".
    const id = sale_id!.replace('POS ', 'sale_')
    expect((await stored<Sale>(id)).sales_info).toMatchObject({ bHomeDelivery: true, customer_id: '3' })
    expect(await stored(`homeDelivery_${delivery.sale_id}`)).toMatchObject({ error: 'not_found' })
  })

  it('prints stored sales with the figures of their own day', async () => {
    // JavaScript lists whole-number keys in rising order however they were written, so sale 1 is
    // expected before sale 12.
    const sales = (await till('GET', 'printMultipleSaleRestApi', { 1: 'sale_12', 0: 'sale_1' })) as unknown
    expect(sales).toMatchObject([
      { sale_id: 'POS 1', total: 261, amount_due: 0, customer: 'Anu Rao' },
      { sale_id: 'POS 12', total: 488.34, discount: 77, globalDiscountInfo: { amt: 54.26 } },
    ])
    const anu = await stored<Person>('customer_3')
    const id = await sellOnCredit(3)
    // Changes the customer's name and tax number after the sale; the reprint must show neither.
    const married = { ...anu, last_name: 'Shah', gstin_number: '29ABCDE1234F1Z5' }
    await client.call('PUT', 'customers/update', { customer: married })
    const again = () => till('GET', 'printSaleRestApi', { saleId: `sale_${id}` })
    expect(await again()).toMatchObject({ customer: 'Anu Rao', customerGSTIN: anu.gstin_number ?? '' })
    // On a sale that stands the field is missing altogether, not false.
    expect(await again()).not.toHaveProperty('bRejected')
    await till('PUT', 'rejectSale', { sale_id: id })
    expect(await again()).toHaveProperty('bRejected', true)

    const { data } = (await till('GET', 'receiptRestApi', { saleid: 12 })) as unknown as { data: object }
    expect(data).toMatchObject({
      taxesData: expect.arrayContaining([{ item_id: 3, name: 'CGST', percent: 9, Amt: 21.87 }]),
    })
  })
})

// Follows one unit from cart to suspended sale, delivery and bill. The steps build on each other:
// each moves the unit to its next holder, and another attempt to add it must name that holder.
it('sells each unit with numbers once, and says who holds it', async () => {
  const shop = await openTestShop({ appType: 'retail' })
  const [admin, ravi] = [await openTill(shop, 'admin'), await openTill(shop, 'ravi')]
  const { call, logIn } = visitor(shop)
  await logIn('admin')
  const { items } = (await call<{ items: { item_id: number; name: string }[] }>('PUT', 'items/export')).body
  const { item_id: item } = items.find(({ name }) => name === 'Feature phone')!
  // The unit is added from the first batch of the item, whose key is known only from the stored
  // document.
  const stockKey = Object.keys((await storedDocument<Item>(shop, 'maindb', `item_${item}`)).batches)[0]
  // The two IMEI numbers are sent as numbers and expected back as texts.
  const unit = { serialnumber: 'FP-1001', imeiNumbers: [356938035641002, 356938035641003] }
  const add = (till: typeof admin) => till('POST', 'additemRestApi', { item, stockKey, uniqueDetails: unit })

  expect(await add(admin)).toMatchObject({ cart: [{ imeiNumbers: ['356938035641002', '356938035641003'] }] })
  expect(await add(ravi)).toBe('FP-1001 is in the cart of Admin')
  // Suspending empties Admin's cart but does not free the unit; only deleting the suspended sale
  // does.
  await admin('PUT', 'suspendSaleRestApi')
  expect(await add(ravi)).toBe('FP-1001 is in the suspended sale 1 of Admin')
  await admin('DELETE', 'deleteSuspendedSale', { suspended_sale_id: 1 })
  // Raised in a browser that was closed, in another one, and then for somebody's door.
  const closed = await openTill(shop, 'ravi')
  await add(closed)
  // The same user's cart in another browser does not stop him, while a second copy in this cart is
  // refused under his own name.
  expect(await add(ravi)).toMatchObject({ cart: [{ serialnumber: 'FP-1001' }] })
  expect(await add(ravi)).toBe('FP-1001 is in the cart of Ravi Kumar')
  const { sale_id: delivery } = await ravi('POST', 'saveDeliveryRetailRestApi', {})
  const isHeld = `FP-1001 is in delivery ${delivery} of Ravi Kumar`
  // The older cart still contains the unit, so adding is not the only check: completing looks
  // again and finds it in the delivery.
  expect(await closed('POST', 'quickSaleRestApi', { amount_tendered: 1499 })).toMatchObject({
    message: isHeld,
  })
  // Emptying that cart must not release the unit, which by now belongs to the delivery.
  await closed('POST', 'cancel_saleRestApi')
  expect(await add(admin)).toBe(isHeld)
  await ravi('GET', 'unsuspendDeliveryRestApi', { sale_id: delivery })
  const { sale_id } = await ravi('POST', 'quickSaleRestApi', { amount_tendered: 1499 })
  expect(await add(admin)).toBe('FP-1001 is sold already')

  await admin('PUT', 'initSalesEdit', { saleId: sale_id })
  // Takes the unit out of the sale being edited. It counts as sold elsewhere, but this very sale
  // may take it back and complete under its old number.
  await admin('POST', 'DeleteItemFromCartRestApi', { item: 1 })
  expect(await add(admin)).toMatchObject({ cart: [{ serialnumber: 'FP-1001' }] })
  expect(await admin('POST', 'completeSaleRestApi', { saleIdToEdit: sale_id })).toMatchObject({ sale_id })
  // This shop was opened here for the retail type, so the test has to close it itself.
  await shop.close()
})
