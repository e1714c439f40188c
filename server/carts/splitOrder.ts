import { isDeepStrictEqual } from 'node:util'
import { withoutNoise } from '@/sharedRules/roundOff'
import type { Shop } from '../data'
import { Refusal } from '../failures'
import { readSettings } from '../settings'
import { listedTicket, type Ticket, type TicketPlace } from './kitchenTickets'
import { addOrder, findOrder, ticketsOf } from './tableOrders'

/** How much of an item, as whoever splits the bill saw it. */
export interface Portion {
  item_id: number
  quantity_purchased: number
}

const changed = () => new Refusal('The order has changed meanwhile: please split it again')

/** What whoever split the bill left on each line of a ticket; it can be more than there was. */
function quantitiesLeft({ sales_items }: Ticket, stays: Portion[]): number[] {
  const left = [...stays]
  const quantities = sales_items.map(({ item_id }) => {
    const index = left.findIndex((portion) => Number(portion.item_id) === item_id)
    const [portion] = index < 0 ? [] : left.splice(index, 1)
    const quantity = Number(portion?.quantity_purchased ?? 0)
    if (!(quantity >= 0)) throw changed()
    return quantity
  })
  if (left.length) throw changed()
  return quantities
}

/**
 * What stays of each line, ticket by ticket. Units that were moved back all come to one line of their dish: those that
 * it never had belong to the dish's other lines.
 */
function remaining(tickets: Ticket[], stays: Portion[][]): number[][] {
  const surplus: Record<number, number> = {}
  const quantities = tickets.map((ticket, at) =>
    quantitiesLeft(ticket, stays[at]!).map((quantity, index) => {
      const { item_id, quantity_purchased } = ticket.sales_items[index]!
      surplus[item_id] = (surplus[item_id] ?? 0) + Math.max(0, quantity - quantity_purchased)
      return Math.min(quantity, quantity_purchased)
    }),
  )
  const filled = tickets.map(({ sales_items }, at) =>
    sales_items.map(({ item_id, quantity_purchased }, index) => {
      const quantity = quantities[at]![index]!
      const more = Math.min(surplus[item_id]!, quantity_purchased - quantity)
      surplus[item_id] = withoutNoise(surplus[item_id]! - more)
      return withoutNoise(quantity + more)
    }),
  )
  if (Object.values(surplus).some(Boolean)) throw changed()
  return filled
}

function quantitiesOf(portions: Portion[]): Record<number, number> {
  const sums: Record<number, number> = {}
  for (const { item_id, quantity_purchased } of portions) {
    const quantity = Number(quantity_purchased)
    if (quantity) sums[item_id] = withoutNoise((sums[item_id] ?? 0) + quantity)
  }
  return sums
}

/** The ticket with these quantities; lines without any are gone. */
const withQuantities = (ticket: Ticket, quantities: number[]): Ticket => ({
  ...ticket,
  sales_items: ticket.sales_items
    .map((line, index) => ({ ...line, quantity_purchased: quantities[index]! }))
    .filter(({ quantity_purchased }) => quantity_purchased)
    .map((line, index) => ({ ...line, line: index + 1 })),
})

/** What stays of a ticket, and what goes. */
function partsOf(ticket: Ticket, left: number[]): [Ticket, Ticket] {
  const gone = ticket.sales_items.map((line, index) => withoutNoise(line.quantity_purchased - left[index]!))
  return [withQuantities(ticket, left), withQuantities(ticket, gone)]
}

/** Moves what does not stay to a new order of the same table. */
export async function splitOrder(
  shop: Shop,
  place: TicketPlace,
  stays: Portion[][],
  moves: Portion[],
): Promise<void> {
  const { maindb, registers } = shop
  const { table, order } = await findOrder(shop, place)
  const tickets = await ticketsOf(shop, order)
  if (stays.length !== tickets.length) throw changed()
  const left = remaining(tickets, stays)
  const parts = tickets.map((ticket, index) => partsOf(ticket, left[index]!))
  const hasLines = ({ sales_items }: Ticket) => sales_items.length > 0
  const staying = parts.map(([stays]) => stays).filter(hasLines)
  const moving = parts.map(([, moves]) => moves).filter(hasLines)
  if (
    !isDeepStrictEqual(quantitiesOf(moving.flatMap(({ sales_items }) => sales_items)), quantitiesOf(moves))
  ) {
    throw changed()
  }
  // Two bills need something on each of them.
  if (!moving.length || !staying.length) return

  const { guests, reservation_id, order_desc } = order
  const parted = addOrder(shop, table, { guests, reservation_id, order_desc })
  const family = order.parent_order_no === -1 ? order.order_no : order.parent_order_no
  // Of all orders that came from one, the guests count once.
  order.parent_order_no = parted.parent_order_no = family

  const kept = staying.map((ticket) => ({ ...ticket, edits: ticket.edits + 1 }))
  const moved = moving.map((ticket) => {
    const sale_id = registers.nextNumber('suspendedSale')
    return { ...ticket, _id: `suspendedSale_${sale_id}`, sale_id, order_no: parted.order_no, edits: 0 }
  })
  const settings = await readSettings(shop)
  order.Kots = kept.map((ticket) => listedTicket(ticket, settings))
  parted.Kots = moved.map((ticket) => listedTicket(ticket, settings))
  maindb.remove(...tickets.map(({ _id }) => _id))
  maindb.save(table, ...kept, ...moved)
}
