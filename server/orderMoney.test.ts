// @vitest-environment node
import { beforeEach, describe, expect, it } from 'vitest'
import type { SaleState } from '@/documents/openSale'
import type { Customer } from '@/documents/person'
import type { Table } from '@/documents/table'
import type { Sale } from '@/documents/trade'
import { storedDocument, visitor } from './testing'
import { useTestShop } from './useTestShop'

type Till = ReturnType<typeof visitor>

const { shop, admin: one } = useTestShop({ appType: 'restaurant' })
/**
 * A second till with a login of its own, so the tests can open one order from two sides.
 */
const other = visitor(shop)
beforeEach(() => other.logIn('ravi'))

/**
 * Hands back the body alone, for refusals too; a test that needs the status uses till.call
 * instead.
 */
const sales = async <T = SaleState>(till: Till, method: string, key: string, record?: object) =>
  (await till.call<T>(method, `sales/${key}`, record)).body
const pay = (till: Till, payment_type: string, amount_tendered: number, more = {}) =>
  sales(till, 'POST', 'add_paymentRestApi', { payment_type, amount_tendered, ...more })
const addItem = (till: Till, item: number) => sales(till, 'POST', 'additemRestApi', { item })
/**
 * Cuts a sale down to its payments and what is still due, such as [[['Cash', 5]], 15] for a total
 * of 20. Compared with toEqual, a surplus payment or a changed order of payments fails the test.
 */
const bill = ({ payments, amount_due }: SaleState) => [
  payments.map(({ payment_type, payment_amount }) => [payment_type, payment_amount]),
  amount_due,
]

/**
 * The hour needs two digits, since it goes into the ISO text unpadded.
 */
const at = (hour: number) => `2027-01-05T${hour}:00:00.000Z`
const table_no = 90

/** Each begins an order with a dish, and tells how its bill is opened. */
const kinds = {
  async 'counter order'() {
    await sales(one, 'GET', 'saveTwoTerminalOdersRestApi', { customer_id: '12' })
    return async (till: Till, sale_id?: number) =>
      (await sales<{ data: SaleState }>(till, 'GET', 'unsuspendOrders4TwoTerminalRestApi', { sale_id })).data
  },
  async 'home delivery'() {
    await sales(one, 'POST', 'saveDeliveryRetailRestApi', { customer_id: '12' })
    return async (till: Till, sale_id?: number) =>
      (await sales<{ data: SaleState }>(till, 'GET', 'unsuspendDeliveryRestApi', { sale_id })).data
  },
  async appointment() {
    // The appointment is set on the sale while it is still open at this till; the next call then
    // suspends it.
    await one.call('POST', 'saloon/setAppointmentData', { line: 1, start: at(10), end: at(11) })
    await sales(one, 'PUT', 'suspendSaleRestApi')
    return (till: Till, suspended_sale_id?: number) =>
      sales(till, 'POST', 'unsuspendSaleRestApi', { suspended_sale_id })
  },
  async 'table order'() {
    await one.call('POST', 'tables/createTableRestApi', { table_no, desc: '' })
    await sales(one, 'POST', 'saveTableOrderRestApi', { table_no, isNewOrder: true })
    // A table's bill is found by table and order number, so the sale_id that the tests pass to
    // every opener is ignored here. The order number is read afresh from the stored table, whose
    // first order is taken.
    return async (till: Till) => {
      const [order] = (await storedDocument<Table>(shop, 'maindb', `table_${table_no}`)).orders
      const place = { table_no, order_no: order?.order_no }
      return sales(till, 'POST', 'loadAllOrderItemBeforeCheckOutRestApi', place)
    }
  },
}

/** The highest number that a sale which waits has; those that were billed left gaps. */
async function newestOrder(): Promise<number> {
  let newest = 0
  // The end of the search moves along with each find: with nothing found it stops after 99, and
  // after finding number 3 it goes on to 102. Gaps shorter than a hundred numbers are therefore
  // stepped over.
  for (let number = 1; number < newest + 100; number++) {
    const doc = await storedDocument<{ sale_id?: number }>(shop, 'maindb', `suspendedSale_${number}`)
    newest = doc.sale_id ?? newest
  }
  return newest
}

