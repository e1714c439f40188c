import { rootState } from '@/state/rootState'
import { shopClock } from './shopClock'

const minute = 60_000
const hour = 60 * minute
const fortnight = 14 * 24 * hour

/**
 * How far the clocks of a zone are ahead of Greenwich. To ask for it takes long, and reports ask for thousands of bills:
 * it is kept for each fortnight, and for each hour of one in which clocks are changed. They stay longer than that.
 */
function offsetsOf(timeZone: string): (time: number) => number {
  const fields = { year: 'numeric', month: 'numeric', day: 'numeric', hour: 'numeric', minute: 'numeric' }
  const clock = new Intl.DateTimeFormat('en', { timeZone, hourCycle: 'h23', ...fields } as object)
  const known = new Map<number, number>()
  const offsetAt = (time: number): number => {
    const start = Math.floor(time / hour) * hour
    let offset = known.get(start)
    if (offset === undefined) {
      const parts = clock.formatToParts(start).map(({ type, value }) => [type, Number(value)])
      const { year, month, day, hour, minute } = Object.fromEntries(parts) as Record<string, number>
      offset = Date.UTC(year!, month! - 1, day, hour, minute) - start
      known.set(start, offset)
    }
    return offset
  }
  return (time) => {
    const start = Math.floor(time / fortnight) * fortnight
    const offset = offsetAt(start)
    return offset === offsetAt(start + fortnight) ? offset : offsetAt(time)
  }
}

type Offsets = ReturnType<typeof offsetsOf>
const zones = new Map<string, Offsets>()

/** A zone that this device does not know counts as its own. */
const ownOffset: Offsets = (time) => -new Date(time).getTimezoneOffset() * minute

function offsetsIn(zone: string): Offsets {
  let offsets = zones.get(zone)
  if (!offsets) {
    try {
      offsets = offsetsOf(zone)
    } catch {
      offsets = ownOffset
    }
    zones.set(zone, offsets)
  }
  return offsets
}

/** Before that clocks kept odd seconds, and whoever types a year passes through the first centuries. */
const evenClocks = Date.UTC(1950, 0)

/** How far the shop's clock is ahead of this device's, which may stand in another zone. */
function lead(time: number): number {
  const zone = rootState.mergedConfigurationsData?.dateTime?.timezone
  if (!zone || !Number.isFinite(time)) return 0
  const known = Math.max(time, evenClocks)
  return offsetsIn(zone)(known) - ownOffset(known)
}

/** A date whose local day and hour on this device are those of the shop at that moment. */
export const asInShop = (time: number): Date => new Date(time + lead(time))

/** What the shop's clock shows now, also where this device's own is wrong. */
export const shopNow = (): Date => asInShop(shopClock.now())

/** The moment when the shop's clock shows what this date shows on this device. */
export function momentInShop(shown: Date): Date {
  const time = shown.getTime()
  // The clocks may have been put forward or back in between.
  return new Date(time - lead(time - lead(time)))
}
