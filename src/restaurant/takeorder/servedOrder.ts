import { computed, reactive, watch } from 'vue'
import type { OrderKey } from '@/api/restaurantServerApis'
import { salesServerApis, type SaleReply } from '@/api/salesServerApis'
import type { CartLine } from '@/documents/openSale'
import { figureText } from '@/frame/writing/moneyText'
import { go } from '@/frame/navigation/navigation'
import type { StateName } from '@/frame/navigation/navigationStates'
import { popupButtons, showPopup } from '@/frame/dialogs/popups'
import { refuseDuringEdit } from '@/sales/currentSale'
import { onBillAlone, closedWithLogin, lostWithBill, withMoney } from '@/sales/givenUp'
import { billedOrder } from '@/sales/orderHandOver'
import { linesUnderWay } from '@/sales/goodsUnderWay'
import { salesDataSvc, type ServerSalesDataClone } from '@/sales/salesDataSvc'
import { listen } from '@/state/events'
import { remembered } from '@/state/remembered'
import { rootState } from '@/state/rootState'
import { restaurantDataSvc } from '../tables/restaurantDataSvc'
import type { CurrentOrder, Opening, ServedOrder } from './currentOrder'
import { takeOrderDataSvc } from './takeOrderDataSvc'
import { tablesWithTicketUnderWay } from './ticketDelivery'

const noOrder = (): CurrentOrder => ({ currentTableNo: 0, currentTableOrder: {} })

const orderStates: readonly (StateName | undefined)[] = [
  ...(['app.takeOrder', 'app.restkotcart', 'app.showkotdets'] as const),
  ...(['app.restaurantCart', 'app.restaurantpayment', 'app.restaurantcheckOut'] as const),
]

/** A new record for each order: what still waits to be sent knows by it whose it is. */
const served = reactive({ order: noOrder() })
export const currentOrder = (): CurrentOrder => served.order

/** Answers take their time: those to an order that was served before are nothing to the next one. */
export const isCurrent = (order: CurrentOrder): boolean => order === served.order && !order.isDone

/** Whoever has gone on to something else stays there. */
export const isServing = (order: CurrentOrder): boolean =>
  isCurrent(order) && orderStates.includes(rootState.currentState)

const liveTable = computed(() => restaurantDataSvc.getTable(served.order.currentTableNo))
/** As the table tells it now, whichever device sent its tickets. */
const liveOrder = computed(() => {
  const { currentTableOrder } = served.order
  return liveTable.value?.orders.find(({ order_no }) => order_no === currentTableOrder.order_no)
})
export const servedOrder = (): ServedOrder => liveOrder.value ?? served.order.currentTableOrder

/** Paid or cancelled, here or elsewhere. */
const isOrderOver = (): boolean =>
  !!served.order.currentTableOrder.order_no && !!liveTable.value && !liveOrder.value

/** The server may have loaded it although no answer came: the next dishes are not chosen into that. */
export function intoCart(load: () => Promise<SaleReply>): () => Promise<SaleReply> {
  const { order } = served
  return () =>
    load().catch((error: unknown) => {
      order.clearCartB4Enter = true
      throw error
    })
}

/** The dishes that are chosen for an order that is over belong to the next one of the table. Without any, so do the guests. */
function beginAnew(): void {
  const { guests, reservation_id, order_desc } = served.order.currentTableOrder
  const areSame = goodsIn(takeOrderDataSvc.getserverCart()).length > 0
  const currentTableOrder = areSame ? { guests, reservation_id, order_desc } : {}
  Object.assign(served.order, { currentTableOrder, newOrder4table: true, processOrder: false })
}

export const orderKey = (): OrderKey => ({
  table_no: served.order.currentTableNo,
  order_no: served.order.currentTableOrder.order_no!,
})

const listed = (goods: Pick<CartLine, 'name' | 'quantity'>[]): string =>
  goods.map(({ name, quantity }) => `${figureText(quantity)} ${name}`).join(', ')

/** What was tapped counts before the server has answered to it. */
const goodsIn = ({ salesData, underWay }: ServerSalesDataClone) => [
  ...(salesData.cart ?? []),
  ...linesUnderWay(underWay),
]

