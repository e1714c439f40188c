import { deleteDB, openDB, unwrap, type IDBPDatabase } from 'idb'
import type { StoredDocument } from '@/documents/storedDocument'
import type { DocumentChange } from './documentFeed'
import { isMatch, rangeOf, type Selector } from './selectors'

export interface Progress {
  done: number
  total: number
}

/** What every tab of the device learns about the copy. Without `progress`, it can be read. */
export type News = { changes: DocumentChange[] } | { progress?: Progress }

/** How far the copy has got. Without `since` it is unfinished, and readable only when `isReadable` says so. */
export interface CopyState {
  /** Under this name the device notes on the server how far it has got. */
  device: string
  since?: string | number
  isReadable?: boolean
}

type Doc = StoredDocument & { _deleted?: boolean }

/** The fields behind the queries for credit, returns and reports. */
const indexes = [
  'sales_info.sale_time',
  'sales_info.customer_id',
  'sales_info.pending_amount',
  'sales_info.num',
  'receivings_info.pending_amount',
]

/** To be raised when the indexes change: the copy then begins anew. */
const version = 1

const open = (name: string): Promise<IDBPDatabase> =>
  openDB(name, version, {
    upgrade(database) {
      for (const store of database.objectStoreNames) database.deleteObjectStore(store)
      const documents = database.createObjectStore('documents', { keyPath: '_id' })
      for (const field of name.endsWith('maindb') ? indexes : []) documents.createIndex(field, field)
      database.createObjectStore('state')
    },
    // Another tab clears the device's storage: nothing of this copy may stand in its way.
    blocking: (_, __, event) => (event.target as IDBDatabase).close(),
  })

/** Documents on this device, which all its tabs read, and of which each tab hears every change. */
export class LocalCopy {
  private readonly database: Promise<IDBPDatabase>
  private readonly tabs: BroadcastChannel
  private readonly listeners = new Set<(news: News) => void>()

  constructor(readonly name: string) {
    this.database = open(name)
    this.tabs = new BroadcastChannel(name)
    this.tabs.onmessage = ({ data }) => this.hand(data as News)
  }

  /** Returns the way to stop listening. */
  listen(listener: (news: News) => void): () => void {
    this.listeners.add(listener)
    return () => this.listeners.delete(listener)
  }

  private hand(news: News): void {
    for (const listener of this.listeners) listener(news)
  }

  tell(news: News): void {
    this.tabs.postMessage(news)
    this.hand(news)
  }

  async state(): Promise<CopyState> {
    const stored = (await (await this.database).get('state', 'state')) as CopyState | undefined
    return stored ?? { device: Math.random().toString(36).slice(2) }
  }

  /** Documents, deletions and how far they reach: all or nothing. */
  async write(docs: Doc[], state?: CopyState): Promise<void> {
    const writing = (await this.database).transaction(['documents', 'state'], 'readwrite')
    // One promise for all of them: thousands would cost more than the writing.
    const documents = unwrap(writing.objectStore('documents'))
    for (const doc of docs) {
      if (doc._deleted) documents.delete(doc._id)
      else documents.put(doc)
    }
    if (state) unwrap(writing.objectStore('state')).put(state, 'state')
    await writing.done
    if (docs.length) this.tell({ changes: docs.map((doc) => ({ id: doc._id, deleted: doc._deleted, doc })) })
  }

  async get<D>(id: string): Promise<D | undefined> {
    return (await this.database).get('documents', id) as Promise<D | undefined>
  }

  /** Both ends included. */
  async range<D>(startkey: string, endkey: string): Promise<D[]> {
    return (await this.database).getAll('documents', IDBKeyRange.bound(startkey, endkey)) as Promise<D[]>
  }

  async select<D>(selector: Selector): Promise<D[]> {
    const { store } = (await this.database).transaction('documents')
    const field = [...store.indexNames, '_id'].find((name) => rangeOf(selector[name]))
    const source = !field || field === '_id' ? store : store.index(field)
    const docs = await source.getAll(field && rangeOf(selector[field]))
    return docs.filter((doc) => isMatch(doc, selector)) as D[]
  }

  /** The revision of each document, read in parts: the whole copy would not fit into a phone's memory. */
  async revisions(): Promise<Map<string, string>> {
    const database = await this.database
    const revisions = new Map<string, string>()
    for (let last = ''; ;) {
      const docs = (await database.getAll('documents', IDBKeyRange.lowerBound(last, true), 2000)) as Doc[]
      for (const { _id, _rev = '' } of docs) revisions.set(_id, _rev)
      if (!docs.length) return revisions
      last = docs.at(-1)!._id
    }
  }

  async close(): Promise<void> {
    this.listeners.clear()
    this.tabs.close()
    ;(await this.database).close()
  }

  async destroy(): Promise<void> {
    await this.close()
    await deleteDB(this.name)
  }
}
