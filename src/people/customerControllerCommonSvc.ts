import { customerDataSvc } from './customerDataSvc'
import type { CommonToolkit } from '@/frame/commonControllerValidationSvc'
import { popupButtons, showPopup } from '@/frame/popups'
import type { RootState } from '@/state/rootState'
import { installPersonForm, type Register } from './personForm'
import { sendWelcomeSms } from './welcomeSms'

const customers: Register = {
  type: 'Customer',
  kind: 'Customer',
  template: 'Customers/newCustomer',
  ownGroups: ['Tags'],
  create: customerDataSvc.createCustomer,
  update: customerDataSvc.updateCustomer,
  find: customerDataSvc.getCustomerById,
  created: (customer) => void sendWelcomeSms(customer),

  refuseDelete(balance) {
    const isSettled = balance === undefined || (balance !== null && Number(balance) === 0)
    if (!isSettled)
      void showPopup('Warning', 'This customer is having credit balance', popupButtons.cancelOrOk)
    return !isSettled
  },

  async remove({ person_id, type }) {
    const request = { ...customerDataSvc.getdeleteCustomerJson(), person_id }
    const { message } = await customerDataSvc.deleteCustomer(type ? { ...request, type } : request)
    return message
  },
}

const doctors: Register = {
  ...customers,
  kind: 'Doctor',
  template: 'Customers/newDoctor',
  created: undefined,
  find: customerDataSvc.getDoctorById,
}

/** The customer form, for the registers and for the screens that take orders from customers. */
export const customerControllerCommonSvc = {
  loadApis: <S extends RootState & CommonToolkit>(screen: S, isForDoctors = false) =>
    installPersonForm(screen, isForDoctors ? doctors : customers),
}
