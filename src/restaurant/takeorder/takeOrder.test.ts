/*
 * Plays whole evenings at the tables against a practice shop: choosing dishes, sending tickets,
 * billing, paying, and the trouble in between, such as late answers, reloads, logins and orders
 * that were cancelled elsewhere. A replaced router.push builds a new view model for a screen and
 * puts it into the shared variable scope, on which the helpers and tests act. Because requests are
 * queued and many calls return before their answer, the tests wait for the queue with answered, or
 * poll the tables until the expected tickets appear. Popups are answered by the text of their
 * buttons.
 */
import { effectScope, nextTick, type EffectScope } from 'vue'
import { afterEach, beforeEach, expect, it, vi, type MockInstance } from 'vitest'
import { restaurantServerApis } from '@/api/restaurantServerApis'
import { salesServerApis } from '@/api/salesServerApis'
import { takeOrderServerApis } from '@/api/takeOrderServerApis'
import { entryNumber, router } from '@/frame/navigation/navigation'
import type { StateName } from '@/frame/navigation/navigationStates'
import type { Customer } from '@/documents/person'
import { openPopups } from '@/frame/dialogs/popups'
import { itemDataSvc, startItemDataSvc } from '@/items/itemDataSvc'
import { customerDataSvc, startCustomerDataSvc } from '@/people/customerDataSvc'
import * as picks from '@/people/picks'
import { startAppSettingDataSvc } from '@/settings/AppSettingDataSvc'
import { startSettingsDataSvc } from '@/settings/settingsDataSvc'
import { SalesCntrlr } from '@/sales/SalesCntrlr'
import { cartUse } from '@/sales/cartUse'
import { mayLogOut, useCartFor } from '@/sales/openCart'
import { startOpenCart } from '@/sales/rememberedCart'
import { salesDataSvc, startSalesDataSvc } from '@/sales/salesDataSvc'
import { raise } from '@/state/events'
import { rootState } from '@/state/rootState'
import { createScope, installAll } from '@/state/scope'
import { usePracticeShop } from '@/testing/practiceShop'
import { restaurantDataSvc, startRestaurantDataSvc } from '../tables/restaurantDataSvc'
import type { OrderRecord } from '../tables/tableRecord'
import { splitBill, type SplitBillMembers } from '../uncalled/splitBill'
import { serveTable, currentOrder, startServedOrder } from './servedOrder'
import { TakeOrderCntrlr } from './TakeOrderCntrlr'
import { takeOrderDataSvc } from './takeOrderDataSvc'
import type { TakeOrderScreen } from './takeOrderScreen'

usePracticeShop(() => {
  startSettingsDataSvc()
  startAppSettingDataSvc()
  startItemDataSvc()
  startCustomerDataSvc()
  startRestaurantDataSvc()
}, 'restaurant')

const { saveTableOrderApi } = takeOrderServerApis

/**
 * Both are replaced at nearly every change of screen. A test that needs the former view model has
 * to keep it in a variable of its own, as the one about a late receipt does.
 */
let screen: EffectScope | undefined
let scope: TakeOrderScreen

/** Screens open as in the app, each with a view model of its own. */
vi.spyOn(router, 'push').mockImplementation(async (to) => {
  const { name } = to as { name: StateName }
  // The former screen's effects end before the state changes, so its watchers do not react to the
  // next screen.
  screen?.stop()
  rootState.currentState = name
  entryNumber.value += 1
  screen = effectScope()
  // These two screens get no view model of a table, so scope still points to the one before. That
  // is why tests can go on using it after a ticket was sent.
  if (name !== 'app.restaurant' && name !== 'app.sales')
    scope = screen.run(() => TakeOrderCntrlr(createScope(rootState)))!
})

/** Everything that was sent has been answered. */
const answered = () => scope.changeSale(() => salesServerApis.getSalesApi())

async function answer(text: string): Promise<string> {
  // The popup may open some steps after the call that causes it, so callers start that call
  // without awaiting it; awaiting would block both.
  await vi.waitUntil(() => openPopups.length)
  const popup = openPopups[0]!
  popup.close(popup.buttons.find((button) => button.text === text)!.answer)
  // One timer turn lets the code that waited for the answer run on before the test looks at the
  // outcome.
  await new Promise((resolve) => setTimeout(resolve))
  return String(popup.text)
}

const tableOf = (table_no: number) => restaurantDataSvc.getTable(table_no)!
/**
 * One inner list for each order, one text for each ticket. Thus [['1 Dal tadka', '1 Upma']] is one
 * order with two tickets, [['1 Dal tadka'], ['1 Upma']] are two orders, and [] is a free table.
 */
const ticketsOf = (table_no: number) =>
  tableOf(table_no).orders.map(({ Kots }) =>
    Kots.map(({ kot_items }) => kot_items.map((item) => `${item.quantity_purchased} ${item.name}`).join()),
  )
const untilTickets = (table_no: number, tickets: string[][]) =>
  vi.waitFor(() => expect(ticketsOf(table_no)).toEqual(tickets))

