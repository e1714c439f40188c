import { customersServerApis } from '@/api/customersServerApis'
import { salesServerApis } from '@/api/salesServerApis'
import type { Customer } from '@/documents/person'
import { customerDataSvc } from '@/people/customerDataSvc'
import { pickCustomer, withLoyaltyCheck } from '@/people/picks'
import { bold, creditKinds } from '@/credit/creditRules'
import type { SaleScreen } from '@/sales/saleScreen'
import { isOnCredit } from '@/sharedRules/debts'
import { rootState } from '@/state/rootState'
import { cartUse, type CurrentOrder } from '@/sales/cartUse'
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

export function orderCustomer(
  scope: TakeOrderScreen,
): OrderCustomer & Pick<SaleScreen, 'removeCustomer' | 'isSaleOnCredit'> {
  /** The replies say nothing of the sale. */
  const change = (request: () => Promise<unknown>) =>
    scope.changeSale(async () => {
      await request()
      return salesServerApis.getSalesApi()
    })

  /** An order that the server knows is given to them at once: from then on its tickets say whose it is, on all devices. */
  async function nameCustomer(order: CurrentOrder, customer_id: string): Promise<boolean> {
    const isKnown = !!order.currentTableOrder.order_no
    const whose = isKnown ? orderKey() : {}
    const isTaken = await change(() => customersServerApis.addCustomer2OrdersApi({ customer_id, ...whose }))
    if (!isTaken) return false
    if (!isKnown) order.customer_id = customer_id || null
    const { is, opened } = cartUse()
    if (is === 'tableBill' && opened) opened.customer_id = customer_id || undefined
    return true
  }
  const take = ({ person_id }: Customer) => nameCustomer(currentOrder(), person_id)

  function openRegister(take: (customer: Customer) => unknown): void {
    if (scope.isSaleOnCredit()) return scope.showAlert({ title: bold('Message'), text: keepsPerson })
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
      if (scope.isSaleOnCredit()) return scope.showAlert({ title: bold('Message'), text: staysOn })
      void nameCustomer(currentOrder(), '')
    },

    /** What was paid for an order is in no cart until it is billed. */
    isSaleOnCredit: () =>
      isOnCredit(
        cartUse().is === 'tableBill' ? scope.sale.payments : servedOrder().payments,
        creditKinds.sale.type,
      ),
  }
}
