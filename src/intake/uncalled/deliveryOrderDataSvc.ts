import { applyChange, createLiveCollection, documentOf, emptyCollection } from '@/databases/liveCollection'
import { pouchChangesEventHelper } from '@/databases/pouchChangesEventHelper'
import type { HomeDeliveryOrder } from './deliveryOrder'

const orders = createLiveCollection<HomeDeliveryOrder>()

/** The deliveries that are not finished yet. */
export const deliveryOrderDataSvc = {
  getAllDocs: () => orders.collection,
  getDocById: (key: string) => documentOf(orders, `hd_${key}`),
}

/** The store stays empty until the first of them has started it. */
export const startDeliveryOrderDataSvc = () =>
  pouchChangesEventHelper.listenToPouchDbChangesEvents2<HomeDeliveryOrder>({
    dbSufix: 'maindb',
    docType: 'hd',
    handlePouchChangesEvent: (change) =>
      applyChange(change, orders, { pop: ({ orderStatus }) => orderStatus === 'completed' }),
    forgetDocuments: () => emptyCollection(orders),
  })
