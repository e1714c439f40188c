import { homeDeliveryServerApis } from '@/api/homeDeliveryServerApis'
import { salesServerApis, type SaleId } from '@/api/salesServerApis'
import { saloonServerApis } from '@/api/saloonServerApis'
import type { SaleState } from '@/documents/openSale'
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
  billAsOpened: undefined,
} satisfies Record<keyof OrderHandOver, undefined>

/** The till serves one order at a time; without any it sells over the counter. */
export const serveOrder = (order: OrderHandOver = {}): void =>
  void Object.assign(rootState, overTheCounter, order)

/** The order whose bill is the open sale: its list, and how the server is asked for it. */
export function billedOrder() {
  const { Saleid4counterOrder, deliverySaleid, appointmentInTill } = rootState
  if (appointmentInTill !== undefined)
    return {
      list: 'app.appointments',
      load: () => saloonServerApis.getAppointmentById({ sale_id: appointmentInTill }),
    } as const
  if (Saleid4counterOrder !== undefined)
    return {
      list: 'app.counterPayment',
      load: () => salesServerApis.unsuspendCounterOrderApi({ sale_id: Saleid4counterOrder }),
    } as const
  if (deliverySaleid === undefined) return undefined
  return {
    list: 'app.homeDeliveryRetail',
    load: () => homeDeliveryServerApis.loadDeliveryItemsBeforeCheckOutApi({ sale_id: deliverySaleid }),
  } as const
}

/** Another sale took the place of the bill. */
export function endOrderBill(): void {
  if (billedOrder()) serveOrder()
}
