/*
 * Handles restaurant tables: sending, changing and cancelling kitchen tickets, showing and
 * splitting the bill, naming the customer and closing the order. Most requests name their place by
 * table and order number, which placeOf turns into numbers. The session's sale serves as the cart:
 * a ticket or a whole bill is loaded into it through take, and saveTicket empties it once the
 * ticket is stored and pushed for printing.
 */
import type { SaleState } from '@/documents/openSale'
import { isOn, type OnOff } from '@/documents/settingsDocument'
import type { SentCheckout } from '../carts/completeSale'
import {
  kitchenLines,
  loadedTicket,
  openTicket,
  ticketAmount,
  type Ticket,
  type TicketPlace,
} from '../carts/kitchenTickets'
import type { OpenSale } from '../carts/openSale'
import { saleState } from '../carts/saleState'
import { splitOrder, type Portion } from '../carts/splitOrder'
import { parkIfNeeded } from '../carts/suspendedSales'
import {
  addOrder,
  changeTicket,
  checkLoadedOrder,
  findOrder,
  findTable,
  nameCustomer,
  nextOrderNumber,
  removeOrder,
  removeLoadedTicket,
  removeTicket,
  sendTicket,
  tableBill,
  ticketsOf,
} from '../carts/tableOrders'
import { readSettings } from '../settings'
import { localTime } from '../shopTime'
import { recordFrom } from './record'
import type { Handler, Handlers, RestRequest } from './request'
import { checkMayDrop } from './rights'
import { changeSale, currentSale, finishSale, saleReply, termsOf, type SaleWork } from './saleRequest'
import { setCustomer } from './till'

interface TicketRequest {
  table_no: number | string
  order_no?: number | string
  guests?: number | string
  reservation_id?: string
  order_desc?: string
  isNewOrder?: OnOff
  isItEditKot?: OnOff
  /** The ticket that is changed. */
  sales_id4kot?: number | string
  /** Nothing is left of it. */
  deleteKOT?: OnOff
}

/** In a query all numbers are texts. */
const placeOf = ({ params }: RestRequest): TicketPlace => {
  // A missing order_no becomes NaN, which matches no order and counts as "no order" in
  // chooseCustomer.
  const { table_no, order_no } = params as TicketRequest
  return { table_no: Number(table_no), order_no: Number(order_no) }
}

async function send({ shop, ...request }: RestRequest, sale: OpenSale): Promise<Ticket> {
  const { isNewOrder, guests, reservation_id, order_desc } = request.params as TicketRequest
  const place = placeOf({ shop, ...request })
  // Unless a new order is asked for, the ticket joins an order that findOrder has to find at this
  // place.
  if (!isOn(isNewOrder)) return sendTicket(shop, sale, await findOrder(shop, place))
  const table = await findTable(shop, place.table_no)
  const head = {
    guests: Math.max(1, Math.trunc(Number(guests)) || 1),
    reservation_id: String(reservation_id ?? ''),
    order_desc: String(order_desc ?? ''),
  }
  return sendTicket(shop, sale, { table, order: addOrder(shop, table, head) })
}

/**
 * No screen prints these tickets: the server's own machine does. `before` is what the kitchen has of it already; a ticket
 * without lines is cancelled.
 */
async function printTicket({ shop, user }: RestRequest, ticket: Ticket, before?: Ticket): Promise<void> {
  // The kitchen lines are worked out from the new items and those of the earlier ticket, if there
  // is one.
  const { table_no, order_no, sales_items, sales_info } = ticket
  shop.push('printKotReceipt', {
    kotInfo: { kot_items: kitchenLines(sales_items, before?.sales_items) },
    user: user.displayName,
    tableNo: table_no,
    order_no,
    // The kitchen must not cook a changed ticket anew.
    kotSaleTime: before && localTime(sales_info.sale_time, await readSettings(shop)),
  })
}

/**
 * Uses a copy without lines and gives the original as the earlier state, so the kitchen learns
 * which dishes to drop.
 */
const printCancelled = (request: RestRequest, ticket: Ticket) =>
  printTicket(request, { ...ticket, sales_items: [] }, ticket)

async function changeSent(request: RestRequest, sale: OpenSale): Promise<void> {
  const { sales_id4kot, deleteKOT } = request.params as TicketRequest
  const before = await openTicket(request.shop, sales_id4kot)
  // Cancelling needs both an empty cart and deleteKOT. An empty cart alone goes through
  // changeTicket like other changes.
  if (sale.lines.length || !isOn(deleteKOT))
    return printTicket(request, await changeTicket(request.shop, sale, before), before)
  // Removed first and printed after, so the kitchen gets no cancellation for a ticket that could
  // not be removed.
  await removeLoadedTicket(request.shop, sale, before)
  await printCancelled(request, before)
}

/** The sale stays in its cart unless all of it is stored. */
const saveTicket: Handler = async (request) => {
  const sale = currentSale(request)
  // isItEditKot tells a change to a ticket the kitchen already has from a new one, which is stored
  // first and then printed.
  if (isOn((request.params as TicketRequest).isItEditKot)) await changeSent(request, sale)
  else await printTicket(request, await send(request, sale))
  request.session.sale = undefined
  return { message: 'Kitchen ticket saved' }
}

