import { kassaroPouchSvc, startKassaroPouchSvc } from '@/connection/kassaroPouchSvc'
import { documentFeeds, type DbSuffix } from '@/connection/documentFeed'
import { feedViews } from '@/connection/feedViews'
import { createLiveCollection, type LiveCollection } from '@/connection/liveCollection'
import { pouchChangesEventHelper } from '@/connection/pouchChangesEventHelper'
import type { ServerConfig } from '@/connection/serverRecords'
import { raise } from '@/state/events'
import { rootState } from '@/state/rootState'

const suffixes = ['coredb', '_users', 'maindb'] as const
const masters = feedViews.maindb['all_config_data/all_config_data']

const followedTypes: Record<DbSuffix, readonly string[]> = {
  maindb: ['item', 'inventory', 'customer', 'supplier', ...masters],
  coredb: ['kassaroApplicationSettings'],
  _users: ['org.couchdb.user:'],
}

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

  /** The same local copy read once from its first document to its last, with nobody following it. */
  async readBare(config: ServerConfig) {
    startKassaroPouchSvc()
    raise('initPouchSvc', config)
    while (!isComplete()) await pause(5)
    let documents = 0
    const time = await timed(async () => {
      for (const suffix of suffixes) {
        const { rows } = await kassaroPouchSvc.getThisLocalPouchDB(suffix)!.allDocs({ include_docs: true })
        documents += rows.length
      }
    })
    return { time, documents }
  },
}

Object.assign(globalThis, { bench })
