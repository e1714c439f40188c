import type { Person } from '@/documents/person'
import { isEmail } from '@/sharedRules/isEmail'

/** The ten characters of a GSTIN behind the code of its state. */
export const panOf = (gstin = ''): string => gstin.slice(2, 12)

export const hasWrongEmail = ({ email }: Partial<Person>): boolean => !!email && !isEmail(email)

/** What somebody has to have at least. */
export const isNamed = ({ first_name, last_name, phone_number }: Partial<Person>): boolean =>
  !!first_name && !!last_name && !!phone_number

const dates: readonly string[] = ['customer_since', 'birth_date', 'anniversary']

/** As far as somebody who edits it can tell: an empty field is none, and a date counts in whatever form it stands. */
function contentOf(person: Partial<Person>): string {
  const fields = Object.entries(person).filter(
    ([name, value]) => !name.startsWith('$') && (Array.isArray(value) ? value.length : (value ?? '') !== ''),
  )
  const normalised = fields.map(([name, value]) => [
    name,
    dates.includes(name) ? new Date(value as string | Date).getTime() : value,
  ])
  return JSON.stringify(normalised.sort())
}

export const isSamePerson = (one: Partial<Person>, other: Partial<Person>): boolean =>
  contentOf(one) === contentOf(other)
