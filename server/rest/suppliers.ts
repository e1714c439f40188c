import { Refusal } from '../failures'
import { createPeople, deletePerson, everybodyIn, updatePerson, type SentPerson } from './people'
import type { Handler, Handlers } from './request'

interface Sent {
  supplier?: SentPerson
}

/** The form shows the reason only when the reply is no failure. */
const withReason =
  (save: Handler): Handler =>
  async (request) => {
    try {
      await save(request)
      return { message: 'Supplier saved' }
    } catch (error) {
      if (error instanceof Refusal) return { error: error.message }
      throw error
    }
  }

export const suppliers: Handlers = {
  'suppliers/create': withReason(({ shop, params }) =>
    createPeople(shop, 'supplier', [(params as Sent).supplier ?? {}]),
  ),
  'suppliers/update': withReason(({ shop, params }) =>
    updatePerson(shop, 'supplier', (params as Sent).supplier),
  ),

  async 'suppliers/delete'({ shop, params }) {
    await deletePerson(shop, 'supplier', (params as Sent).supplier?.person_id)
    return 'OK'
  },

  async 'suppliers/getSuppliersRestAPI'({ shop }) {
    return { Suppliers: await everybodyIn(shop, 'supplier') }
  },
}
