import type { Person } from '@/documents/person'

const collator = new Intl.Collator(undefined, { sensitivity: 'base' })

export const byFirstName = <P extends Pick<Person, 'first_name'>>(people: readonly P[]): P[] =>
  people.toSorted((one, other) => collator.compare(one.first_name ?? '', other.first_name ?? ''))
