import { salesServerApis } from '@/api/salesServerApis'
import { gstUtils } from '@/connection/gstUtils'
import { rootState } from '@/state/rootState'
import type { SaleScreen } from './saleScreen'

export interface SalesAddress {
  shippingAddress: string
  state_name: string
  pin_code: string
}

declare module '@/state/rootState' {
  interface RootState {
    /** Where an interstate sale is sent to. */
    sales_address?: SalesAddress
  }
}

declare module './saleScreen' {
  interface SaleScreen extends Dispatch {}
}

/** The groups of the payments screen, of which one is open. */
export type PaymentGroup = 'showAdvance' | 'showAddress' | 'showBasic'

/** Within the state or to another one, which decides the taxes. */
export interface Dispatch extends Record<PaymentGroup, boolean> {
  salesDispatchOption: readonly { name: string; value: boolean }[]
  /** Address, state and PIN code of an interstate sale are all there. */
  readonly hasAddress: boolean

  getStateList: typeof gstUtils.getStateList
  changeDispatchAddress(bLocalTax: boolean): Promise<void>
  setLocalResponse(): void
  toggelGroup(group: PaymentGroup): void
  saveAddress(): void
  resetAddress(): void
}

const noAddress = (): SalesAddress => ({ shippingAddress: '', state_name: '', pin_code: '' })

export function dispatch(scope: SaleScreen): Dispatch {
  rootState.sales_address ??= noAddress()

  return {
    showAdvance: false,
    showAddress: false,
    showBasic: false,
    salesDispatchOption: [
      { name: 'Local', value: true },
      { name: 'Interstate', value: false },
    ],
    get hasAddress() {
      const { shippingAddress, state_name, pin_code } = rootState.sales_address ?? noAddress()
      return !!shippingAddress.trim() && !!state_name && !!pin_code
    },
    getStateList: gstUtils.getStateList,

    async changeDispatchAddress(bLocalTax) {
      const { sale } = scope
      const before = sale.bLocalTax
      sale.bLocalTax = bLocalTax
      try {
        await salesServerApis.setLocalTax({ bLocalTax })
        scope.setLocalResponse()
      } catch (error) {
        sale.bLocalTax = before
        scope.handleError(error)
      }
    },

    setLocalResponse() {
      const group = scope.sale.bLocalTax === false ? 'showAddress' : 'showBasic'
      if (!scope[group]) scope.toggelGroup(group)
    },

    toggelGroup(group) {
      const isOpen = scope[group]
      Object.assign(scope, { showAdvance: false, showAddress: false, showBasic: false, [group]: !isOpen })
    },

    saveAddress() {
      const { shippingAddress: address, pin_code } = rootState.sales_address ?? noAddress()
      scope.tmpInvoiceCustomerDetails.shippingDetails = { address, pin: pin_code }
    },

    resetAddress() {
      rootState.sales_address = noAddress()
    },
  }
}
