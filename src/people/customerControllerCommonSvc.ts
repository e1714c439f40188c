/*
 * Provides the form for customers and doctors, with tags added to the shared person form. A
 * `Register` supplies the service calls and rules for one kind of person, and `loadApis` installs
 * the form for it on a screen. Tags are edited in `ElementStruct`, the record being edited, while
 * `tempTag` holds the text not yet added.
 */
import { watch } from 'vue'
import { customerDataSvc } from './customerDataSvc'
import type { CommonToolkit } from '@/frame/commonToolkit'
import { popupButtons, showPopup } from '@/frame/dialogs/popups'
import type { AnyPerson } from '@/documents/person'
import type { RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { installPersonForm, type Register } from './personForm'
import { sendWelcomeSms } from './welcomeSms'

export const customerRegister: Register = {
  type: 'Customer',
  kind: 'Customer',
  template: () => import('@/screens/Customers/newCustomer.vue'),
  ownGroups: ['Tags'],
  create: customerDataSvc.createCustomer,
  update: customerDataSvc.updateCustomer,
  find: customerDataSvc.getCustomerById,
  people: customerDataSvc.getAllCustomers,
  created: (customer) => void sendWelcomeSms(customer),

  // `null` is ruled out before the conversion because `Number(null)` is 0 and would pass as
  // settled. A text such as `'0.00'` does count as settled.
  refuseDelete(balance) {
    const isSettled = balance === undefined || (balance !== null && Number(balance) === 0)
    if (!isSettled) void showPopup({ title: 'Warning', text: 'This customer is having credit balance' })
    return !isSettled
  },

  // `type` is sent only when the person has one.
  async remove({ person_id, type }) {
    const request = { ...customerDataSvc.getdeleteCustomerJson(), person_id }
    const { message } = await customerDataSvc.deleteCustomer(type ? { ...request, type } : request)
    return message
  },
}

/**
 * The entries after the spread replace the customer's; `created: undefined` keeps the welcome SMS
 * from going to doctors.
 */
export const doctorRegister: Register = {
  ...customerRegister,
  kind: 'Doctor',
  template: () => import('@/screens/Customers/newDoctor.vue'),
  created: undefined,
  find: customerDataSvc.getDoctorById,
  people: customerDataSvc.getAllDoctors,
}

/** The customer form, for the registers and for the screens that take orders from customers. */
export const customerControllerCommonSvc = {
  loadApis<S extends RootState & CommonToolkit>(screen: S, register = customerRegister) {
    const form = installPersonForm(screen, register)
    // Taken before `install` adds the `doAction` below, which ends by calling this one.
    const { doAction } = form
    const scope = install(form, {
      tempTag: { value: '' },
      get customerTags() {
        return customerDataSvc.getCustomerTags()
      },

      openModal(): Promise<void> {
        // The service hands out its one empty record, so it is copied here, with a new `tags`
        // array that `addTag` can push to without changing the original.
        const template: AnyPerson = { ...customerDataSvc.getCustomerStruct(), tags: [], gender: '0' }
        const isDoctor = register.kind === 'Doctor'
        return scope.newPerson(isDoctor ? { ...template, gender: '', type: 'doctor_' } : template)
      },

      addTag(tag: string): void {
        if (!tag) return
        const tags = (scope.ElementStruct.tags ??= [])
        // Returns before the field is cleared, so the typed duplicate stays to be corrected.
        if (tags.includes(tag))
          return void showPopup({ title: 'Duplicate', text: 'Tag already exists' }, popupButtons.close)
        tags.push(tag)
        scope.tempTag.value = ''
      },
      deleteTag: (index: number) => void scope.ElementStruct.tags?.splice(index, 1),

      /** A tag that was typed is meant, also when it was not added. */
      doAction(): Promise<void> {
        // A typed tag that the record already has is passed over, so saving does not raise the
        // duplicate popup. An empty field reaches `addTag`, which returns at once.
        if (!scope.ElementStruct.tags?.includes(scope.tempTag.value)) scope.addTag(scope.tempTag.value)
        return doAction()
      },
    })
    // Fires when `ElementStruct` is replaced by another record, not on edits within it, so text
    // typed for one person is not carried over to the next.
    watch(
      () => scope.ElementStruct,
      () => (scope.tempTag.value = ''),
    )
    return scope
  },
}

export type CustomerFormScope = ReturnType<typeof customerControllerCommonSvc.loadApis>
