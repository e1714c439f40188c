import { LiveRecord } from '@/databases/liveCollection'
import type { Table, TableOrder } from '@/documents/table'
import { getFormattedDateTimeForReportDisplay, momentOfShop } from '@/frame/writing/shopDates'

/** An order with what all screens say about it. */
export interface OrderRecord extends TableOrder {
  /** Whoever the last ticket with a customer names. */
  customer_id: string | null
  /** When its first ticket was sent, as the server wrote it, and as the shop writes dates; 0 before that. */
  startedAt?: string
  orderTime: string | 0
}

/** As printed, which sorts like the time itself. */
const firstTicketOf = (orders: readonly TableOrder[]): string | undefined =>
  orders.flatMap(({ Kots }) => Kots.map(({ sale_time }) => sale_time)).sort()[0]

function withFacts(order: TableOrder): OrderRecord {
  const start = firstTicketOf([order])
  return {
    ...order,
    customer_id: order.Kots.findLast(({ customer_id }) => customer_id != null)?.customer_id ?? null,
    startedAt: start,
    orderTime: start ? getFormattedDateTimeForReportDisplay(start) : 0,
  }
}

/** Orders that were split from the same one share their guests; a parent that cannot be read is nobody's. */
function guestsOf(orders: readonly TableOrder[]): number {
  const counted = new Set<number>()
  let sum = 0
  for (const { parent_order_no, guests } of orders) {
    const parent = parseInt(String(parent_order_no), 10)
    if (counted.has(parent)) continue
    sum += parseInt(String(guests), 10) || 0
    if (parent >= 0) counted.add(parent)
  }
  return sum
}

/** A table as the floor shows it. */
export interface TableRecord extends Table {
  $index: number
  orders: OrderRecord[]
}
export class TableRecord extends LiveRecord {
  readonly totGuests: number
  private readonly firstTicket?: string

  /** Of a deleted table only the id is left. */
  constructor({ orders = [], ...table }: Table) {
    super()
    Object.assign(this, table, { orders: orders.map(withFacts) })
    this.totGuests = guestsOf(orders)
    this.firstTicket = firstTicketOf(orders)
  }

  get index() {
    return this.$index
  }

  /** When its clock started, in milliseconds; 0 while nothing was sent to the kitchen. */
  get sale_time() {
    return this.firstTicket ? momentOfShop(this.firstTicket) : 0
  }
}
