/*
 * Checks that goods, payments and discounts in the one cart on the shop server are not lost
 * unnoticed when the cart is wanted for something else. cartUse() tells what the cart holds at the
 * moment; useCartFor, serveTable, fillOrder, correctSale and mayLogOut ask for it. The helpers
 * fill the cart through the server API, and the tests then compare three things: the use, the
 * goods in the cart and the goods among the suspended sales. Navigation is replaced by a mock that
 * builds a new view model per screen in `scope`, and answered() must run before a comparison,
 * because much of the work is started without being awaited.
 */
import { effectScope, nextTick, type EffectScope } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { homeDeliveryServerApis } from '@/api/homeDeliveryServerApis'
import { loginServerApis } from '@/api/loginServerApis'
import { restaurantServerApis } from '@/api/restaurantServerApis'
import { salesServerApis, type SaleId, type SaleReply } from '@/api/salesServerApis'
import { openPopups } from '@/frame/dialogs/popups'
import { entryNumber, go, router } from '@/frame/navigation/navigation'
import type { StateName } from '@/frame/navigation/navigationStates'
import { moduleOf } from '@/frame/navigation/screenGroups'
import { fillOrder } from '@/intake/fillOrder'
import { itemDataSvc, startItemDataSvc } from '@/items/itemDataSvc'
import { customerDataSvc, startCustomerDataSvc } from '@/people/customerDataSvc'
import { serveTable, startServedOrder } from '@/restaurant/takeorder/servedOrder'
import { TakeOrderCntrlr } from '@/restaurant/takeorder/TakeOrderCntrlr'
import type { TakeOrderScreen } from '@/restaurant/takeorder/takeOrderScreen'
import { restaurantDataSvc, startRestaurantDataSvc } from '@/restaurant/tables/restaurantDataSvc'
import { cartUse, setCartUse } from '@/sales/cartUse'
import { correctSale, mayLogOut, useCartFor } from '@/sales/openCart'
import { startOpenCart } from '@/sales/rememberedCart'
import type { SaleScreen } from '@/sales/saleScreen'
import { SalesCntrlr } from '@/sales/SalesCntrlr'
import { salesDataSvc, startSalesDataSvc } from '@/sales/salesDataSvc'
import { startAppSettingDataSvc } from '@/settings/AppSettingDataSvc'
import { startSettingsDataSvc } from '@/settings/settingsDataSvc'
import { rootState } from '@/state/rootState'
import { createScope } from '@/state/scope'
import { usePracticeShop } from '@/testing/practiceShop'
import { changeState } from './changeState'

/**
 * These data services start through the practice shop. Those that follow the cart start in
 * beforeEach instead, so that each test gets them anew.
 */
const { logIn } = usePracticeShop(() => {
  startSettingsDataSvc()
  startAppSettingDataSvc()
  startItemDataSvc()
  startCustomerDataSvc()
  startRestaurantDataSvc()
}, 'restaurant')

/**
 * The mock below replaces both on navigation, so helpers must read `scope` when they run and not
 * keep an earlier one.
 */
let screen: EffectScope | undefined
let scope: SaleScreen

/** Screens open as in the app, each with a view model of its own. */
vi.spyOn(router, 'push').mockImplementation(async (to) => {
  const { name } = to as { name: StateName }
  // Stopping the effect scope ends the watchers and computed values of the screen being left, so
  // that its view model no longer reacts to the state it shares with the next one.
  screen?.stop()
  rootState.currentState = name
  // The real router does not run here, so the mock itself has to move the state and the entry
  // number on, as signs that people have gone elsewhere.
  entryNumber.value += 1
  screen = effectScope()
  const isTable = moduleOf(name) === 'Restaurant' && name !== 'app.restaurant'
  if (isTable) scope = screen.run(() => TakeOrderCntrlr(createScope(rootState)))!
  else if (moduleOf(name) === 'Sales') scope = screen.run(() => SalesCntrlr(createScope(rootState)))!
  // A screen that is neither, such as 'app.restaurant', builds no view model. `scope` then still
  // points to the last one, which is why answered() can be called there too.
  if (isTable || moduleOf(name) === 'Sales') await answered()
})

