/*
 * Plays orders and deliveries from the first item to the stored sale, against a practice shop with
 * a server. The router is a spy: tests read which screen was asked for, then put up its controller
 * themselves. Many calls go straight to the server, after which the sale has to be fetched again
 * before the scope knows of them. Popups and the open sale outlast a test, so both are cleared
 * before the next.
 */
import { effectScope, nextTick, type EffectScope } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { salesServerApis } from '@/api/salesServerApis'
import type { OpenOrder } from '@/documents/openOrder'
import type { Customer } from '@/documents/person'
import type { Sale } from '@/documents/trade'
import { router } from '@/frame/navigation/navigation'
import type { StateName } from '@/frame/navigation/navigationStates'
import { openPopups } from '@/frame/dialogs/popups'
import { startItemDataSvc } from '@/items/itemDataSvc'
import { customerDataSvc, startCustomerDataSvc } from '@/people/customerDataSvc'
import { printHelperSvc } from '@/printing/printHelperSvc'
import { SalesCntrlr, type SalesScope } from '@/sales/SalesCntrlr'
import { setCartUse } from '@/sales/cartUse'
import { useCartFor } from '@/sales/openCart'
import { startOpenCart } from '@/sales/rememberedCart'
import { salesDataSvc, startSalesDataSvc } from '@/sales/salesDataSvc'
import { startSettingsDataSvc } from '@/settings/settingsDataSvc'
import { raise } from '@/state/events'
import { rootState, type RootState } from '@/state/rootState'
import { createScope } from '@/state/scope'
import { usePracticeShop } from '@/testing/practiceShop'
import { storedDocument, visitor } from '../../server/testing'
import { startCounterOrderDataSvc } from './counterOrders/counterOrderDataSvc'
import { counterOrdersCntrlr } from './counterOrders/counterOrdersCntrlr'
import { homeDeliveryDataSvc, startHomeDeliveryDataSvc } from './deliveries/homeDeliveryDataSvc'
import { HomeDeliveryRetailCntrlr } from './deliveries/HomeDeliveryRetailCntrlr'

const { shop } = usePracticeShop(() => {
  startSettingsDataSvc()
  startItemDataSvc()
  startCustomerDataSvc()
  startCounterOrderDataSvc()
  startHomeDeliveryDataSvc()
})

/**
 * Nothing navigates here, so a test that expects a screen must also call show or till for it.
 */
const opened = vi.spyOn(router, 'push').mockResolvedValue(undefined)
const lastOpened = () => (opened.mock.lastCall?.[0] as { name: StateName } | undefined)?.name

let screen: EffectScope | undefined

/** The screen that was shown goes when the next one comes. */
function show<Scope>(state: StateName, controller: (screen: RootState) => Scope): Scope {
  // The state is set and the old effects are stopped before the new controller runs, so two
  // screens do not watch the same state together.
  rootState.currentState = state
  screen?.stop()
  screen = effectScope()
  // What the controller watches is gathered in this effect scope, which is how stopping it ends
  // the screen.
  return screen.run(() => controller(createScope(rootState)))!
}

async function till(state: StateName = 'app.sales'): Promise<SalesScope> {
  const scope = show(state, SalesCntrlr)
  await answered(scope)
  return scope
}
/**
 * Fetches the server's sale into the scope. It is needed after calls to salesServerApis, which
 * pass the scope by.
 */
const answered = (scope: SalesScope) => scope.changeSale(() => salesServerApis.getSalesApi())

async function sayYes(): Promise<unknown> {
  // Answers the first open popup and gives back its text. Callers start the action without
  // awaiting it, since that action itself waits for this answer.
  await vi.waitUntil(() => openPopups.length)
  const { text } = openPopups[0]!
  openPopups[0]!.close(true)
  // A timer runs after the pending promise callbacks, so the code that asked has gone on before
  // the test does.
  await new Promise((resolve) => setTimeout(resolve))
  return text
}

/**
 * A function, because no customers are loaded yet when this module is read.
 */
const anu = () => customerDataSvc.getCustomerById('3')!

/** Another counter, with a login and a sale of its own. */
async function colleague() {
  // Calls go directly to the server under another login, so nothing of this till's state is
  // touched.
  const { logIn, call } = visitor(shop())
  await logIn('ravi')
  return (method: string, key: string, record?: object) => call(method, `sales/${key}`, record)
}

beforeEach(async () => {
  // A popup left over from an earlier test would be the first one that sayYes answers.
  openPopups.length = 0
  await salesServerApis.cancelSalesApi()
})
afterEach(() => {
  screen?.stop()
  screen = undefined
})

