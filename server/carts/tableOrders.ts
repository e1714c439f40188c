import { isDeepStrictEqual } from 'node:util'
import { fullName, type Customer } from '@/documents/person'
import type { Table, TableOrder } from '@/documents/table'
import type { Seller } from '../books/books'
import type { Shop } from '../data'
import { Refusal } from '../failures'
import { readSettings } from '../settings'
import { beginBill } from './saleState'
import {
  changedTicket,
  checkTicketEdit,
  linesOf,
  listedTicket,
  newTicket,
  openTicket,
  versionsOf,
  type Ticket,
  type TicketPlace,
} from './kitchenTickets'
import { newSale, type LoadedTickets, type OpenSale } from './openSale'
import { checkOwner } from './payments'

export async function findTable({ maindb }: Shop, table_no: unknown): Promise<Table> {
  const table = await maindb.get<Table>(`table_${Number(table_no)}`)
  if (!table) throw new Refusal(`There is no table ${Number(table_no) || ''}`.trim())
  return table
}

interface Found {
  table: Table
  order: TableOrder
}

export async function findOrder(shop: Shop, place: TicketPlace): Promise<Found> {
  const table = await findTable(shop, place.table_no)
  const order = table.orders.find(({ order_no }) => order_no === Number(place.order_no))
  if (!order) throw new Refusal(`This order of table ${table.table_no} is no longer open`)
  return { table, order }
}

/** In the order of sending. */
export const ticketsOf = (shop: Shop, { Kots }: TableOrder): Promise<Ticket[]> =>
  Promise.all(Kots.map(({ sale_id }) => openTicket(shop, sale_id)))

/** The customer that was named last belongs to the whole order. */
const buyerOf = ({ Kots }: TableOrder): string =>
  Kots.findLast(({ customer_id }) => customer_id)?.customer_id ?? ''

const customerOf = ({ maindb }: Shop, customer_id: string) => maindb.get<Customer>(`customer_${customer_id}`)

export const orderNumber = (table_no: number) => `tableOrder${table_no}`

/** What the next order of the table will be called. Numbers are never given twice, not even after a table was deleted. */
export const nextOrderNumber = ({ registers }: Shop, table_no: number): number =>
  (registers.kept.lastNumbers[orderNumber(table_no)] ?? 0) + 1

export type OrderHead = Pick<TableOrder, 'guests' | 'reservation_id' | 'order_desc'>

export function addOrder({ registers }: Shop, table: Table, head: OrderHead): TableOrder {
  const order_no = registers.nextNumber(orderNumber(table.table_no))
  const order: TableOrder = { order_no, parent_order_no: -1, ...head, Kots: [] }
  table.orders.push(order)
  return order
}

/**
 * Sends what the sale holds to the kitchen, as the next ticket of the order or the first one of a new order. It names whom
 * the order is for: the other tickets may go.
 */
export async function sendTicket(shop: Shop, sale: OpenSale, { table, order }: Found): Promise<Ticket> {
  const { maindb, registers } = shop
  const customer_id = sale.customer_id || buyerOf(order)
  const head = {
    sale_id: registers.nextNumber('suspendedSale'),
    table_no: table.table_no,
    order_no: order.order_no,
    customer: await customerOf(shop, customer_id),
    sale_time: Date.now(),
  }
  const ticket = newTicket({ ...sale, customer_id }, head)
  order.Kots.push(listedTicket(ticket, await readSettings(shop)))
  maindb.save(ticket, table)
  return ticket
}

/** Its place in the order and its time stay, and so does whom the order was given to while it was being changed. */
export async function changeTicket(shop: Shop, sale: OpenSale, ticket: Ticket): Promise<Ticket> {
  checkTicketEdit(sale, ticket)
  const { table, order } = await findOrder(shop, ticket)
  const isChosenHere = sale.customer_id !== (sale.tickets?.customer_id ?? '')
  const { customer_id } = isChosenHere ? sale : ticket.sales_info
  const changed = changedTicket(ticket, { ...sale, customer_id }, await customerOf(shop, customer_id))
  const settings = await readSettings(shop)
  order.Kots = order.Kots.map((kot) =>
    kot.sale_id === ticket.sale_id ? listedTicket(changed, settings) : kot,
  )
  shop.maindb.save(changed, table)
  return changed
}