/** Everything that was sent has been answered. */
const answered = () => scope.changeSale(() => salesServerApis.getSalesApi())

/**
 * A name that the practice shop does not sell makes this throw, so a misspelt dish fails here and
 * not in a later comparison.
 */
const dish = (name: string) => itemDataSvc.getAllItems().find((item) => item.name === name)!.item_id
const customer = (at: number) => customerDataSvc.getAllCustomers()[at]!.person_id
/**
 * Goes straight to the API and past the view model, so tests of tapping call scope.addItem2Cart
 * instead.
 */
const putIn = (name: string) => salesServerApis.addItem2CartApi({ item: dish(name) })
/**
 * The API reports some failures as a plain string in place of a sale. Throwing it makes a failed
 * preparation end the test.
 */
const saved = async (reply: Promise<SaleReply>) => {
  const sale = await reply
  if (typeof sale === 'string') throw sale
  return sale
}
/**
 * A sale stored as 'POS 12' gives 12, the plain number that correctSale takes.
 */
const idIn = ({ sale_id = '' }: { sale_id?: string }) => Number(sale_id.replace('POS ', ''))

/** What each way leads to stands ready, and is found there again. */
async function sell(): Promise<number> {
  // Selling empties the cart again, so whatever a test needs in it must be put in afterwards.
  await putIn('Dal tadka')
  const sold = await saved(
    salesServerApis.quickSaleApi({ payment_type: 'Cash', amount_tendered: 1000, bQuickOrder: false }),
  )
  return idIn(sold)
}
async function order(): Promise<string> {
  await putIn('Dal tadka')
  return (await saved(salesServerApis.saveDeliveryRetailApi({ customer_id: customer(0) }))).sale_id!
}
async function suspend(name: string) {
  await putIn(name)
  // The part payment of 5 makes this a sale with money in it, which has to survive being suspended
  // and resumed.
  await salesServerApis.addPaymentApi({ payment_type: 'Cash', amount_tendered: 5 })
  await salesServerApis.suspendSalesApi()
  // Takes the last entry of the list as the sale that was just suspended, so nothing else may be
  // suspended in between.
  return (await salesServerApis.allSuspendedSalesApi()).at(-1)!.sale_id
}
const resume = (suspended_sale_id: SaleId) =>
  useCartFor({ is: 'counterSale' }, () => salesServerApis.unSuspendSalesApi({ suspended_sale_id }))
const openBill = (sale_id: string) =>
  useCartFor({ is: 'orderBill', kind: 'homeDelivery', sale_id }, async () => {
    // The bill is loaded inside the callback, so useCartFor decides when it is fetched and can
    // first clear the cart of what it holds.
    const { data } = await homeDeliveryServerApis.loadDeliveryItemsBeforeCheckOutApi({ sale_id })
    return data ?? ''
  })

/**
 * Counts on through the whole run, from 701, so that no test meets a table that an earlier one has
 * left occupied.
 */
let tables = 700
async function freeTable() {
  const table_no = ++tables
  await restaurantServerApis.createTableApi({ table_no })
  // The new table reaches restaurantDataSvc some time after the call returns, and serving it
  // before that would find no table.
  await vi.waitUntil(() => restaurantDataSvc.getTable(table_no))
  return { currentTableNo: table_no, currentTableOrder: {}, newOrder4table: true }
}

