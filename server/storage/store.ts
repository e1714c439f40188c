import { randomBytes } from 'node:crypto'
import { EventEmitter } from 'node:events'
import { isDeepStrictEqual } from 'node:util'
import { Refusal } from '../failures'
import { Index, type Lookup } from './lookup'
import type { Doc, Ground, Operation, Part } from './storagePart'

export type { Doc }

/** Newest first, a limited number. */
interface Revisions {
  start: number
  ids: string[]
}

/** A device that was away for more changes of a document than this keeps its old copy, even when it is deleted here. */
const keptRevisions = 1000

/** The stock of an item changes with each sale of it: a long history would weigh more than the stock. */
const keptRevisionsOf = (id: string) => (id.startsWith('inventory_') ? 100 : keptRevisions)

/** So many are read in a few milliseconds. */
export const partSize = 500

/** The storage would end each part after 16 kB, a dozen sales, and fetching a part costs more than those. */
const partBytes = 256_000

/** Sorts after everything that can follow in a key. */
const last = '\uffff'

/**
 * One of the shop's databases: documents with revisions, in the order of their last change, as devices pull them.
 * Held under three kinds of keys: "doc/" and an id, "seq/" and the number of a change, "local/" and a checkpoint.
 */
export class Store implements Part {
  /** Raises "changed" after each write. */
  readonly events = new EventEmitter().setMaxListeners(0)
  private state = { sequence: 0, count: 0 }
  private nextState = this.state
  /** What the present work has saved, as text: whoever saved an object may change it further. */
  private readonly saved = new Map<string, { text: string; deleted: boolean }>()

  constructor(
    private readonly storage: Ground,
    private readonly name: string,
    private readonly indexes = new Map<Lookup<never>, { index: Index; ready: Promise<void> }>(),
  ) {}

  /** The same documents on other ground: as they stood at some moment. */
  on = (ground: Ground): Store => new Store(ground, this.name, this.indexes)

  async load(): Promise<void> {
    const state = await this.storage.level.get(this.key('state'))
    if (state) this.state = JSON.parse(state)
  }

  private key = (kind: 'doc' | 'seq' | 'local' | 'state', id = '') => `${this.name}/${kind}/${id}`
  private between = (from: string, to: string) => ({
    gte: this.key('doc', from),
    lt: this.key('doc', to),
    highWaterMarkBytes: partBytes,
  })
  private changeKey = (sequence: number) => this.key('seq', String(sequence).padStart(12, '0'))

  async get<T extends object>(id: string): Promise<(T & Doc) | undefined> {
    const saved = this.saved.get(id)
    if (saved) return saved.deleted ? undefined : JSON.parse(saved.text)
    return this.getWritten(id)
  }

  /** Those of the documents that are there, read in one go. */
  async getMany<T extends object>(ids: string[]): Promise<(T & Doc)[]> {
    const wanted = [...new Set(ids)]
    const written = wanted.filter((id) => !this.saved.has(id))
    const docs: (T & Doc)[] = []
    for (const part of inParts(written)) {
      const texts = await this.storage.level.getMany(part.map((id) => this.key('doc', id)))
      docs.push(...texts.flatMap((text) => (text && current<T>(text)) || []))
    }
    const saved = wanted.flatMap((id) => this.saved.get(id) ?? []).filter(({ deleted }) => !deleted)
    return [...docs, ...saved.map(({ text }) => JSON.parse(text) as T & Doc)]
  }

  /** All documents whose id begins with the text, such as "sale_"; without one, every document. */
  async all<T extends object>(prefix = ''): Promise<(T & Doc)[]> {
    const written = await this.allWritten<T>(prefix)
    if (!this.saved.size) return written
    const saved = [...this.saved].filter(([id, { deleted }]) => id.startsWith(prefix) && !deleted)
    return [
      ...written.filter(({ _id }) => !this.saved.has(_id)),
      ...saved.map(([, { text }]) => JSON.parse(text) as T & Doc),
    ]
  }

  /** The documents that a look-up knows under the key. */
  async find<T extends object>(lookup: Lookup<T>, key: string | number): Promise<(T & Doc)[]> {
    const index = await this.indexOf(lookup)
    const saved = [...this.saved.keys()].filter((id) => id.startsWith(lookup.type))
    const ids = new Set([...index.idsOf(String(key)), ...saved])
    const docs = await this.getMany<T>([...ids])
    return docs.filter((doc) => index.keysOf(doc).includes(String(key)))
  }

  /** Before anybody asks: reading all documents of a type takes a large shop some seconds. */
  prepare = (lookups: Lookup<never>[]): void =>
    lookups.forEach((lookup) => void this.indexOf(lookup).catch(() => undefined))

