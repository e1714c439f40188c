import type { PrescriptionDetails } from '@/documents/openSale'
import { rootState } from '@/state/rootState'
import type { SaleScreen } from './saleScreen'

declare module '@/state/rootState' {
  interface RootState {
    /** The open sale needs a prescription. */
    tempPres?: boolean
  }
}

declare module './saleScreen' {
  interface SaleScreen extends Prescriptions {}
}

export interface Prescriptions {
  isPrescriptionNeeded: boolean
  /** Somebody tried to remove a prescription that the sale needs. */
  showPresError: boolean
  prescripStruct: PrescriptionDetails

  makePresTrue(): void
  /** Says that the item needs one; it is added all the same. */
  checkIsPrescriptionAdded(): void
  /** The next sale needs none yet. */
  resetPrescription(): void
}

export const prescriptions = (scope: SaleScreen): Prescriptions => ({
  isPrescriptionNeeded: !!rootState.tempPres,
  showPresError: false,
  prescripStruct: {},

  makePresTrue() {
    scope.isPrescriptionNeeded = true
    rootState.tempPres = true
  },

  checkIsPrescriptionAdded() {
    if (Object.keys(scope.sale.prescriptionDetails ?? {}).length) return
    scope.showErrorPopUp('Prescription need to add before selling this product', 'Sales Warning')
  },

  resetPrescription() {
    Object.assign(scope, { isPrescriptionNeeded: false, showPresError: false, prescripStruct: {} })
    delete rootState.tempPres
  },
})
