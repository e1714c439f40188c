/*
 * Builds the scope for both counters by stacking customer details, then order bills, then this
 * screen's own members on one toolkit. Taking an order hands the customer to the till; taking the
 * money goes through the bills, which get the counter's own calls, invoice and till.
 */
import { counterOrderServerApis } from '@/api/counterOrderServerApis'
import { salesServerApis } from '@/api/salesServerApis'
import type { Customer } from '@/documents/person'
import { installCommonToolkit } from '@/frame/commonToolkit'
import { customerControllerCommonSvc, customerRegister } from '@/people/customerControllerCommonSvc'
import { customerDataSvc } from '@/people/customerDataSvc'
import { installCustomerDetails } from '@/people/customerDetails'
import type { RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { fillOrder } from '../fillOrder'
import { installOrderBills } from '../orderBills'
import { counterOrderDataSvc } from './counterOrderDataSvc'

export type CounterOrdersScope = ReturnType<typeof counterOrdersCntrlr>

/** Who orders here in a hurry gives a name and a number, and is not written to. */
const newcomers = {
  ...customerRegister,
  // Spread first and overridden here: the rest of the customer register stays, with a shorter
  // form.
  template: () => import('@/screens/CounterOrder/customerForOrder.vue'),
  created: undefined,
} as const

/** One counter takes the order, another takes the money. */
export function counterOrdersCntrlr(screen: RootState) {
  const people = installCustomerDetails(
    customerControllerCommonSvc.loadApis(installCommonToolkit(screen), newcomers),
  )
  const bills = installOrderBills(people, {
    load: salesServerApis.unsuspendCounterOrderApi,
    invoice: () => import('@/screens/CounterOrder/homeDeliveryInvoice.vue'),
    kind: 'counterOrder',
    till: 'app.cart',
    remove: (sale_id) => counterOrderServerApis.deleteCounterOrderApi({ sale_id }),
  })
  // The handler below refers to this scope by name, which works because it runs after the scope is
  // assigned.
  const scope = install(bills, {
    search: '',

    get customersList() {
      // A customer with neither first nor last name would be an empty row.
      return customerDataSvc.getCustomersByName().filter((one) => one.first_name || one.last_name)
    },
    // Read through a getter, so the list follows the live orders instead of a copy from the start.
    get counterOrderData() {
      return counterOrderDataSvc.getAllCounterOrders()
    },

    addThisCustomer2counterOrderOrderfunc: ({ person_id }: Customer) =>
      fillOrder(scope, 'counterOrder', person_id),
  })
  return scope
}
