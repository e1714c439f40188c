/*
 * Stores open sales as counter orders or home deliveries, loads them again, bills them and deletes
 * them. The factories keep, load and remove make one handler for each kind of order. The session's
 * sale ties them together: keep clears it, load puts the order in its place, and complete bills it
 * only if it belongs to the order that the request names. An order must therefore be loaded before
 * it is billed.
 */
import type { SaleState } from '@/documents/openSale'
import type { SentCheckout } from '../carts/completeSale'
import { keepOrder, takeOrderAway, waitingOrder, type OrderKind } from '../carts/openOrders'
import { loadedFrom } from '../carts/appointments'
import { withOrderMoney } from '../carts/orderMoney'
import type { SuspendedSale } from '../carts/openSale'
import { checkOwner } from '../carts/payments'
import { openedAgain, parkIfNeeded } from '../carts/suspendedSales'
import { saleState, type SaleTerms } from '../carts/saleState'
import { Refusal } from '../failures'
import { printedTime } from '../shopTime'
import { transactionNumber } from '../transactionNumber'
import { buyerNamed } from './buyers'
import { recordFrom } from './record'
import type { Handler, Handlers, RestRequest } from './request'
import { checkMayDrop } from './rights'
import { currentSale, finishSale, saleReply, termsOf } from './saleRequest'

const idOf = ({ params }: RestRequest) => transactionNumber((params as { sale_id: string }).sale_id)

/** An order as its papers show it: with its own number, and the time at which it was stored. */
function withNumber(state: SaleState, order: SuspendedSale, { settings }: SaleTerms): SaleState {
  const { sale_id, sales_info } = order
  return {
    ...state,
    sale_id: String(sale_id),
    transaction_time: printedTime(sales_info.sale_time, settings),
  }
}

/** Answers with the order that was stored: its receipt is drawn from that. */
const keep =
  (kind: OrderKind): Handler =>
  async (request) => {
    const { shop, session, params } = request
    const customer_id = await buyerNamed(shop, (params as { customer_id?: string }).customer_id)
    const open = currentSale(request)
    // The request may name another customer than the open sale has, so this is checked against the
    // payments before anything is stored.
    checkOwner(open.customer_id, customer_id, open.payments)
    // A copy takes the new customer, so the open sale stays as it was if a later step fails.
    const sale = { ...open, customer_id }
    const order = await keepOrder(shop, sale, kind)
    const terms = await termsOf(request, sale)
    // Cleared only once the order is stored and its terms are known: a failure before this leaves
    // the sale in the session.
    session.sale = undefined
    return withNumber(saleState(sale, terms), order, terms)
  }

const load =
  (kind: OrderKind): Handler =>
  async (request) => {
    const { shop, session } = request
    const order = await waitingOrder(shop, idOf(request), kind)
    // The same request only shows an order: one that is being billed keeps what was done with it.
    const isLoaded = session.sale?.order?._id === order._id
    // Another sale may be open in this session. It must be dealt with before the order replaces it
    // below.
    if (!isLoaded) await parkIfNeeded(shop, session.sale)
    const sale = isLoaded && (await withOrderMoney(shop, session.sale!))
    // sale is false unless this order was loaded already, and then the sale is built anew from the
    // stored order. The order set here is what isLoaded and complete compare later.
    session.sale = sale || { ...openedAgain(order), order: loadedFrom(order) }
    const terms = await termsOf(request, session.sale)
    return { data: withNumber(saleState(session.sale, terms), order, terms) }
  }

/** In a query records travel as texts. */
const parsed = <T>(value: T | string | undefined): T | undefined =>
  typeof value === 'string' ? (value ? (recordFrom(value) as T) : undefined) : value

const complete: Handler = async (request) => {
  const sale = currentSale(request)
  // If suspendedSale_7 was loaded, a request for 7 goes on and one for 8 is refused. So is a sale
  // that came from no order.
  if (sale.order?._id !== `suspendedSale_${idOf(request)}`) {
    throw new Refusal('This is not the order that was loaded: please load it again')
  }
  const details = request.params as SentCheckout
  const records = { wcInfo: parsed(details.wcInfo), shippingDetails: parsed(details.shippingDetails) }
  // The parsed records come last, to replace the texts of the same names in details.
  return finishSale(request, sale, { ...details, ...records })
}

const remove =
  (kind: OrderKind): Handler =>
  async (request) => {
    const order = await waitingOrder(request.shop, idOf(request), kind)
    // The payments on the order decide whether this employee may drop it, so the check has to come
    // before the order is taken away.
    checkMayDrop(request.user, order.sales_info.payments)
    await takeOrderAway(request.shop, loadedFrom(order))
    return { message: 'Order deleted' }
  }

export const openOrders: Handlers = {
  async 'sales/saveTwoTerminalOdersRestApi'(request) {
    // The answer of keep, which shows the stored order, is not passed on. The reply is drawn up
    // after keep has cleared the session's sale.
    await keep('counterOrder')(request)
    return saleReply(request)
  },
  'sales/unsuspendOrders4TwoTerminalRestApi': load('counterOrder'),
  /** No screen prints the kitchen's ticket of an order that is paid at another counter. */
  async 'sales/completeSale4TwoTerminalRestApi'(request) {
    // The ticket needs the number and cart of the finished sale. If complete refuses, nothing is
    // pushed.
    const done = (await complete(request)) as SaleState
    request.shop.push('printKotReceipt', {
      kotInfo: { kot_items: done.cart },
      user: done.employee,
      tableNo: '',
      order_no: done.sale_id,
      kotSaleTime: undefined,
    })
    return done
  },
  'counterOrders/deleteOrderRestApi': remove('counterOrder'),

  'sales/saveDeliveryRetailRestApi': keep('homeDelivery'),
  'sales/saveDeliveryRestApi': keep('homeDelivery'),
  'sales/unsuspendDeliveryRestApi': load('homeDelivery'),
  'sales/completeDeliverySaleApiRestApi': complete,
  'homedelivery/deleteHomeDeliveryRestApi': remove('homeDelivery'),
}
