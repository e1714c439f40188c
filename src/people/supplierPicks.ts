/*
 * Gives the supplier register its buttons for picking, steered by flags in `rootState` that the
 * asking screen sets. `picks` offers a button while a flag is set, and `addSupplierCheck` sends
 * the supplier on to a purchase, through the server, or to the payments screen. Each way clears
 * its own flag before it leaves.
 */
import { supplierServerApis } from '@/api/supplierServerApis'
import type { Supplier } from '@/documents/person'
import type { CommonToolkit } from '@/frame/commonControllerValidationSvc'
import { go } from '@/frame/navigation'
import type { StateName } from '@/frame/navigationStates'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import type { PersonPick } from './listedPerson'
import { creditRefusal, dropStalePicks, paymentPersons, type PickCallers } from './pickFlags'

const callers: PickCallers = {
  isAddSupplier2Rec: [
    'app.receivings',
    'app.cartReceive',
    'app.recpayment',
    'app.orderItems',
    'app.ItemstoBordered',
  ],
  isAddSupplier2Payment: ['app.payments'],
}

const returnsTo: (StateName | '' | undefined)[] = [
  'app.receivings',
  'app.cartReceive',
  'app.recpayment',
  'app.payments',
  'app.creditPayments',
]

/** Other screens open the supplier register to have somebody picked: for a purchase, an order list or a payment. */
export function installSupplierPicks<S extends RootState & CommonToolkit>(screen: S) {
  // Comes first, so that no button appears for an old request: arriving from 'app.items', for
  // example, clears both flags.
  dropStalePicks(callers)
  rootState.goBack = () => {
    const { callBackState } = rootState
    // 'app.orderItems' may ask for a supplier but is not in `returnsTo`, so going back from there
    // leads to the modules.
    return go(returnsTo.includes(callBackState) ? (callBackState as StateName) : 'app.permitted_modules')
  }

  const scope = install(screen, {
    /** What can be done with each supplier of the list, in place of opening them. */
    get picks(): PersonPick<Supplier>[] {
      const isPicking = scope.isAddSupplier2Rec || scope.isAddSupplier2Payment
      return isPicking ? [{ text: 'Add Supplier', pick: scope.addSupplierCheck }] : []
    },

    /** When somebody is wanted for both, the purchase comes first. */
    addSupplierCheck: (supplier: Supplier): Promise<void> =>
      rootState.isAddSupplier2Rec ? scope.addSupplier2Rec(supplier) : scope.addSupplier2Payments(supplier),

    async addSupplier2Rec(supplier: Supplier): Promise<void> {
      // The flag stays set, so another supplier can be chosen.
      if (rootState.g_paymentType === 'Purchase On Credit' && !supplier.allow_credit)
        return scope.showErrorPopUp(creditRefusal('Purchase on Credit', supplier), 'ERROR')
      try {
        await supplierServerApis.addSupplier2RecApi({ supplier_id: supplier.person_id })
        // Cleared only once the server has accepted. After a failure the button remains for
        // another try.
        rootState.isAddSupplier2Rec = false
        await go(rootState.callBackState || 'app.permitted_modules')
      } catch (error) {
        scope.handleError(error)
      }
    },

    async addSupplier2Payments(supplier: Supplier): Promise<void> {
      paymentPersons.supplier = supplier
      rootState.isAddSupplier2Payment = false
      rootState.isViewPayment = true
      await go('app.paymentsView')
    },
  })
  return scope
}
