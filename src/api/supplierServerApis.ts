import type { Supplier } from '@/documents/person'
import type { SaveReply } from './customersServerApis'
import { endpoint, restClient } from './restClient'

const save = { operation: 'addSupplierApi' }

export const supplierServerApis = restClient('text', {
  createSupplierApi: endpoint<{ supplier: Partial<Supplier> }, SaveReply>('POST', 'suppliers/create', {
    ...save,
    once: 'form',
  }),
  updateSupplierApi: endpoint<{ supplier: Partial<Supplier> }, SaveReply>('PUT', 'suppliers/update', save),
  /** Answers "OK". */
  deleteSupplierApi: endpoint<{ supplier: { person_id: string } }, string>('DELETE', 'suppliers/delete'),
  /** Sets the supplier of the purchase that is open, or takes it off. */
  addSupplier2RecApi: endpoint<{ supplier_id: string | null }>('PUT', 'receivings/addSupplier2RecRestApi', {
    once: 'cart',
  }),
})
