import type { AnyPerson } from '@/documents/person'
import { endpoint, restClient } from './restClient'

/** Accepted with a `message`, refused with an `error`. */
export interface SaveReply {
  message?: string
  error?: unknown
}

export interface DeleteRequest {
  person_id: string
  /** "doctor_" of a doctor. */
  type?: string
}

/** The notes of whoever is logged in. */
export interface NoteRecord {
  notes?: string
}

/** Customers, and the doctors of a pharmacy. */
export const customersServerApis = restClient('error', {
  createCustomerApi: endpoint<{ customer: Partial<AnyPerson> }, SaveReply>('POST', 'customers/create', {
    once: 'form',
  }),
  updateCustomerApi: endpoint<{ customer: Partial<AnyPerson> }, SaveReply>('PUT', 'customers/update'),
  deleteCustomerApi: endpoint<{ customer: DeleteRequest }, { message: string }>(
    'DELETE',
    'customers/delete',
    { rejectsWith: 'text' },
  ),
  importCustomerApi: endpoint('GET', 'customers/importCustomerRestApi', { rejectsWith: 'text' }),
  getNotesApi: endpoint<void, { results?: NoteRecord }>('GET', 'customers/getNotesRestApi', {
    rejectsWith: 'text',
  }),
  addNoteApi: endpoint<object>('GET', 'customers/SaveNotesRestApi', { rejectsWith: 'text' }),
  /** Sets the customer of a table's order; without a `customer_id`, the order and table name where to remove it. */
  addCustomer2OrdersApi: endpoint<{ customer_id?: string; order_no?: number; table_no?: number }>(
    'POST',
    'sales/addCustomer2OrdersRestApi',
    { once: 'cart' },
  ),
})
