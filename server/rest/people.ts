/*
 * Creates, changes, deletes and lists customers, doctors and suppliers, which share one shape and
 * differ by the prefix of their ids. Creating and updating both build the record in stored, then
 * let withTags add the list of tags if it has grown, and write everything with one saveAll.
 * Updating and deleting first find the person, which refuses those already deleted.
 */
import type { AnyPerson } from '@/documents/person'
import type { Shop } from '../data'
import { Refusal } from '../failures'
import { amountFrom } from './amountFrom'
import type { Doc } from '../storage/store'

type Register = 'customer' | 'doctor' | 'supplier'

/** A record from a form, in which lists and dialogs may have left marks of their own. */
export type SentPerson = Partial<AnyPerson> & { $index?: number }

const amounts = ['credit_limit', 'by_days', 'by_weeks', 'by_months'] as const
const digits = ['phone_number', 'aadhaar_number', 'account_number', 'pin_code', 'micr_code'] as const

/** In the types in which clients compare. Who it is and what is owed are the server's own. */
function stored(register: Register, sent: SentPerson, id: string, credit_balance: number): AnyPerson {
  // Whatever was sent under these names is dropped. A doctor gets its type again below.
  const { $index, _rev, deleted, type, ...fields } = sent
  const person: AnyPerson = {
    ...fields,
    _id: `${register}_${id}`,
    person_id: id,
    first_name: String(sent.first_name ?? '').trim(),
    last_name: String(sent.last_name ?? '').trim(),
    company_name: sent.company_name ?? '',
    credit_balance,
  }
  // Only fields that were sent are converted, and an amount that cannot be read becomes 0.
  for (const field of amounts) if (field in person) person[field] = amountFrom(person[field]) || 0
  for (const field of digits) if (field in person) person[field] = String(person[field] ?? '')
  if (register === 'doctor') person.type = 'doctor_'
  if (register === 'customer') {
    person.full_name = person.name = `${person.first_name} ${person.last_name}`.trim()
    person.loyalty = Number(sent.loyalty) ? 1 : 0
    // A tag that was sent twice is kept once.
    person.tags = [...new Set(sent.tags ?? [])]
  }
  // A company name alone is enough. First and last names were trimmed above, so blanks do not
  // count as a name.
  if (!person.first_name && !person.last_name && !person.company_name)
    throw new Refusal('Please enter a name')
  return person
}

/** Of those who are still there. */
async function find(shop: Shop, register: Register, id: unknown): Promise<AnyPerson> {
  const person = await shop.maindb.get<AnyPerson>(`${register}_${id}`)
  // The list of tags stands among the customers.
  if (!person?.person_id || person.deleted === '1') throw new Refusal('This person is no longer there')
  return person
}

/** The tags that forms offer: every one that a customer has ever had. */
async function withTags(shop: Shop, people: AnyPerson[]): Promise<Doc[]> {
  const known = (await shop.maindb.get<{ tags: string[] }>('customer_tags'))?.tags ?? []
  const tags = [...new Set([...known, ...people.flatMap((person) => person.tags ?? [])])]
  // The joined list is longer only if some tag is new. With "regular" and "vip" known, a person
  // tagged "vip" adds no second record.
  return tags.length > known.length ? [...people, { _id: 'customer_tags', tags } as Doc] : people
}

export async function createPeople(shop: Shop, register: Register, sent: SentPerson[]): Promise<void> {
  // All records are built before the one save, so a single record without a name stops the whole
  // list. New people start with a balance of 0.
  const people = sent.map((record) =>
    stored(register, record, String(shop.registers.nextNumber('person')), 0),
  )
  shop.maindb.saveAll(await withTags(shop, people))
}

export async function updatePerson(shop: Shop, register: Register, sent: SentPerson = {}): Promise<void> {
  // The record is rebuilt from what was sent. Only the id, the balance and, where there is one,
  // lastTS are carried over from the stored one.
  const { person_id, credit_balance, lastTS } = await find(shop, register, sent.person_id)
  const person = stored(register, sent, person_id, credit_balance)
  if (lastTS) person.lastTS = lastTS
  shop.maindb.saveAll(await withTags(shop, [person]))
}

export async function deletePerson(shop: Shop, register: Register, id: unknown): Promise<void> {
  const person = await find(shop, register, id)
  // Tolerates the tiny remainders of adding fractions: 0.004 counts as settled, while 0.01 and
  // -0.01 are both open.
  if (Math.abs(person.credit_balance || 0) >= 0.005) throw new Refusal('This person has an open balance')
  shop.maindb.save({ ...person, deleted: '1' })
}

/**
 * The record customer_tags shares the prefix of the customers but has no person_id, so it is left
 * out here.
 */
export const everybodyIn = async (shop: Shop, register: Register): Promise<AnyPerson[]> =>
  (await shop.maindb.all<AnyPerson>(`${register}_`)).filter(
    ({ person_id, deleted }) => person_id && deleted !== '1',
  )