/** Removes the ticket that the sale was loaded from. */
export async function removeLoadedTicket(shop: Shop, sale: OpenSale, ticket: Ticket): Promise<void> {
  checkTicketEdit(sale, ticket)
  await removeTicket(shop, ticket)
}

/** An order ends with its last ticket. */
export async function removeTicket(shop: Shop, ticket: Ticket): Promise<void> {
  const { table, order } = await findOrder(shop, ticket)
  order.Kots = order.Kots.filter((kot) => kot.sale_id !== ticket.sale_id)
  if (!order.Kots.length && order.payments?.length) {
    throw new Refusal('Payments have been taken for this order: please take them back on its bill first')
  }
  if (!order.Kots.length) table.orders = table.orders.filter((other) => other !== order)
  shop.maindb.remove(ticket._id)
  shop.maindb.save(table)
}

export function removeOrder({ maindb }: Shop, { table, order }: Found): void {
  table.orders = table.orders.filter((other) => other !== order)
  maindb.remove(...order.Kots.map(({ sale_id }) => `suspendedSale_${sale_id}`))
  maindb.save(table)
}

export async function tableBill(shop: Shop, seller: Seller, place: TicketPlace): Promise<OpenSale> {
  const { table, order } = await findOrder(shop, place)
  const tickets = await ticketsOf(shop, order)
  const bill: OpenSale = {
    ...newSale(seller),
    lines: linesOf(tickets),
    payments: order.payments ?? [],
    customer_id: order.debtor ?? buyerOf(order),
    tickets: {
      table_no: table.table_no,
      order_no: order.order_no,
      isBill: true,
      customer_id: buyerOf(order),
      versions: versionsOf(tickets),
    },
  }
  return beginBill(bill, await readSettings(shop))
}

/** Only the order that the sale was loaded from can be billed with it. */
export function checkLoadedOrder(
  { tickets }: OpenSale,
  { table_no, order_no }: Record<keyof TicketPlace, unknown>,
) {
  if (tickets?.table_no !== Number(table_no) || tickets.order_no !== Number(order_no)) {
    throw new Refusal('This is not the order that was loaded: please make the bill again')
  }
}

/** A table pays for everything that it was served, or for nothing yet. */
export async function closeOrder(shop: Shop, loaded: LoadedTickets): Promise<void> {
  if (!loaded.isBill) {
    throw new Refusal('A kitchen ticket is being changed: please save or cancel that first')
  }
  const found = await findOrder(shop, loaded)
  if (!isDeepStrictEqual(versionsOf(await ticketsOf(shop, found.order)), loaded.versions)) {
    throw new Refusal('The kitchen tickets have changed since this bill was made: please make it again')
  }
  if (buyerOf(found.order) !== loaded.customer_id) {
    throw new Refusal(
      'The order was given to another customer since this bill was made: please make it again',
    )
  }
  removeOrder(shop, found)
}

/** Gives the order to somebody, or to nobody (""). Whom a single ticket still named would come back with the bill. */
export async function nameCustomer(shop: Shop, place: TicketPlace, customer_id: string): Promise<void> {
  const { table, order } = await findOrder(shop, place)
  const { payments = [], debtor = '' } = order
  checkOwner(debtor, customer_id, payments)
  for (const kot of order.Kots) kot.customer_id = customer_id || null
  const tickets = await ticketsOf(shop, order)
  const customer = await customerOf(shop, customer_id)
  const named = { customer_id, customer: customer ? fullName(customer) : '' }
  shop.maindb.save(
    table,
    ...tickets.map((ticket) => ({ ...ticket, sales_info: { ...ticket.sales_info, ...named } })),
  )
}
