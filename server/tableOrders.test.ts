// @vitest-environment node
import { io } from 'socket.io-client'
import { beforeEach, describe, expect, it } from 'vitest'
import type { SaleState } from '@/documents/openSale'
import type { Table } from '@/documents/table'
import type { Sale } from '@/documents/trade'
import { storedDocument, visitor } from './testing'
import { useTestShop } from './useTestShop'

/**
 * Runs the life of a restaurant table's orders through the server's HTTP calls and compares the
 * answers with the stored table document. Two waiters work side by side, each with a cart of their
 * own: dishes go into the cart, sending it stores a ticket on the table, and making the bill loads
 * a whole order back into the cart to be paid and checked out. Because a loaded bill or ticket is
 * a copy, many tests change the order after loading and expect the outdated cart to be refused.
 * The helpers lean on that cart between calls, so the order of the calls matters.
 */
const { shop, admin: anu } = useTestShop({ appType: 'restaurant' })
const ben = visitor(shop)
const table_no = 101
// Several tests expect the table's complete list of orders, so the table must start each test
// without any.
beforeEach(async () => {
  await ben.logIn('ravi')
  await anu.call('POST', 'tables/createTableRestApi', { table_no, desc: 'Test' })
})

type Waiter = typeof anu
const post = <T = SaleState>(waiter: Waiter, key: string, record?: object) =>
  waiter.call<T>('POST', `sales/${key}`, record)
/**
 * Reads the stored document anew on each call, so a test sees what the last request really saved
 * and not just what it answered.
 */
const table = () => storedDocument<Table>(shop, 'maindb', `table_${table_no}`)
const orders = async () => (await table()).orders
const message = (text: string) => ({ status: 400, body: { message: expect.stringContaining(text) } })

/** Dishes with 5 % tax in their price. */
async function order(waiter: Waiter, dishes: [item_id: number, quantity: number, price: number][]) {
  // One dish after the other: the edit needs the answer to its own add, where the new dish is the
  // last line of the cart. Adding in parallel would mix up which line is last.
  for (const [item, quantity, price] of dishes) {
    const { body } = await post(waiter, 'additemRestApi', { item })
    await post(waiter, 'editItemRestApi', { ...body.cart.at(-1), quantity, price, discount: 0 })
  }
}

/**
 * The defaults open a new order. Since `more` is spread last, `isNewOrder: false` with an
 * `order_no` adds a ticket to that order, `isItEditKot: true` with `sales_id4kot` replaces a
 * ticket, and `deleteKOT` on top of that removes it.
 */
const send = (waiter: Waiter, more: object = {}) =>
  post(waiter, 'saveTableOrderRestApi', { table_no, isNewOrder: true, isItEditKot: false, ...more })

/** A new order with a ticket for each list of dishes. */
async function serve(...tickets: Parameters<typeof order>[1][]) {
  // Index 0 is falsy, so the first list opens the order and the later ones join it.
  for (const [index, dishes] of tickets.entries()) {
    await order(anu, dishes)
    // Read before sending. On the first round the value goes unused; from the second on, the last
    // order of the table is the one this call opened.
    const order_no = (await orders()).at(-1)?.order_no
    expect(await send(anu, index ? { isNewOrder: false, order_no } : {})).toMatchObject({ status: 200 })
  }
  return (await orders()).at(-1)!
}

/**
 * Replaces nothing on the table; it loads the order into this waiter's cart, which `pay` and
 * `checkOut` then work on.
 */
const makeBill = (waiter: Waiter, order_no: number) =>
  post(waiter, 'loadAllOrderItemBeforeCheckOutRestApi', { table_no, order_no })
const pay = (waiter: Waiter, amount_tendered: number) =>
  post(waiter, 'add_paymentRestApi', { payment_type: 'Cash', amount_tendered })
const checkOut = (waiter: Waiter, order_no: number, more = {}) =>
  post(waiter, 'completeTakeOrderRestApi', { table_no, order_no, ...more })

