import { customersServerApis } from '@/api/customersServerApis'
import { salesServerApis, type SaleReply } from '@/api/salesServerApis'
import type { Customer } from '@/documents/person'
import { customerDataSvc } from '@/people/customerDataSvc'
import { pickCustomer, withLoyaltyCheck } from '@/people/picks'
import { bold, creditKinds } from '@/credit/creditRules'
import type { SaleScreen } from '@/sales/saleScreen'
import { rootState } from '@/state/rootState'
import { orderKey, servedOrder, currentOrder } from './servedOrder'
import type { TakeOrderScreen } from './takeOrderScreen'

declare module './takeOrderScreen' {
  interface TakeOrderScreen extends OrderCustomer {}
}

/** Whose order it is. */
export interface OrderCustomer {
  readonly custName4order?: string
  addCustomer4order(): void
  /** For callers to come: another customer, who is to collect loyalty points. */
  addThisCustomer2Orders(): void
}

const { keepsPerson, staysOn } = creditKinds.sale

/** Chosen after the last ticket: what the server has of the order does not know yet. */
export function forChosenCustomer(load: () => Promise<SaleReply>): () => Promise<SaleReply> {
  const order = currentOrder()
  const { customer_id } = order
  return async () => {
    const sale = await load().catch((error: unknown) => {
      // The server may have loaded it all the same: the next dishes are not chosen into that.
      order.clearCartB4Enter = true
      throw error
    })
    return customer_id && typeof sale === 'object' && sale.customer_id !== customer_id
      ? salesServerApis.addCustomer2SaleApi({ customer_id })
      : sale
  }
}

export function orderCustomer(scope: TakeOrderScreen): OrderCustomer & Pick<SaleScreen, 'removeCustomer'> {
  /** The replies say nothing of the sale. */
  const change = (request: () => Promise<unknown>) =>
    scope.changeSale(async () => {
      await request()
      return salesServerApis.getSalesApi()
    })

  async function take({ person_id: customer_id }: Customer): Promise<boolean> {
    const order = currentOrder()
    const isTaken = await change(() => customersServerApis.addCustomer2OrdersApi({ customer_id }))
    if (isTaken) order.customer_id = customer_id
    return isTaken
  }

  function openRegister(take: (customer: Customer) => unknown): void {
    if (scope.isSaleOnCredit()) return scope.showAlertPopup(bold('Message'), keepsPerson)
    void pickCustomer({ text: 'Add Customer to Order', take, backTo: rootState.currentState! })
  }

  return {
    get custName4order() {
      const { customer_id = servedOrder().customer_id } = currentOrder()
      return customerDataSvc.getCustomerName(customer_id)
    },

    addCustomer4order: () => openRegister(take),
    addThisCustomer2Orders: () => openRegister(withLoyaltyCheck(take)),

    removeCustomer() {
      if (scope.isSaleOnCredit()) return scope.showAlertPopup(bold('Message'), staysOn)
      const order = currentOrder()
      order.customer_id = null
      void change(() =>
        order.processOrder
          ? customersServerApis.addCustomer2OrdersApi({ customer_id: '', ...orderKey() })
          : salesServerApis.addCustomer2SaleApi({}),
      )
    },
  }
}
