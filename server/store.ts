import type { ClassicLevel } from 'classic-level'
import { randomBytes } from 'node:crypto'
import { EventEmitter } from 'node:events'
import { isDeepStrictEqual } from 'node:util'

export interface Doc {
  _id: string
  _rev?: string
  _deleted?: boolean
}

export type Level = ClassicLevel<string, string>

/** Newest first, a limited number. */
interface Revisions {
  start: number
  ids: string[]
}

interface Entry {
  seq: number
  doc: Doc & { _rev: string; _revisions: Revisions }
}

/** A device that was away for more changes of a document than this keeps its old copy, even when it is deleted here. */
const keptRevisions = 1000

/** Sorts after everything that can follow in a key. */
const last = '\uffff'

/**
 * One of the shop's databases: documents with revisions, in the order of their last change, as devices pull them.
 * Held under three kinds of keys: "doc/" and an id, "seq/" and the number of a change, "local/" and a checkpoint.
 */
export class Store {
  /** Raises "changed" after each write. */
  readonly events = new EventEmitter().setMaxListeners(0)
  private state = { sequence: 0, count: 0 }
  private lastWrite: Promise<void> = Promise.resolve()

  private constructor(
    private readonly level: Level,
    private readonly name: string,
  ) {}

  static async open(level: Level, name: string): Promise<Store> {
    const store = new Store(level, name)
    const state = await level.get(store.key('state'))
    if (state) store.state = JSON.parse(state)
    return store
  }

  private key = (kind: 'doc' | 'seq' | 'local' | 'state', id = '') => `${this.name}/${kind}/${id}`
  private changeKey = (sequence: number) => this.key('seq', String(sequence).padStart(12, '0'))

  info = () => this.state

  async get<T extends object>(id: string): Promise<(T & Doc) | undefined> {
    const text = await this.level.get(this.key('doc', id))
    return text ? current<T>(text) : undefined
  }

  /** All documents whose id begins with the text, such as "sale_"; without one, every document. */
  async all<T extends object>(prefix = ''): Promise<(T & Doc)[]> {
    const start = this.key('doc', prefix)
    const texts = await this.level.values({ gte: start, lt: start + last }).all()
    return texts.flatMap((text) => current<T>(text) ?? [])
  }

  /** Writes the documents, all or none. The later write stands: a document may carry an old `_rev` or none. */
  save = <Docs extends Doc[]>(...docs: Docs): Promise<void> => this.saveAll(docs)

  remove = (...ids: string[]): Promise<void> => this.saveAll(ids.map((_id) => ({ _id, _deleted: true })))

  saveAll(docs: Doc[]): Promise<void> {
    const written = this.lastWrite.then(() => this.write(docs))
    this.lastWrite = written.catch(() => undefined)
    return written
  }

  private async write(docs: Doc[]): Promise<void> {
    const texts = await this.level.getMany(docs.map(({ _id }) => this.key('doc', _id)))
    let { sequence, count } = this.state
    const batch = this.level.batch()
    docs.forEach((doc, index) => {
      const before = texts[index] ? (JSON.parse(texts[index]) as Entry) : undefined
      const entry = { seq: ++sequence, doc: withNewRevision(doc, before?.doc._revisions) }
      const { _id: id, _rev: rev, _deleted: deleted } = entry.doc
      count += Number(!deleted) - Number(!!before && !before.doc._deleted)
      if (before) batch.del(this.changeKey(before.seq))
      batch.put(this.key('doc', id), JSON.stringify(entry))
      const change = { seq: sequence, id, changes: [{ rev }], ...(deleted && { deleted }) }
      batch.put(this.changeKey(sequence), JSON.stringify(change))
    })
    batch.put(this.key('state'), JSON.stringify({ sequence, count }))
    await batch.write()
    this.state = { sequence, count }
    this.events.emit('changed')
  }

  /**
   * Makes these documents the whole content. What is the same already stays untouched and the rest is changed in
   * place, so that a device in the middle of a live pull ends with exactly this content.
   */
  async replaceAll(docs: Doc[]): Promise<void> {
    const old = new Map((await this.all()).map((doc) => [doc._id, doc]))
    const isSame = ({ _rev: _, ...before }: Partial<Doc>, { _rev: __, ...after }: Doc) =>
      isDeepStrictEqual(before, after)
    const changed = docs.filter((doc) => !isSame(old.get(doc._id) ?? {}, doc))
    for (const { _id } of docs) old.delete(_id)
    await this.saveAll([...[...old.keys()].map((_id) => ({ _id, _deleted: true })), ...changed])
  }

  /** What changed after that number, each document once, as the JSON texts of a change feed. */
  async changesAfter(sequence: number, limit = -1): Promise<{ texts: string[]; lastSequence: number }> {
    const range = { gt: this.changeKey(sequence), lt: this.key('seq', last), limit }
    const texts = await this.level.values(range).all()
    const newest = texts.at(-1)
    return { texts, lastSequence: newest ? (JSON.parse(newest) as { seq: number }).seq : sequence }
  }

  /** The documents with their histories, as JSON texts. */
  async textsOf(ids: string[]): Promise<(string | undefined)[]> {
    const texts = await this.level.getMany(ids.map((id) => this.key('doc', id)))
    return texts.map((text) => text?.slice(text.indexOf('"doc":') + 6, -1))
  }

  /** Where a device's pull has got to. */
  getCheckpoint = (id: string) => this.level.get(this.key('local', id))
  putCheckpoint = (id: string, text: string) => this.level.put(this.key('local', id), text)
  forgetCheckpoints = () => this.level.clear({ gte: this.key('local'), lt: this.key('local', last) })
}

function current<T extends object>(text: string): (T & Doc) | undefined {
  const { _revisions, ...doc } = (JSON.parse(text) as Entry).doc
  return doc._deleted ? undefined : (doc as unknown as T & Doc)
}

function withNewRevision(doc: Doc, before: Revisions = { start: 0, ids: [] }): Entry['doc'] {
  const start = before.start + 1
  const ids = [randomBytes(16).toString('hex'), ...before.ids].slice(0, keptRevisions)
  return { ...doc, _rev: `${start}-${ids[0]}`, _revisions: { start, ids } }
}
