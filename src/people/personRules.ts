import { gstUtils } from '@/connection/gstUtils'
import type { Person } from '@/documents/person'

/** The ten characters of a GSTIN behind the code of its state. */
export const panOf = (gstin = ''): string => gstin.slice(2, 12)

/** While it is being typed, the code of the state in front is all that counts. */
export function isStateOfGstin(gstin: string, state: string): boolean {
  if (!state || gstin.length < 2 || gstin.length > 15) return false
  const found = gstUtils.validateGSTIN(gstin.length === 15 ? gstin : `${gstin.slice(0, 2)}12345678901Za`)
  return typeof found === 'object' && found.state === state
}

export const isEmail = (text: string): boolean => /^[^\s@]+@[^\s@]+$/.test(text)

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
