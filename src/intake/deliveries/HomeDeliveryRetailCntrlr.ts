/*
 * Builds the delivery screen's scope from customer details, order bills and the screen's own
 * members. Choosing a customer fills a delivery at the till; an open delivery is billed on the
 * payment screen, looked at or deleted through the bills.
 */
import { homeDeliveryServerApis } from '@/api/homeDeliveryServerApis'
import type { Customer } from '@/documents/person'
import { installCommonToolkit } from '@/frame/commonToolkit'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import { customerControllerCommonSvc } from '@/people/customerControllerCommonSvc'
import { customerDataSvc } from '@/people/customerDataSvc'
import { installCustomerDetails } from '@/people/customerDetails'
import type { RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { fillOrder } from '../fillOrder'
import { installOrderBills } from '../orderBills'
import { homeDeliveryDataSvc } from './homeDeliveryDataSvc'

export type HomeDeliveryScope = ReturnType<typeof HomeDeliveryRetailCntrlr>

/** Goods are packed for somebody, and paid for at the door. */
export function HomeDeliveryRetailCntrlr(screen: RootState) {
  // Without a second argument, new customers are entered through the usual register form.
  const people = installCustomerDetails(customerControllerCommonSvc.loadApis(installCommonToolkit(screen)))
  const bills = installOrderBills(people, {
    load: homeDeliveryServerApis.loadDeliveryItemsBeforeCheckOutApi,
    invoice: () => import('@/screens/HomeDelivery/homeDeliveryInvoice.vue'),
    kind: 'homeDelivery',
    till: 'app.payment',
    remove: homeDeliveryDataSvc.deleteHomeDelivery,
  })
  const scope = install(bills, {
    search: '',

    get customersList() {
      return customerDataSvc.getCustomersByName()
    },
    // A getter, so that deliveries which arrive or are paid elsewhere show without a reload.
    get homeDeliveryData() {
      return homeDeliveryDataSvc.getallHomeDeliveries()
    },

    addThisCustomer2Delivery: ({ person_id }: Customer) => fillOrder(scope, 'homeDelivery', person_id),

    openOrderForPayment: () => orders.open(),
    closeOrderForPayment: () => orders.close(),
  })
  // Comes after the scope because the dialog is built on it. The two methods above name it
  // earlier, but read it when they are called.
  const orders = screenDialog(() => import('@/screens/HomeDelivery/homeDeliveryOrders.vue'), scope)
  return scope
}
