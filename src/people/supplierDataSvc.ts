/*
 * Holds the suppliers in one live collection that the getters read, and sends new, changed and
 * deleted ones to the server. No method here writes into the collection: it is filled through the
 * change helper once `startSupplierDataSvc` has connected it.
 */
import { computed } from 'vue'
import { configDataSvc } from '@/api/configDataSvc'
import type { SaveReply } from '@/api/customersServerApis'
import { supplierServerApis } from '@/api/supplierServerApis'
import { createLiveCollection, documentOf } from '@/databases/liveCollection'
import { pouchChangesEventHelper } from '@/databases/pouchChangesEventHelper'
import { addressFields, type Supplier } from '@/documents/person'
import { byFullName, emptyForNull } from './personRules'

const suppliers = createLiveCollection<Supplier>()
/**
 * Sorted by the full name in lower case, again only after the collection has changed. The sort
 * makes a new array, so the collection keeps its own order.
 */
const suppliersByName = computed(() => byFullName(suppliers.collection))

const fieldsOfText = ['account_number', 'agency_name', ...addressFields] as const

type Sent = Partial<Supplier>

/**
 * Changes the record it is given and returns the same one. A missing id becomes an empty text, as
 * does null in the fields of text, while undefined stays in those.
 */
function vaidateSupplierB4CreateOrUpdate(supplier: Sent): Sent {
  supplier.person_id ||= ''
  return emptyForNull(supplier, fieldsOfText)
}

/** Whom the shop buys from. */
export const supplierDataSvc = {
  getAllSuppliers: () => suppliers.collection,
  /** In the order of their first names. */
  getSuppliersByName: () => suppliersByName.value,
  getSupplierById: (id: string) => documentOf(suppliers, `supplier_${id}`),
  /** For callers to come: by document id. */
  getFullSupplierDoc: (id: string) => documentOf(suppliers, id),

  getSupplierElementJson: async () =>
    configDataSvc.getKassaroElement('SupplierElements') as { supStruct: Supplier },

  createSupplier: (supplier: Sent): Promise<SaveReply> =>
    supplierServerApis.createSupplierApi({ supplier: vaidateSupplierB4CreateOrUpdate(supplier) }),
  updateSupplier: (supplier: Sent): Promise<SaveReply> =>
    supplierServerApis.updateSupplierApi({ supplier: vaidateSupplierB4CreateOrUpdate(supplier) }),
  deleteSupplier: (supplier: { person_id: string }) => supplierServerApis.deleteSupplierApi({ supplier }),
}

export const startSupplierDataSvc = (): void =>
  pouchChangesEventHelper.initCollection({ allConfigs: { supplier: suppliers } })
