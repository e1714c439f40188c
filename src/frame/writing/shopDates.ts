import dayjs, { type Dayjs } from 'dayjs'
import { rootState } from '@/state/rootState'
import { shopClock } from './shopClock'
import { asInShop, momentInShop } from './shopZone'

export type DateValue = Date | string | number | null | undefined

const hasZone = /:\d\d.*(Z|[+-]\d\d:?\d\d)$/

/**
 * The date as the shop's clock shows it, whatever the zone of this device: the day of a moment, too, such as an expiry
 * date. A text without a zone is what the clock shows; a number, or a text that holds only one, counts milliseconds.
 */
export function onShopClock(value: DateValue): Dayjs | undefined {
  if (value === undefined || value === null) return undefined
  const isCount = typeof value === 'string' && /^\s*-?\d+(\.\d+)?\s*$/.test(value)
  const date = dayjs(isCount ? Math.trunc(Number(value)) : value)
  if (!date.isValid()) return undefined
  const isShown = typeof value === 'string' && !isCount && !hasZone.test(value)
  return isShown ? date : dayjs(asInShop(date.valueOf()))
}

const patterns = () => {
  const { dateformat = 'YYYY-MM-DD', timeformat = 'HH:mm:ss' } =
    rootState.mergedConfigurationsData?.dateTime ?? {}
  return { dateformat, timeformat }
}

/** Written in a way that the settings don't change; "" where there is no date. */
export const shopClockText = (value: DateValue, pattern: string): string =>
  onShopClock(value)?.format(pattern) ?? ''

/** The shop's day at a moment, in its date format. */
export const getFormattedDateForReportDisplay = (value: DateValue): string =>
  shopClockText(value, patterns().dateformat)

/** A day that is on the shop's clock already, in the shop's date format. */
export const shownDay = (date: Date | Dayjs): string => dayjs(date).format(patterns().dateformat)

export const getFormattedDateTimeForReportDisplay = (value: DateValue): string => {
  const { dateformat, timeformat } = patterns()
  return shopClockText(value, `${dateformat} ${timeformat}`)
}

const edges = {
  [-1]: (shown: Dayjs) => shown.startOf('day'),
  0: (shown: Dayjs) => shown,
  1: (shown: Dayjs) => shown.endOf('day'),
}

/** Milliseconds of the moment itself (0), or of the start (-1) or end (1) of that day in the shop; "" where there is no date. */
export function getFormattedDateForQuery(
  value: DateValue,
  startEnd: -1 | 0 | 1,
  bDefaultToday = false,
): number | '' {
  const shown = onShopClock(bDefaultToday && !value ? shopClock.now() : value)
  return shown ? momentInShop(edges[startEnd](shown).toDate()).getTime() : ''
}

/** No number for what is no date: callers then set no bound. */
export const getStartOfDayDateFormat = (value: DateValue): number | undefined =>
  getFormattedDateForQuery(value, -1) || undefined

export const getEndOfDayDateFormat = (value: DateValue): number | undefined =>
  getFormattedDateForQuery(value, 1) || undefined

/** Such as that of an expiry date: what expires today may be sold until tonight. */
export const isDayOver = (value: DateValue): boolean =>
  (getEndOfDayDateFormat(value) ?? Infinity) < shopClock.now()

/** Milliseconds of a time that the server printed, which is the shop's, whatever zone this device is in. */
export const momentOfShop = (printed: string): number => momentInShop(dayjs(printed).toDate()).getTime()
