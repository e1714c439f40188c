import { kassaroPouchSvc, startKassaroPouchSvc } from '@/connection/kassaroPouchSvc'
import { allOfType, documentFeeds, keyRangeOf, type DbSuffix } from '@/databases/documentFeed'
import { feedViews } from '@/databases/feedViews'
import { createLiveCollection, type LiveCollection } from '@/databases/liveCollection'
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
}

Object.assign(globalThis, { bench })
