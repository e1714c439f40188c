import type { Customer } from '@/documents/person'
import { installCommonToolkit } from '@/frame/commonControllerValidationSvc'
import { popupButtons, showPopup } from '@/frame/popups'
import type { RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { customerControllerCommonSvc } from './customerControllerCommonSvc'
import { customerDataSvc } from './customerDataSvc'
import { installCustomerPicks } from './customerPicks'
import { installPersonFiles } from './personFiles'

export type CustomersScope = ReturnType<typeof CustomersCntrlr>

/** The registers of customers and of doctors. */
export function CustomersCntrlr(screen: RootState) {
  const form = customerControllerCommonSvc.loadApis(installCommonToolkit(screen))
  const register = installPersonFiles(installCustomerPicks(form), {
    importKey: 'customers/importCustomerRestApi',
    fileName: 'ExportedCustomers',
    people: customerDataSvc.getAllCustomers,
  })
  const scope = install(register, {
    search: '',
    tempTag: { value: '' },

    get customersList() {
      return customerDataSvc.getCustomersByName()
    },
    get doctorsList() {
      return customerDataSvc.getDoctorsByName()
    },
    get customerTags() {
      return customerDataSvc.getCustomerTags()
    },

    openModal(isDoctor = false): void {
      const template: Customer = { ...customerDataSvc.getCustomerStruct(), tags: [] }
      scope.newPerson({ ...template, ...(isDoctor ? { gender: '', type: 'doctor_' } : { gender: '0' }) })
    },

    addTag(tag: string): void {
      if (!tag) return
      const tags = (scope.ElementStruct.tags ??= [])
      if (tags.includes(tag)) return void showPopup('Duplicate', 'Tag already exists', popupButtons.close)
      tags.push(tag)
      scope.tempTag.value = ''
    },
    deleteTag: (index: number) => void scope.ElementStruct.tags?.splice(index, 1),
  })
  return scope
}