/** Free tables, one for each order. */
let nextTable = 500
async function newOrder(guests?: number): Promise<number> {
  // Counted up before use, so the first table is 501. No number comes twice, which keeps the
  // tickets of one test out of the next.
  const table_no = ++nextTable
  await restaurantServerApis.createTableApi({ table_no })
  // The table is created on the server and must have arrived in the local data before it can be
  // served.
  await vi.waitUntil(() => tableOf(table_no))
  await serveTable({ currentTableNo: table_no, currentTableOrder: { guests }, newOrder4table: true })
  return table_no
}
/**
 * Takes the table's first order as it is known locally, so the ticket that opened it has to have
 * arrived before.
 */
const openAgain = (currentTableNo: number) =>
  serveTable({ currentTableNo, currentTableOrder: tableOf(currentTableNo).orders[0]!, processOrder: true })

const dish = (name: string) => itemDataSvc.getAllItems().find((item) => item.name === name)!
/**
 * Returns before the server has answered. Tests that look at the cart afterwards have to wait for
 * answered.
 */
const choose = (...names: string[]) => names.forEach((name) => scope.addItem2CartExpiryCheck(dish(name)))
async function send(...names: string[]): Promise<void> {
  choose(...names)
  // sendKOT passes over a cart that shows no goods, so the dishes have to be in it first.
  await answered()
  scope.sendKOT()
}

/** The kitchen has its first ticket, and it is open again. */
async function servedTable(): Promise<number> {
  const table = await newOrder()
  await send('Dal tadka')
  // Opening the table again needs an order, and there is none until this ticket has arrived.
  await untilTickets(table, [['1 Dal tadka']])
  await openAgain(table)
  return table
}

beforeEach(() => {
  startSalesDataSvc()
  startOpenCart()
  startServedOrder()
  rootState.isLoggedIn = true
  // Emptied in place, because the popups are kept in this one shared list.
  openPopups.length = 0
})
afterEach(async () => {
  // Requests still in the queue are let finish first; otherwise their answers would arrive in the
  // next test.
  await answered()
  scope.clearDeliveryTxnData()
  screen?.stop()
})

it('serves a table from the first dish to the receipt', async () => {
  const table = await newOrder(3)
  await send('Butter naan', 'Dal tadka', 'Butter naan')
  expect(rootState.currentState).toBe('app.restaurant')
  // The two naans were chosen apart from each other and still make one line of 2.
  await untilTickets(table, [['2 Butter naan,1 Dal tadka']])
  expect(tableOf(table).totGuests).toBe(3)

  await openAgain(table)
  await send('Filter coffee')
  await untilTickets(table, [['2 Butter naan,1 Dal tadka', '1 Filter coffee']])

  await openAgain(table)
  await scope.loadAllOrderItemBeforeCheckOut()
  expect(rootState.currentState).toBe('app.restaurantCart')
  await answered()
  const { total } = scope.sale
  // Three lines for four portions: 2 Butter naan, 1 Dal tadka and 1 Filter coffee, gathered from
  // both tickets.
  expect(scope.sale.cart).toHaveLength(3)
  scope.sale.amount_tendered = 100
  // Not awaited on purpose: the field has to be empty at once, not when the answer comes.
  scope.addPayment('Debit Card', 100)
  expect(scope.sale.amount_tendered, 'nothing for a second tap').toBe('')
  // The rest of the total, so that 100 and this amount cover the bill exactly.
  scope.addPayment('Cash', total! - 100)
  await answered()
  scope.goToNextScreeen()
  await answered()
  // False stands for a check-out that may go on; the same call gives true after completion, when
  // the receipt is shown.
  expect(scope.isCheckoutEnable()).toBe(false)
  // The promise is kept so that a comment can still be typed before the request is put together.
  // It must turn up on the receipt.
  const completed = scope.completeSale()
  // While it waits for its turn.
  scope.setComment('Thank you')
  await completed
  expect(scope.recipteDataAfterSales).toMatchObject({ total, tableNo: table, comments: 'Thank you' })
  expect(scope.isCheckoutEnable()).toBe(true)
  await untilTickets(table, [])
  scope.closeReceipt()
  expect(rootState.currentState).toBe('app.restaurant')
  // The browser's own button leads to no paid bill.
  await router.push({ name: 'app.restaurantcheckOut' })
  // The push led back to the tables, since the bill that this screen would show is finished.
  expect(rootState.currentState).toBe('app.restaurant')
})

it('takes off the dishes that were meant, though others above them go meanwhile', async () => {
  await newOrder()
  choose('Upma', 'Poha', 'Dal tadka', 'Masala dosa')
  await answered()
  const [upma, poha, dal] = scope.sale.cart!
  // The question about the third dish stays open while the two above it are taken off, which moves
  // it up in the cart.
  const isDeleted = scope.confirmDelete(dal!)
  void scope.DeleteItemFromCart(upma!.line)
  void scope.DeleteItemFromCart(poha!.line)
  await answered()
  await answer('OK')
  await isDeleted
  await answered()
  // Had the old line number been used after the answer, Dal tadka would still be here.
  expect(scope.sale.cart!.map(({ name }) => name)).toEqual(['Masala dosa'])
  await scope.cancelSale()
})

