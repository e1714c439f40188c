/** Forms leave null where somebody emptied a field; the server's documents hold texts. Changes the record itself. */
export function emptyForNull<R extends object>(record: R, fields: readonly (keyof R)[]): R {
  for (const field of fields) if (record[field] === null) Object.assign(record, { [field]: '' })
  return record
}