it('bills every ticket, rounds only the bill, and frees the table', async () => {
  const { body } = await anu.call<object>('GET', 'applicationSettings/getApplicationSettings')
  const numberFormat = { roundOffMethod: 'upward', decimalDigits: 2 }
  // The settings are sent back whole with only the number format replaced. Rounding upward to
  // whole amounts is what makes the total below differ from the sum of the tickets.
  await anu.call('PUT', 'applicationSettings/updateApplicationSettings', { ...body, numberFormat })

  // The tickets come to 3 × 23 = 69 and 23 + 0.5 × 25.5 = 35.75, both kept unrounded. Together
  // they make 104.75, which the bill rounds up to 105.
  const { order_no, Kots, ...head } = await serve(
    [[2, 3, 23]],
    [
      [2, 1, 23],
      [3, 0.5, 25.5],
    ],
  )
  // An order that did not come out of a split has -1 as its parent.
  expect(head).toMatchObject({ guests: 1, parent_order_no: -1 })
  expect(Kots.map(({ KOT_bill }) => KOT_bill)).toEqual([69, 35.75])
  expect(Kots[0]).toMatchObject({
    sale_time: expect.stringMatching(/^\d{4}-\d\d-\d\d \d\d:\d\d:\d\d$/),
    customer_id: null,
    kot_items: [{ quantity_purchased: 3, item_unit_price: 23 }],
  })
  const place = { table_no, order_no }
  const { body: items } = await post<{ orderItems: object[] }>(anu, 'getItemsForTableOrderRestApi', place)
  expect(items.orderItems).toMatchObject([
    { eachKotsBill: 69, doc: { sale_id: Kots[0]!.sale_id } },
    { eachKotsBill: 35.75, doc: { sales_items: [{ item_unit_price: 23 }, { quantity_purchased: 0.5 }] } },
  ])

  // Made twice on purpose: the second load has to replace the first, or the cart would hold six
  // lines instead of three.
  await makeBill(anu, order_no)
  const { body: bill } = await makeBill(anu, order_no)
  // The tax is contained in the prices and taken from the unrounded sum: 104.75 × 5 / 105 = 4.99.
  expect(bill).toMatchObject({
    total: 105,
    amount_due: 105,
    tableNo: table_no,
    order_no,
    payments: [],
    totalTax: 4.99,
  })
  // Lines are numbered through across the tickets, and the same dish on two tickets stays two
  // lines.
  expect(bill.cart.map(({ line, quantity }) => [line, quantity])).toEqual([
    [1, 3],
    [2, 1],
    [3, 0.5],
  ])
  expect(bill.subtotal - bill.discount + bill.totalTax).toBeCloseTo(104.75, 2)

  // Nothing has been paid yet, and a refused checkout must leave the order on the table.
  expect(await checkOut(anu, order_no)).toMatchObject(message('do not cover'))
  expect(await orders()).toHaveLength(1)
  // 50 + 60 = 110 against a bill of 105 leaves 5 in change. The sale stores the two cash payments
  // as one, less the change, so 105.
  await pay(anu, 50)
  await pay(anu, 60)
  // A date as a browser's `Date` prints it. 14:05:09 at +05:30 is 08:35:09 in UTC, the form in
  // which the sale answers.
  const timeStamp = 'Sat Mar 07 2026 14:05:09 GMT+0530 (India Standard Time)'
  const { body: done } = await checkOut(anu, order_no, { timeStamp, checkNo: '', comment: 'Thanks' })
  expect(done).toMatchObject({
    total: 105,
    amount_change: 5,
    tableNo: table_no,
    sale_time: '2026-03-07T08:35:09.000Z',
  })
  // The sale's id and the key of its document differ only in the prefix.
  const sale = await storedDocument<Sale>(shop, 'maindb', done.sale_id!.replace('POS ', 'sale_'))
  expect(sale.payments).toEqual([{ payment_type: 'Cash', payment_amount: 105 }])
  expect(sale.sale_items[0]).not.toHaveProperty('item_unit_price')
  expect(await orders()).toEqual([])
  expect(await checkOut(anu, order_no)).toMatchObject({ status: 400 })
  // The order is gone from the table by now, so the reprint can take its table and order number
  // only from the sale.
  const { body: again } = await anu.call<SaleState>('GET', 'sales/printSaleRestApi', { saleId: done.sale_id })
  expect(again).toMatchObject({ tableNo: table_no, order_no })
})

