import { salesServerApis } from '@/api/salesServerApis'
import { go } from '@/frame/navigation'
import { rootState } from '@/state/rootState'
import { salesDataSvc } from './salesDataSvc'
import type { SaleScreen } from './saleScreen'

export interface SalesAddress {
  shippingAddress: string
  state_name: string
  pin_code: string | number
}

declare module '@/state/rootState' {
  interface RootState {
    /** Where an interstate sale is sent to. */
    sales_address?: SalesAddress
    /** The customer register is open to pick the sale's customer. */
    isAddCustomer2Sale?: boolean
  }
}

declare module './saleScreen' {
  interface SaleScreen extends People {}
}

/** Who buys, who sells, and where the goods go. */
export interface People {
  /** What the sale's customer owes already. */
  creditUsedAmount: number

  openCustomerSelect(): void
  removeCustomer(): void
  setInvoiceCustomerNumber(number: string): void
  resetAddress(): void
  getPendingPaymentsByCustomer(customerId: string): void
}

const noAddress = (): SalesAddress => ({ shippingAddress: '', state_name: '', pin_code: '' })

export function people(scope: SaleScreen): People {
  rootState.sales_address ??= noAddress()

  return {
    creditUsedAmount: 0,

    openCustomerSelect() {
      rootState.isAddCustomer2Sale = true
      rootState.callBackState = rootState.currentState
      void go('app.customers')
    },

    removeCustomer() {
      void scope.changeSale(() => salesServerApis.addCustomer2SaleApi({}))
    },

    setInvoiceCustomerNumber(number) {
      scope.tmpInvoiceCustomerDetails.invoiceCustomerNumber = number
      salesDataSvc.custTempInfoObj.tmpInvoiceCustomerDetails.invoiceCustomerNumber = number
    },

    resetAddress() {
      rootState.sales_address = noAddress()
    },

    getPendingPaymentsByCustomer() {},
  }
}