it("chooses for one table's receipt alone whether it is printed", async () => {
  await servedTable()
  await scope.loadAllOrderItemBeforeCheckOut()
  // The usual value is noted and then reversed, so the test holds whichever way the setting
  // stands.
  const usual = scope.tmpObject.print_after_sale
  scope.tmpObject.print_after_sale = !usual
  await scope.addPayment('Cash', scope.sale.total!)
  await scope.completeSale()
  scope.closeReceipt()
  await useCartFor({ is: 'counterSale' })
  const till = effectScope()
  // A view model of the till, in an effect scope of its own, shows what the next sale starts with.
  const sale = till.run(() => SalesCntrlr(createScope(rootState)))!
  await answered()
  expect(sale.tmpObject.print_after_sale).toBe(usual)
  till.stop()
})

it('pays at once from the cart, and leads back to the tables', async () => {
  await servedTable()
  scope.showOrderCart()
  // Started without waiting, because it remains pending until the popup is answered below.
  void scope.makeQuickPayment()
  await answer('OK')
  await vi.waitUntil(() => scope.bReceiptOpen)
  scope.closeReceipt()
  expect(rootState.currentState).toBe('app.restaurant')
})

it('bills whoever was chosen after the last ticket, and changes tickets for them', async () => {
  const table = await newOrder()
  await send('Dal tadka')
  await untilTickets(table, [['1 Dal tadka']])
  const [earlier, guest] = customerDataSvc.getAllCustomers()
  const order = () => tableOf(table).orders[0]!
  const choosePerson = async (person: Customer) => {
    await openAgain(table)
    // Stands in for the picker once and hands over the person at once, as if they had been tapped.
    vi.spyOn(picks, 'pickCustomer').mockImplementationOnce(async ({ take }) => void take!(person))
    scope.addCustomer4order()
    await answered()
  }
  await choosePerson(earlier!)
  // The customer was given to the order before its ticket was opened for a change. Saving that
  // ticket must carry the same person.
  await scope.openEditKot(order().Kots[0]!)
  await answered()
  scope.editSaveKOT()
  await vi.waitUntil(() => order().customer_id === earlier!.person_id)

  await choosePerson(guest!)
  await scope.loadAllOrderItemBeforeCheckOut()
  // The bill names the second person, though the ticket was last saved for the first.
  expect(scope.sale.customer_id).toBe(guest!.person_id)

  // Nor is that forgotten with the next dishes.
  await rootState.goBack()
  await send('Upma')
  // Going back from the bill begins a new ticket, and sending it must not bring the earlier
  // customer back.
  await vi.waitUntil(() => tableOf(table).orders[0]!.customer_id === guest!.person_id)
})

it('keeps whom an order was given to, with no dish left in the cart and after it was left', async () => {
  const [first, second] = customerDataSvc.getAllCustomers()
  const choosePerson = async (person: Customer) => {
    vi.spyOn(picks, 'pickCustomer').mockImplementationOnce(async ({ take }) => void take!(person))
    scope.addCustomer4order()
    await answered()
  }
  const table = await newOrder()
  await answered()
  // The order has no number yet, so the customer is kept on the local order until the first ticket
  // makes it known.
  await choosePerson(first!)
  choose('Upma')
  await answered()
  // The cart is empty now and has lost its customer. The next ticket gets the right one because
  // sending names them again beforehand.
  await scope.DeleteItemFromCart(1)
  await send('Dal tadka')
  const untilOrderOf = ({ person_id }: Customer) =>
    vi.waitUntil(() => tableOf(table).orders[0]?.customer_id === person_id)
  await untilOrderOf(first!)

  await openAgain(table)
  await choosePerson(second!)
  // No ticket is sent here: an order with a number is given to the customer at once.
  await untilOrderOf(second!)
})

it('sends half portions, and counts them as they are', async () => {
  const table = await newOrder()
  choose('Dal tadka')
  await answered()
  scope.saleItemEdit({ ...scope.sale.cart![0]!, quantity: 0.5 })
  await answered()
  // Half a portion is one item in the cart, but adds 0 to the total count. A check by totalItems
  // would take this cart for empty and send nothing.
  expect(scope.serverSalesDataClone).toMatchObject({ noOfItemsInCart: 1, totalItems: 0 })
  scope.sendKOT()
  await untilTickets(table, [['0.5 Dal tadka']])
  // No number of guests was given, so sendKOT put in 1.
  expect(tableOf(table).orders[0]!.guests).toBe(1)
})

it('keeps the dishes of two tables apart, however late the first ticket is answered', async () => {
  const first = await newOrder()
  choose('Dal tadka')
  await answered()
  let deliver = () => {}
  // The executor runs at once, so deliver is the real resolver before anything can call it. The
  // first ticket stays unanswered until then.
  const held = new Promise<void>((resolve) => (deliver = resolve))
  vi.spyOn(takeOrderServerApis, 'saveTableOrderApi').mockImplementationOnce(async (ticket) => {
    await held
    return saveTableOrderApi(ticket)
  })
  scope.sendKOT()
  // The next table is being opened while the first ticket is still held. It may get the cart only
  // after that ticket was made from it.
  const opening = newOrder()
  deliver()
  const second = await opening
  choose('Upma')
  await answered()
  expect([rootState.currentState, currentOrder().currentTableNo]).toEqual(['app.takeOrder', second])
  scope.sendKOT()
  await untilTickets(first, [['1 Dal tadka']])
  await untilTickets(second, [['1 Upma']])
})