it('takes back a single ticket, and with the last one the order', async () => {
  const { Kots } = await serve([[1, 1, 50]], [[2, 1, 30]])
  const takeBack = (sale_id: number) => anu.call('GET', 'sales/deleteKotForOrderRestApi', { sale_id })
  await takeBack(Kots[0]!.sale_id)
  expect(await orders()).toMatchObject([{ Kots: [{ sale_id: Kots[1]!.sale_id }] }])
  // The order is still open with its other ticket, so this refusal concerns the ticket alone.
  expect(await takeBack(Kots[0]!.sale_id)).toMatchObject({ status: 400 })
  await takeBack(Kots[1]!.sale_id)
  expect(await orders()).toEqual([])
})

describe('two waiters on one table', () => {
  // Each row gives a word for the title and a change that the second waiter makes while the first
  // holds the bill.
  it.each([
    [
      'sent',
      async ({ order_no }: Served) => {
        await order(ben, [[4, 1, 60]])
        await send(ben, { isNewOrder: false, order_no })
      },
    ],
    [
      'changed',
      async ({ order_no, Kots }: Served) => {
        // Loading first puts the ticket's own dish into the cart, so the save extends the ticket
        // instead of replacing its content.
        await post(ben, 'loadKotToCartRestApi', { sale_id: Kots[0]!.sale_id })
        await order(ben, [[4, 1, 60]])
        await send(ben, { isNewOrder: false, isItEditKot: true, order_no, sales_id4kot: Kots[0]!.sale_id })
      },
    ],
    [
      'removed',
      async ({ order_no, Kots }: Served) => {
        const edit = { isNewOrder: false, isItEditKot: true, order_no, sales_id4kot: Kots[0]!.sale_id }
        // Removal needs no dishes: this waiter's cart was never filled.
        await send(ben, { ...edit, deleteKOT: true })
      },
    ],
  ])('a ticket that is %s after the bill was made refuses the whole bill', async (_, change) => {
    const served = await serve([[2, 1, 40]], [[3, 1, 50]])
    await makeBill(anu, served.order_no)
    await change(served)
    // Covers the old bill of 40 + 50 in full, so the refusals below cannot come from a missing
    // payment.
    await pay(anu, 90)
    // Compared after all three attempts, to show that a refused checkout changes nothing on the
    // table.
    const before = await orders()
    for (const key of ['completeTakeOrderRestApi', 'completeSaleRestApi']) {
      expect(await post(anu, key, { table_no, order_no: served.order_no })).toMatchObject(
        message('make it again'),
      )
    }
    // The quick sale pays and completes in one call, so it must make the same check as the
    // two-step ways.
    const quick = { amount_tendered: 90, bQuickOrder: true, table_no, order_no: served.order_no }
    expect(await post(anu, 'quickSaleRestApi', quick)).toMatchObject(message('make it again'))
    expect(await orders()).toEqual(before)

    const { body } = await makeBill(anu, served.order_no)
    // Tenders what the new bill reports as due, because the total depends on the row: 150 after
    // sending or changing, 50 after removing.
    const done = await post(anu, 'quickSaleRestApi', { ...quick, amount_tendered: body.amount_due })
    expect(done).toMatchObject({ status: 200, body: { total: body.total } })
    expect(await orders()).toEqual([])
  })

  it('bills an order once, and never parks or sends what was loaded from it', async () => {
    const { order_no } = await serve([[2, 1, 40]])
    // Both waiters now hold the same order as a bill, and both pay it below. Only the first
    // checkout may turn it into a sale.
    for (const waiter of [anu, ben]) await makeBill(waiter, order_no)
    expect(await anu.call('PUT', 'sales/suspendSaleRestApi')).toMatchObject(message('being billed'))
    expect(await send(anu)).toMatchObject(message('being billed'))
    for (const waiter of [anu, ben]) await pay(waiter, 40)
    expect(await checkOut(ben, order_no)).toMatchObject({ status: 200 })
    expect(await checkOut(anu, order_no)).toMatchObject(message('no longer open'))
    // The record names no order, so the refusal has to come from what the cart remembers about its
    // origin.
    expect(await post(anu, 'completeSaleRestApi', {})).toMatchObject(message('no longer open'))
    expect((await makeBill(anu, order_no)).status).toBe(400)
  })

  it('keeps both of two new orders, and the first of two changes to one ticket', async () => {
    await Promise.all([order(anu, [[2, 1, 40]]), order(ben, [[3, 2, 50]])])
    // Both saves write to the same table document at once. Neither may overwrite the other, and
    // they must not draw the same number; which waiter comes first is left open.
    await Promise.all([send(anu), send(ben)])
    const [first, second] = await orders()
    expect(second!.order_no).toBe(first!.order_no + 1)

    const { sale_id, sale_time } = first!.Kots[0]!
    // Both load the same state of the ticket. Once the second waiter has saved, the first one's
    // copy is outdated and its save would undo the added dish.
    for (const waiter of [anu, ben]) await post(waiter, 'loadKotToCartRestApi', { sale_id })
    await order(ben, [[4, 1, 60]])
    const edit = { isNewOrder: false, isItEditKot: true, order_no: first!.order_no, sales_id4kot: sale_id }
    expect(await send(ben, edit)).toMatchObject({ status: 200 })
    expect(await send(anu, edit)).toMatchObject(message('load it again'))
    // The refusal leaves the first waiter's cart as it was, with its one dish.
    expect((await anu.call<SaleState>('GET', 'sales/getSalesRestApi')).body.cart).toHaveLength(1)
    // A changed ticket keeps its id and its time; only its content grows, here to the old dish and
    // the new one.
    expect((await orders())[0]!.Kots).toMatchObject([{ sale_id, sale_time, kot_items: [{}, {}] }])
  })
})

