type TextOf<R> = (record: R) => string

/** By the function that makes them: a screen that opens again finds them all there. */
const knownTexts = new WeakMap<TextOf<never>, WeakMap<object, string>>()

/** So long a key press may have to wait for it. */
const sliceOfTime = 8

/**
 * Finds the records in whose text the typed one occurs, in capital or small letters; after a "!", those in which it does
 * not. The text of a record is made once, so that a key press in 20,000 of them is answered at once: a record is replaced
 * when it changes, never changed itself.
 */
export function recordSearch<R extends object>(textOf: TextOf<R>) {
  const texts: WeakMap<R, string> = knownTexts.get(textOf) ?? new WeakMap<R, string>()
  knownTexts.set(textOf, texts)

  function known(record: R): string {
    let text = texts.get(record)
    if (text === undefined) texts.set(record, (text = textOf(record).toLowerCase()))
    return text
  }

  return {
    find(records: readonly R[], typed: string): readonly R[] {
      const isWanted = !typed.startsWith('!')
      const text = typed.slice(isWanted ? 0 : 1).toLowerCase()
      return text ? records.filter((record) => known(record).includes(text) === isWanted) : records
    },

    /** Makes the texts before somebody types, a few at a time. */
    async prepare(records: readonly R[]): Promise<void> {
      let start = performance.now()
      for (const record of records) {
        known(record)
        if (performance.now() - start < sliceOfTime) continue
        await new Promise((resolve) => setTimeout(resolve))
        start = performance.now()
      }
    },
  }
}