/** The next request of this kind is answered when the returned function is called. */
function hold<Name extends 'addItem2CartApi' | 'quickSaleApi'>(name: Name): () => void {
  // Read before the spy is set, so the held request goes to the real function when it is let go.
  // Later requests of the kind are not held.
  const send = salesServerApis[name] as (params: object) => Promise<never>
  let deliver = () => {}
  const held = new Promise<void>((resolve) => (deliver = resolve))
  const sent = vi.spyOn(salesServerApis, name) as unknown as MockInstance<typeof send>
  sent.mockImplementationOnce(async (params) => {
    await held
    return send(params)
  })
  return deliver
}

it('asks about dishes that were still on their way when another table was chosen', async () => {
  const table = await newOrder()
  await answered()
  const deliver = hold('addItem2CartApi')
  // The request for the first dish is held, and the second is queued behind it. The question still
  // has to name both.
  choose('Dal tadka', 'Upma')
  const other = newOrder()
  deliver()
  expect(await answer('Go Back')).toContain('1 Dal tadka, 1 Upma')
  await other
  await answered()
  // Going back keeps the first table current, and the ticket below has both dishes.
  expect(currentOrder().currentTableNo).toBe(table)
  scope.sendKOT()
  await untilTickets(table, [['1 Dal tadka,1 Upma']])
})

it('gives the receipt of a table to whoever serves the next one by then', async () => {
  const paid = await servedTable()
  const deliver = hold('quickSaleApi')
  void scope.makeQuickPayment()
  await answer('OK')
  // The paid screen's view model is kept, because opening the next table puts another one into
  // scope.
  const left = scope
  const opening = newOrder()
  deliver()
  const next = await opening
  choose('Upma')
  await vi.waitUntil(() => left.bReceiptOpen)
  left.closeReceipt()
  await answered()
  // The receipt belongs to the paid table and appears on its own view model; closing it does not
  // take the waiter away from the next table.
  expect(left.recipteDataAfterSales).toMatchObject({ tableNo: paid })
  expect([rootState.currentState, currentOrder().currentTableNo]).toEqual(['app.takeOrder', next])
  scope.sendKOT()
  await untilTickets(next, [['1 Upma']])
})

it('sends dishes that are still on their way to the cart, and does not ask about them', async () => {
  const table = await newOrder()
  choose('Dal tadka')
  // The first dish is answered, so the cart has goods when sendKOT looks. The two chosen next are
  // still under way.
  await answered()
  choose('Upma', 'Masala dosa')
  scope.sendKOT()
  await newOrder()
  await answered()
  // No question was asked, and the next table starts with an empty cart. The ticket below holds
  // the three dishes.
  expect([openPopups, scope.sale.cart]).toEqual([[], []])
  await untilTickets(table, [['1 Dal tadka,1 Upma,1 Masala dosa']])
})

it('sends a ticket until it is answered, and the kitchen gets it once', async () => {
  const table = await newOrder()
  const sent = vi.spyOn(takeOrderServerApis, 'saveTableOrderApi').mockClear()
  sent.mockImplementationOnce(async (ticket) => {
    // The ticket is really saved and then the answer is lost, which is the case where sending
    // again could double it.
    await saveTableOrderApi(ticket)
    throw { status: 0 }
  })
  await send('Dal tadka')
  await answered()
  // Both calls pass the same ticket with the same request_id, and the kitchen still shows one.
  expect(sent).toHaveBeenCalledTimes(2)
  await untilTickets(table, [['1 Dal tadka']])
  expect(openPopups).toEqual([])
})

it('leads back after the next login to a ticket when the last one ended before the answer', async () => {
  const table = await newOrder()
  const sent = vi.spyOn(takeOrderServerApis, 'saveTableOrderApi').mockClear()
  sent.mockImplementationOnce(async () => {
    // The timer fires after the refusal has brought up its popup, so there is one to close when
    // the login ends.
    setTimeout(() => {
      rootState.isLoggedIn = false
      openPopups[0]!.close()
    })
    throw { message: 'Please log in' }
  })
  await send('Dal tadka')
  await answered()
  // After the logout the sending gives up quietly: no ticket was saved, and nobody is asked about
  // it.
  expect([ticketsOf(table), openPopups]).toEqual([[], []])
  rootState.isLoggedIn = true
  // The next login finds the unsent dishes and names them; the waiter is then led back and can
  // send them.
  raise('employeeLogginSuccess')
  expect(await answer('OK')).toBe('These dishes have not been sent to the kitchen: 1 Dal tadka.')
  await answered()
  scope.sendKOT()
  await untilTickets(table, [['1 Dal tadka']])
})