type Served = Awaited<ReturnType<typeof serve>>

it('changes a ticket only as that ticket, and ends an order with its last one', async () => {
  const { order_no, Kots } = await serve([[2, 1, 40]], [[3, 1, 50]])
  const edit = { isNewOrder: false, isItEditKot: true, order_no }
  const [first, second] = Kots
  // From here the cart is tied to this ticket. It can go neither out as a new order, nor into
  // another ticket, nor through the till.
  await post(anu, 'loadKotToCartRestApi', { sale_id: first!.sale_id })
  expect(await send(anu)).toMatchObject(message('being changed'))
  expect(await send(anu, { ...edit, sales_id4kot: second!.sale_id })).toMatchObject(
    message('not the kitchen ticket'),
  )
  // Pays the 40 in full, so that the refusal is about the loaded ticket and not about money.
  await pay(anu, 40)
  expect(await post(anu, 'completeSaleRestApi', {})).toMatchObject(message('being changed'))
  await anu.call('GET', 'sales/delete_paymentRestApi', { payment_id: 'Cash' })

  // `item` is the line number in the cart here, not the dish: the only line holds dish 2. In
  // `additemRestApi` the same key names the dish.
  await post(anu, 'DeleteItemFromCartRestApi', { item: 1 })
  // Saving an emptied cart does not count as removing the ticket; that takes `deleteKOT`.
  expect(await send(anu, { ...edit, sales_id4kot: first!.sale_id })).toMatchObject(message('empty'))
  await send(anu, { ...edit, sales_id4kot: first!.sale_id, deleteKOT: true })
  expect((await orders())[0]!.Kots).toEqual([second])
  // These dishes are aimed at a ticket that was just removed. The save is refused, and the cart
  // keeps them.
  await order(anu, [[2, 1, 40]])
  expect(await send(anu, { ...edit, sales_id4kot: first!.sale_id })).toMatchObject(message('no longer open'))
  expect((await anu.call<SaleState>('GET', 'sales/getSalesRestApi')).body.cart).toHaveLength(1)

  await post(ben, 'loadKotToCartRestApi', { sale_id: second!.sale_id })
  await post(ben, 'DeleteItemFromCartRestApi', { item: 1 })
  await send(ben, { ...edit, sales_id4kot: second!.sale_id, deleteKOT: true })
  expect(await orders()).toEqual([])
  // A number that was given once never means another order.
  const next = await anu.call('GET', 'sales/get_max_order_numberRestApi', { table_no: String(table_no) })
  expect(next.body).toEqual({ data: { order_no: order_no + 1 } })
  // Asking for the next number did not use it up: the next order gets the very number that was
  // announced.
  expect((await serve([[2, 1, 40]])).order_no).toBe(order_no + 1)
})