/** Each leaves something in the cart that stands nowhere else. */
const uses = {
  // The keys are the values of cartUse().is, and most entries end by adding one Upma, the dish
  // that the tests later look for. No preparation uses Upma before that, except where a test
  // suspends it on purpose.
  async counterSale() {
    await router.push({ name: 'app.sales' })
    await putIn('Upma')
  },
  async storedSale() {
    const sale_id = await sell()
    // Opens the sold sale for correction. Its Dal tadka is stored already, so only the Upma added
    // below counts as something that would be lost.
    await correctSale({ sale_id, num: sale_id })
    await router.push({ name: 'app.sales' })
    await putIn('Upma')
  },
  async order() {
    await fillOrder(scope, 'homeDelivery', customer(0))
    await putIn('Upma')
  },
  async orderBill() {
    // Here, too, the Dal tadka belongs to the stored order, and only the Upma is new on the bill.
    await openBill(await order())
    await router.push({ name: 'app.payment' })
    await putIn('Upma')
  },
  async booking() {
    await useCartFor({ is: 'booking', day: Date.now() })
    await router.push({ name: 'app.sales' })
    await putIn('Upma')
  },
  async ticket() {
    await serveTable(await freeTable())
    await putIn('Upma')
  },
  async tableBill() {
    const opening = await freeTable()
    await serveTable(opening)
    await putIn('Upma')
    // The ticket is sent by the view model, while putIn went past it, so a round trip through the
    // view model comes first.
    await answered()
    ;(scope as TakeOrderScreen).sendKOT()
    const table = () => restaurantDataSvc.getTable(opening.currentTableNo)!
    // sendKOT is not awaited. The order appears at the table once the server has taken the ticket,
    // and the bill needs that order.
    await vi.waitUntil(() => table().orders.length)
    // The same table is opened a second time, now with its order and processOrder set, which turns
    // the ticket into a bill.
    await serveTable({ ...opening, currentTableOrder: table().orders[0]!, processOrder: true })
    await (scope as TakeOrderScreen).loadAllOrderItemBeforeCheckOut()
    // The dishes have been sent, so the discount of 10 percent is the one thing that stands on
    // this bill alone. It is not awaited, so callers need answered() next.
    scope.sale.globalDiscountInfo!.percent = 10
    scope.setGlobalDiscount(10)
  },
}
type Use = keyof typeof uses

/** Ready in time, because the cart is needed for that, too. */
const ways: Record<string, () => Promise<() => Promise<unknown>>> = {
  // Each way has two steps. The outer function prepares, often by selling or ordering through the
  // same cart, and so must finish before a use fills it. The inner function then asks for the
  // cart, and can be called twice. The order of the keys matters: the outcomes in the table below
  // are matched to it by position.
  till: async () => () => changeState('iTakeAway'),
  'another table': async () => {
    const opening = await freeTable()
    return () => serveTable(opening)
  },
  "an order's bill": async () => {
    const sale_id = await order()
    return () => openBill(sale_id)
  },
  'a resumed sale': async () => {
    const sale_id = await suspend('Dal tadka')
    return () => resume(sale_id)
  },
  'an edit from a report': async () => {
    const sale_id = await sell()
    return () => correctSale({ sale_id })
  },
  'an order of somebody else': async () => () => fillOrder(scope, 'counterOrder', customer(1)),
  'a booking': async () => () => useCartFor({ is: 'booking', day: Date.now() }),
  'logging out': async () => () => mayLogOut(),
}

const goods = async () => (await saved(salesServerApis.getSalesApi())).cart.map(({ name }) => name)
/**
 * Lists dishes, not sales: two suspended sales with one Upma each would give ['Upma', 'Upma'].
 */
const waiting = async () => (await salesServerApis.allSuspendedSalesApi()).flatMap(({ goods = [] }) => goods)

async function answer(text: string): Promise<string> {
  // Waits for the popup, because the code that opens it is usually still talking to the server.
  // For the same reason callers must not await that code before they answer.
  await vi.waitUntil(() => openPopups.length)
  const popup = openPopups[0]!
  popup.close(popup.buttons.find((button) => button.text === text)!.answer)
  return String(popup.text)
}