it.each(['has not got', 'has'])('leads back after a reload to a ticket that the kitchen %s', async (what) => {
  const table = await newOrder()
  let endPage = () => {}
  vi.spyOn(takeOrderServerApis, 'saveTableOrderApi').mockImplementationOnce(async (ticket) => {
    // Both cases lose the answer. They differ in whether the server had saved the ticket before
    // the page ended.
    if (what === 'has') await saveTableOrderApi(ticket)
    return new Promise<void>((resolve) => (endPage = resolve))
  })
  choose('Dal tadka')
  await answered()
  scope.sendKOT()
  // The mark has to be in the browser's storage before the login is raised, because that is what a
  // reload starts from.
  await vi.waitUntil(() => localStorage.getItem('openCart')?.includes('sent'))
  if (what === 'has') await untilTickets(table, [['1 Dal tadka']])
  raise('employeeLogginSuccess')
  await salesDataSvc.inTurn(() => Promise.resolve())
  const lost = 'These dishes have not been sent to the kitchen: 1 Dal tadka.'
  expect(openPopups.map(({ text }) => text)).toEqual(what === 'has' ? [] : [lost])
  // The ticket was saved, so there is nothing to send again. Resolving the open request lets the
  // queue empty before the next test.
  if (what === 'has') return endPage()
  await answered()
  expect(currentOrder().currentTableNo).toBe(table)
  scope.sendKOT()
  await untilTickets(table, [['1 Dal tadka']])
})

it('leads back to dishes that the server refused, also from another table', async () => {
  const table = await servedTable()
  choose('Upma')
  await answered()
  // Cancels the order on the server just before its ticket is sent, so that the ticket is refused.
  await restaurantServerApis.deleteOrdersOfTableApi({ table_no: table, order_no: 1 })
  scope.sendKOT()
  // Another table is asked for while the refusal is still on its way. Going back must win over
  // this request.
  void serveTable({ currentTableNo: 1, currentTableOrder: {}, newOrder4table: true })
  expect(await answer('Go Back')).toContain('no longer open. These dishes have not been sent')
  await answered()
  expect(currentOrder().currentTableNo).toBe(table)
  expect(scope.sale.cart!.map(({ name }) => name)).toEqual(['Upma'])
  await untilTickets(table, [])
  scope.sendKOT()
  // The old order is gone, so the same dishes now open a new one on that table.
  await untilTickets(table, [['1 Upma']])
})

it('begins the next order with dishes whose own was cancelled elsewhere', async () => {
  const table = await servedTable()
  choose('Upma')
  await answered()
  await restaurantServerApis.deleteOrdersOfTableApi({ table_no: table, order_no: 1 })
  // Here the cancellation is known before sending, unlike in the test before. The order begins
  // anew by itself, and no popup is needed.
  await untilTickets(table, [])
  // The bill can no longer be asked for: the order is not in process and has no tickets.
  expect([currentOrder().processOrder, scope.kotnum4Order]).toEqual([false, 0])
  scope.sendKOT()
  await untilTickets(table, [['1 Upma']])
  expect(openPopups).toEqual([])
})

it('bills an order from the floor that was opened for its dishes alone, and logs out when they are sent', async () => {
  const table = await newOrder()
  await send('Dal tadka')
  expect(await mayLogOut()).toBe(true)
  await untilTickets(table, [['1 Dal tadka']])
  const opening = { currentTableNo: table, currentTableOrder: tableOf(table).orders[0]! }
  // Opened without processOrder, as for choosing dishes alone. The second call serves the same
  // order and must still be able to switch it on.
  await serveTable(opening)
  expect(currentOrder().processOrder).toBeFalsy()
  await serveTable({ ...opening, processOrder: true })
  expect(currentOrder().processOrder).toBe(true)
  expect(openPopups).toEqual([])
})

it('knows nothing of the former guests when the next ones choose their first dish', async () => {
  const table = await newOrder(4)
  await send('Dal tadka')
  await untilTickets(table, [['1 Dal tadka']])
  await openAgain(table)
  // The order number is read from the table here instead of being taken as 1.
  const [{ order_no }] = tableOf(table).orders as [OrderRecord]
  await restaurantServerApis.deleteOrdersOfTableApi({ table_no: table, order_no })
  // With no dish chosen, the four guests are dropped together with their order.
  await vi.waitUntil(() => currentOrder().newOrder4table)
  await send('Upma')
  await untilTickets(table, [['1 Upma']])
  // 1 is the default of sendKOT; a 4 would mean that the former guests were carried over.
  expect(tableOf(table).orders).toMatchObject([{ guests: 1 }])
})

it("goes back from a new order's ticket to its dishes without a question", async () => {
  await newOrder()
  choose('Upma')
  await answered()
  scope.showOrderCart()
  await rootState.goBack()
  await answered()
  // The same dishes of the same order stay in the cart, so there is nothing to ask about.
  expect([rootState.currentState, openPopups]).toEqual(['app.takeOrder', []])
  expect(scope.sale.cart!.map(({ name }) => name)).toEqual(['Upma'])
})

it("shows the bill, and no ticket, when a payment from the ticket's page is not wanted", async () => {
  await servedTable()
  scope.showOrderCart()
  void scope.makeQuickPayment()
  await answer('Cancel')
  // The bill was loaded into the cart before the question. After Cancel the waiter has to see it,
  // or new dishes would be chosen into a bill.
  expect(rootState.currentState).toBe('app.restaurantCart')
})

it('shows dishes that the kitchen has not got on no bill', async () => {
  const table = await servedTable()
  await scope.loadAllOrderItemBeforeCheckOut()
  await rootState.goBack()
  choose('Upma')
  await answered()
  // As the browser's own button does.
  await router.push({ name: 'app.restaurantCart' })
  // The cart holds a ticket, so the bill's screen gives way to the one where dishes are chosen.
  expect(rootState.currentState).toBe('app.takeOrder')
  scope.sendKOT()
  await untilTickets(table, [['1 Dal tadka', '1 Upma']])
})

