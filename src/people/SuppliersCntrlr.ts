/*
 * Builds the supplier register's scope by layering the person form, picks and file handling over
 * the common toolkit. The `register` object gives the shared form what is particular to suppliers:
 * its template, its service calls and its rules for deleting.
 */
import type { Supplier } from '@/documents/person'
import { installCommonToolkit } from '@/frame/commonToolkit'
import { popupButtons, showPopup } from '@/frame/dialogs/popups'
import type { RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { installPersonFiles } from './personFiles'
import { installPersonForm, type Register } from './personForm'
import { installPicks } from './picks'
import { supplierDataSvc } from './supplierDataSvc'

export type SuppliersScope = ReturnType<typeof SuppliersCntrlr>

const register: Register = {
  type: 'Supplier',
  kind: 'Supplier',
  template: () => import('@/screens/Suppliers/createOrUpdateSupplier.vue'),
  create: supplierDataSvc.createSupplier,
  update: supplierDataSvc.updateSupplier,
  find: supplierDataSvc.getSupplierById,
  people: supplierDataSvc.getAllSuppliers,

  // Returns true to refuse. A balance of `undefined` or 0 lets the deletion go on, while 25 or
  // `null` shows the popup and refuses.
  refuseDelete(balance) {
    const isSettled = balance === undefined || balance === 0
    if (!isSettled)
      void showPopup(
        { title: 'ERROR', text: 'Supplier is having credit balance, Failed to delete' },
        popupButtons.close,
      )
    return !isSettled
  },

  // Only the reply `OK` gives a success message; any other gives `undefined`.
  async remove({ person_id }) {
    const reply = await supplierDataSvc.deleteSupplier({ person_id })
    return reply === 'OK' ? 'Successfully Deleted Supplier' : undefined
  },
}

export function SuppliersCntrlr(screen: RootState) {
  const form = installPersonForm(installCommonToolkit(screen), register)
  const files = installPersonFiles(installPicks<Supplier, typeof form>(form), {
    importKey: '/kassaroRestSvc/index.php/suppliers/doExcelImportRestApi',
    fileName: 'Exported_Suppliers',
    people: supplierDataSvc.getAllSuppliers,
  })
  const scope = install(files, {
    search: '',

    get suppliersList() {
      return supplierDataSvc.getSuppliersByName()
    },

    // Asks for the empty supplier record at each call and spreads it into a new object, so the
    // form does not edit the service's own; `gender` is set last to win over the record's value.
    async addNewsuppliers(): Promise<void> {
      const { supStruct } = await supplierDataSvc.getSupplierElementJson()
      await scope.newPerson({ ...supStruct, gender: '0' })
    },
  })
  return scope
}
