/*
 * Starts the app and sets a global bench object beside it, through which another process waits for
 * the app's lists and runs the measurements.
 */
import { documentFeeds } from '@/databases/documentFeed'
import '@/main'
import { rootState } from '@/state/rootState'
import { cancelSale, logIn, plainCode, timeUntilFirstScan, type Measurements } from './till'

const files = import.meta.glob<Measurements>('./measurements/*.ts', { import: 'default', eager: true })
/**
 * The file name becomes the domain: './measurements/credit.ts' gives 'credit'.
 */
const all = Object.entries(files).flatMap(([path, measurements]) =>
  Object.entries(measurements).map(([name, measurement]) => ({
    ...measurement,
    domain: path.match(/(\w+)\.ts$/)![1]!,
    name,
  })),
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
  /** The first scan on a bill, with every list complete. */
  timeUntilSelling: async () => {
    await timeUntil(isUsable)
    await timeUntilFirstScan(plainCode())
    return performance.now()
  },
  plainCode,
  timeUntilFirstScan,
  logIn,
  cancelSale,
  // A function cannot be sent to the other process as a value, so run is left out here and found
  // again by domain and name.
  list: () => all.map(({ run, ...told }) => told),
  run: (domain: string, name: string) =>
    all.find((measurement) => measurement.domain === domain && measurement.name === name)!.run(),
}

// Has to come last: whoever loads the page takes this object as the sign that everything above is
// ready.
Object.assign(globalThis, { bench })
