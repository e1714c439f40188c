import { computed, watch } from 'vue'
import type { OrderKey } from '@/api/restaurantServerApis'
import { go } from '@/frame/navigation/navigation'
import type { StateName } from '@/frame/navigation/navigationStates'
import { cartUse, isSent } from '@/sales/cartUse'
import type { CartUse, CurrentOrder, Opening, ServedOrder } from '@/sales/cartUse'
import { useCartFor } from '@/sales/openCart'
import { hasGoods, salesDataSvc } from '@/sales/salesDataSvc'
import { rootState } from '@/state/rootState'
import { restaurantDataSvc } from '../tables/restaurantDataSvc'

const orderStates: readonly (StateName | undefined)[] = [
  ...(['app.takeOrder', 'app.restkotcart', 'app.showkotdets'] as const),
  ...(['app.restaurantCart', 'app.restaurantpayment', 'app.restaurantcheckOut'] as const),
]

function orderOf(use: CartUse): CurrentOrder | undefined {
  if (use.is === 'finished') return orderOf(use.last)
  return 'order' in use ? use.order : undefined
}

/** The order that is served, or was last: its screen is still shown while the next one opens. */
const served = computed<CurrentOrder>(
  (last) => orderOf(cartUse()) ?? last ?? { currentTableNo: 0, currentTableOrder: {} },
)
export const currentOrder = (): CurrentOrder => served.value

/** Answers take their time: those to an order that was served before are nothing to the next one. */
export const isCurrent = (order: CurrentOrder): boolean => order === orderOf(cartUse())

/** Whoever has gone on to something else stays there. */
export const isServing = (order: CurrentOrder): boolean =>
  isCurrent(order) && orderStates.includes(rootState.currentState)

const liveTable = computed(() => restaurantDataSvc.getTable(served.value.currentTableNo))
/** As the table tells it now, whichever device sent its tickets. */
const liveOrder = computed(() => {
  const { order_no } = served.value.currentTableOrder
  return liveTable.value?.orders.find((order) => order.order_no === order_no)
})
export const servedOrder = (): ServedOrder => liveOrder.value ?? served.value.currentTableOrder

export const orderKey = (): OrderKey => ({
  table_no: served.value.currentTableNo,
  order_no: served.value.currentTableOrder.order_no!,
})

/** Its ticket waits for the server. Nobody has to send that again. */
export const heldUpTable = computed(() => {
  const isLate = rootState.isAnswerLate || !rootState.isKassaroServerAvailable
  return isSent(cartUse()) && isLate ? served.value.currentTableNo : undefined
})

/** Opens an order where its dishes are chosen. */
export async function serveTable(order: Opening): Promise<void> {
  if (!(await useCartFor({ is: 'ticket', order }))) return
  // Its reservation may have opened it already, for its dishes alone.
  if (order.processOrder) served.value.processOrder = true
  await go('app.takeOrder')
}

/** Dishes that are chosen for an order that is over belong to the next one of the table. Without any, so do the guests. */
function beginAnew(): void {
  const { guests, reservation_id, order_desc } = served.value.currentTableOrder
  const areSame = hasGoods(salesDataSvc.getAllSaleData())
  const currentTableOrder = areSame ? { guests, reservation_id, order_desc } : {}
  Object.assign(served.value, { currentTableOrder, newOrder4table: true, processOrder: false })
}

export function startServedOrder(): void {
  /** Paid or cancelled, here or elsewhere. A bill stays what it is until the server has answered to it. */
  const isOver = () =>
    cartUse().is === 'ticket' &&
    !!served.value.currentTableOrder.order_no &&
    !!liveTable.value &&
    !liveOrder.value
  watch(isOver, (isNow) => isNow && beginAnew(), { flush: 'sync' })
}
