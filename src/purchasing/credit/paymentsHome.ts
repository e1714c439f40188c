/*
 * Leads from the payments screen to the choice of a customer or supplier, or to the credit report
 * of either side. The choice is handed over through shared state: the side goes into currentView,
 * the purpose and the way back into rootState.
 */
import { hasRight } from '@/documents/entitlements'
import { installCommonToolkit } from '@/frame/commonControllerValidationSvc'
import { go } from '@/frame/navigation'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { openCreditReport } from './creditReport'
import { viewElements } from './creditSides'
import { paymentsControllerCommonSvc } from './paymentsControllerCommonSvc'

export type PaymentsHomeScope = ReturnType<typeof paymentsHome>

/** Where credit is paid, and where everybody is listed who owes something. */
export const paymentsHome = (screen: RootState) =>
  install(installCommonToolkit(screen), {
    get maySee() {
      return hasRight(rootState.userEntitlements, 'payments')
    },
    openCustomerSelect() {
      // The side and the flags are set before go, so that they are in place when the next screen
      // opens.
      paymentsControllerCommonSvc.currentView = viewElements.customer
      Object.assign(rootState, { isAddCustomer2Payment: true, callBackState: 'app.paymentsView' })
      void go('app.customers')
    },
    openSupplierSelect() {
      paymentsControllerCommonSvc.currentView = viewElements.supplier
      // Switches the other supplier flag off in the same step, so that only the payment one is
      // left on.
      Object.assign(rootState, {
        isAddSupplier2Rec: false,
        isAddSupplier2Payment: true,
        callBackState: 'app.paymentsView',
      })
      void go('app.suppliers')
    },
    openCreditReceivableReport: () => openCreditReport(viewElements.customer),
    openCreditPaybleReport: () => openCreditReport(viewElements.supplier),
  })
