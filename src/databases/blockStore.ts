import type { IDBPObjectStore } from 'idb'
import {
  changedBlocks,
  homeOf,
  indexedFields,
  indexName,
  keyOf,
  stepOf,
  typeOf,
  valueOf,
  type Block,
  type CopiedDocument,
} from './blocks'
import { noteCredit, type CreditStore } from './creditRecords'
import { matches, rangeOf, type Selector } from './selectors'

type Mode = 'readonly' | 'readwrite'
type Blocks<M extends Mode = 'readonly'> = IDBPObjectStore<unknown, string[], string, M>

/** The blocks of these types, and of those between them. */
const typesBetween = (first: string, last: string): IDBKeyRange =>
  IDBKeyRange.bound(typeOf(first), `${typeOf(last)}\uffff`)

const docsOf = (blocks: (Block | undefined)[]): CopiedDocument[] =>
  blocks.flatMap((block) => block?.docs ?? [])

/** Finding a block takes as long as listing a few hundred, and a shop of ten years has thousands. */
const fewDocs = 20

/** The keys among which the documents' blocks are, in order. */
async function keysFor<M extends Mode>(blocks: Blocks<M>, docs: { _id: string }[]): Promise<string[]> {
  if (docs.length > fewDocs) {
    const types = docs.map(({ _id }) => typeOf(_id)).sort()
    return (await blocks.getAllKeys(typesBetween(types[0]!, types.at(-1)!))) as string[]
  }
  const cursors = docs.map(({ _id }) =>
    blocks.openKeyCursor(IDBKeyRange.bound(typeOf(_id), keyOf(_id)), 'prev'),
  )
  const keys = (await Promise.all(cursors)).flatMap((cursor) => (cursor ? [String(cursor.primaryKey)] : []))
  return [...new Set(keys)].sort()
}

/** The blocks where these documents stand, each with those of them that belong there. */
async function findHomes<D extends { _id: string }, M extends Mode>(blocks: Blocks<M>, docs: D[]) {
  const keys = await keysFor(blocks, docs)
  const homes = new Map<string, D[]>()
  for (const doc of docs) {
    const home = homeOf(doc._id, keys)
    const others = homes.get(home)
    if (others) others.push(doc)
    else homes.set(home, [doc])
  }
  const found: (Block | undefined)[] = await Promise.all([...homes.keys()].map((key) => blocks.get(key)))
  return [...homes].map(([key, docs], index) => ({ key, docs, stored: docsOf([found[index]]) }))
}

export async function readDocs(blocks: Blocks, ids: readonly string[]): Promise<Map<string, CopiedDocument>> {
  if (!ids.length) return new Map()
  const wanted = new Set(ids)
  const homes = await findHomes(
    blocks,
    [...wanted].map((_id) => ({ _id })),
  )
  const found = homes.flatMap(({ stored }) => stored.filter(({ _id }) => wanted.has(_id)))
  return new Map(found.map((doc) => [doc._id, doc]))
}

/** Both ends included; in the order of their numbers. */
export async function readRange(blocks: Blocks, first: string, last: string): Promise<CopiedDocument[]> {
  if (first === last) return [...(await readDocs(blocks, [first])).values()]
  const docs = docsOf(await blocks.getAll(typesBetween(first, last)))
  return docs.filter(({ _id }) => first <= _id && _id <= last)
}

/** As `readRange`, a few hundred documents at a time. While some are handled, the next are read. */
export async function* readParts(
  open: () => Promise<Blocks>,
  first: string,
  last: string,
): AsyncGenerator<CopiedDocument[]> {
  if (first === last) return yield await readRange(await open(), first, last)
  const types = typesBetween(first, last)
  const keys = (await (await open()).getAllKeys(types)) as string[]
  const atOnce = 2
  const readAt = async (start: number) => {
    if (start >= keys.length) return []
    const next = keys[start + atOnce]
    // Up to the next key, because a block may be divided meanwhile.
    const part = IDBKeyRange.bound(keys[start], next ?? types.upper, false, !!next)
    return docsOf(await (await open()).getAll(part))
  }
  let coming = readAt(0)
  for (let start = 0; start < keys.length; start += atOnce) {
    const docs = await coming
    coming = readAt(start + atOnce)
    // Whoever wants no more parts is not told of a failure.
    coming.catch(() => undefined)
    yield docs.filter(({ _id }) => first <= _id && _id <= last)
  }
}

export async function selectDocs(blocks: Blocks, selector: Selector): Promise<CopiedDocument[]> {
  const { lower = '', upper = '\uffff' } = rangeOf(selector._id, (id) => id) ?? {}
  const candidates = async () => {
    for (const field of indexedFields) {
      const range = rangeOf(selector[field], stepOf(field))
      if (!range) continue
      const keys = new Set((await blocks.index(indexName(field)).getAllKeys(range)) as string[])
      const types = typesBetween(lower, upper)
      const wanted = [...keys].filter((key) => types.includes(key)).sort()
      return docsOf(await Promise.all(wanted.map((key) => blocks.get(key))))
    }
    return readRange(blocks, lower, upper)
  }
  return (await candidates()).filter(matches(selector))
}

const blocksInPart = 20

/** The ends of parts of about the same size, without the last one's: a range of a few blocks has none. */
export async function bordersOf(blocks: Blocks, field: string, from: number, to: number): Promise<number[]> {
  const index = blocks.index(indexName(field))
  const range = rangeOf({ $gte: from, $lte: to }, stepOf(field))
  const keys = new Set((await index.getAllKeys(range)) as string[])
  const parts = Math.ceil(keys.size / blocksInPart)
  if (parts < 2) return []
  const [first, last] = await Promise.all([index.openKeyCursor(range), index.openKeyCursor(range, 'prev')])
  const [start, end] = [Number(first!.key) - 1, Number(last!.key)]
  const steps = Array.from({ length: parts - 1 }, (_, part) =>
    Math.round(start + ((end - start) * (part + 1)) / parts),
  )
  // Few busy days have fewer steps than parts.
  return [...new Set(steps)]
    .map((step) => valueOf(field, step))
    .filter((value) => from <= value && value < to)
}

export async function writeDocs(
  blocks: Blocks<'readwrite'>,
  docs: CopiedDocument[],
  credit?: CreditStore<'readwrite'>,
): Promise<void> {
  if (!docs.length) return
  const writes: Promise<unknown>[] = []
  try {
    for (const { key, docs: changes, stored } of await findHomes(blocks, docs)) {
      const changed = changedBlocks(key, stored, changes)
      if (!changed.length) writes.push(blocks.delete(key))
      for (const [key, block] of changed) writes.push(blocks.put(block, key))
      if (credit) writes.push(...noteCredit(credit, changes, stored))
    }
  } catch (error) {
    // They are broken off with the transaction, which is no further failure.
    void Promise.allSettled(writes)
    throw error
  }
  await Promise.all(writes)
}

/** The revision of each document, read in parts: all documents at once would not fit into a phone's memory. */
export async function readRevisions(blocks: Blocks): Promise<Map<string, string>> {
  const revisions = new Map<string, string>()
  const keys = await blocks.getAllKeys()
  const atOnce = 40
  for (let start = 0; start < keys.length; start += atOnce) {
    const last = keys[Math.min(start + atOnce, keys.length) - 1]!
    const docs = docsOf(await blocks.getAll(IDBKeyRange.bound(keys[start]!, last)))
    for (const { _id, _rev = '' } of docs) revisions.set(_id, _rev)
  }
  return revisions
}