describe.each(Object.entries(kinds))('money taken for a %s', (_, begin) => {
  it('is with it at every till, until it is taken back or the order is billed', async () => {
    // The dish goes into the open sale of this till first; begin then turns that sale into the
    // kind of order under test.
    await addItem(one, 2)
    const open = await begin()
    const id = await newestOrder()
    const { total } = await open(one, id)
    await pay(one, 'Cash', 5)
    await pay(one, 'Cheque', 3)

    // Something else is looked at, and another till opens the bill.
    await sales(one, 'POST', 'cancel_saleRestApi')
    // Together 8, hence total - 8 as the amount due at both tills.
    const paid = [
      ['Cash', 5],
      ['Cheque', 3],
    ]
    expect(bill(await open(other, id))).toEqual([paid, total - 8])
    expect(bill(await open(one, id))).toEqual([paid, total - 8])

    // A payment is named by its type. Taking the cheque back at the other till leaves this till
    // with an outdated bill, so its attempt to close the sale must be refused; the refusal also
    // brings the bill up to date, with Cash 5 alone.
    await sales(other, 'GET', 'delete_paymentRestApi', { payment_id: 'Cheque' })
    expect(await one.call('POST', 'sales/quickSaleRestApi', { amount_tendered: total })).toMatchObject({
      status: 400,
      body: { message: expect.stringContaining('have changed meanwhile') },
    })
    expect(bill(await sales(one, 'GET', 'getSalesRestApi'))).toEqual([[['Cash', 5]], total - 5])

    // The part payment has to outlast a restart, so it cannot live in the memory of a till's
    // session alone.
    await shop.restart()
    await Promise.all([one.logIn('admin'), other.logIn('ravi')])
    expect(bill(await open(other, id))).toEqual([[['Cash', 5]], total - 5])
    // This till opens the bill again just before the other one closes it, which sets up the last
    // two checks: its payment is refused and its cart is emptied.
    await open(one, id)
    // Cash 5 was taken before and the whole total is tendered now. The stored sale must show one
    // Cash entry of exactly the total, neither two entries nor 5 too much.
    const { sale_id } = await sales(other, 'POST', 'quickSaleRestApi', { amount_tendered: total })
    // The reply names the sale like "POS 7", while its document is called "sale_7".
    const sale = await storedDocument<Sale>(shop, 'maindb', sale_id!.replace('POS ', 'sale_'))
    expect(sale.payments).toEqual([{ payment_type: 'Cash', payment_amount: total }])

    // Nobody takes money for it any more.
    expect(await pay(one, 'Cash', 1)).toBe('This order is no longer open')
    expect((await sales(one, 'GET', 'getSalesRestApi')).cart).toEqual([])
  })
})

/** With credit left. */
async function debtor(): Promise<string> {
  // There is no upper end: the demo data must hold such a customer, or the loop runs until the
  // test times out.
  for (let id = 1; ; id++) {
    const found = await storedDocument<Customer>(shop, 'maindb', `customer_${id}`)
    const { allow_credit, credit_limit = 0, credit_balance = 0 } = found
    // The margin of 10 leaves room for the 5 that the tests put on credit: a limit of 500 with a
    // balance of 480 will do, one of 490 will not. The limit may be stored as text, hence Number.
    if (allow_credit === 'Allow' && Number(credit_limit) > credit_balance + 10) return String(id)
  }
}

