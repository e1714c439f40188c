import type { StoredDocument } from '@/documents/storedDocument'
import { readerOf, type Value } from './selectors'

export type CopiedDocument = StoredDocument & { _deleted?: boolean }

/**
 * Documents lie in blocks of a hundred or two: a browser stores and reads one large record many times faster than as
 * many small ones. A block holds the documents of one type from its key up to the next block's.
 */
export interface Block {
  docs: CopiedDocument[]
  /** For each index the values that occur in the block. */
  [indexName: string]: Value[] | CopiedDocument[]
}

/** A fuller one is divided. Parts should stay above 64 KB: browsers write such records straight into files. */
const largest = 200

/** Sorts documents by their numbers, so that what came into being together lies together. */
export function keyOf(id: string): string {
  // Asked several times for each document of a first copy: a pattern takes twice as long.
  let start = id.length
  while (start > 0 && id[start - 1]! >= '0' && id[start - 1]! <= '9') start--
  const digits = id.length - start
  return digits ? id.slice(0, start) + String.fromCharCode(64 + digits) + id.slice(start) : id
}

/** As in the copy: each of its blocks is written once, and lists have the same order after a restart. */
export function inCopyOrder<T>(list: readonly T[], idOf: (one: T) => string): T[] {
  const places = new Map(list.map((one) => [keyOf(idOf(one)), one]))
  return [...places.keys()].sort().map((key) => places.get(key)!)
}

export const typeOf = (id: string): string => id.match(/^[^_:]*[_:]?/)![0]

/**
 * Fields behind the queries for credit, returns and reports, the most telling first. An index knows a number only as
 * the step of this width that it stands on: a block then has few of them.
 */
const indexes: Record<string, number> = {
  'sales_info.customer_id': 1,
  'receivings_info.supplier_id': 1,
  'info.parentId': 50,
  'sales_info.num': 50,
  // Anything above 0.
  'sales_info.pending_amount': 1e12,
  'receivings_info.pending_amount': 1e12,
  // Of later ones only.
  'payments.date': 1,
  'sales_info.sale_time': 86_400_000,
  'receivings_info.receiving_time': 86_400_000,
  'info.time': 86_400_000,
}

export const indexedFields = Object.keys(indexes)

/** As a name within a block. */
export const indexName = (field: string): string => field.replace('.', '_')

export const stepOf =
  (field: string) =>
  (value: Value): Value =>
    typeof value === 'number' ? Math.ceil(value / indexes[field]!) : value

/** The highest number that stands on a step. */
export const valueOf = (field: string, step: number): number => step * indexes[field]!

function blockOf(docs: CopiedDocument[]): Block {
  const block: Block = { docs }
  for (const field of indexedFields) {
    const values = docs
      .map(readerOf(field))
      .flat()
      .filter((value) => value !== undefined) as Value[]
    if (values.length) block[indexName(field)] = [...new Set(values.map(stepOf(field)))]
  }
  return block
}

/** The key of the block where a document stands, or would stand: the first block of a type has the type for a key. */
export function homeOf(id: string, blockKeys: readonly string[]): string {
  const key = keyOf(id)
  let [from, to] = [0, blockKeys.length]
  while (from < to) {
    const middle = (from + to) >> 1
    if (blockKeys[middle]! <= key) from = middle + 1
    else to = middle
  }
  const type = typeOf(id)
  const before = blockKeys[from - 1]
  return before?.startsWith(type) ? before : type
}

/** What becomes of a block with these changes: one or more by their keys, or none without documents. */
export function changedBlocks(
  home: string,
  before: CopiedDocument[],
  changes: CopiedDocument[],
): [key: string, Block][] {
  const docs = new Map(before.map((doc) => [keyOf(doc._id), doc]))
  for (const doc of changes) {
    if (doc._deleted) docs.delete(keyOf(doc._id))
    else docs.set(keyOf(doc._id), doc)
  }
  const keys = [...docs.keys()].sort()
  const size = Math.ceil(keys.length / Math.ceil(keys.length / largest))
  const blocks: [string, Block][] = []
  for (let start = 0; start < keys.length; start += size) {
    const part = keys.slice(start, start + size)
    blocks.push([start ? part[0]! : home, blockOf(part.map((key) => docs.get(key)!))])
  }
  return blocks
}
