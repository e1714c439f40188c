import { liveOrders } from '../openOrders'

const orders = liveOrders('all_counter_orders_data/all_counter_orders_data')

/** What was ordered at one counter and waits to be paid at another. */
export const counterOrderDataSvc = {
  getAllCounterOrders: orders.all,
  /** For callers to come: an order by its document's id. */
  getcounterOrderCollectionDeliveryById: orders.byId,
}

export const startCounterOrderDataSvc = orders.follow
