/*
 * Shows one customer in a dialog over an order screen, where the details can be edited or the
 * customer deleted. Opening keeps two copies: `stored` as the baseline and `myCustomer` for the
 * form. Saving passes both on, together with the record as the data service has it by then.
 */
import { onCurrent } from '@/documents/laterChanges'
import type { Customer } from '@/documents/person'
import type { CommonToolkit } from '@/frame/commonToolkit'
import { goFromHere } from '@/frame/navigation/navigation'
import { showPopup } from '@/frame/dialogs/popups'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import { utilsSvc } from '@/frame/utilsSvc'
import type { RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { customerDataSvc } from './customerDataSvc'
import { savePerson } from './savePerson'

/** A customer looked at, or changed a little, from a screen that takes orders. */
export function installCustomerDetails<S extends RootState & CommonToolkit>(screen: S) {
  /** As it was when it was opened. */
  let stored = {} as Customer

  const scope = install(screen, {
    myCustomer: {} as Customer,
    showCustomeredit: false,
    saveResultMsg: '',

    showCustomerDetails(customer: Customer): void {
      // Cloned twice, so that edits in the form reach neither the baseline nor the caller's
      // customer.
      stored = utilsSvc.clone(customer)
      scope.myCustomer = utilsSvc.clone(customer)
      scope.showCustomeredit = false
      void dialog.open()
    },
    closeCustomerDetails: (): Promise<void> => dialog.close(),

    showCustomerScreen(isEditing: boolean): void {
      scope.showCustomeredit = isEditing
    },

    async updateCustomer(): Promise<void> {
      // Looked up only now, because the customer may have changed since the dialog was opened.
      const current = customerDataSvc.getCustomerById(stored.person_id)
      const changed = onCurrent(scope.myCustomer, stored, current)
      await savePerson(scope, () => customerDataSvc.updateCustomer(changed), dialog.close)
    },

    async showconfirm(): Promise<void> {
      const question = 'Are you sure you want to delete this Customer name and details?'
      // Without a confirming answer nothing is sent and the dialog stays as it is.
      if (!(await showPopup({ title: 'DELETE', text: question }))) return
      const go = goFromHere()
      try {
        await customerDataSvc.deleteCustomer({ person_id: scope.myCustomer.person_id })
        await go('app.customers')
      } catch (error) {
        scope.handleError(error)
      }
    },
  })
  // Made after `scope`, which it needs; the methods above use `dialog` only once they are called.
  const dialog = screenDialog(() => import('@/screens/Customers/CustomerDetails.vue'), scope)
  return scope
}

export type CustomerDetailsScope = ReturnType<typeof installCustomerDetails>
