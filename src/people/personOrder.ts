import { fullName, type Person } from '@/documents/person'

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
export const byName = <P extends Named>(people: readonly P[]): P[] => sortedBy(people, fullName)
