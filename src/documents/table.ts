import type { StoredDocument } from './storedDocument'
import type { Payment } from './trade'

/** One line of a kitchen order ticket, as the table tells it. */
export interface KotItem {
  name: string
  quantity_purchased: number
  item_unit_price: number
}

/** A kitchen order ticket: what was sent to the kitchen at once. */
export interface Kot {
  /** Names the ticket when it is loaded and edited. */
  sale_id: number
  /** "2026-05-14 14:05:09" */
  sale_time: string
  customer_id?: string | null
  /** With taxes and charges. */
  KOT_bill: number
  kot_items: KotItem[]
}

/** An open order of a table. */
export interface TableOrder {
  order_no: number
  /** The order that this one was split from, or -1. Guests of orders with the same one are counted once. */
  parent_order_no?: number
  guests?: number
  /** The reservation that it serves; "" or none for guests who just came. */
  reservation_id?: string
  order_desc?: string
  /** In the order of sending. */
  Kots: Kot[]
  /** What was taken for it already. */
  payments?: Payment[]
  /** The customer who owes what was paid on credit. */
  debtor?: string
}

export interface Reservation {
  /** Never "0". */
  reservation_id: string
  table_no: number
  /** These three: "2026-05-14 18:00:00" */
  book_time: string
  booking_end_time: string
  booking_call_time: string
  customer_contact_info: string
  Description: string
}

/** A table of a restaurant; its number names it. */
export interface Table extends StoredDocument {
  table_no: number
  desc?: string
  /** None: the table is free. */
  orders: TableOrder[]
  /** Both together mark a taken table. */
  changeTableColourcheck?: boolean
  numOfOrders?: number
  /** From today on. */
  reservations?: Reservation[]
  /** Today's. */
  noOfreservations?: number
}
