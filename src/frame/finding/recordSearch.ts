import { computed, isReactive, isShallow, reactive, toRaw, type ComputedRef } from 'vue'
import { JoinedTexts } from './joinedTexts'

type TextOf<R> = (record: R) => string

/** By the function that makes them: a screen that opens again finds them all there. */
const knownTexts = new WeakMap<TextOf<never>, WeakMap<object, string>>()

/** So long a key press may have to wait for it. */
const sliceOfTime = 8

/**
 * Finds the records in whose text the typed one occurs, in capital or small letters; after a "!", those in which it does
 * not. The text of a record is made once, so that a key press in 20,000 of them is answered at once: a record is replaced
 * when it changes, never changed itself, and so is a list that is not watched.
 */
export function recordSearch<R extends object>(textOf: TextOf<R>) {
  const texts: WeakMap<R, string> = knownTexts.get(textOf) ?? new WeakMap<R, string>()
  knownTexts.set(textOf, texts)
  const joined = new WeakMap<readonly R[], ComputedRef<JoinedTexts>>()

  function known(record: R): string {
    let text = texts.get(record)
    if (text === undefined) texts.set(record, (text = textOf(record).toLowerCase()))
    return text
  }

  function textsOf(records: readonly R[]): JoinedTexts {
    let texts = joined.get(records)
    if (!texts) {
      texts = computed(() => {
        // Follows changes of a watched list, but does not wrap each of its records to read it once.
        records.some(() => true)
        return new JoinedTexts(toRaw(records).map(known))
      })
      joined.set(records, texts)
    }
    return texts.value
  }

  return {
    find(records: readonly R[], typed: string): readonly R[] {
      const isWanted = typed.startsWith('!') ? 0 : 1
      const text = typed.slice(1 - isWanted).toLowerCase()
      if (!text) return records
      const marks = textsOf(records).find(text)
      const found = toRaw(records).filter((_, place) => marks[place] === isWanted)
      return isReactive(records) && !isShallow(records) ? (reactive(found) as R[]) : found
    },

    /** Makes the texts before somebody types, a few at a time. */
    async prepare(records: readonly R[]): Promise<void> {
      let start = performance.now()
      for (const record of toRaw(records)) {
        known(record)
        if (performance.now() - start < sliceOfTime) continue
        await new Promise((resolve) => setTimeout(resolve))
        start = performance.now()
      }
      textsOf(records)
    },
  }
}
