import { customerDataSvc } from './customerDataSvc'
import type { AnyPerson } from '@/documents/person'
import type { CommonToolkit } from '@/frame/commonControllerValidationSvc'
import { popupButtons, showPopup } from '@/frame/popups'
import type { RootState } from '@/state/rootState'
import { installPersonForm, type Register } from './personForm'
import { sendWelcomeSms } from './welcomeSms'

const isDoctor = ({ type }: AnyPerson): boolean => type === 'doctor_'

const register: Register = {
  type: 'Customer',
  ownGroups: ['Tags'],
  kindOf: (person) => (isDoctor(person) ? 'Doctor' : 'Customer'),
  templateOf: (person) => (isDoctor(person) ? 'Customers/newDoctor' : 'Customers/newCustomer'),
  create: customerDataSvc.createCustomer,
  update: customerDataSvc.updateCustomer,
  created: (person) => void (isDoctor(person) || sendWelcomeSms(person)),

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

/** The customer form, for the registers and for the screens that take orders from customers. */
export const customerControllerCommonSvc = {
  loadApis: <S extends RootState & CommonToolkit>(screen: S) => installPersonForm(screen, register),
}
