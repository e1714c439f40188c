import { rootState } from '@/state/rootState'

const minute = 60_000
const hour = 60 * minute

const clocks = new Map<string, Intl.DateTimeFormat | undefined>()

/** Undefined for a zone that this device does not know. */
function clockOf(timeZone: string): Intl.DateTimeFormat | undefined {
  if (!clocks.has(timeZone)) {
    const parts = {
      year: 'numeric',
      month: 'numeric',
      day: 'numeric',
      hour: 'numeric',
      minute: 'numeric',
    } as const
    try {
      clocks.set(timeZone, new Intl.DateTimeFormat('en', { timeZone, hourCycle: 'h23', ...parts }))
    } catch {
      clocks.set(timeZone, undefined)
    }
  }
  return clocks.get(timeZone)
}

/** By zone and hour: reports ask for the times of many thousand bills. */
const offsets = new Map<string, number>()

function offsetOf(zone: string, time: number): number | undefined {
  const clock = clockOf(zone)
  if (!clock) return undefined
  const start = Math.floor(time / hour) * hour
  const key = `${zone} ${start}`
  let offset = offsets.get(key)
  if (offset === undefined) {
    const shown = Object.fromEntries(
      clock.formatToParts(start).map(({ type, value }) => [type, Number(value)]),
    )
    offset = Date.UTC(shown.year!, shown.month! - 1, shown.day, shown.hour, shown.minute) - start
    offsets.set(key, offset)
  }
  return offset
}

/** How far the shop's clock is ahead of this device's, which may stand in another zone. */
function lead(time: number): number {
  const zone = rootState.mergedConfigurationsData?.dateTime?.timezone
  const offset = zone && Number.isFinite(time) ? offsetOf(zone, time) : undefined
  return offset === undefined ? 0 : offset + new Date(time).getTimezoneOffset() * minute
}

/** A date whose local day and hour on this device are those of the shop at that moment. */
export const asInShop = (time: number): Date => new Date(time + lead(time))

/** The moment when the shop's clock shows what this date shows on this device. */
export const momentInShop = (shown: Date): Date => new Date(shown.getTime() - lead(shown.getTime()))