it.each([
  ['at its check-out', () => scope.completeSale()],
  ['on the next screen', () => scope.goToNextScreeen()],
])('gives up the bill of an order that was paid elsewhere: %s', async (_, goOn) => {
  const table = await servedTable()
  await scope.loadAllOrderItemBeforeCheckOut()
  scope.addPayment('Cash', scope.sale.total!)
  await answered()
  await restaurantServerApis.deleteOrdersOfTableApi({ table_no: table, order_no: 1 })
  await untilTickets(table, [])
  // An open bill does not begin anew when its order disappears; it stays until the server has
  // answered to it.
  expect(rootState.currentState).toBe('app.restaurantCart')
  await goOn()
  await vi.waitUntil(() => openPopups.length)
  // One popup in all, whichever way the waiter goes on.
  expect(openPopups.map(({ text }) => text)).toEqual([expect.stringContaining('it was billed already')])
  expect(rootState.currentState).toBe('app.restaurant')
  await newOrder()
  await answered()
  expect(scope.sale.cart).toEqual([])
})

it('keeps the type of payment that was chosen while the bill was looked at', async () => {
  await servedTable()
  await scope.loadAllOrderItemBeforeCheckOut()
  await router.push({ name: 'app.restaurantpayment' })
  scope.payment_type = 'Debit Card'
  // An answer from the server refreshes the sale and must leave the chosen type alone. After a
  // payment it goes back to Cash.
  await answered()
  expect(scope.payment_type).toBe('Debit Card')
  await scope.addPayment('Debit Card', 5)
  expect(scope.payment_type).toBe('Cash')
})

it('shows a payment whose answer was lost as soon as the server is there again', async () => {
  await servedTable()
  await scope.loadAllOrderItemBeforeCheckOut()
  await answered()
  const { addPaymentApi } = salesServerApis
  vi.spyOn(salesServerApis, 'addPaymentApi').mockImplementationOnce(async (payment) => {
    // The server has booked the payment, but the screen is told that it failed.
    await addPaymentApi(payment)
    throw { status: 0 }
  })
  scope.addPayment('Cash', 10)
  await vi.waitUntil(() => openPopups.length)
  // The screen does not show the payment yet. Once the connection is back it is fetched, and it
  // counts once.
  expect(scope.sale.payments).toEqual([])
  raise('backInTouch')
  await vi.waitFor(() => expect(scope.sale.payments).toHaveLength(1))
})

it('goes on with a late dish after a payment, and gives up only a discount, when told to', async () => {
  const table = await servedTable()
  await scope.loadAllOrderItemBeforeCheckOut()
  scope.addPayment('Cash', 5)
  await answered()
  // A payment is kept with the order, so going back asks nothing, and the 5 is there again on the
  // next bill.
  await rootState.goBack()
  await send('Upma')
  await untilTickets(table, [['1 Dal tadka', '1 Upma']])

  await openAgain(table)
  await scope.loadAllOrderItemBeforeCheckOut()
  expect(scope.sale).toMatchObject({ payments: [{ payment_type: 'Cash', payment_amount: 5 }] })
  scope.sale.globalDiscountInfo!.percent = 10
  scope.setGlobalDiscount(10)
  await answered()
  // The discount exists on this bill alone and would be lost by leaving, hence the question.
  void rootState.goBack()
  expect(await answer('Go Back')).toMatch(/^This stands on the bill alone.*: a discount of [^,]+\.$/)
  expect(rootState.currentState).toBe('app.restaurantCart')

  await router.push({ name: 'app.restaurant' })
  void scope.deleteOrderConfirm(table, 1)
  // Cancelling the order has to name the money already taken for it.
  expect(await answer('Cancel')).toMatch(/Cancel Order\? Taken for it so far: Cash .*5\.00\.$/)
})

it('names before the check-out what was served and is not on the bill, also after a reload', async () => {
  const table = await servedTable()
  await send('Dal tadka', 'Dal tadka', 'Dal tadka', 'Upma', 'Poha')
  await untilTickets(table, [['1 Dal tadka', '3 Dal tadka,1 Upma,1 Poha']])
  await openAgain(table)
  await scope.loadAllOrderItemBeforeCheckOut()
  const question = 'Are you sure you want to checkOut?'
  void scope.confirmCompleteSale()
  expect(await answer('Cancel')).toBe(question)

  // Two tickets give two lines of the same dish: dal has 1 portion, moreDal has 3, so 4 were
  // served.
  const [dal, moreDal, upma] = scope.sale.cart!
  await scope.saveTyped(dal!, { quantity: 2 })
  void rootState.goBack()
  // More than was served stands on the bill alone, and is named with its price.
  expect(await answer('Go Back')).toMatch(/^This stands on the bill alone.*: 2 Dal tadka for [^,]+\.$/)
  await scope.deleteLine(upma!)
  // Takes one portion off the 3 and leaves 2. With the other line deleted, 2 of the 4 served are
  // missing, as the text below says.
  await scope.removeitemFromCart(moreDal!)
  await scope.deleteLine(dal!)
  await nextTick()
  // A login after a reload. The cart as it was opened has to survive it, or nothing could be named
  // as taken off.
  raise('employeeLogginSuccess')
  await answered()
  void scope.confirmCompleteSale()
  const missing = 'This was served and is not on this bill: 2 Dal tadka, 1 Upma. The table closes without it.'
  expect(await answer('Cancel')).toBe(`${missing}\n${question}`)
  void rootState.goBack()
  expect(await answer('Go Back')).toMatch(
    /^This stands on the bill alone.*: without 2 Dal tadka, without 1 Upma\.$/,
  )
})