  private async indexOf<T extends object>(lookup: Lookup<T>): Promise<Index<T>> {
    const { index, ready } = this.indexes.get(lookup) ?? this.begin(new Index(lookup))
    await ready
    return index as Index<T>
  }

  /** What is written meanwhile is entered at once, and is newer than what is read. */
  private begin<T extends object>(index: Index<T>) {
    const read = async () => {
      for await (const docs of this.parts<T>(index.lookup.type))
        for (const doc of docs) if (!index.knows(doc._id)) index.enter(doc)
    }
    const entry = { index: index as Index, ready: read() }
    this.indexes.set(index.lookup, entry)
    entry.ready.catch(() => this.indexes.delete(index.lookup))
    return entry
  }

  /** Saves the documents, with all else that the present work saves. They may carry an old `_rev` or none. */
  save = <Docs extends Doc[]>(...docs: Docs): void => this.saveAll(docs)

  remove = (...ids: string[]): void => this.saveAll(ids.map(deletion))

  saveAll(docs: Doc[]): void {
    this.storage.checkWritable()
    for (const { _rev, ...doc } of docs) {
      this.saved.set(doc._id, { text: JSON.stringify(doc, countable), deleted: !!doc._deleted })
    }
  }

  /**
   * Makes these documents the whole content. What is the same already stays untouched and the rest is changed in
   * place, so that a device in the middle of a live pull ends with exactly this content. `afterPart` may write down what
   * has been changed so far.
   */
  async replaceAll(parts: Iterable<Doc[]> | AsyncIterable<Doc[]>, afterPart = async () => {}): Promise<void> {
    const isSame = ({ _rev: _, ...before }: Partial<Doc>, { _rev: __, ...after }: Doc) =>
      isDeepStrictEqual(before, after)
    const kept = new Set<string>()
    for await (const docs of parts) {
      const old = new Map((await this.getMany(docs.map(({ _id }) => _id))).map((doc) => [doc._id, doc]))
      this.saveAll(docs.filter((doc) => !isSame(old.get(doc._id) ?? {}, doc)))
      for (const { _id } of docs) kept.add(_id)
      await afterPart()
    }
    for await (const docs of this.parts()) {
      this.remove(...docs.map(({ _id }) => _id).filter((id) => !kept.has(id)))
      await afterPart()
    }
  }

  async changes(): Promise<Operation[]> {
    if (!this.saved.size) return []
    const operations: Operation[] = []
    let { sequence, count } = this.state
    const saved = [...this.saved]
    const texts = await this.storage.level.getMany(saved.map(([id]) => this.key('doc', id)))
    saved.forEach(([id, { text, deleted }], index) => {
      const before = entryHead(texts[index])
      if (before) operations.push([this.changeKey(before.seq)])
      count += Number(!deleted) - Number(!!before && !before.deleted)
      const revisions = nextRevisions(id, before?.revisions)
      const rev = `${revisions.start}-${revisions.ids[0]}`
      const doc = `${text.slice(0, -1)},"_rev":"${rev}","_revisions":${JSON.stringify(revisions)}}`
      sequence++
      const change = { seq: sequence, id, changes: [{ rev }], deleted: deleted || undefined }
      operations.push(
        [this.key('doc', id), `{"seq":${sequence},"doc":${doc}}`],
        [this.changeKey(sequence), JSON.stringify(change)],
      )
    })
    this.nextState = { sequence, count }
    operations.push([this.key('state'), JSON.stringify(this.nextState)])
    return operations
  }

  accept(): void {
    if (!this.saved.size) return
    this.state = this.nextState
    for (const { index } of this.indexes.values()) {
      for (const [id, { text }] of this.saved) {
        if (id.startsWith(index.lookup.type))
          index.enter(JSON.parse(text) as never, this.storage.isReadBeside)
      }
    }
    this.saved.clear()
    this.events.emit('changed')
  }

  forget(): void {
    this.saved.clear()
  }

  info = () => this.state

  /** As devices may see it: nothing that is not written yet. */
  async getWritten<T extends object>(id: string): Promise<(T & Doc) | undefined> {
    const text = await this.storage.level.get(this.key('doc', id))
    return text ? current<T>(text) : undefined
  }

  private async allWritten<T extends object>(prefix: string): Promise<(T & Doc)[]> {
    const docs: (T & Doc)[] = []
    for await (const part of this.parts<T>(prefix)) for (const doc of part) docs.push(doc)
    return docs
  }