beforeEach(async () => {
  startSalesDataSvc()
  startOpenCart()
  startServedOrder()
  rootState.isLoggedIn = true
  // Emptied in place, because the popups module and this test share the same array.
  openPopups.length = 0
  // Comes last, since it builds the view model and sends a first request, for which the services
  // above must be running.
  await router.push({ name: 'app.sales' })
})
afterEach(async () => {
  // Requests still on their way have to end first; otherwise one of them could fill the cart again
  // after it was cancelled.
  await answered()
  await salesServerApis.cancelSalesApi()
  for (const { sale_id } of await salesServerApis.allSuspendedSalesApi())
    await salesServerApis.deleteSuspendedSale({ suspended_sale_id: sale_id })
  setCartUse()
  salesDataSvc.openWith()
  screen?.stop()
})

/** In the order of the ways: "stays" open or goes along, "waits" among the suspended sales, or people are "asked". */
it.each<[Use, string, RegExp]>([
  [
    'counterSale',
    'stays waits waits waits waits stays waits asked',
    /^The last sale is not finished: 1 Upma/,
  ],
  ['storedSale', 'stays asked asked asked asked asked asked asked', /^This is not stored yet: 1 Upma for/],
  [
    'order',
    'waits waits waits waits waits waits waits asked',
    /^The home delivery of .+ is not finished: 1 Upma/,
  ],
  [
    'orderBill',
    'stays asked asked asked asked asked asked asked',
    /^This stands on the bill alone.*: 1 Upma for/,
  ],
  ['booking', 'stays waits waits waits waits waits waits asked', /^The appointment is not saved: 1 Upma/],
  ['ticket', 'asked asked asked asked asked asked asked asked', /^These dishes have not been sent.*: 1 Upma/],
  [
    'tableBill',
    'asked asked asked asked asked asked asked asked',
    /^This stands on the bill alone.*: a discount of/,
  ],
])('loses nothing of a %s without a word, whatever the cart is wanted for', async (use, outcomes, lost) => {
  // All eight ways run within one test. For counterSale, index 1 is 'another table' and the second
  // word is 'waits', so its Upma must turn up among the suspended sales.
  for (const [index, [way, prepare]] of Object.entries(ways).entries()) {
    const expected = outcomes.split(' ')[index]
    // Preparing comes before the use, because it needs the cart for itself and would disturb what
    // the use puts in.
    const lead = await prepare()
    await uses[use]()
    await answered()
    const [before, had] = [cartUse(), await goods()]
    const leading = lead()
    if (expected === 'asked') {
      // The first round refuses: after 'Go Back' the use and the goods must be exactly as before.
      // Then the same way is taken again and the goods are given up, which shows that refusing has
      // not blocked it.
      expect(await answer('Go Back'), way).toMatch(lost)
      await leading
      await answered()
      expect([cartUse(), await goods()], way).toEqual([before, had])
      const again = lead()
      expect(await answer('Give It Up'), way).toMatch(lost)
      await again
    } else await leading
    await nextTick()
    // After logging out the cart is not asked for again; what is still checked is that nothing was
    // put aside.
    if (way !== 'logging out') await answered()
    expect(openPopups, way).toEqual([])
    if (expected === 'stays') expect(await goods(), way).toEqual(had)
    else if (way !== 'logging out') expect(await goods(), way).not.toContain('Upma')
    // This also covers 'asked': goods that were given up must be gone, and not be waiting among
    // the suspended sales.
    expect((await waiting()).includes('Upma'), way).toBe(expected === 'waits')

    // beforeEach and afterEach do not run between the ways, so the loop itself clears the use, the
    // cart and the suspended sales before the next one.
    setCartUse()
    salesDataSvc.openWith()
    await router.push({ name: 'app.sales' })
    await salesServerApis.cancelSalesApi()
    for (const { sale_id } of await salesServerApis.allSuspendedSalesApi())
      await salesServerApis.deleteSuspendedSale({ suspended_sale_id: sale_id })
  }
})