it('chooses no dishes into a bill of which no answer came', async () => {
  const table = await servedTable()
  const { loadAllOrderItemBeforeCheckOutApi: load } = takeOrderServerApis
  vi.spyOn(takeOrderServerApis, 'loadAllOrderItemBeforeCheckOutApi').mockImplementationOnce(async (order) => {
    // The server has put the bill into its cart, although the waiter gets an error instead.
    await load(order)
    throw 'No answer'
  })
  await scope.loadAllOrderItemBeforeCheckOut()
  openPopups.length = 0
  await send('Upma')
  // The second ticket has Upma alone; the billed Dal tadka did not slip into it.
  await untilTickets(table, [['1 Dal tadka', '1 Upma']])
})

it('asks before it forgets dishes or payments', async () => {
  const table = await newOrder()
  choose('Dal tadka')
  await answered()
  const opening = newOrder()
  expect(await answer('Go Back')).toContain('not been sent')
  await opening
  await answered()
  // After Go Back the first table keeps its dish. The second attempt gives it up, and the next
  // table starts empty.
  expect([currentOrder().currentTableNo, scope.sale.cart!.length]).toEqual([table, 1])

  const another = newOrder()
  await answer('Give It Up')
  await another
  await answered()
  expect(scope.sale.cart).toEqual([])
})

it('goes on after a reload with the dishes of their table, and with what the till had', async () => {
  const table = await newOrder()
  choose('Dal tadka')
  await answered()
  // Copied before the logout clears the storage and put back afterwards, which leaves the state
  // that a reload would find.
  const remembered = Object.entries(localStorage)
  raise('appLogOut')
  await nextTick()
  for (const [place, text] of remembered) localStorage.setItem(place, text)
  raise('employeeLogginSuccess')
  const another = newOrder()
  expect(await answer('Go Back')).toContain('1 Dal tadka')
  await another
  expect(currentOrder().currentTableNo).toBe(table)
  const leaving = mayLogOut()
  expect(await answer('Go Back')).toContain('1 Dal tadka')
  expect([await leaving, rootState.currentState]).toEqual([false, 'app.takeOrder'])

  // Nobody remembers whose it is, as after a login at another browser.
  raise('appLogOut')
  await newOrder()
  await answered()
  // The storage was not put back this time, so the cart's table is unknown. The dishes are set
  // aside as a suspended sale instead of going to the next table.
  expect([scope.sale.cart, await mayLogOut()]).toEqual([[], true])
  const suspended = await salesServerApis.allSuspendedSalesApi()
  expect(suspended.at(-1)).toMatchObject({ goods: ['Dal tadka'] })
})

it.each([
  ['', undefined],
  [' of a ticket that was on its way', 'lost ticket'],
])(
  'names after a reload the dishes%s to which no answer came, and waits for them no longer',
  async (_, sent) => {
    await newOrder()
    await answered()
    // Gives the use a ticket's mark in the second case. In the first it stays undefined, as for
    // dishes that were just being chosen.
    Object.assign(cartUse(), { sent })
    // The first has reached the server.
    await salesServerApis.addItem2CartApi({ item: dish('Upma').item_id })
    const cart = takeOrderDataSvc.getserverCart()
    // Both dishes are entered as unanswered by hand, though Upma did arrive and Poha did not.
    cart.underWay = ['Upma', 'Poha'].map((name) => ({ name, isLate: true }))
    await nextTick()
    raise('employeeLogginSuccess')
    expect(await answer('OK')).toContain('No answer came for 1 Upma, 1 Poha.')
    // Nothing is waited for any more, and the cart shows what the server really has: Upma without
    // Poha.
    expect(cart).toMatchObject({ underWay: [], salesData: { cart: [{ name: 'Upma' }] } })
    await scope.cancelSale()
  },
)