it.each(['counter order', 'table order'] as const)(
  'keeps who owes a part of a %s, and takes another part off a gift card when it is billed',
  async (kind) => {
    // The kind is part of the number, so each of the two runs has a card of its own.
    const number = `card of a ${kind}`
    const card = { customersLoyality_number: number, value: 6 }
    await one.call('POST', 'customersLoyality/createOrUpdateCustomersLoyality', card)
    const customer_id = await debtor()

    await addItem(one, 2)
    const open = await kinds[kind]()
    const id = await newestOrder()
    const { total } = await open(one, id)
    // The customer has to be on the sale before a part of it goes on credit, for the debt needs
    // somebody who owes it.
    await sales(one, 'POST', 'addCustomer2SaleRestApi', { customer_id })
    await pay(one, 'Sale on credit', 5)
    // For a gift card the field of the amount carries the card's number, which the cast lets
    // through; the amount to take is in customersLoyalityAmt.
    await pay(one, 'Gift Card', number as never, { customersLoyalityAmt: 4 })

    // 5 on credit and 4 off the card leave total - 9.
    expect(await open(other, id)).toMatchObject({ customer_id, amount_due: total - 9 })
    expect(await sales(other, 'POST', 'addCustomer2SaleRestApi', {})).toContain('paid on credit')
    const done = await sales(other, 'POST', 'quickSaleRestApi', { amount_tendered: total - 9 })
    // The card began with 6 and gave 4. It is charged when the order is billed, so the remaining 2
    // shows in this reply.
    expect(done.cur_customersLoyality_value).toBe(2)
    const sale = await storedDocument<Sale>(shop, 'maindb', done.sale_id!.replace('POS ', 'sale_'))
    expect(sale.sales_info).toMatchObject({ customer_id, pending_amount: 5 })
  },
)

it('leaves a debt with whoever owes it, whichever request names somebody else', async () => {
  const customer_id = await debtor()
  // Somebody other than the debtor: customer 12, or 13 if 12 is the one who owes.
  const others = { customer_id: customer_id === '12' ? '13' : '12' }
  const refused = { status: 400, body: { message: expect.stringContaining('paid on credit') } }
  const owe = async (till: Till) => {
    await sales(till, 'POST', 'addCustomer2SaleRestApi', { customer_id })
    await pay(till, 'Sale on credit', 5)
  }
  await addItem(one, 2)
  await owe(one)
  // Four requests could change or remove the customer of the open sale; each must be refused, and
  // the sale must keep both its customer and the 5.
  expect(await one.call('POST', 'sales/saveDeliveryRetailRestApi', others)).toMatchObject(refused)
  expect(await one.call('GET', 'sales/saveTwoTerminalOdersRestApi', others)).toMatchObject(refused)
  expect(await one.call('POST', 'sales/addCustomer2OrdersRestApi', others)).toMatchObject(refused)
  expect(await one.call('GET', 'sales/deleteCustomer4OrderRestApi', {})).toMatchObject(refused)
  expect(await sales(one, 'GET', 'getSalesRestApi')).toMatchObject({ customer_id, payments_total: 5 })

  // Empties the till, so that the next dish begins a new sale without the debt.
  await sales(one, 'POST', 'cancel_saleRestApi')
  await addItem(one, 2)
  const open = await kinds['table order']()
  await open(one)
  await owe(one)
  const [order] = (await storedDocument<Table>(shop, 'maindb', `table_${table_no}`)).orders
  const place = { table_no, order_no: order!.order_no }
  // The other till never opened this bill: it names the order by its place, and the debt has to
  // protect it there as well.
  expect(await other.call('POST', 'sales/addCustomer2OrdersRestApi', { ...place, ...others })).toMatchObject(
    refused,
  )
  expect(await other.call('GET', 'sales/deleteCustomer4OrderRestApi', place)).toMatchObject(refused)
  // The debt is taken back first, then the order leaves the table. These tests look up the first
  // order of table 90, so one left behind could be mistaken for a later one.
  await sales(one, 'GET', 'delete_paymentRestApi', { payment_id: 'Sale on credit' })
  await other.call('GET', 'sales/deleteOrdersOfTableRestApi', place)
})

it('ends no order of a table with its last ticket while money was taken for it', async () => {
  await addItem(one, 2)
  const open = await kinds['table order']()
  await open(one)
  await pay(one, 'Cash', 5)
  const [order] = (await storedDocument<Table>(shop, 'maindb', `table_${table_no}`)).orders
  const [ticket] = order!.Kots
  // Called twice: refused while Cash 5 is on the order, accepted once that payment was taken back.
  const takeBack = () => one.call('GET', 'sales/deleteKotForOrderRestApi', { sale_id: ticket!.sale_id })
  expect(await takeBack()).toMatchObject({ body: { message: expect.stringContaining('take them back') } })
  await sales(one, 'GET', 'delete_paymentRestApi', { payment_id: 'Cash' })
  expect(await takeBack()).toMatchObject({ status: 200 })
})