it('remembers the customer with the ticket, bills them, and forgets them everywhere', async () => {
  // Given to the cart before any order exists. Both tickets sent afterwards carry the customer,
  // not just the first.
  await post(anu, 'addCustomer2OrdersRestApi', { customer_id: '12' })
  const { order_no, Kots } = await serve([[2, 1, 40]], [[3, 1, 50]])
  expect(Kots.map(({ customer_id }) => customer_id)).toEqual(['12', '12'])
  expect((await makeBill(anu, order_no)).body.customer_id).toBe('12')
  // Clears the customer on all tickets of the order and also in the caller's cart, where the bill
  // is already loaded. That bill therefore stays valid and can be paid below.
  await anu.call('GET', 'sales/deleteCustomer4OrderRestApi', {
    table_no: `${table_no}`,
    order_no: `${order_no}`,
  })
  expect((await orders())[0]!.Kots.map(({ customer_id }) => customer_id)).toEqual([null, null])
  expect((await anu.call<SaleState>('GET', 'sales/getSalesRestApi')).body.customer_id).toBeUndefined()
  await pay(anu, 90)
  expect(await checkOut(anu, order_no)).toMatchObject({ status: 200 })
})

it('belongs to whoever it was given to last, whatever others have open meanwhile', async () => {
  const { order_no, Kots } = await serve([[2, 1, 40]])
  const { sale_id } = Kots[0]!
  const give = (waiter: Waiter, customer_id: string) =>
    post(waiter, 'addCustomer2OrdersRestApi', { table_no, order_no, customer_id })
  // Not a mere look: each call loads the order into the second waiter's cart as a bill, and the
  // payment further down relies on it.
  const buyer = async () => (await makeBill(ben, order_no)).body.customer_id
  // Loaded while the ticket had no customer yet. Saving this older copy must not wipe out the
  // customer given in between.
  await post(ben, 'loadKotToCartRestApi', { sale_id })
  await give(anu, '12')
  await send(ben, { isNewOrder: false, isItEditKot: true, order_no, sales_id4kot: sale_id })
  expect(await buyer()).toBe('12')

  await give(ben, '13')
  await order(anu, [[3, 1, 50]])
  await send(anu, { isNewOrder: false, order_no })
  expect(await buyer()).toBe('13')
  // Removes the ticket that was there when the customer was given. The later ticket has to keep
  // the order's customer.
  await anu.call('GET', 'sales/deleteKotForOrderRestApi', { sale_id })
  expect(await buyer()).toBe('13')

  // Only the ticket of 50 is left. This payment must outlast the new bill made below, since
  // nothing more is paid before the last checkout.
  await pay(ben, 50)
  // The loaded bill still names customer 13, so it may no longer be completed.
  await give(anu, '12')
  expect(await checkOut(ben, order_no)).toMatchObject(message('another customer'))
  await makeBill(ben, order_no)
  await give(ben, '13')
  expect(await checkOut(ben, order_no)).toMatchObject({ status: 200, body: { customer_id: '13' } })
})