it.each<Use>(['storedSale', 'orderBill', 'tableBill'])(
  'asks nobody about a %s that is as it was',
  async (use) => {
    await uses[use]()
    await answered()
    const { opened } = cartUse()
    // `opened` holds the sale as it was when the cart was taken up. Setting it to the present
    // sale, with the added Upma or the discount, leaves no difference, so there is nothing to ask
    // about.
    setCartUse({ ...cartUse(), opened: await saved(salesServerApis.getSalesApi()) })
    await answered()
    // Makes sure that these uses do carry an opened sale; without one the test would not show that
    // the comparison works.
    expect(opened).toBeTruthy()
    await serveTable(await freeTable())
    await answered()
    expect([openPopups, await goods()]).toEqual([[], []])
  },
)

it.each<[Use, string?, RegExp?]>([
  ['counterSale'],
  ['storedSale', 'OK', /^This is not stored yet: 1 Upma .* that sale is as it was before\.$/],
  ['order', 'Go On', /^The home delivery of .+ is not finished. Go on with it\?$/],
  ['orderBill'],
  ['booking'],
  ['ticket'],
  ['tableBill', 'OK', /^This stands on the bill alone.* The bill was closed with the last login\.$/],
])('goes on after a reload with a %s, or says what became of it', async (use, button, text) => {
  // Logging in again stands for the reload. Without a button the cart must come back silently; 'Go
  // On' brings it back after a question; 'OK' only confirms that it is gone, and leaves an empty
  // counter sale.
  await uses[use]()
  await answered()
  const [before, had] = [cartUse(), await goods()]
  // Lets Vue run the watchers that are still pending, so that the last change of the cart has been
  // noticed before the login.
  await nextTick()
  await logIn()
  if (text) expect(await answer(button!)).toMatch(text)
  // An empty job waits for its turn behind the work that the login has started, without sending a
  // request of its own.
  await salesDataSvc.inTurn(async () => {})
  await nextTick()
  expect(openPopups).toEqual([])
  if (button === 'OK') expect([cartUse().is, await goods()]).toEqual(['counterSale', []])
  else expect([cartUse(), await goods()]).toEqual([before, had])
})

/** The server does it at once, but people wait for the answer until they do something else. */
function slowly(
  name: 'getSalesApi' | 'suspendSalesApi' | 'unSuspendSalesApi',
  meanwhile: () => Promise<unknown>,
): void {
  // Taken before the spy is set, so that the mock can still reach the real call. Only the next
  // call is held back; later ones go through as usual.
  const ask = salesServerApis[name] as (sent: unknown) => Promise<SaleReply>
  vi.spyOn(salesServerApis, name).mockImplementationOnce(async (sent: unknown) => {
    const reply = await ask(sent)
    await meanwhile()
    return reply
  })
}
/**
 * Rejecting with this text is how the tests play a silent server. People get to read 'The shop
 * server does not answer' instead.
 */
const unanswered = 'Error While calling getSalesApi(HTTP status0)'

it('keeps a resumed sale for which nobody waits any more', async () => {
  const sale_id = await suspend('Upma')
  slowly('unSuspendSalesApi', () => go('app.permitted_modules'))
  // The server has already taken the sale out of the suspended ones when people leave. It
  // therefore has to be suspended again, or the Upma would be in neither place.
  expect(await resume(sale_id)).toBe(false)
  expect(await waiting()).toEqual(['Upma'])
})

it('takes up a suspended sale that is tapped again while its answer is late', async () => {
  const sale_id = await suspend('Upma')
  // The second tap is not awaited: the first answer is held until this function ends, so waiting
  // here for work that queues behind it would never finish.
  slowly('unSuspendSalesApi', async () => void scope.unSuspendSale(sale_id))
  await scope.unSuspendSale(sale_id)
  await answered()
  expect([openPopups, await goods()]).toEqual([[], ['Upma']])
})

