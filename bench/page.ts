import { documentFeeds } from '@/databases/documentFeed'
import '@/main'
import { rootState } from '@/state/rootState'
import { logIn, plainCode, timeUntilFirstScan, type Measurements } from './till'

const files = import.meta.glob<Measurements>('./measurements/*.ts', { import: 'default', eager: true })
const domains = Object.fromEntries(
  Object.entries(files).map(([path, measurements]) => [path.match(/(\w+)\.ts$/)![1]!, measurements]),
)

const isUsable = () =>
  !Object.keys(rootState.databaseProgress).length &&
  Object.values(documentFeeds).every((feed) => !feed.isReading)

/** Since the page was opened. */
async function timeUntil(isDone: () => boolean): Promise<number> {
  while (!isDone()) await new Promise((resolve) => setTimeout(resolve, 5))
  return performance.now()
}

export const bench = {
  timeUntilUsable: () => timeUntil(isUsable),
  timeUntilWhole: () => timeUntil(() => isUsable() && !rootState.areSalesArriving),
  plainCode,
  timeUntilFirstScan,
  logIn,
  list: () =>
    Object.entries(domains).map(([domain, measurements]) => [domain, Object.keys(measurements)] as const),
  limitOf: (domain: string, name: string) => domains[domain]![name]!.limit,
  run: (domain: string, name: string) => domains[domain]![name]!.run(),
}

Object.assign(globalThis, { bench })