describe('splitting a bill', () => {
  // Numbers the dishes by position: ticket `at`, entry `index` becomes dish `at + index + 2`.
  // `[[1, 0], [1]]` means one of dish 2 and none of dish 3 on the first ticket, and one of dish 3
  // on the second. It fits only orders laid out that way.
  const portions = ({ Kots }: Served, quantities: number[][]) =>
    Kots.map((_, at) =>
      quantities[at]!.map((quantity_purchased, index) => ({ item_id: at + index + 2, quantity_purchased })),
    )
  // What stays is listed ticket by ticket, while what moves is keyed by dish and summed over all
  // tickets. Both travel as JSON text in the query.
  const split = (order_no: number, stays: object, moves: object) =>
    anu.call('GET', 'sales/splitBillRestApi', {
      tableno4split: `${table_no}`,
      order_no4split: `${order_no}`,
      mainSplitBill: JSON.stringify(stays),
      newSplitBill: JSON.stringify(moves),
    })
  const bills = async () => (await orders()).map(({ Kots }) => Kots.map(({ KOT_bill }) => KOT_bill))

  it('moves what was chosen to a second order; the guests count once', async () => {
    const served = await serve(
      [
        [2, 3, 40],
        [3, 1, 50],
      ],
      [[3, 2, 50]],
    )
    const stays = portions(served, [[1, 0], [1]])
    const moves = { 2: { item_id: 2, quantity_purchased: 2 }, 3: { item_id: 3, quantity_purchased: 2 } }
    // With nothing chosen to move, the order stays whole, even though the quantities that stay are
    // smaller than those on the tickets.
    expect(await split(served.order_no, stays, {})).toMatchObject({ status: 200 })
    expect(await bills()).toEqual([[170, 100]])
    await makeBill(ben, served.order_no)
    expect(await split(served.order_no, stays, moves)).toMatchObject({ status: 200 })
    // The first ticket of 170 becomes 40 that stays and 2 × 40 + 50 = 130 that moves; the second,
    // of 100, is halved. Each ticket is split on its own, so both orders have two.
    expect(await bills()).toEqual([
      [40, 50],
      [130, 50],
    ])
    const [one, other] = await orders()
    // Both halves name the original number as parent, including the one that keeps it.
    expect([one, other].map((order) => order!.parent_order_no)).toEqual([served.order_no, served.order_no])
    // Sent twice, or billed from what it was before.
    expect(await split(served.order_no, stays, moves)).toMatchObject(message('split it again'))
    // 270 is the full amount before the split, so only the outdated content can be the reason for
    // the refusal.
    await pay(ben, 270)
    expect(await checkOut(ben, served.order_no)).toMatchObject(message('make it again'))
    expect((await makeBill(anu, other!.order_no)).body.total).toBe(180)
  })

  it('takes dishes that were moved back to one ticket for those of all tickets', async () => {
    const served = await serve(
      [
        [2, 1, 40],
        [3, 1, 50],
      ],
      [[3, 2, 50]],
    )
    const moves = (quantity_purchased: number) => ({ 3: { item_id: 3, quantity_purchased } })
    // Of all three, two came back.
    const stays = portions(served, [[1, 2], [0]])
    // Dish 3 was ordered 1 + 2 = 3 times, but 2 staying and 2 moving make 4.
    expect(await split(served.order_no, stays, moves(2))).toMatchObject(message('split it again'))
    const tooMany = portions(served, [[1, 4], [0]])
    expect(await split(served.order_no, tooMany, moves(1))).toMatchObject(message('split it again'))
    expect(await split(served.order_no, stays, moves(1))).toMatchObject({ status: 200 })
    // The two that stay were sent under the first ticket, which only ever had one. They are spread
    // back: 40 + 50 on the first ticket and 50 on the second, with the last 50 moving.
    expect(await bills()).toEqual([[90, 50], [50]])
  })
})

