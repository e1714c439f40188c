/*
 * Offers the two pickers and the two reports of the credit home screen, with the right that
 * decides who may see it. Picking a person starts a load into the shared account, which outlasts
 * this screen, and the picker gets `app.paymentsView` as the place to go back to.
 */
import type { Person } from '@/documents/person'
import { hasRight } from '@/documents/entitlements'
import { installCommonToolkit } from '@/frame/commonToolkit'
import { pickCustomer, pickSupplier } from '@/people/picks'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { openCreditReport } from './creditReport'
import { viewElements } from './creditSides'
import { paymentsControllerCommonSvc as account } from './paymentsControllerCommonSvc'

export type PaymentsHomeScope = ReturnType<typeof paymentsHome>

/** Where credit is paid, and where everybody is listed who owes something. */
export const paymentsHome = (screen: RootState) =>
  install(installCommonToolkit(screen), {
    get maySee() {
      return hasRight(rootState.userEntitlements, 'payments')
    },
    openCustomerSelect() {
      // The view goes along with the person, as it decides which bills are read and which call
      // takes the payment.
      const take = (person: Person) => void account.load(viewElements.customer, person)
      void pickCustomer({ text: 'Add to Payment', take, backTo: 'app.paymentsView' }, 'app.payments')
    },
    openSupplierSelect() {
      const take = (person: Person) => void account.load(viewElements.supplier, person)
      void pickSupplier({ text: 'Add Supplier', take, backTo: 'app.paymentsView' }, 'app.payments')
    },
    openCreditReceivableReport: () => openCreditReport(viewElements.customer),
    openCreditPaybleReport: () => openCreditReport(viewElements.supplier),
  })
