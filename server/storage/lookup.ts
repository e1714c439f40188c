import type { Doc } from './storagePart'

/**
 * Finds documents by something else than their id: items by their code, or by each of their taxes. Made once, as a
 * constant: a database reads all documents of the type beside other work, and keeps what it learnt up to date.
 */
export interface Lookup<T> {
  /** Such as "item_". */
  type: string
  keysOf(doc: T & Doc): (string | number | undefined)[]
}

/** What a look-up has learnt. Deleted documents are not in it. */
export class Index<T = never> {
  private readonly ids = new Map<string, Set<string>>()
  private readonly entered = new Map<string, string[]>()

  constructor(readonly lookup: Lookup<T>) {}

  keysOf(doc: (T & Doc & { deleted?: string }) | undefined): string[] {
    return doc && !doc._deleted && doc.deleted !== '1' ? this.lookup.keysOf(doc).map(String) : []
  }

  knows = (id: string): boolean => this.entered.has(id)

  /** Documents that once had the key may be among them. */
  idsOf = (key: string): Iterable<string> => this.ids.get(key) ?? []

  /** `isKept`: somebody reads the documents as they were before, and must find this one as it was. */
  enter(doc: T & Doc, isKept = false): void {
    if (!isKept) for (const key of this.entered.get(doc._id) ?? []) this.ids.get(key)!.delete(doc._id)
    const keys = this.keysOf(doc)
    this.entered.set(doc._id, keys)
    for (const key of keys) {
      if (!this.ids.has(key)) this.ids.set(key, new Set())
      this.ids.get(key)!.add(doc._id)
    }
  }
}