/** Makes it the current sale. One that was in progress is parked, never dropped. */
async function take(request: RestRequest, sale: OpenSale): Promise<SaleState> {
  await parkIfNeeded(request.shop, request.session.sale)
  request.session.sale = sale
  return saleReply(request)
}

interface TableCheckout extends SentCheckout {
  checkNo?: string
}

/**
 * All fields arrive as texts: the two numbers are converted and the two bills unpacked by the
 * handler.
 */
interface SplitRequest {
  tableno4split: string
  order_no4split: string
  mainSplitBill: string
  newSplitBill: string
}

/** All tickets of a running order name them. What is sent from here next does not undo what somebody else chooses later. */
const chooseCustomer = changeSale(async (work: SaleWork<{ customer_id?: string }>) => {
  await setCustomer(work)
  const { shop, sale } = work
  const place = placeOf(work)
  if (!place.order_no) return
  await nameCustomer(shop, place, sale.customer_id)
  // A cart with loaded tickets notes the customer there too. Otherwise the cart's own customer is
  // cleared again, as the order now holds it.
  if (sale.tickets) sale.tickets.customer_id = sale.customer_id
  else sale.customer_id = ''
})

const removeCustomer: Handler = async (request) => {
  // Removing is choosing an empty customer_id, so cart and tickets go through the same steps as
  // for a choice.
  await chooseCustomer({ ...request, params: { ...(request.params as object), customer_id: '' } })
  return { message: 'Customer removed' }
}

export const tableOrders: Handlers = {
  'sales/get_max_order_numberRestApi': ({ shop, ...request }) => ({
    data: { order_no: nextOrderNumber(shop, placeOf({ shop, ...request }).table_no) },
  }),

  'sales/saveTableOrderRestApi': saveTicket,

  async 'sales/getItemsForTableOrderRestApi'(request) {
    const { shop } = request
    const { table_no, order_no } = placeOf(request)
    const table = await findTable(shop, table_no)
    // An order that is not on the table gives an empty list here, not a refusal.
    const order = table.orders.find((order) => order.order_no === order_no)
    const tickets = order ? await ticketsOf(shop, order) : []
    return { orderItems: tickets.map((doc) => ({ doc, eachKotsBill: ticketAmount(doc) })) }
  },

  async 'sales/loadKotToCartRestApi'(request) {
    const ticket = await openTicket(request.shop, (request.params as { sale_id?: unknown }).sale_id)
    // The ticket becomes an editable sale in the cart; saving it with isItEditKot later leads to
    // changeSent.
    return take(request, loadedTicket(ticket))
  },

  async 'sales/deleteKotForOrderRestApi'(request) {
    const ticket = await openTicket(request.shop, (request.params as { sale_id?: unknown }).sale_id)
    await removeTicket(request.shop, ticket)
    await printCancelled(request, ticket)
    return { message: 'Kitchen ticket deleted' }
  },

  'sales/loadAllOrderItemBeforeCheckOutRestApi': async (request) =>
    take(request, await tableBill(request.shop, request.user, placeOf(request))),

  async 'sales/getOrderBill'(request) {
    // Builds the same bill as the request above but only shows it: the session's sale is neither
    // parked nor replaced.
    const bill = await tableBill(request.shop, request.user, placeOf(request))
    return saleState(bill, await termsOf(request, bill))
  },

  'sales/completeTakeOrderRestApi'(request) {
    const sale = currentSale(request)
    const { checkNo, ...details } = request.params as TableCheckout
    // Confirms that the cart belongs to the table and order named in the request before the sale
    // is finished.
    checkLoadedOrder(sale, placeOf(request))
    // The request calls the field checkNo, while the checkout expects chequeNo.
    return finishSale(request, sale, { chequeNo: checkNo, ...details })
  },

  async 'sales/splitBillRestApi'({ shop, params }) {
    const { tableno4split, order_no4split, mainSplitBill, newSplitBill } = params as SplitRequest
    const place = { table_no: Number(tableno4split), order_no: Number(order_no4split) }
    // Only the values of this record matter, each being a portion to move. If there are none,
    // nothing is split and the reply is the same.
    const moves = Object.values(recordFrom(newSplitBill) as Record<string, Portion>)
    if (moves.length) await splitOrder(shop, place, recordFrom(mainSplitBill) as Portion[][], moves)
    return { message: 'Bill split' }
  },

  'sales/addCustomer2OrdersRestApi': (request) =>
    (request.params as { customer_id?: string }).customer_id
      ? chooseCustomer(request)
      : removeCustomer(request),
  'sales/deleteCustomer4OrderRestApi': removeCustomer,

  async 'sales/deleteOrdersOfTableRestApi'(request) {
    const found = await findOrder(request.shop, placeOf(request))
    // Payments already made on the order would vanish with it, so the user's right to drop them is
    // checked before anything is removed.
    checkMayDrop(request.user, found.order.payments)
    // Read before the order goes, because the cancellations printed below still need the lines of
    // its tickets.
    const tickets = await ticketsOf(request.shop, found.order)
    removeOrder(request.shop, found)
    for (const ticket of tickets) await printCancelled(request, ticket)
    return { message: 'Order deleted' }
  },
}
