/**
 * Finds the records in whose text the typed one occurs, in capital or small letters. The text of a record is made once,
 * so that a key press in 20,000 of them is answered at once: a record is replaced when it changes, never changed itself.
 */
export function recordSearch<R extends object>(textOf: (record: R) => string) {
  const texts = new WeakMap<R, string>()

  function known(record: R): string {
    const text = texts.get(record) ?? textOf(record).toLowerCase()
    texts.set(record, text)
    return text
  }

  return (records: readonly R[], typed: string): readonly R[] => {
    const wanted = typed.toLowerCase()
    return wanted ? records.filter((record) => known(record).includes(wanted)) : records
  }
}
