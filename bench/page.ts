import { kassaroPouchSvc, startKassaroPouchSvc } from '@/connection/kassaroPouchSvc'
import { allOfType, documentFeeds, keyRangeOf, type DbSuffix } from '@/databases/documentFeed'
import { feedViews } from '@/databases/feedViews'
import {
  applyChange,
  createLiveCollection,
  documentOf,
  type LiveCollection,
} from '@/databases/liveCollection'
import type { Item } from '@/documents/item'
import { itemDataSvc, startItemDataSvc } from '@/items/itemDataSvc'
import { ItemFinder } from '@/items/itemFinder'
import { ItemRecord } from '@/items/itemRecords'
import { startAppSettingDataSvc } from '@/settings/AppSettingDataSvc'
import { pouchChangesEventHelper } from '@/databases/pouchChangesEventHelper'
import { pouchQuerySvc } from '@/databases/pouchQuerySvc'
import type { ServerConfig } from '@/api/serverRecords'
import { raise } from '@/state/events'
import { rootState } from '@/state/rootState'

const suffixes = ['coredb', '_users', 'maindb'] as const
const masters = feedViews.maindb['all_config_data/all_config_data']

const followedTypes: Record<DbSuffix, readonly string[]> = {
  maindb: ['item', 'inventory', 'customer', 'supplier', ...masters],
  coredb: ['kassaroApplicationSettings'],
  _users: ['org.couchdb.user:'],
}

const everything = { startkey: '', endkey: '\uffff' }

const collections: LiveCollection[] = []

/** The collections that a till holds, each as often as there are stores of its kind. */
function startStores(storesOfEachKind: number): void {
  for (let store = 0; store < storesOfEachKind; store++) {
    for (const dbSufix of suffixes) {
      const allConfigs = Object.fromEntries(
        followedTypes[dbSufix].map((type) => [type, createLiveCollection()]),
      )
      collections.push(...Object.values(allConfigs))
      pouchChangesEventHelper.initCollection({ dbSufix, allConfigs })
    }
  }
}

const isComplete = () =>
  !Object.keys(rootState.databaseProgress).length &&
  suffixes.every((suffix) => !documentFeeds[suffix].isReading)

async function timed(work: () => Promise<unknown>): Promise<number> {
  const start = performance.now()
  await work()
  return performance.now() - start
}

const pause = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds))

export const bench = {
  /** Opens the shop; resolves with the time until every collection has its documents. */
  async open(config: ServerConfig, storesOfEachKind: number) {
    startKassaroPouchSvc()
    startStores(storesOfEachKind)
    const time = await timed(async () => {
      raise('initPouchSvc', config)
      while (!isComplete()) await pause(5)
    })
    return { time, documents: collections.reduce((sum, { collection }) => sum + collection.length, 0) }
  },

  /** Sales and purchases arrive last, while the till is in use. */
  async waitUntilWhole() {
    const isWhole = async (suffix: DbSuffix) =>
      (await kassaroPouchSvc.getThisLocalPouchDB(suffix)!.state()).since !== undefined
    return timed(async () => {
      while (!(await Promise.all(suffixes.map(isWhole))).every(Boolean)) await pause(20)
    })
  },

  /** One document after the other, with nobody following them: the whole copy, then what the collections hold. */
  async readBare(config: ServerConfig) {
    startKassaroPouchSvc()
    raise('initPouchSvc', config)
    while (!isComplete()) await pause(5)
    let documents = 0
    const read = async (suffix: DbSuffix, { startkey, endkey } = everything) => {
      const db = kassaroPouchSvc.getThisLocalPouchDB(suffix)!
      documents += (await db.range(startkey, endkey)).length
    }
    const held = await timed(async () => {
      for (const suffix of suffixes)
        for (const type of followedTypes[suffix]) await read(suffix, keyRangeOf(allOfType(type)))
    })
    documents = 0
    const whole = await timed(async () => {
      for (const suffix of suffixes) await read(suffix)
    })
    return { held, whole, documents }
  },

  /** What a report of the last month and the credit of a customer wait for. */
  async query() {
    const db = kassaroPouchSvc.getThisLocalPouchDB('maindb')!
    const range = { startkey: Date.now() - 30 * 86_400_000, endkey: Date.now() }
    let sales = 0
    const month = await timed(async () => {
      sales = (await pouchQuerySvc.queryDocsByViewName('all_sales_info', 'all_time', range, db)).length
    })
    const credit = await timed(() =>
      pouchQuerySvc.queryDocs(db, [], {
        'sales_info.customer_id': '3',
        'sales_info.pending_amount': { $gt: 0 },
      }),
    )
    return { month, sales, credit }
  },

  /** The item store alone: how long a scanned code takes, and what one more item costs a small shop and this one. */
  async items() {
    startAppSettingDataSvc()
    startItemDataSvc()
    while (!isComplete() || !itemDataSvc.getAllItems().length) await pause(5)
    const items = itemDataSvc.getAllItems()
    const codes = items.filter((_, place) => place % 20 === 0).map(({ item_number }) => item_number)
    itemDataSvc.searchItems('')
    const scan = await timed(async () => codes.forEach((code) => itemDataSvc.getItemByBarcodeNumber(code)))
    const adding = { few: await costOfAdding(100), many: await costOfAdding(items.length) }
    return { items: items.length, scan: scan / codes.length, ...adding }
  },
}

/** What one more item costs, as the store takes it in, when so many are there. */
async function costOfAdding(held: number): Promise<number> {
  const list = createLiveCollection<ItemRecord>()
  const finder = new ItemFinder<ItemRecord>()
  const add = (item_id: number) => {
    const id = `item_${item_id}`
    const doc = ItemRecord.of({ _id: id, item_id, info: { name: id, item_number: String(item_id) } } as Item)
    applyChange({ id, doc }, list)
    finder.add(documentOf(list, id)!)
  }
  for (let id = 0; id < held; id++) add(id)
  const more = 1000
  return (await timed(async () => Array.from({ length: more }, (_, id) => add(held + id)))) / more
}

Object.assign(globalThis, { bench })