async function takeOrder(): Promise<OpenOrder> {
  const counter = show('app.counterOrder', counterOrdersCntrlr)
  // Orders of earlier steps may still be listed, so the new one is told by an id that was not
  // there before.
  const known = counter.counterOrderData.map(({ _id }) => _id)
  const added = () => counter.counterOrderData.find(({ _id }) => !known.includes(_id))
  await counter.addThisCustomer2counterOrderOrderfunc(anu())
  expect(lastOpened()).toBe('app.sales')
  const selling = await till()
  await salesServerApis.addItem2CartApi({ item: 2 })
  await answered(selling)
  // The second tap comes before the first is answered. It must neither send another order nor
  // raise a popup.
  for (const _tap of [1, 2]) selling.sendOrder4PaymentcounterOrder()
  await vi.waitUntil(() => lastOpened() === 'app.counterOrder')
  await answered(selling)
  expect(openPopups, 'a second tap is about the same order').toEqual([])
  // The order reaches the list through the change feed, some time after the till has closed.
  return vi.waitUntil(added)
}

it('takes an order at one counter and the money at another', async () => {
  const { sale_id, customer_name } = await takeOrder()
  expect(customer_name).toBe('Anu Rao')

  const counter = show('app.counterPayment', counterOrdersCntrlr)
  // The last thing that was served here is a table.
  setCartUse({ is: 'ticket', order: { currentTableNo: 5, currentTableOrder: {} } })
  void counter.confirm2Bill(sale_id)
  expect(await sayYes()).toBe('Bill these Items?')
  await vi.waitUntil(() => lastOpened() === 'app.cart')
  const paying = await till('app.checkOut')
  expect(paying).toMatchObject({ showPaymentCounter: true, sale: { customer: 'Anu Rao' } })
  paying.addPayment('Cash', paying.sale.total!)
  await answered(paying)
  // Typed before the sale is completed, and expected below in the stored document.
  paying.tmpInvoiceCustomerDetails.comment = 'gift'
  const print = vi.spyOn(printHelperSvc, 'print')
  void paying.confirmCompleteSale4counterOrder()
  await sayYes()
  await vi.waitUntil(() => paying.bReceiptOpen)
  expect(print).toHaveBeenCalledTimes(1)
  // The document's id is made from the receipt's: 'POS 12' is stored as 'sale_12'.
  const id = paying.sale.sale_id!.replace('POS ', 'sale_')
  expect((await storedDocument<Sale>(shop(), 'maindb', id)).sales_info.comment).toBe('gift')

  paying.closeReceipt()
  expect(lastOpened()).toBe('app.counterPayment')
  expect(rootState.showPaymentCounter).toBeFalsy()
  // The paid order leaves the list by itself; no step here deletes it.
  await vi.waitUntil(() => !counter.counterOrderData.length)
})

it('takes an order for whoever was chosen before the last sale was answered', async () => {
  const selling = await till()
  await salesServerApis.addItem2CartApi({ item: 2 })
  await answered(selling)
  // The promise's executor runs at once, so deliver already releases the answer when it is called
  // below.
  let deliver = () => {}
  const held = new Promise<void>((resolve) => (deliver = resolve))
  // The real call is kept before it is spied on, as the mock still has to make the sale.
  const { quickSaleApi } = salesServerApis
  vi.spyOn(salesServerApis, 'quickSaleApi').mockImplementationOnce(async (sale) => {
    await held
    return quickSaleApi(sale)
  })
  void selling.quickPayConfirmed(selling.sale.total!)
  // Filled while the sale's answer is held back. The order has to wait for it, or the end of the
  // sale would wipe out who was chosen.
  const filling = show('app.counterOrder', counterOrdersCntrlr).addThisCustomer2counterOrderOrderfunc(anu())
  deliver()
  await filling
  await vi.waitUntil(() => selling.bReceiptOpen)
  expect(rootState).toMatchObject({ iscounterOrderOrder: true, customer_id_4counterOrder: '3' })
  selling.closeReceipt()
})

