import type { Person } from '@/documents/person'

type Named = Pick<Person, 'first_name' | 'last_name'>

const { compare } = new Intl.Collator(undefined, { sensitivity: 'base' })

/** Of several with the same first name, the one who came first stands first. */
export const byFirstName = <P extends Named>(people: readonly P[]): P[] =>
  people.toSorted((one, other) => compare(one.first_name ?? '', other.first_name ?? ''))

/** For registers of thousands, where many share a first name. */
export const byName = <P extends Named>(people: readonly P[]): P[] =>
  people.toSorted(
    (one, other) =>
      compare(one.first_name ?? '', other.first_name ?? '') ||
      compare(one.last_name ?? '', other.last_name ?? ''),
  )
