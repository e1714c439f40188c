import type { Customer } from '@/documents/person'
import type { SettingsDocument } from '@/documents/settingsDocument'
import type { Kot } from '@/documents/table'
import { money } from '@/sharedRules/roundOff'
import { spotDiscountBase } from '../books/sales'
import type { Shop } from '../data'
import { Refusal } from '../failures'
import { localTime } from '../shopTime'
import type { OpenLine, OpenSale, SuspendedSale } from './openSale'
import { checkUnbound, openedAgain, waitingSale } from './suspendedSales'

interface TicketLine extends OpenLine {
  item_unit_price: number
}

/** What was sent to the kitchen at once: a part of a sale that waits for the table's bill. */
export interface Ticket extends SuspendedSale {
  table_no: number
  order_no: number
  sales_items: TicketLine[]
  edits: number
}

export type TicketPlace = Pick<Ticket, 'table_no' | 'order_no'>

/** A discount on the whole bill is given with the bill. */
const ticketLine = (line: OpenLine): TicketLine => ({
  ...line,
  gDiscountPercent: 0,
  item_unit_price: line.sellingPrice,
})

const openLine = ({ item_unit_price, ...line }: TicketLine): OpenLine => line

/** A sale that the kitchen can work on, and that a table's bill can take up. */
function checkSendable({ lines, mode, payments, bLocalTax }: OpenSale): void {
  if (!lines.length) throw new Refusal('The order is empty')
  if (mode === 'return') throw new Refusal('Please use Returns')
  if (payments.length) throw new Refusal('Payments are taken with the bill: please remove them first')
  if (!bLocalTax) throw new Refusal('A table is billed with local taxes: please choose them first')
}

export type KitchenLine = Pick<
  TicketLine,
  'item_id' | 'name' | 'skuName' | 'quantity_purchased' | 'item_unit_price'
>

const kitchenLine = ({ item_id, name, skuName, quantity_purchased, item_unit_price }: TicketLine) => ({
  item_id,
  name,
  skuName,
  quantity_purchased,
  item_unit_price,
})

/**
 * What the kitchen reads. A dish that it was sent before and that nobody wants any more is named, with none of it: it may
 * be the only one that its printer got.
 */
export function kitchenLines(lines: TicketLine[], before: TicketLine[] = []): KitchenLine[] {
  const isWanted = ({ item_id, skuName }: TicketLine) =>
    lines.some((line) => line.item_id === item_id && line.skuName === skuName)
  const cancelled = before.filter((line) => !isWanted(line))
  return [...lines, ...cancelled.map((line) => ({ ...line, quantity_purchased: 0 }))].map(kitchenLine)
}

export interface TicketHead extends TicketPlace {
  sale_id: number
  customer?: Customer
  sale_time: number
}

export function newTicket(sale: OpenSale, { table_no, order_no, ...head }: TicketHead): Ticket {
  checkUnbound(sale)
  checkSendable(sale)
  const kept = waitingSale(
    { ...sale, spotDiscount: 0, spotAmount: undefined },
    { ...head, status: 'kitchenTicket' },
  )
  return { ...kept, table_no, order_no, sales_items: sale.lines.map(ticketLine), edits: 0 }
}

export async function openTicket({ maindb }: Shop, sale_id: unknown): Promise<Ticket> {
  const ticket = await maindb.get<Ticket>(`suspendedSale_${Number(sale_id)}`)
  if (ticket?.status !== 'kitchenTicket') throw new Refusal('This kitchen ticket is no longer open')
  return ticket
}

/** The ticket as a sale that can be saved as nothing but this ticket. */
export function loadedTicket(ticket: Ticket): OpenSale {
  const { table_no, order_no } = ticket
  return {
    ...openedAgain(ticket),
    lines: ticket.sales_items.map(openLine),
    tickets: {
      table_no,
      order_no,
      isBill: false,
      customer_id: ticket.sales_info.customer_id,
      versions: versionsOf([ticket]),
    },
  }
}

/** Refuses a sale that was loaded from something else, or from what the ticket was before somebody changed it. */
export function checkTicketEdit({ edited, order, tickets }: OpenSale, ticket: Ticket): void {
  if (!tickets) return checkUnbound({ edited, order })
  const isLoaded = !tickets.isBill && tickets.versions[ticket._id] !== undefined
  if (!isLoaded) throw new Refusal('This is not the kitchen ticket that was loaded: please load it again')
  if (tickets.versions[ticket._id] !== ticket.edits) {
    throw new Refusal('Somebody else has changed this kitchen ticket: please load it again')
  }
}

/** The ticket with what the sale holds now. */
export function changedTicket(ticket: Ticket, sale: OpenSale, customer?: Customer): Ticket {
  const { tickets: _, ...rest } = sale
  const { sale_id, sales_info, table_no, order_no, edits } = ticket
  const head = { sale_id, table_no, order_no, sale_time: sales_info.sale_time, customer }
  return { ...newTicket(rest, head), edits: edits + 1 }
}

export const versionsOf = (tickets: Ticket[]): Record<string, number> =>
  Object.fromEntries(tickets.map(({ _id, edits }) => [_id, edits]))

/** With taxes and charges. Only the bill is rounded by the shop's method. */
export const ticketAmount = ({ sales_items }: Ticket) => money(spotDiscountBase(sales_items, 'onTotal'))

/** The lines of several tickets as those of one bill. */
export const linesOf = (tickets: Ticket[]): OpenLine[] =>
  tickets
    .flatMap(({ sales_items }) => sales_items)
    .map((line, index) => ({ ...openLine(line), line: index + 1 }))

/** The ticket as its table shows it. */
export const listedTicket = (ticket: Ticket, settings: SettingsDocument): Kot => ({
  sale_id: ticket.sale_id,
  sale_time: localTime(ticket.sales_info.sale_time, settings),
  customer_id: ticket.sales_info.customer_id || null,
  KOT_bill: ticketAmount(ticket),
  kot_items: ticket.sales_items.map(({ name, quantity_purchased, item_unit_price }) => ({
    name,
    quantity_purchased,
    item_unit_price,
  })),
})