it('leaves an order to whoever is quicker, and goes back to the others', async () => {
  const { sale_id } = await takeOrder()
  const counter = show('app.counterPayment', counterOrdersCntrlr)
  void counter.confirm2Bill(sale_id)
  await sayYes()
  await vi.waitUntil(() => lastOpened() === 'app.cart')
  const slow = await till('app.cart')

  const quick = await colleague()
  // The colleague opens the same order and pays it, so the server no longer has it when this till
  // tries.
  await quick('GET', 'unsuspendOrders4TwoTerminalRestApi', { sale_id })
  expect((await quick('POST', 'quickSaleRestApi', { amount_tendered: 1000 })).status).toBe(200)

  slow.doQuickSale(slow.sale.total!)
  // Two popups follow one another: the first confirms the quick sale, the second says that the
  // order is gone.
  await sayYes()
  expect(await sayYes()).toMatch('This order is no longer open')
  expect(lastOpened()).toBe('app.counterPayment')
  // The failed bill must leave an empty cart behind, not goods that somebody else has paid for.
  expect(await till()).toMatchObject({ sale: { cart: [] }, bReceiptOpen: false })
  expect(rootState.showPaymentCounter).toBeFalsy()

  // Billing it once more ends the same way, this time already when the order is loaded.
  void show('app.counterPayment', counterOrdersCntrlr).confirm2Bill(sale_id)
  await sayYes()
  expect(await sayYes()).toBe('This order is no longer open')
  expect(rootState.showPaymentCounter).toBeFalsy()
})

it('keeps what was paid for an order while another one is looked at, and asks about what was added', async () => {
  const [first, second] = [await takeOrder(), await takeOrder()]
  const counter = show('app.counterPayment', counterOrdersCntrlr)
  const openBill = async () => {
    void counter.confirm2Bill(first.sale_id)
    await sayYes()
    await vi.waitUntil(() => lastOpened() === 'app.cart')
    return till('app.payment')
  }
  let paying = await openBill()
  // A part payment of 1 leaves the bill open, with something on it that could get lost.
  paying.addPayment('Cash', 1)
  await answered(paying)
  await counter.getRecipt4Delivery(second.sale_id)
  // The payment is kept with the first order, so there is nothing to ask about before the cart is
  // used for the second.
  expect(openPopups).toEqual([])

  paying = await openBill()
  expect(paying.sale.payments).toEqual([{ payment_type: 'Cash', payment_amount: 1 }])
  // This item is on the bill but not in the order. Switching would lose it, which is why a
  // question comes now.
  await paying.changeSale(() => salesServerApis.addItem2CartApi({ item: 3 }))
  void counter.getRecipt4Delivery(second.sale_id)
  await vi.waitUntil(() => openPopups.length)
  expect(openPopups[0]!.text).toMatch(/^This stands on the bill alone, not with the order: 1 /)
  // Refused: the bill stays open with both lines, the ordered one and the added one.
  openPopups[0]!.close(false)
  expect((await till()).sale.cart).toHaveLength(2)

  for (const { sale_id } of [first, second]) {
    void counter.confirmDeleteOrder(sale_id)
    // Deleting the first order has to mention the 1.00 taken for it; the second was not paid for,
    // so its text ends with the plain question.
    const paid = sale_id === first.sale_id ? /Taken for it so far: Cash .*1\.00\.$/ : /this order\?$/
    expect(await sayYes()).toMatch(paid)
  }
  await vi.waitUntil(() => !counter.counterOrderData.length)
})

it('goes back to the other orders when the answer to a bill got lost', async () => {
  const { sale_id } = await takeOrder()
  void show('app.counterPayment', counterOrdersCntrlr).confirm2Bill(sale_id)
  await sayYes()
  await vi.waitUntil(() => lastOpened() === 'app.cart')
  const paying = await till('app.checkOut')
  paying.addPayment('Cash', paying.sale.total!)
  await answered(paying)
  const { completeSale4CounterOrderApi } = salesServerApis
  // The sale is made on the server before the error is thrown, as when a connection breaks between
  // the two.
  vi.spyOn(salesServerApis, 'completeSale4CounterOrderApi').mockImplementationOnce(async (bill) => {
    await completeSale4CounterOrderApi(bill)
    rootState.isKassaroServerAvailable = false
    throw new Error('no answer')
  })
  paying.completeSale4CounterOrder()
  await vi.waitUntil(() => openPopups.length === 2)
  expect(lastOpened()).toBe('app.counterPayment')
  expect(rootState.showPaymentCounter).toBeFalsy()
})