/** They can be ordered again, whatever became of the cart. */
export function notSent(): string {
  const dishes = goodsIn(takeOrderDataSvc.getserverCart())
  if (!dishes.length) return 'The kitchen has not been told that the whole ticket is cancelled.'
  // It cooks the ticket as it was: nobody should order all of it again.
  return served.order.kotToEdit
    ? `The kitchen has not been told that the ticket has changed to ${listed(dishes)}.`
    : `These dishes have not been sent to the kitchen: ${listed(dishes)}.`
}

const notFinished = (goods: Pick<CartLine, 'name' | 'quantity'>[]): string =>
  `The last sale is not finished: ${listed(goods)}.`

/** The till may have been given goods while it waits for the table's last ticket to leave the cart. */
const isAtTill = (): boolean =>
  !rootState.takeOrderCartInfo || salesDataSvc.getAllSaleData().underWay.length > 0

/** What would be lost with the cart: the till's sale, or the table's. */
function unfinished(): string | undefined {
  if (!isAtTill()) return unfinishedOrder()
  const sale = salesDataSvc.getAllSaleData()
  // An order stays on its list until it is paid.
  if (billedOrder()) return lostWithBill()
  const goods = goodsIn(sale)
  return goods.length ? withMoney(notFinished(goods), sale.salesData.payments) : undefined
}
function unfinishedOrder(): string | undefined {
  const serverCart = takeOrderDataSvc.getserverCart()
  const { isDone, isBill, billAsOpened, kotToEdit } = served.order
  const { cart, sale_id } = serverCart.salesData
  if (sale_id || isDone) return undefined
  if (isBill)
    return cart?.length && billAsOpened ? onBillAlone(serverCart.salesData, billAsOpened) : undefined
  // All dishes of a ticket were taken off it.
  const isCancelled = !!kotToEdit && !!cart
  return goodsIn(serverCart).length || isCancelled ? notSent() : undefined
}

export const tableTitle = ({ currentTableNo } = served.order): string => `Table No ${currentTableNo}`

/** Resolves with false when somebody wants to go on with what is in the cart. */
export async function mayClearCart(
  reason = unfinished(),
  title = isAtTill() ? 'Sales' : tableTitle(),
  giveUp = 'Clear The Cart',
): Promise<boolean> {
  const buttons = [
    { text: giveUp, answer: true },
    { text: 'Go Back', answer: false, isMain: true },
  ]
  return !reason || !!(await showPopup(title, reason, buttons))
}

/** The cart ends with the login; false leads back to what is in it. */
export async function mayLogOut(): Promise<boolean> {
  const heldUp = tablesWithTicketUnderWay().join(', ')
  const notThere = heldUp && `Table No ${heldUp}: the ticket has not reached the kitchen yet.`
  if (!(await mayClearCart(notThere, 'LogOut', 'LogOut'))) return false
  // After a reload nobody may have looked at the sale yet.
  if (!rootState.takeOrderCartInfo && !salesDataSvc.getAllSaleData().noOfItemsInCart) {
    const sale = await salesServerApis.getSalesApi().catch(String)
    if (typeof sale !== 'string' && sale.cart.length) salesDataSvc.openWith(sale)
  }
  const mayLeave = await mayClearCart()
  if (!mayLeave) await goOn()
  return mayLeave
}

/** The till asks before it clears the cart of a table; "Go Back" leads to that table. */
async function leaveOrder(): Promise<boolean> {
  const mayLeave = await mayClearCart(unfinishedOrder() ?? '', tableTitle())
  if (mayLeave) takeOrderDataSvc.emptyCart()
  else await goOn(false)
  return mayLeave
}

/** What was in the cart before a reload, when it was no table's: false leads back to it. */
export async function mayClearOldCart(order: CurrentOrder): Promise<boolean> {
  if (order.clearCartB4Enter !== 'ask') return true
  const sale = await salesServerApis.getSalesApi()
  if (typeof sale === 'string' || !sale.cart.length) return true
  if (await mayClearCart(notFinished(sale.cart), 'Sales')) return true
  dropped.add(order)
  served.order = noOrder()
  delete rootState.takeOrderCartInfo
  await go('app.sales')
  return false
}

/** Before something else is loaded into the cart; false when somebody wants to go on with what is there. */
export async function makeRoom(): Promise<boolean> {
  if (!(await mayClearCart())) return false
  served.order.clearCartB4Enter ||= goodsIn(takeOrderDataSvc.getserverCart()).length > 0
  return true
}

