import { deleteDB, type IDBPDatabase, type IDBPObjectStore, type IDBPTransaction } from 'idb'
import { indexedFields, indexName, type CopiedDocument } from './blocks'
import { bordersOf, readDocs, readParts, readRange, readRevisions, selectDocs, writeDocs } from './blockStore'
import { readCredit } from './creditRecords'
import { DeviceDatabase } from './deviceDatabase'
import type { StoredDocument } from '@/documents/storedDocument'
import type { Purchase, Sale } from '@/documents/trade'
import type { Selector } from './selectors'
import { putTogether, stockIds, takeApart } from './stockMovements'

/** One document as it stands now. Of a deleted one, `doc` is a stub without its fields. */
export interface DocumentChange<D = StoredDocument> {
  id: string
  deleted?: boolean
  doc: D
}

export interface Progress {
  done: number
  total: number
}

/** Half of all documents. No store follows them. */
export const isTransaction = (id: string): boolean => /^(sale|receiving)(Return)?_/.test(id)

/** What every tab of the device learns about the copy. Its lists are complete once something is said of `isWhole`. */
export type News =
  /** Of transactions only the ids. */
  | { changedIds: string[]; changes: DocumentChange[] }
  | { progress: Progress }
  | { isWhole: boolean }
  /** By another tab: what this one holds of it is void. */
  | { isCleared: true }

/** How far the copy has got. */
export interface CopyState {
  /** Under this name the device notes on the server how far it has got. */
  device: string
  /** Nothing was ever written. */
  isNew?: boolean
  /** What changed on the server since then is still to come. Without it, the copy has to be compared with the server. */
  since?: string | number
  /** The lists are complete. */
  isReadable?: boolean
  /** Of a first copy, until all past sales are here. Of its lists, `done` documents are, the last one with this id. */
  isArriving?: boolean
  reached?: string
  done?: number
}

export const isWhole = ({ since, isArriving }: CopyState): boolean => since !== undefined && !isArriving

/** To be raised when the blocks or their indexes change: the copy then begins anew. */
const version = 6

function upgrade(database: IDBPDatabase): void {
  for (const store of database.objectStoreNames) database.deleteObjectStore(store)
  const blocks = database.createObjectStore('blocks')
  for (const name of indexedFields.map(indexName)) blocks.createIndex(name, name, { multiEntry: true })
  database.createObjectStore('credit')
  database.createObjectStore('movements')
  database.createObjectStore('state')
}

/** Both are kept in blocks: documents, and the movements of stock. */
const blocksIn = <M extends 'readonly' | 'readwrite'>(
  transaction: IDBPTransaction<unknown, string[], M>,
  name: 'blocks' | 'movements',
) => transaction.objectStore<string>(name)

/** Left alone, a transaction stores what it was given before the failure. */
function abort(transaction: { abort(): void }): void {
  try {
    transaction.abort()
  } catch {
    // The browser has ended it already.
  }
}

type States = IDBPObjectStore<unknown, string[], 'state', 'readwrite'>

/** Documents on this device, which all its tabs read, and of which each tab hears every change. */
export class LocalCopy {
  private readonly database: DeviceDatabase
  private readonly tabs: BroadcastChannel
  private readonly listeners = new Set<(news: News) => void>()

  constructor(readonly name: string) {
    this.database = new DeviceDatabase(name, version, upgrade, () => this.hand({ isCleared: true }))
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
    const reading = await this.reading('state')
    const stored = (await reading.objectStore('state').get('state')) as CopyState | undefined
    return stored ?? { device: Math.random().toString(36).slice(2), isNew: true }
  }

