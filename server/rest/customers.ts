/*
 * Answers the shop's requests about customers and doctors, and keeps a notepad for each user name.
 * A request carries one person, whose type decides the register; creating, updating and deleting
 * then go on to the functions for people, and the same choice words the reply. Creation first
 * looks for a customer with the same companion app id, so a repeated scan ends in a refusal before
 * anything is stored.
 */
import type { Customer } from '@/documents/person'
import { Refusal } from '../failures'
import type { Lookup } from '../storage/lookup'
import { createPeople, deletePerson, everybodyIn, updatePerson, type SentPerson } from './people'
import { importPeople } from './personFiles'
import type { Handlers } from './request'

interface Sent {
  customer?: SentPerson
}

/**
 * A missing customer or any type but "doctor_" means the customer register.
 */
const registerOf = ({ customer }: Sent) => (customer?.type === 'doctor_' ? 'doctor' : 'customer')

/** Every device of the shop hears of a scan in the companion app: the first one makes the customer. */
const byNuvikId: Lookup<Customer> = {
  type: 'customer_',
  // Customers without the id yield no key, so this lookup passes over them.
  keysOf: ({ nuvikId }) => (nuvikId ? [nuvikId] : []),
}

export const customers: Handlers = {
  async 'customers/create'({ shop, params }) {
    const sent = params as Sent
    const { nuvikId } = (sent.customer ?? {}) as Partial<Customer>
    if (nuvikId && (await shop.maindb.find(byNuvikId, String(nuvikId))).length)
      throw new Refusal('This customer of the companion app is in the register already')
    await createPeople(shop, registerOf(sent), [sent.customer ?? {}])
    return { message: registerOf(sent) === 'doctor' ? 'Doctor saved' : 'Customer saved' }
  },

  async 'customers/update'({ shop, params }) {
    const sent = params as Sent
    await updatePerson(shop, registerOf(sent), sent.customer)
    return { message: registerOf(sent) === 'doctor' ? 'Doctor saved' : 'Customer saved' }
  },

  async 'customers/delete'({ shop, params }) {
    const sent = params as Sent
    await deletePerson(shop, registerOf(sent), sent.customer?.person_id)
    return { message: registerOf(sent) === 'doctor' ? 'Doctor deleted' : 'Customer deleted' }
  },

  // Asked without a file, there is nothing to take.
  'customers/importCustomerRestApi': (request) =>
    request.method === 'POST' ? importPeople('customer')(request) : { message: 'Nothing to import' },

  async 'customers/getCustomersRestApi'({ shop }) {
    const all = await everybodyIn(shop, 'customer')
    // Clients get three fields of a customer; the rest of the record stays here.
    return { custIds: all.map(({ person_id, first_name, name }) => ({ person_id, first_name, name })) }
  },

  async 'customers/getNotesRestApi'({ shop, user }) {
    return { results: (await shop.notes.get<{ notes: string }>(`notepad_${user.name}`)) ?? { notes: '' } }
  },

  async 'customers/SaveNotesRestApi'({ shop, user, params }) {
    // The default covers an absent note, which empties the pad; null is not absent and is refused
    // below.
    const { notes = '' } = params as { notes?: unknown }
    if (typeof notes !== 'string') throw new Refusal('A note is a text')
    shop.notes.save({ _id: `notepad_${user.name}`, notes } as never)
    return { message: 'Note saved' }
  },
}