it('serves a table that was opened while a bill was awaited', async () => {
  const [sale_id, opening] = [await order(), await freeTable()]
  await uses.counterSale()
  slowly('suspendSalesApi', async () => {
    await go('app.restaurant')
    void serveTable(opening)
  })
  // The bill gives way to the later wish and reports false. The Upma is suspended once, and the
  // table gets an empty cart.
  expect(await openBill(sale_id)).toBe(false)
  await answered()
  expect([cartUse().is, await goods(), await waiting()]).toEqual(['ticket', [], ['Upma']])
})

it('leaves a sale on the till for whoever goes back before it is put aside', async () => {
  await uses.counterSale()
  // answered() calls getSalesApi itself and would use up the one slow answer, so it has to come
  // before slowly().
  await answered()
  slowly('getSalesApi', () => go('app.permitted_modules'))
  // People leave while the cart is still being looked at, before anything is suspended, so the
  // sale must stay where it is.
  expect(await useCartFor({ is: 'booking', day: Date.now() })).toBe(false)
  expect([cartUse().is, await goods(), await waiting()]).toEqual(['counterSale', ['Upma'], []])
})

it('leaves everything open while the server does not answer, and says so', async () => {
  const opening = await freeTable()
  await uses.counterSale()
  // Needed before the mock, since answered() would otherwise take the single rejection.
  await answered()
  vi.spyOn(salesServerApis, 'getSalesApi').mockRejectedValueOnce(unanswered)
  void serveTable(opening)
  expect(await answer('OK')).toMatch(
    /^The shop server does not answer. The last sale is not finished: 1 Upma/,
  )
  expect([cartUse().is, await goods()]).toEqual(['counterSale', ['Upma']])
  // The rejection held for one call only, so the same table can now be served and the Upma is put
  // aside.
  await serveTable(opening)
  expect([cartUse().is, await goods(), await waiting()]).toEqual(['ticket', [], ['Upma']])
})

it('goes on with a sale that cannot wait, and with what was tapped meanwhile', async () => {
  const opening = await freeTable()
  await uses.counterSale()
  await answered()
  vi.spyOn(salesServerApis, 'suspendSalesApi').mockRejectedValueOnce('Not now')
  void serveTable(opening)
  // Tapped while the cart is being changed over. Whether it counts is known only after the popup,
  // so its promise is kept and awaited below: the old sale stays, and the dish joins it.
  const isAdded = scope.addItem2Cart(itemDataSvc.getItemByItemId(dish('Dal tadka'))!)
  expect(await answer('OK')).toMatch(/^Not now. The last sale is not finished: 1 Upma/)
  expect(await isAdded).toBe(true)
  expect([cartUse().is, await goods()]).toEqual(['counterSale', ['Upma', 'Dal tadka']])
})

it('puts nothing into the next cart that was tapped for the last one', async () => {
  const opening = await freeTable()
  await uses.counterSale()
  void serveTable(opening)
  // The counterpart to the test above: here the sale is put aside, so a dish tapped for it is
  // refused with false, and does not land on the ticket of the table.
  expect(await scope.addItem2Cart(itemDataSvc.getItemByItemId(dish('Dal tadka'))!)).toBe(false)
  await answered()
  expect([cartUse().is, await goods(), await waiting()]).toEqual(['ticket', [], ['Upma']])
})

it('asks before a sent ticket takes the place of new dishes of its order', async () => {
  await uses.tableBill()
  void rootState.goBack()
  await answer('Give It Up')
  // Going back from the bill is not awaited, so the test waits until the cart belongs to the
  // ticket before it adds a new dish.
  await vi.waitUntil(() => cartUse().is === 'ticket')
  await putIn('Dal tadka')
  await answered()
  const [ticket] = (scope as TakeOrderScreen).currentTabOrder.Kots!
  // Opening the sent ticket would fill the cart with its dishes, so the unsent Dal tadka has to be
  // asked about first.
  void (scope as TakeOrderScreen).openEditKot(ticket!)
  expect(await answer('Go Back')).toContain('1 Dal tadka')
  expect(await goods()).toEqual(['Dal tadka'])
})