  /** Documents, deletions and how far they reach: all or nothing. */
  async write(whole: CopiedDocument[], state?: CopyState): Promise<void> {
    const { docs, movements } = takeApart(whole)
    const stores = ['blocks', 'movements', 'credit', 'state']
    const writing = (await this.database.open()).transaction(stores, 'readwrite')
    const work = async () => {
      if (state) await this.writeState(writing.objectStore('state'), state)
      await writeDocs(blocksIn(writing, 'blocks'), docs, writing.objectStore('credit'))
      await writeDocs(blocksIn(writing, 'movements'), movements)
    }
    try {
      await Promise.all([work(), writing.done])
    } catch (error) {
      abort(writing)
      // Of a full storage only the transaction knows.
      throw writing.error ?? error
    }
    if (!docs.length) return
    const listed = docs.filter(({ _id }) => !isTransaction(_id))
    this.tell({
      changedIds: docs.map(({ _id }) => _id),
      changes: listed.map((doc) => ({ id: doc._id, deleted: doc._deleted, doc })),
    })
  }

  /** A pull that went on while another tab cleared the copy must not call an empty one complete. */
  private async writeState(states: States, state: CopyState): Promise<void> {
    const stored = (await states.get('state')) as CopyState | undefined
    if (stored ? stored.device !== state.device : state.isReadable || state.reached)
      throw new Error(`${this.name} was cleared`)
    await states.put(state, 'state')
  }

  private async reading(...stores: string[]) {
    const reading = (await this.database.open()).transaction(stores)
    // A browser that clears its storage breaks it off, which whoever reads is told anyway.
    reading.done.catch(() => undefined)
    return reading
  }

  private async blocks() {
    return blocksIn(await this.reading('blocks', 'state'), 'blocks')
  }

  async get<D>(id: string): Promise<D | undefined> {
    return (await this.getMany<D>([id])).get(id)
  }

  /** Those that are there, by their ids. */
  async getMany<D>(ids: readonly string[]): Promise<Map<string, D>> {
    const reading = await this.reading('blocks', 'movements', 'state')
    const [docs, movements] = await Promise.all([
      readDocs(blocksIn(reading, 'blocks'), ids),
      readDocs(blocksIn(reading, 'movements'), stockIds(ids)),
    ])
    return putTogether(docs, movements) as Map<string, D>
  }

  /** Both ends included; in the order of their numbers. */
  async range<D>(startkey: string, endkey: string): Promise<D[]> {
    return (await readRange(await this.blocks(), startkey, endkey)) as D[]
  }

  /** The documents of a range in parts, between which the page answers whoever uses it. */
  parts<D>(startkey: string, endkey: string): AsyncGenerator<D[]> {
    return readParts(() => this.blocks(), startkey, endkey) as AsyncGenerator<D[]>
  }

  async select<D>(selector: Selector): Promise<D[]> {
    return (await selectDocs(await this.blocks(), selector)) as D[]
  }

  /**
   * The bills with open credit of one person ("customer_3") or of all ("customer_"), and the returns that lowered any;
   * of their lines they have only the names.
   */
  async credit<D>(whose: string): Promise<D[]> {
    const stored = await this.reading('credit', 'state')
    return (await readCredit(stored.objectStore('credit'), whose)) as D[]
  }

  /** Between these values of an indexed number, borders at which the documents can be read in parts. */
  async bordersOf(field: string, from: number, to: number): Promise<number[]> {
    return bordersOf(await this.blocks(), field, from, to)
  }

  async revisions(): Promise<Map<string, string>> {
    return readRevisions(await this.blocks())
  }

  /**
   * For callers to come: takes sales and purchases from before this moment off the device, but for bills with open
   * credit. They come back when the copy is compared with the server's as a whole.
   */
  async cleanUpSalesByDate(cutOff: number): Promise<void> {
    for (const type of ['sale_', 'receiving_']) {
      for await (const docs of this.parts<Sale | Purchase>(type, `${type}\uffff`)) {
        const old = docs.filter((doc) => {
          const info = 'sales_info' in doc ? doc.sales_info : doc.receivings_info
          const time = 'sale_time' in info ? info.sale_time : info.receiving_time
          return time < cutOff && !(info.pending_amount > 0)
        })
        await this.write(old.map(({ _id, _rev }) => ({ _id, _rev, _deleted: true })))
      }
    }
  }

  async close(): Promise<void> {
    this.listeners.clear()
    this.tabs.close()
    await this.database.close()
  }

  async destroy(): Promise<void> {
    await this.close()
    await deleteDB(this.name)
  }
}
