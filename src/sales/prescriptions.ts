/*
 * Handles the prescription of the open sale: whether one is needed, the form in which it is typed,
 * and storing or removing it on the server. The need is held twice, on the screen's scope and in
 * `rootState`, so that a newly made scope starts with it. Whether one was added is read from the
 * sale itself, so it changes with the sale and not with the form.
 */
import { salesServerApis } from '@/api/salesServerApis'
import type { PrescriptionDetails } from '@/documents/openSale'
import { stillInFront } from '@/frame/dialogs/modals'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import { shopClock } from '@/frame/writing/shopClock'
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
  readonly isPrescriptionAdded: boolean
  /** Somebody tried to remove a prescription that the sale needs. */
  showPresError: boolean
  /** What is typed; the sale's own once the server has it. */
  prescripStruct: PrescriptionDetails

  makePresTrue(): void
  /** Says that the item needs one; it is added all the same. */
  checkIsPrescriptionAdded(): void
  openPrescription(): void
  closePrescription(): void
  addOrViewPrescription(details: PrescriptionDetails): Promise<void>
  removePres(): void
  /** The next sale needs none yet. */
  resetPrescription(): void
}

export function prescriptions(scope: SaleScreen): Prescriptions {
  const form = screenDialog(() => import('@/screens/Sales/AddPrescription.vue'), scope)

  return {
    isPrescriptionNeeded: !!rootState.tempPres,
    // An empty object counts as none, which is what `removePres` sends to the server.
    get isPrescriptionAdded() {
      return Object.keys(scope.sale.prescriptionDetails ?? {}).length > 0
    },
    showPresError: false,
    prescripStruct: {},

    makePresTrue() {
      scope.isPrescriptionNeeded = true
      rootState.tempPres = true
    },

    checkIsPrescriptionAdded() {
      if (scope.isPrescriptionAdded) return
      scope.showError({
        title: 'Sales Warning',
        text: 'Prescription need to add before selling this product',
      })
    },

    openPrescription() {
      const stored = scope.isPrescriptionAdded ? scope.sale.prescriptionDetails : undefined
      // The stored fields are spread last, so a stored date wins over the current time. Being a
      // copy, the form's fields can be replaced without touching the sale.
      scope.prescripStruct = stored ? { PDate: new Date(shopClock.now()).toISOString(), ...stored } : {}
      void form.open()
    },
    closePrescription: () => void form.close(),

    async addOrViewPrescription(details) {
      // A missing or empty date becomes the current time. Any other value must be readable as a
      // date, as `toISOString` throws on an invalid one.
      const PDate = new Date(details.PDate || shopClock.now()).toISOString()
      // Taken before the request, because it is asked after the reply whether the form may still
      // be closed.
      const isInFront = stillInFront()
      try {
        await salesServerApis.addPrescription2SalesApi({ prescriptionDetails: { ...details, PDate } })
        if (isInFront()) scope.closePrescription()
        // The reply tells whether the sale may now be paid.
        scope.saleItemEdit(scope.sale.cart ?? [])
      } catch (error) {
        scope.handleError(error)
      }
    },

    removePres() {
      // One line with a mandatory prescription is enough to refuse. Otherwise this also takes back
      // an earlier error.
      scope.showPresError = !!scope.sale.cart?.some((line) => line.isPrescriptionMandatory)
      if (scope.showPresError) return
      scope.resetPrescription()
      void scope.changeSale(async () => {
        await salesServerApis.addPrescription2SalesApi({ prescriptionDetails: {} })
        // Fetches the sale again after the removal, so that `changeSale` is given the server's
        // state.
        return salesServerApis.getSalesApi()
      })
    },

    // Clears both places that hold the need; with `tempPres` left, the next scope would start by
    // asking for one again.
    resetPrescription() {
      Object.assign(scope, { isPrescriptionNeeded: false, showPresError: false, prescripStruct: {} })
      delete rootState.tempPres
    },
  }
}
