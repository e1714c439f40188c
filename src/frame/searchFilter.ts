/** What the app and the database add to a record is not what people look for: a revision matches almost any number. */
const isShown = ([name]: [string, unknown]): boolean => !/^[$_]/.test(name)

/** All values of a record, one a line. */
export function searchTextOf(value: unknown): string {
  if (typeof value !== 'object' || value === null) return String(value ?? '')
  return Object.entries(value)
    .filter(isShown)
    .map(([, part]) => searchTextOf(part))
    .join('\n')
}

/** The records of which any field, nested ones included, holds the text in capital or small letters. */
export function searchFilter<R extends object>(records: readonly R[], text: string): readonly R[] {
  const wanted = text.toLowerCase()
  return wanted ? records.filter((record) => searchTextOf(record).toLowerCase().includes(wanted)) : records
}
