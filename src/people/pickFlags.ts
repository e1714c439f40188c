import type { Customer, Supplier } from '@/documents/person'
import type { StateName } from '@/frame/navigationStates'
import { rootState } from '@/state/rootState'

declare module '@/state/rootState' {
  interface RootState {
    // A register is open so that somebody in it is picked. Set by the screen that asks, with `callBackState`.
    isAddCustomer2Payment?: boolean
    isAddCustomer4Orders?: boolean
    isAddCustomer2customersLoyality?: boolean
    isAddDoctor2Sale?: boolean
    isAddSupplier2Rec?: boolean
    isAddSupplier2Payment?: boolean
    /** The payments screen opens with the person who was picked for it. */
    isViewPayment?: boolean
  }
}

type PickFlag =
  | 'isAddCustomer2Sale'
  | 'isAddCustomer2Payment'
  | 'isAddCustomer4Orders'
  | 'isAddCustomer2customersLoyality'
  | 'isAddDoctor2Sale'
  | 'isAddSupplier2Rec'
  | 'isAddSupplier2Payment'

/** Which screens pick somebody with each flag. */
export type PickCallers = Partial<Record<PickFlag, readonly StateName[]>>

/** A pick that was left half way must not come back when the register is opened from elsewhere. */
export function dropStalePicks(callers: PickCallers): void {
  for (const [flag, states] of Object.entries(callers)) {
    if (!states.includes(rootState.previousState!)) rootState[flag as PickFlag] = false
  }
}

/** Whose credit the payments screen shows next. */
export const paymentPersons: { customer?: Customer; supplier?: Supplier } = {}

/** Who may not buy or sell on credit cannot be picked while that is how it is paid. */
export const creditRefusal = (what: string, { first_name, last_name }: Customer | Supplier): string =>
  `${what} is not allowed for ${first_name} ${last_name}. Please update the credit details and try again. `