it('prints a ticket for the kitchen whenever one is stored, changed or cancelled', async () => {
  const socket = io(shop.url)
  // An event sent before the connection stands would be missed, so nothing is ordered until then.
  await new Promise((resolve) => socket.on('connect', () => resolve(undefined)))
  // Settles with the next print only, so it has to be called before the request that causes the
  // print.
  const printed = (): Promise<unknown> => new Promise((resolve) => socket.once('printKotReceipt', resolve))
  // The array must match in length and order, so an extra or missing line on the paper fails the
  // test.
  const lines = (...quantities: [item_id: number, quantity_purchased: number][]) => ({
    kotInfo: {
      kot_items: quantities.map(([item_id, quantity_purchased]) =>
        expect.objectContaining({ item_id, quantity_purchased }),
      ),
    },
  })
  let paper = printed()
  const { order_no, Kots } = await serve([
    [2, 2, 40],
    [3, 1, 50],
  ])
  const head = { user: 'Admin', tableNo: table_no, order_no }
  expect(await paper).toMatchObject({ ...head, ...lines([2, 2], [3, 1]) })

  // Who cooks what nobody wants any more has to know.
  const [{ sale_id, sale_time: kotSaleTime }] = Kots as [Table['orders'][0]['Kots'][0]]
  const save = { order_no, isNewOrder: false, isItEditKot: true, sales_id4kot: sale_id }
  paper = printed()
  await post(anu, 'loadKotToCartRestApi', { sale_id })
  await post(anu, 'DeleteItemFromCartRestApi', { item: 1 })
  await send(anu, save)
  // The dish taken off is printed after the remaining ones with quantity 0. The paper carries the
  // time of the original ticket.
  expect(await paper).toMatchObject({ ...head, kotSaleTime, ...lines([3, 1], [2, 0]) })

  // Two ways to lose the last ticket: removing it as a change, or deleting the whole order. The
  // kitchen must get the same kind of paper from both.
  const endings = [
    async () => {
      await post(anu, 'loadKotToCartRestApi', { sale_id })
      await post(anu, 'DeleteItemFromCartRestApi', { item: 1 })
      await send(anu, { ...save, deleteKOT: true })
    },
    async () => {
      const { order_no } = await serve([[3, 1, 50]])
      // Storing the new ticket prints too and uses up the promise made in the loop, so a new one
      // is needed for the cancellation.
      paper = printed()
      await post(anu, 'deleteOrdersOfTableRestApi', { table_no, order_no })
    },
  ]
  for (const end of endings) {
    paper = printed()
    await end()
    expect(await paper).toMatchObject({
      tableNo: table_no,
      kotSaleTime: expect.any(String),
      ...lines([3, 0]),
    })
    expect(await orders()).toEqual([])
  }
  socket.close()
})

it('creates a table once and deletes none that is in use', async () => {
  const create = (number: unknown) =>
    anu.call('POST', 'tables/createTableRestApi', { table_no: number, desc: '' })
  const { order_no } = await serve([[2, 1, 40]])
  // The number as text still means the same table. A duplicate is reported in the body's status,
  // unlike the refusals with a message.
  expect((await create(String(table_no))).body).toEqual({ status: 'exists' })
  expect(await create(0)).toMatchObject(message('above 0'))
  const remove = () => anu.call('POST', 'tables/deleteTableApiRestApi', { table_no })
  expect(await remove()).toMatchObject(message('open orders'))
  // This call leaves an order that has tickets in place; only `deleteOrdersOfTableRestApi` removes
  // it, and only then can the table go.
  await anu.call('GET', 'tables/deletePresentOrderApiRestApi', {
    table_no: `${table_no}`,
    order_no: `${order_no}`,
  })
  expect(await orders()).toHaveLength(1)
  await post(anu, 'deleteOrdersOfTableRestApi', { table_no, order_no })
  expect(await remove()).toMatchObject({ status: 200 })
  expect(await send(anu)).toMatchObject({ status: 400 })
})
