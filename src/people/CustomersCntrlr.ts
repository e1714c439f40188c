/*
 * Builds the scope of the register screen in layers: the common toolkit, the person form, the
 * picks, then the file import and export, each installed on the result of the one before. The
 * lists come from the shared customer data service, sorted by name.
 */
import type { Customer } from '@/documents/person'
import { installCommonToolkit } from '@/frame/commonToolkit'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { customerControllerCommonSvc, customerRegister, doctorRegister } from './customerControllerCommonSvc'
import { customerDataSvc } from './customerDataSvc'
import { installPersonFiles } from './personFiles'
import { installPicks } from './picks'

export type CustomersScope = ReturnType<typeof CustomersCntrlr>

/** The registers of customers and of doctors. */
export function CustomersCntrlr(screen: RootState) {
  // Chosen once, when the scope is made: `app.doctors` gets the doctor form, and any other state
  // gets the customer form.
  const kind = rootState.currentState === 'app.doctors' ? doctorRegister : customerRegister
  const form = customerControllerCommonSvc.loadApis(installCommonToolkit(screen), kind)
  const register = installPersonFiles(installPicks<Customer, typeof form>(form), {
    importKey: 'customers/importCustomerRestApi',
    fileName: 'ExportedCustomers',
    people: customerDataSvc.getAllCustomers,
  })
  const scope = install(register, {
    search: '',

    get customersList() {
      return customerDataSvc.getCustomersByName()
    },
    get doctorsList() {
      return customerDataSvc.getDoctorsByName()
    },
  })
  return scope
}