it('sells over the counter again once the bill of an order is given up', async () => {
  const { sale_id } = await takeOrder()
  const counter = show('app.counterPayment', counterOrdersCntrlr)
  void counter.confirm2Bill(sale_id)
  await sayYes()
  // The flag tells that the order's bill is open; the cart is looked at after that.
  await vi.waitUntil(() => rootState.showPaymentCounter)
  const cart = await till('app.cart')
  // A bill for an order cannot be put aside like a counter sale: the till answers with a popup.
  void cart.suspendSaleConfirm()
  expect(await sayYes()).toContain('An order is being billed')
  const { item_id } = cart.sale.cart![0]!
  await cart.changeSale(() => salesServerApis.addItem2CartApi({ item: item_id }))
  // Tapped again before the first answer.
  const oneLess = () => {
    const [line] = cart.sale.cart!
    return cart.removeitemFromCart(line!)
  }
  // Both start before either is answered, so they read the same line. They are awaited after the
  // popup, since they cannot settle without its answer.
  const isDeleted = Promise.all([oneLess(), oneLess()])
  expect(await sayYes()).toContain('Nothing would be left on this bill')
  await isDeleted
  // Giving up the bill ends the order's use of the till, but the order itself is still listed and
  // is deleted next.
  expect(rootState.showPaymentCounter).toBeFalsy()

  void counter.confirmDeleteOrder(sale_id)
  await sayYes()
  await vi.waitUntil(() => !counter.counterOrderData.length)
})

it('sells what is filled for somebody to them when it is paid at once', async () => {
  const deliver = () =>
    show('app.homeDeliveryRetail', HomeDeliveryRetailCntrlr).addThisCustomer2Delivery(anu())
  const order = () =>
    show('app.counterOrder', counterOrdersCntrlr).addThisCustomer2counterOrderOrderfunc(anu())
  // The same steps run for both kinds; the flag is what the stored sale must say about delivery.
  for (const [begin, bHomeDelivery] of [
    [deliver, true],
    [order, false],
  ] as const) {
    await begin()
    const selling = await till()
    await salesServerApis.addItem2CartApi({ item: 2 })
    await answered(selling)
    // Paid at once instead of being sent as an order, yet the customer must still be on the sale.
    void selling.doQuickSale(selling.sale.total!)
    await sayYes()
    await vi.waitUntil(() => selling.sale.sale_id)
    const id = selling.sale.sale_id!.replace('POS ', 'sale_')
    const { sales_info } = await storedDocument<Sale>(shop(), 'maindb', id)
    expect(sales_info).toMatchObject({ bHomeDelivery, customer: 'Anu Rao' })
    // Nobody chooses the next customer in the moment in which the till closes.
    show('app.items', (items) => items)
    // Lets the watchers see the neutral screen before the next round chooses a customer.
    await nextTick()
  }
  await vi.waitUntil(() => !homeDeliveryDataSvc.getallHomeDeliveries().length)
})

it('tells whoever logs in of a sale that the server has forgotten, once', async () => {
  startSalesDataSvc()
  startOpenCart()
  const selling = await till()
  await salesServerApis.addItem2CartApi({ item: 2 })
  await salesServerApis.addPaymentApi({ payment_type: 'Cash', amount_tendered: 1 })
  // Run again so that the till takes in the item and the payment that were added past it.
  await selling.initSalesCntlr()
  screen?.stop()
  // The server drops the sale without the app's doing, so what the app remembers has no
  // counterpart left.
  await salesServerApis.cancelSalesApi()
  for (const _ of ['first', 'second']) {
    raise('employeeLogginSuccess')
    // An empty job in the queue settles after those before it, so the work of the login is done by
    // then.
    await salesDataSvc.inTurn(() => Promise.resolve())
  }
  // Two logins, one popup: the sale is told of once and then forgotten.
  expect(openPopups.map(({ text }) => text)).toEqual([
    expect.stringMatching(
      /: 1 .* Taken for it so far: Cash .*1\.00\. It was closed with the last login of admin/,
    ),
  ])
})

it('goes on after a new login with the order that was filled', async () => {
  startSalesDataSvc()
  startOpenCart()
  const deliveries = show('app.homeDeliveryRetail', HomeDeliveryRetailCntrlr)
  await deliveries.addThisCustomer2Delivery(anu())
  const selling = await till()
  await salesServerApis.addItem2CartApi({ item: 2 })
  await selling.initSalesCntlr()
  screen?.stop()
  // Clears earlier popups, so that the one awaited below comes from the login.
  openPopups.length = 0
  raise('employeeLogginSuccess')
  await vi.waitUntil(() => openPopups.length)
  expect(openPopups[0]!.text).toMatch(/^The home delivery of .+ is not finished/)
  // Agreeing brings back both the delivery and its customer, which the next lines look for.
  openPopups[0]!.close(true)
  await vi.waitUntil(() => rootState.isHomeDelivery)
  expect(rootState.customer_id_4delivery).toBe(anu().person_id)
  openPopups.length = 0
  await salesServerApis.cancelSalesApi()
})

