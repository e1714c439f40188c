import { gstUtils } from '@/connection/gstUtils'
import { fullName, type Person } from '@/documents/person'
import { isEmail } from '@/sharedRules/isEmail'

/** The ten characters of a GSTIN behind the code of its state. */
export const panOf = (gstin = ''): string => gstin.slice(2, 12)

/** While it is being typed, the code of the state in front is all that counts. */
export function isStateOfGstin(gstin: string, state: string): boolean {
  if (!state || gstin.length < 2 || gstin.length > 15) return false
  const found = gstUtils.validateGSTIN(gstin.length === 15 ? gstin : `${gstin.slice(0, 2)}12345678901Za`)
  return typeof found === 'object' && found.state === state
}

export const hasWrongEmail = ({ email }: Partial<Person>): boolean => !!email && !isEmail(email)

/** What a form says at a bank account that belongs to another one of these people. */
export function accountComplaint(
  { account_number, person_id }: Partial<Person>,
  people: readonly Person[],
): string {
  const holder = account_number ? people.find((other) => other.account_number === account_number) : undefined
  if (!holder || holder.person_id === person_id) return ''
  return 'This Account number is already exists, Enter Different Number'
}

/** What somebody has to have at least. */
export const isNamed = ({ first_name, last_name, phone_number }: Partial<Person>): boolean =>
  !!first_name && !!last_name && !!phone_number

export const personDates: readonly string[] = ['customer_since', 'birth_date', 'anniversary']

/** As far as somebody who edits it can tell: an empty field is none, and a date counts in whatever form it stands. */
function contentOf(person: Partial<Person>): string {
  const fields = Object.entries(person).filter(
    ([name, value]) => !name.startsWith('$') && (Array.isArray(value) ? value.length : (value ?? '') !== ''),
  )
  const normalised = fields.map(([name, value]) => [
    name,
    personDates.includes(name) ? new Date(value as string | Date).getTime() : value,
  ])
  return JSON.stringify(normalised.sort())
}

export const isSamePerson = (one: Partial<Person>, other: Partial<Person>): boolean =>
  contentOf(one) === contentOf(other)

/** Forms leave null where somebody emptied a field; the server's documents hold texts. Changes the record itself. */
export function emptyForNull<R extends object>(record: R, fields: readonly (keyof R)[]): R {
  for (const field of fields) if (record[field] === null) Object.assign(record, { [field]: '' })
  return record
}

/** What the lists of the registers show of somebody. */
export type ListedPerson = Pick<Person, 'first_name' | 'last_name'> &
  Partial<Pick<Person, 'company_name' | 'phone_number' | 'email'>>

export const initialsOf = ({ first_name, last_name }: ListedPerson): string =>
  `${first_name?.[0] ?? ''}${last_name?.[0] ?? ''}`.toUpperCase()

type Named = Partial<Pick<Person, 'first_name' | 'last_name'>>

/** Keys are compared sign by sign, which thousands of names need to be in order at once. */
function sortedBy<P>(people: readonly P[], keyOf: (person: P) => string | undefined): P[] {
  const keys = new Map(people.map((person) => [person, String(keyOf(person) ?? '').toLowerCase()]))
  return people.toSorted((one, other) => {
    const [a, b] = [keys.get(one)!, keys.get(other)!]
    return a < b ? -1 : Number(a > b)
  })
}

/** Of several with the same first name, the one who came first stands first. */
export const byFirstName = <P extends Named>(people: readonly P[]): P[] =>
  sortedBy(people, ({ first_name }) => first_name)

/** For registers of thousands, where many share a first name. */
export const byFullName = <P extends Named>(people: readonly P[]): P[] => sortedBy(people, fullName)
