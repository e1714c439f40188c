import { homeDeliveryServerApis } from '@/api/homeDeliveryServerApis'
import { salesServerApis, type SaleId, type SaleReply } from '@/api/salesServerApis'
import { saloonServerApis } from '@/api/saloonServerApis'
import type { SaleState } from '@/documents/openSale'
import type { StateName } from '@/frame/navigation/navigationStates'
import { rootState } from '@/state/rootState'

/** What the order screens hand over when they open the till. */
export interface OrderHandOver {
  /** A counter order is taken, for this customer. */
  iscounterOrderOrder?: boolean
  customer_id_4counterOrder?: string
  /** This counter order is billed. */
  showPaymentCounter?: boolean
  Saleid4counterOrder?: SaleId
  /** A delivery is filled for this customer, or this one is billed. */
  isHomeDelivery?: boolean
  customer_id_4delivery?: string
  deliverySaleid?: SaleId
  /** This appointment is billed, or changed. */
  appointmentInTill?: string
  /** An appointment is booked, first of all on this day, or that one is changed: neither is paid now. */
  bookedDay?: number
  /** A copy of the bill as it was opened: what is changed on it stands nowhere else. */
  billAsOpened?: SaleState
}

declare module '@/state/rootState' {
  interface RootState extends OrderHandOver {}
}

const overTheCounter = {
  iscounterOrderOrder: undefined,
  customer_id_4counterOrder: undefined,
  showPaymentCounter: undefined,
  Saleid4counterOrder: undefined,
  isHomeDelivery: undefined,
  customer_id_4delivery: undefined,
  deliverySaleid: undefined,
  appointmentInTill: undefined,
  bookedDay: undefined,
  billAsOpened: undefined,
} satisfies Record<keyof OrderHandOver, undefined>

const fields = Object.keys(overTheCounter) as (keyof OrderHandOver)[]
export const orderInTill = (): OrderHandOver =>
  Object.fromEntries(fields.map((field) => [field, rootState[field]]))

let served: OrderHandOver = {}

/** What the till was opened for last: another record each time. */
export const servedNow = (): OrderHandOver => served

/** The till serves one order at a time; without any it sells over the counter. */
export function serveOrder(order: OrderHandOver = {}): void {
  served = order
  Object.assign(rootState, overTheCounter, order)
}

/** The order whose bill is the open sale. */
export interface BilledOrder {
  /** Asks for it, and rejects when it is closed. */
  load(): Promise<unknown>
  /** Of one that others may change meanwhile: its bill as it was opened, and how it is opened again. */
  bill?: { opened: SaleState; openAgain(): Promise<SaleReply>; screen: StateName }
}

async function openAppointment(suspended_sale_id: SaleId): Promise<SaleReply> {
  const sale = await salesServerApis.unSuspendSalesApi({ suspended_sale_id })
  if (typeof sale === 'object') rootState.billAsOpened = structuredClone(sale)
  return sale
}

/** The order whose bill is the open sale: its list, and how the server is asked for it. */
export function billedOrder(): (BilledOrder & { list: StateName }) | undefined {
  const { Saleid4counterOrder, deliverySaleid, appointmentInTill, billAsOpened } = rootState
  if (appointmentInTill !== undefined)
    return {
      list: 'app.appointments',
      load: () => saloonServerApis.getAppointmentById({ sale_id: appointmentInTill }),
      bill: billAsOpened && {
        opened: billAsOpened,
        openAgain: () => openAppointment(appointmentInTill),
        screen: 'app.cart',
      },
    }
  if (Saleid4counterOrder !== undefined)
    return {
      list: 'app.counterPayment',
      load: () => salesServerApis.unsuspendCounterOrderApi({ sale_id: Saleid4counterOrder }),
    }
  if (deliverySaleid === undefined) return undefined
  return {
    list: 'app.homeDeliveryRetail',
    load: () => homeDeliveryServerApis.loadDeliveryItemsBeforeCheckOutApi({ sale_id: deliverySaleid }),
  }
}

/** Another sale took the place of the bill. */
export function endOrderBill(): void {
  if (billedOrder()) serveOrder()
}
