import type { Person } from '@/documents/person'

/** What the lists of the registers show of somebody. */
export type ListedPerson = Pick<Person, 'first_name' | 'last_name'> &
  Partial<Pick<Person, 'company_name' | 'phone_number' | 'email'>>

export const initialsOf = ({ first_name, last_name }: ListedPerson): string =>
  `${first_name?.[0] ?? ''}${last_name?.[0] ?? ''}`.toUpperCase()
