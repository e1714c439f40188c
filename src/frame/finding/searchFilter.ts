import { fullName, type Person } from '@/documents/person'

/**
 * All values of a record, nested ones included, and of people the whole name as lists show it. What the app and the
 * database add to it is not what people look for: a revision matches almost any number.
 */
export function searchTextOf(value: unknown): string {
  if (typeof value !== 'object' || value === null) return String(value ?? '')
  let text = 'last_name' in value ? `${fullName(value as Person)}\n` : ''
  for (const [name, part] of Object.entries(value))
    if (name[0] !== '$' && name[0] !== '_') text += `${searchTextOf(part)}\n`
  return text
}

/** The records of which any field, nested ones included, holds the text in capital or small letters. */
export function searchFilter<R extends object>(records: readonly R[], text: string): readonly R[] {
  const wanted = text.toLowerCase()
  return wanted ? records.filter((record) => searchTextOf(record).toLowerCase().includes(wanted)) : records
}