it('begins the next sale with what is tapped while an order is on its way', async () => {
  await uses.order()
  // Turns the home delivery into a counter order for the same customer, because the method called
  // below sends counter orders.
  setCartUse({ is: 'order', kind: 'counterOrder', customer_id: customer(0) })
  await answered()
  scope.sendOrder4PaymentcounterOrder()
  // Tapped before the order is answered. The Upma leaves with the order, so the cart ends with the
  // Dal tadka alone.
  expect(await scope.addItem2Cart(itemDataSvc.getItemByItemId(dish('Dal tadka'))!)).toBe(true)
  await answered()
  expect(await goods()).toEqual(['Dal tadka'])
})

it('takes no payment for the next sale that was tapped for one on its way', async () => {
  await uses.counterSale()
  await answered()
  scope.suspendSale()
  // The 5 was meant for the sale being suspended. Unlike a dish, which may begin the next sale, a
  // payment is refused with a message.
  const isPaid = scope.callAddPaymentApi({ payment_type: 'Cash', amount_tendered: 5 })
  expect(await answer('Close')).toContain('the payment was not taken')
  expect(await isPaid).toBe(false)
  expect((await saved(salesServerApis.getSalesApi())).payments).toEqual([])
})

it('sells over the counter after an edit that was given up on the way out', async () => {
  await uses.storedSale()
  await answered()
  // Not awaited, so that people leave the screen while the edit is still being cancelled. On their
  // return neither the title of the edit nor its goods may show.
  void scope.cancelSale()
  await go('app.permitted_modules')
  await vi.waitUntil(() => cartUse().is === 'counterSale')
  await go('app.sales')
  await answered()
  expect([scope.editTitle, scope.sale.cart]).toEqual([undefined, []])
})

it('tells of a sale that could not be put aside when the server was restarted', async () => {
  await uses.counterSale()
  await answered()
  const opening = await freeTable()
  // A TypeError is what fetch rejects with when the network fails. It hits the very next request,
  // so the table is made and the cart settled beforehand.
  vi.spyOn(globalThis, 'fetch').mockRejectedValueOnce(new TypeError('gone'))
  void serveTable(opening)
  await answer('OK')
  // The first popup told of the failed change. Logging out and in again has to bring a second one
  // that names the Upma.
  await loginServerApis.logOutApi()
  await logIn()
  expect(await answer('OK')).toMatch(/^The last sale is not finished: 1 Upma/)
})

it('keeps whose order it is when that is suspended by hand, and sells what follows to nobody else', async () => {
  await uses.order()
  await answered()
  scope.suspendSale()
  await vi.waitUntil(() => cartUse().is === 'counterSale')
  const [waits] = await salesServerApis.allSuspendedSalesApi()
  // The customer must be stored with the suspended sale itself, because the use has already gone
  // back to counterSale.
  expect(waits).toMatchObject({ customer_id: customer(0), goods: ['Upma'] })
})

it('fills an order with goods that are there, but with none that somebody has paid', async () => {
  for (const isPaid of [false, true]) {
    await uses.counterSale()
    if (isPaid) await salesServerApis.addPaymentApi({ payment_type: 'Cash', amount_tendered: 5 })
    await answered()
    await fillOrder(scope, 'homeDelivery', customer(0))
    // Unpaid goods go along into the order. With a payment of 5 they stay a sale of their own,
    // which is suspended, and the order begins empty.
    expect([await goods(), await waiting()]).toEqual(isPaid ? [[], ['Upma']] : [['Upma'], []])
    await scope.cancelSale()
    await changeState('iTakeAway')
  }
})

it('does not go on at the till with an order that was only looked at', async () => {
  await openBill(await order())
  await changeState('iTakeAway')
  // No dish was added to the bill, so it is left without a question. In the table above, an
  // order's bill stays open at the till because of its added Upma.
  expect([cartUse().is, await goods()]).toEqual(['counterSale', []])
})
