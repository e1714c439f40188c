import type { SaleState } from '@/documents/openSale'
import type { Kot } from '@/documents/table'
import type { OrderRecord } from '../tables/tableRecord'

/** One of the table's orders, or one that begins with its first ticket. */
export type ServedOrder = Partial<OrderRecord>

/** How an order is opened. */
export interface Opening {
  currentTableNo: number
  currentTableOrder: ServedOrder
  /** The next ticket opens the order. */
  newOrder4table?: boolean
  /** It can be billed. */
  processOrder?: boolean
  /** The reservations open again after its ticket. */
  goBacktoreservationmain?: boolean
}

/** The table order that is being served: it outlives the screens on which that is done. */
export interface CurrentOrder extends Opening {
  /** The server's cart still holds what was there before; "ask" after a reload, when only the server knows what. */
  clearCartB4Enter?: boolean | 'ask'
  /** The ticket whose dishes are in the cart, until it is saved. */
  kotToEdit?: Pick<Kot, 'sale_id' | 'sale_time'>
  /** Its ticket is on the way, or its bill was paid: answers that come now say nothing new. */
  isDone?: boolean
  /** Chosen for an order that begins with the next ticket, or null for nobody. */
  customer_id?: string | null
  /** The cart holds the whole order, to be paid: none of it may reach the kitchen again. */
  isBill?: boolean
  /** What is changed on it stands nowhere else; what was paid stays with the order. */
  billAsOpened?: SaleState
}
