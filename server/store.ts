import PouchDB from 'pouchdb-core'
import levelDb from 'pouchdb-adapter-leveldb'
import { EventEmitter } from 'node:events'
import { isDeepStrictEqual } from 'node:util'

PouchDB.plugin(levelDb)

export interface Doc {
  _id: string
  _rev?: string
  _deleted?: boolean
}

/** One of the shop's databases. Every change goes through here, so that waiting clients hear of it. */
export class Store {
  /** Raises "changed" after each write. */
  readonly events = new EventEmitter().setMaxListeners(0)
  private readonly db: PouchDB.Database

  constructor(path: string) {
    // The client never asks for an old revision's content.
    this.db = new PouchDB(path, { adapter: 'leveldb', auto_compaction: true, revs_limit: 20 })
  }

  info = () => this.db.info()
  changes = (options: PouchDB.Core.ChangesOptions) => this.db.changes(options)
  /** With their histories, which a device needs to place them among what it has. */
  bulkGet = (docs: { id: string; rev: string }[]) => this.db.bulkGet({ docs, revs: true })
  close = () => this.db.close()

  async get<T extends object>(id: string): Promise<(T & Doc) | undefined> {
    try {
      return await this.db.get<T>(id)
    } catch (error) {
      if ((error as PouchDB.Core.Error).status === 404) return undefined
      throw error
    }
  }

  /** All documents whose id begins with the text, such as "sale_"; without one, every document. */
  async all<T extends object>(prefix = ''): Promise<(T & Doc)[]> {
    const range = prefix ? { startkey: prefix, endkey: prefix + '\uffff' } : {}
    const { rows } = await this.db.allDocs<T>({ include_docs: true, ...range })
    return rows.map((row) => row.doc!)
  }

  /**
   * Writes the documents, all or none. The later write stands: a document may carry an old `_rev` or none.
   */
  async save<Docs extends Doc[]>(...docs: Docs): Promise<void> {
    if (!docs.length) return
    const { rows } = await this.db.allDocs({ keys: docs.map((doc) => doc._id) })
    const current = docs.map((doc, index) => {
      const row = rows[index]
      const { _rev: _, ...content } = doc
      return row && 'value' in row && row.value ? { ...content, _rev: row.value.rev } : content
    })
    await this.write(current)
  }

  async remove(...ids: string[]): Promise<void> {
    await this.save(...ids.map((_id) => ({ _id, _deleted: true })))
  }

  /**
   * Makes these documents the whole content. What is the same already stays untouched and the rest is changed in
   * place, so that a client in the middle of a live pull ends with exactly this content.
   */
  async replaceAll(docs: Doc[]): Promise<void> {
    const old = new Map((await this.all()).map((doc) => [doc._id, doc]))
    const changed = docs.filter((doc) => {
      const { _rev: _, ...before } = old.get(doc._id) ?? { _id: '' }
      const { _rev: __, ...after } = doc
      return !isDeepStrictEqual(before, after)
    })
    for (const doc of docs) old.delete(doc._id)
    await this.save(...[...old.keys()].map((_id) => ({ _id, _deleted: true })), ...changed)
  }

  /** For documents that are known to be new or to carry their latest `_rev`. */
  async write(docs: Doc[]): Promise<void> {
    const results = await this.db.bulkDocs(docs)
    const failed = results.find((result) => 'error' in result && result.error)
    if (failed) throw new Error(`Document ${failed.id} was not written`)
    this.events.emit('changed')
  }
}
