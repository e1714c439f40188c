import type { Customer } from '@/documents/person'
import { installCommonToolkit } from '@/frame/commonControllerValidationSvc'
import { popupButtons, showPopup } from '@/frame/popups'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { customerControllerCommonSvc } from './customerControllerCommonSvc'
import { customerDataSvc } from './customerDataSvc'
import { installPersonFiles } from './personFiles'
import { installPicks } from './picks'

export type CustomersScope = ReturnType<typeof CustomersCntrlr>

/** The registers of customers and of doctors. */
export function CustomersCntrlr(screen: RootState) {
  const isForDoctors = rootState.currentState === 'app.doctors'
  const form = customerControllerCommonSvc.loadApis(installCommonToolkit(screen), isForDoctors)
  const register = installPersonFiles(installPicks<Customer, typeof form>(form), {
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

    openModal(): Promise<void> {
      const template: Customer = { ...customerDataSvc.getCustomerStruct(), tags: [] }
      return scope.newPerson({
        ...template,
        ...(isForDoctors ? { gender: '', type: 'doctor_' } : { gender: '0' }),
      })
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
