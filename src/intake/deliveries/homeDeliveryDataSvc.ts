import type { SaleId } from '@/api/salesServerApis'
import { homeDeliveryServerApis } from '@/api/homeDeliveryServerApis'
import { liveOrders } from '../openOrders'

const deliveries = liveOrders('all_home_deliveries_data/all_home_deliveries_data')

/** What is on its way to somebody's door. */
export const homeDeliveryDataSvc = {
  getallHomeDeliveries: deliveries.all,
  /** For callers to come: a delivery by its document's id. */
  getHomeDeliveryCollectionDeliveryById: deliveries.byId,
  deleteHomeDelivery: (sale_id: SaleId) => homeDeliveryServerApis.deleteHomeDeliveryApi({ sale_id }),
}

export const startHomeDeliveryDataSvc = deliveries.follow