it('gives nobody what was chosen for somebody else: it waits for them', async () => {
  const fill = (customer: Customer) =>
    show('app.homeDeliveryRetail', HomeDeliveryRetailCntrlr).addThisCustomer2Delivery(customer)
  // Compared by identity: the first customer in the list who is not the same object.
  const another = customerDataSvc.getAllCustomers().find((one) => one !== anu())!
  const putIn = async (selling: SalesScope, customer_id?: string) => {
    await salesServerApis.addItem2CartApi({ item: 2 })
    // Names the customer on the sale itself, as at the till, instead of through a filled order.
    if (customer_id) await salesServerApis.addCustomer2SaleApi({ customer_id })
    await answered(selling)
  }
  await fill(anu())
  await putIn(await till())
  await fill(another)
  // An empty cart for the other customer shows that the first one's goods did not go along.
  expect((await till()).sale.cart).toEqual([])

  // Nor what was sold at the till to somebody who is known.
  await useCartFor({ is: 'counterSale' })
  await putIn(await till(), '3')
  await fill(another)
  expect((await till()).sale.cart).toEqual([])
  const suspended = await salesServerApis.allSuspendedSalesApi()
  // Both carts were put aside under the name they belong to: one from the delivery, one from the
  // counter sale.
  expect(suspended.map(({ customer }) => customer)).toEqual(['Anu Rao', 'Anu Rao'])
  expect(openPopups).toEqual([])
})

it('packs a delivery, and bills it at the door', async () => {
  const deliveries = show('app.homeDeliveryRetail', HomeDeliveryRetailCntrlr)
  await deliveries.addThisCustomer2Delivery(anu())
  let selling = await till()
  await salesServerApis.addItem2CartApi({ item: 2 })
  // Back for something that was forgotten, more than once.
  for (const state of ['app.cart', 'app.sales', 'app.cart'] as const) selling = await till(state)
  expect(selling.isHomeDelivery).toBe(true)
  // Read before sending, to be compared with the delivery's receipt and paid at the door further
  // down.
  const { total } = selling.sale
  selling.send4Deliver()
  await answered(selling)
  expect(selling).toMatchObject({ homeDeliveryTotal: total })
  selling.closehomeDeliveryReceipt()
  expect(lastOpened()).toBe('app.homeDeliveryRetail')
  await vi.waitUntil(() => deliveries.homeDeliveryData.length)

  // Nobody opened the door.
  const refused = deliveries.homeDeliveryData[0]!.sale_id
  await salesServerApis.addItem2CartApi({ item: 2 })
  // Saves a second delivery past the screens; with two on the list, deleting one must leave the
  // other.
  await salesServerApis.saveDeliveryRetailApi({ customer_id: anu().person_id })
  await vi.waitUntil(() => deliveries.homeDeliveryData.length === 2)
  void deliveries.confirmDeleteOrder(refused)
  expect(await sayYes()).toBe('Are you sure of deleting this order?')
  await vi.waitUntil(() => deliveries.homeDeliveryData.length === 1)

  const { sale_id } = deliveries.homeDeliveryData[0]!
  // Whose receipt was looked at must not get the goods of the next one.
  await deliveries.getRecipt4Delivery(sale_id)
  const papers = { customer: 'Anu Rao', sale_id: String(sale_id), transaction_time: expect.any(String) }
  // The receipt's data is a copy in the scope, so it can be checked although the cart is being
  // freed.
  expect(deliveries.serverSalesDataClone.salesData).toMatchObject(papers)
  await deliveries.addThisCustomer2Delivery(customerDataSvc.getAllCustomers()[0]!)
  // Looking at a receipt loads the order into the cart. Had that not been freed, this customer
  // would start with its goods.
  expect((await till()).sale.cart).toEqual([])

  void show('app.homeDeliveryRetail', HomeDeliveryRetailCntrlr).confirm2Bill(sale_id)
  await sayYes()
  await vi.waitUntil(() => lastOpened() === 'app.payment')
  const door = await till('app.payment')
  // The first delivery's total fits the second too, as both hold the same single item.
  door.addPayment('Cash', total!)
  await answered(door)
  void door.confirmDeliveryCompleteSale()
  await sayYes()
  await vi.waitUntil(() => door.sale.sale_id)
  const id = door.sale.sale_id!.replace('POS ', 'sale_')
  const { sales_info } = await storedDocument<Sale>(shop(), 'maindb', id)
  expect(sales_info).toMatchObject({ bHomeDelivery: true, customer: 'Anu Rao' })
  // The delivery is gone from the list once it is paid.
  await vi.waitUntil(() => !deliveries.homeDeliveryData.length)

  show('app.items', (items) => items)
  // Leaving for a neutral screen ends the delivery, so what is sold next is not marked as one.
  await vi.waitUntil(() => !rootState.isHomeDelivery)
})
