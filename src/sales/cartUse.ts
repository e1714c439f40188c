import { reactive } from 'vue'
import type { EditFields, SaleId } from '@/api/salesServerApis'
import type { SaleState } from '@/documents/openSale'
import type { Kot, TableOrder } from '@/documents/table'
import type { StateName } from '@/frame/navigation/navigationStates'
import { rootState } from '@/state/rootState'
import { install } from '@/state/scope'

/** Orders that are taken at one place and paid at another. */
export type OrderKind = 'counterOrder' | 'homeDelivery'

export interface StoredSale extends EditFields {
  sale_id: SaleId
  /** The report in which it was found. */
  report?: StateName
}

/** A table's order: one of those that it has, or one that begins with its first ticket. */
export interface ServedOrder extends Partial<TableOrder> {
  customer_id?: string | null
}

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

/** The table order that is being served: a new record each time. */
export interface CurrentOrder extends Opening {
  /** Chosen for an order that begins with the next ticket, or null for nobody. */
  customer_id?: string | null
}

interface AnyUse {
  /** The sale as it was loaded from where it is kept: only what was changed since stands in the cart alone. */
  opened?: SaleState
}

/** What the server's open cart is for. The server keeps one for each login, which all that sells shares. */
export type CartUse = AnyUse &
  (
    | { is: 'counterSale' }
    /** A stored sale that is corrected. */
    | { is: 'storedSale'; sale: StoredSale }
    /** Goods are chosen for a customer. */
    | { is: 'order'; kind: OrderKind; customer_id: string }
    /** A `day` says that the appointment is changed, and not paid now. */
    | { is: 'orderBill'; kind: OrderKind | 'appointment'; sale_id: SaleId; day?: number }
    /** Of an appointment, first of all on this day. */
    | { is: 'booking'; day: number }
    /**
     * Dishes for the kitchen; `edited` is the ticket that it has of them already, `sent` the request with which they are on
     * their way there.
     */
    | { is: 'ticket'; order: CurrentOrder; edited?: Pick<Kot, 'sale_id' | 'sale_time'>; sent?: string }
    | { is: 'tableBill'; order: CurrentOrder }
    /** Nothing yet: the last sale is stored, but people still look at it. */
    | { is: 'finished'; last: CartUse }
  )

const open = reactive({ use: { is: 'counterSale' } as CartUse })

export const cartUse = (): CartUse => open.use

/** For whoever has emptied or filled the cart. Whoever wants it for something else asks `useCartFor`. */
export function setCartUse(use: CartUse = { is: 'counterSale' }): void {
  open.use = use
}

/** What was in the cart is given up: the next dishes are a ticket of their own. */
export function beginTicket(order: CurrentOrder): void {
  // One that is on its way stays so.
  if (open.use.is !== 'ticket') return setCartUse({ is: 'ticket', order })
  delete open.use.edited
  delete open.use.opened
}

/** For whoever has the server's answer to what completes a sale, unless the login has ended meanwhile. */
export function finishUse(last: CartUse): void {
  if (open.use === last) setCartUse({ is: 'finished', last })
}

/** A new appointment is booked, first of all on this day, or a saved one changed: neither is paid now. */
export const bookedDay = (): number | undefined => ('day' in open.use ? open.use.day : undefined)

export const isAtTable = ({ is }: CartUse): boolean => is === 'ticket' || is === 'tableBill'

/** Its dishes are on their way to the kitchen: nobody adds to them any more. */
export const isSent = (use: CartUse): boolean => use.is === 'ticket' && !!use.sent

const filled = (kind: OrderKind) => (open.use.is === 'order' && open.use.kind === kind ? open.use : undefined)
const billed = (kind: OrderKind) =>
  open.use.is === 'orderBill' && open.use.kind === kind ? open.use : undefined

/** What the cart is for, by the names under which other screens know it. */
const names = {
  get iscounterOrderOrder() {
    return !!filled('counterOrder')
  },
  get customer_id_4counterOrder() {
    return filled('counterOrder')?.customer_id
  },
  get showPaymentCounter() {
    return !!billed('counterOrder')
  },
  get Saleid4counterOrder() {
    return billed('counterOrder')?.sale_id
  },
  get isHomeDelivery() {
    return !!filled('homeDelivery') || !!billed('homeDelivery')
  },
  get customer_id_4delivery() {
    return filled('homeDelivery')?.customer_id
  },
  get deliverySaleid() {
    return billed('homeDelivery')?.sale_id
  },
  get sale_id() {
    return open.use.is === 'storedSale' ? open.use.sale.sale_id : undefined
  },
}
type Names = typeof names

declare module '@/state/rootState' {
  interface RootState extends Readonly<Names> {}
}

install(rootState, names)
