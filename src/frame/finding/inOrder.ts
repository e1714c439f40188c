const collator = new Intl.Collator(undefined, { numeric: true })

/** For lists that one chooses from: by the text that is shown, while the collection itself keeps its order. */
export const inOrder = <Entry>(entries: readonly Entry[], textOf: (entry: Entry) => string): Entry[] =>
  [...entries].sort((one, other) => collator.compare(textOf(one), textOf(other)))

export const byName = <Entry extends { name: string }>(entries: readonly Entry[]): Entry[] =>
  inOrder(entries, ({ name }) => name)
