import { salesServerApis, type Completion } from '@/api/salesServerApis'
import { gstUtils } from '@/connection/gstUtils'
import { rootState } from '@/state/rootState'
import { choose } from './chosenSwitches'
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
  /** As it goes with the completed sale. */
  readonly dispatchAddress: Pick<Completion, 'state_name' | 'shippingDetails'>

  /** Asked before any kind of checkout: without its state an interstate sale is not completed, and this is said. */
  knowsDestination(): boolean
  getStateList: typeof gstUtils.getStateList
  changeDispatchAddress(bLocalTax: boolean): Promise<void>
  setLocalResponse(): void
  toggelGroup(group: PaymentGroup): void
  resetAddress(): void
}

const missingAddress = 'Please fill address detail in address tab and try again. '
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
    get dispatchAddress() {
      const { shippingAddress: address, state_name, pin_code: pin } = rootState.sales_address ?? noAddress()
      return { state_name, shippingDetails: { address, pin } }
    },
    knowsDestination() {
      const isKnown = scope.sale.bLocalTax !== false || !!rootState.sales_address?.state_name
      if (!isKnown) scope.showError({ title: 'Error:Interstate sale', text: missingAddress })
      return isKnown
    },
    getStateList: gstUtils.getStateList,

    async changeDispatchAddress(bLocalTax) {
      const isSent = choose(scope, 'bLocalTax', bLocalTax, () => salesServerApis.setLocalTax({ bLocalTax }))
      // At once: people may open another group before the answer is here.
      scope.setLocalResponse()
      await isSent
    },

    setLocalResponse() {
      const group = scope.sale.bLocalTax === false ? 'showAddress' : 'showBasic'
      if (!scope[group]) scope.toggelGroup(group)
    },

    toggelGroup(group) {
      const isOpen = scope[group]
      Object.assign(scope, { showAdvance: false, showAddress: false, showBasic: false, [group]: !isOpen })
    },

    resetAddress() {
      rootState.sales_address = noAddress()
    },
  }
}