it('opens the next table, or the till, as soon as the last ticket is answered', async () => {
  const table = await newOrder()
  let deliver = () => {}
  const held = new Promise<void>((resolve) => (deliver = resolve))
  vi.spyOn(takeOrderServerApis, 'saveTableOrderApi').mockImplementationOnce(async (ticket) => {
    await held
    return saveTableOrderApi(ticket)
  })
  await send('Dal tadka')
  expect(rootState.currentState).toBe('app.restaurant')
  const leaving = mayLogOut()
  // While the ticket is held, logging out asks first; Go Back means that it does not take place.
  expect(await answer('Go Back')).toContain('not been sent to the kitchen: 1 Dal tadka')
  expect(await leaving).toBe(false)
  // Waits behind the held ticket and succeeds as soon as it is delivered, without a further tap.
  const opening = useCartFor({ is: 'counterSale' })
  deliver()
  expect(await opening).toBe(true)
  await untilTickets(table, [['1 Dal tadka']])

  // What the till sells waits while a table is served.
  const till = effectScope()
  const bill = till.run(() => SalesCntrlr(createScope(rootState)))!
  bill.addItem2CartExpiryCheck(dish('Upma'))
  await bill.changeSale(() => salesServerApis.getSalesApi())
  expect([openPopups, bill.sale.cart]).toMatchObject([[], [{ name: 'Upma' }]])
  // Serving a table takes the cart from the till, whose Upma is found again among the suspended
  // sales.
  await newOrder()
  await answered()
  expect(scope.sale.cart).toEqual([])
  expect(await salesServerApis.allSuspendedSalesApi()).toContainEqual(
    expect.objectContaining({ goods: ['Upma'] }),
  )
  till.stop()
})

it('does not leave the dishes of a table for the till without a word', async () => {
  await newOrder()
  choose('Dal tadka')
  await answered()
  const opening = useCartFor({ is: 'counterSale' })
  expect(await answer('Go Back')).toContain('1 Dal tadka')
  // Refused, so the till does not get the cart and the waiter still sees the dishes.
  expect([await opening, rootState.currentState]).toEqual([false, 'app.takeOrder'])
})

it('changes a ticket in its place, or leaves it as it was', async () => {
  const table = await newOrder()
  await send('Dal tadka')
  await untilTickets(table, [['1 Dal tadka']])
  const edit = async () => {
    await openAgain(table)
    await scope.openEditKot(tableOf(table).orders[0]!.Kots[0]!)
    await answered()
    expect([scope.isOpenKotEdit, scope.sale.cart!.length]).toEqual([true, 1])
  }

  await edit()
  void scope.editSaveKOTconfirm()
  // Declining to save empties the cart and begins a new ticket, so the kitchen's own ticket
  // remains as it was.
  await answer('Cancel')
  await answered()
  expect([scope.isOpenKotEdit, scope.sale.cart!.length]).toEqual([false, 0])

  await edit()
  choose('Upma')
  await answered()
  scope.editSaveKOT()
  // Still one ticket, now with both dishes: the change replaced it instead of adding a second.
  await untilTickets(table, [['1 Dal tadka,1 Upma']])

  await openAgain(table)
  // There is no ticket with this number. The cart must not count as an opened ticket when loading
  // failed.
  await scope.openEditKot({ ...tableOf(table).orders[0]!.Kots[0]!, sale_id: 99_999 })
  await answered()
  expect(scope.isOpenKotEdit).toBe(false)
  openPopups.length = 0

  await openAgain(table)
  await scope.openEditKot(tableOf(table).orders[0]!.Kots[0]!)
  await answered()
  await scope.DeleteItemFromCart(1)
  await scope.DeleteItemFromCart(1)
  await answered()
  const opening = newOrder()
  // The cart is empty, yet leaving it is not harmless here: a changed ticket without dishes means
  // a cancelled one.
  expect(await answer('Go Back')).toContain('the whole ticket is cancelled')
  await opening
  void scope.editSaveKOTconfirm()
  expect(await answer('OK')).toContain('All its dishes are cancelled')
  // That was the order's one ticket, so the table is free again.
  await untilTickets(table, [])
})

it('begins the next ticket with an empty cart after a look at the bill', async () => {
  await servedTable()
  await scope.loadAllOrderItemBeforeCheckOut()
  await rootState.goBack()
  // Back at the dishes, the cart must have dropped the bill, or what was served would go to the
  // kitchen again.
  expect(rootState.currentState).toBe('app.takeOrder')
  await answered()
  expect(scope.sale.cart).toEqual([])
})

it('moves dishes to a bill of their own, half portions too', async () => {
  const table = await newOrder(2)
  choose('Dal tadka', 'Upma', 'Upma')
  await answered()
  // Found by name, so the test does not depend on the order of the lines.
  scope.saleItemEdit({ ...scope.sale.cart!.find(({ name }) => name === 'Dal tadka')!, quantity: 0.5 })
  await answered()
  scope.sendKOT()
  await untilTickets(table, [['0.5 Dal tadka,2 Upma']])
  await openAgain(table)
  // Adds the members for splitting to the same view model, so both work on the order that is
  // served.
  const bills = installAll<TakeOrderScreen & SplitBillMembers>(scope, [splitBill])
  await bills.showSplit()
  const [[dal, upma]] = bills.orderditems as [
    [(typeof bills.orderditems)[0][0], (typeof bills.orderditems)[0][0]],
  ]
  bills.getfrmSplit(dal, 0, 0)
  bills.getfrmSplit(upma, 1, 0)
  bills.getfrmSplit(upma, 1, 0)
  // Of the two Upma moved over, one goes back. This leaves 1 Upma on the first bill, and 0.5 Dal
  // tadka with 1 Upma on the other.
  bills.addBackToMainSplit(upma.item_id)
  await bills.splitBill()
  await untilTickets(table, [['1 Upma'], ['0.5 Dal tadka,1 Upma']])
  // Splitting makes two orders of one, but the table still counts its 2 guests once.
  expect(tableOf(table).totGuests).toBe(2)
})