  /** The written documents whose id begins with the text, a few at a time: others get on with their work between. */
  async *parts<T extends object>(prefix = ''): AsyncGenerator<(T & Doc)[]> {
    for await (const texts of this.entries(prefix, prefix + last))
      yield texts.flatMap((text) => current<T>(text) ?? [])
  }

  /** As they are written, from one id up to another. */
  private entries(from: string, to: string): AsyncGenerator<string[]> {
    return partsOf(this.storage.level.values(this.between(from, to)))
  }

  /** What changed after that number, each document once, as the JSON texts of a change feed. */
  async changesAfter(sequence: number, limit = -1): Promise<{ texts: string[]; lastSequence: number }> {
    const range = { gt: this.changeKey(sequence), lt: this.key('seq', last), limit }
    const texts = await this.storage.level.values(range).all()
    const newest = texts.at(-1)
    return { texts, lastSequence: newest ? (JSON.parse(newest) as { seq: number }).seq : sequence }
  }

  /** The documents as JSON texts, deletions too. */
  async textsOf(ids: string[], hasHistory = true): Promise<(string | undefined)[]> {
    const texts = await this.storage.level.getMany(ids.map((id) => this.key('doc', id)))
    return texts.map((text) => text && (hasHistory ? text.slice(startOf(text), -1) : withoutHistory(text)))
  }

  /** The documents from one id up to another, in parts, as JSON texts without their histories. */
  async *textsBetween(from: string, to: string): AsyncGenerator<string[]> {
    for await (const texts of this.entries(from, to))
      yield texts.filter((text) => !isDeleted(text)).map(withoutHistory)
  }

  /** Only their ids. */
  async *idsBetween(from: string, to: string): AsyncGenerator<string[]> {
    const { length } = this.key('doc')
    for await (const entries of partsOf(this.storage.level.iterator(this.between(from, to))))
      yield entries.filter(([, text]) => !isDeleted(text)).map(([key]) => key.slice(length))
  }

  /** How many ids stand before this one. */
  async countBefore(id: string): Promise<number> {
    let count = 0
    for await (const keys of partsOf(this.storage.level.keys(this.between('', id)), 10 * partSize))
      count += keys.length
    return count
  }

  /** Where a device's pull has got to. */
  getCheckpoint = (id: string) => this.storage.level.get(this.key('local', id))
  putCheckpoint = (id: string, value: string) => this.storage.write([[this.key('local', id), value]])

  async forgetCheckpoints(): Promise<void> {
    const keys = await this.storage.level.keys({ gte: this.key('local'), lt: this.key('local', last) }).all()
    await this.storage.write(keys.map((key) => [key]))
  }
}

export function* inParts<T>(list: readonly T[]): Generator<T[]> {
  for (let start = 0; start < list.length; start += partSize) yield list.slice(start, start + partSize)
}

async function* partsOf<T>(
  reader: { nextv(size: number): Promise<T[]>; close(): Promise<void> },
  size = partSize,
): AsyncGenerator<T[]> {
  try {
    for (let part; (part = await reader.nextv(size)).length;) yield part
  } finally {
    await reader.close()
  }
}

/** JSON has no word for an endless number: it would stand there as nothing. */
function countable(field: string, value: unknown): unknown {
  if (typeof value === 'number' && !Number.isFinite(value))
    throw new Refusal(`"${field}" is no number that can be counted with`)
  return value
}

const deletion = (_id: string): Doc => ({ _id, _deleted: true })

/** Where the history begins, the last field of every document. */
const historyMark = ',"_revisions":'

const startOf = (text: string) => text.indexOf('"doc":') + '"doc":'.length

const withoutHistory = (text: string) => `${text.slice(startOf(text), text.lastIndexOf(historyMark))}}`

function current<T extends object>(text: string): (T & Doc) | undefined {
  const { doc } = JSON.parse(text.slice(0, text.lastIndexOf(historyMark)) + '}}') as { doc: T & Doc }
  return doc._deleted ? undefined : doc
}

const isDeleted = (text: string): boolean => text.includes('"_deleted":true') && !current(text)

/** What the next revision needs to know of the one before, without reading the document. */
function entryHead(text: string | undefined) {
  if (!text) return undefined
  const history = text.lastIndexOf(historyMark)
  return {
    seq: parseInt(text.slice('{"seq":'.length)),
    deleted: isDeleted(text),
    revisions: JSON.parse(text.slice(history + historyMark.length, -2)) as Revisions,
  }
}

const nextRevisions = (id: string, { start, ids }: Revisions = { start: 0, ids: [] }): Revisions => ({
  start: start + 1,
  ids: [randomBytes(16).toString('hex'), ...ids].slice(0, keptRevisionsOf(id)),
})