/** Opens an order where its dishes are chosen. Nothing of the last one comes along, and nothing of it is forgotten. */
export async function serveTable(opening: Opening): Promise<void> {
  if (refuseDuringEdit(`Table No ${opening.currentTableNo}`)) return
  const { currentTableNo, currentTableOrder } = served.order
  const isCartKnown = !!rootState.takeOrderCartInfo || goodsIn(salesDataSvc.getAllSaleData()).length > 0
  const isServed =
    !isAtTill() &&
    !!currentTableOrder.order_no &&
    currentTableOrder.order_no === opening.currentTableOrder.order_no &&
    currentTableNo === opening.currentTableNo
  const goesOn = isServed ? !!unfinished() : !(await mayClearCart())
  if (goesOn) return goOn()
  served.order = { ...opening, clearCartB4Enter: isCartKnown || 'ask' }
  await go('app.takeOrder')
}

/** With what is in the cart, where it is shown. */
function goOn(toTill = isAtTill()): Promise<void> {
  if (toTill) return go('app.sales')
  return go(served.order.isBill ? 'app.restaurantCart' : 'app.takeOrder')
}

/** What was chosen for whichever order came next is dropped: its cart was never begun. */
const dropped = new WeakSet<CurrentOrder>()
export const isDropped = (order: CurrentOrder): boolean => dropped.has(order)

/** Back to an order whose dishes did not reach the kitchen. */
export function returnTo(order: CurrentOrder): Promise<void> {
  dropped.add(served.order)
  served.order = { ...order, isDone: false }
  return go('app.takeOrder')
}

/** The till finds it when it opens, and takes it away. */
export const markCart = (): void => void (rootState.takeOrderCartInfo = { leaveOrder })

function forget(): void {
  takeOrderDataSvc.emptyCart()
  served.order = noOrder()
}

/** The same employee goes on where the last login ended, unless the server has forgotten the cart. */
async function goOnAfterLogin(what: string): Promise<void> {
  const order = currentOrder()
  const title = tableTitle()
  const serverCart = takeOrderDataSvc.getserverCart()
  // Nobody waits for their answers any more: each has reached the cart, or never will.
  const unanswered = serverCart.underWay.splice(0)
  markCart()
  const sale = await salesServerApis.getSalesApi().catch(String)
  if (typeof sale !== 'string' && sale.cart.length) {
    if (!unanswered.length) return
    if (isCurrent(order) && !order.clearCartB4Enter) serverCart.salesData = sale
    const text = `No answer came for ${listed(linesUnderWay(unanswered))}. Please look at the order, and add what is missing.`
    return void showPopup(title, text, popupButtons.ok)
  }
  if (order === currentOrder()) forget()
  const text = order.isBill ? closedWithLogin(what) : what
  await showPopup(title, text, popupButtons.ok)
}

/** The order that is being served, and its dishes that the kitchen has not got. */
interface RememberedOrder {
  /** Browsers have kept it under this name. */
  service: CurrentOrder
  cart: ServerSalesDataClone
}

/** The server keeps a cart over a reload, but only this browser knows which table's dishes lie in it. */
const lastOrder = remembered<RememberedOrder>('servedOrder')

/** The next employee begins with no table. */
export function startServedOrder(): void {
  const last = lastOrder.read()
  if (last) {
    served.order = last.service
    Object.assign(takeOrderDataSvc.getserverCart(), last.cart)
  }
  watch(
    () =>
      unfinishedOrder()
        ? JSON.stringify({ service: served.order, cart: takeOrderDataSvc.getserverCart() })
        : undefined,
    lastOrder.write,
  )
  // They go with the ticket that was sent, or with the cart that was cleared.
  watch([currentOrder, () => currentOrder().isDone], () => (takeOrderDataSvc.getserverCart().underWay = []), {
    flush: 'sync',
  })
  // A bill stays what it is until the server has answered to it.
  watch(
    () => isOrderOver() && !served.order.isBill,
    (isNow) => isNow && beginAnew(),
    { flush: 'sync' },
  )
  listen('appLogOut', forget)
  listen('employeeLogginSuccess', () => {
    // The last login ended by itself, or with a reload.
    const open = unfinishedOrder()
    if (open) void goOnAfterLogin(open)
    else forget()
  })
}
