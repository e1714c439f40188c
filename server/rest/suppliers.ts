/*
 * Connects the supplier requests to the functions shared by people of different kinds, passing
 * "supplier" as the kind. The handlers only unpack the request and choose the reply.
 */
import { createPeople, deletePerson, everybodyIn, updatePerson, type SentPerson } from './people'
import { importPeople } from './personFiles'
import { refusingInRecord } from './refusals'
import type { Handlers } from './request'

interface Sent {
  supplier?: SentPerson
}

export const suppliers: Handlers = {
  'suppliers/create': refusingInRecord(async ({ shop, params }) => {
    // createPeople takes a list, so the one supplier is wrapped in an array. A request without a
    // supplier passes an empty record on.
    await createPeople(shop, 'supplier', [(params as Sent).supplier ?? {}])
    return { message: 'Supplier saved' }
  }),
  'suppliers/update': refusingInRecord(async ({ shop, params }) => {
    await updatePerson(shop, 'supplier', (params as Sent).supplier)
    return { message: 'Supplier saved' }
  }),
  'suppliers/doExcelImportRestApi': importPeople('supplier'),

  async 'suppliers/delete'({ shop, params }) {
    // A missing supplier gives an undefined person_id, which is left to deletePerson to deal with.
    await deletePerson(shop, 'supplier', (params as Sent).supplier?.person_id)
    return 'OK'
  },

  async 'suppliers/getSuppliersRestAPI'({ shop }) {
    return { Suppliers: await everybodyIn(shop, 'supplier') }
  },
}
