import dayjs, { type Dayjs } from 'dayjs'
import timezone from 'dayjs/plugin/timezone'
import utc from 'dayjs/plugin/utc'
import { rootState } from '@/state/rootState'
import { asInShop, momentInShop } from './shopZone'

dayjs.extend(utc)
dayjs.extend(timezone)

export type DateValue = Date | string | number | null | undefined

/** A number, or a text that holds only one, counts milliseconds. */
function momentOf(value: Exclude<DateValue, null | undefined>): Dayjs | undefined {
  const isCount = typeof value === 'string' && /^\s*-?\d+(\.\d+)?\s*$/.test(value)
  const moment = dayjs(isCount ? Math.trunc(Number(value)) : value)
  return moment.isValid() ? moment : undefined
}

const isMissing = (value: DateValue): value is null | undefined => value === undefined || value === null

function textOf(value: DateValue, pattern: string): string {
  return isMissing(value) ? '' : (momentOf(value)?.format(pattern) ?? '')
}

const patterns = () => {
  const { dateformat = 'YYYY-MM-DD', timeformat = 'HH:mm:ss' } =
    rootState.mergedConfigurationsData?.dateTime ?? {}
  return { dateformat, timeformat }
}

/** Such as the time of a sale: on the shop's clock, whatever the zone of this device. */
const onShopClock = (value: DateValue): DateValue => {
  const time = typeof value === 'number' ? value : isMissing(value) ? undefined : momentOf(value)?.valueOf()
  return time === undefined ? undefined : asInShop(time)
}

/** A moment on the shop's clock, written in a way that the settings don't change. */
export const shopClockText = (value: DateValue, pattern: string): string =>
  textOf(onShopClock(value), pattern)

/** A day without a time, such as an expiry date, in the shop's date format; "" where there is no date. */
export const getFormattedDateForReportDisplay = (value: DateValue): string =>
  textOf(value, patterns().dateformat)

/** The shop's day at a moment. */
export const getFormattedDayForReportDisplay = (value: DateValue): string =>
  textOf(onShopClock(value), patterns().dateformat)

export const getFormattedDateTimeForReportDisplay = (value: DateValue): string => {
  const { dateformat, timeformat } = patterns()
  return textOf(onShopClock(value), `${dateformat} ${timeformat}`)
}

const edges = {
  [-1]: (day: Dayjs) => momentInShop(day.startOf('day').toDate()),
  0: (moment: Dayjs) => moment,
  1: (day: Dayjs) => momentInShop(day.endOf('day').toDate()),
}

/** Milliseconds of the moment itself (0), or of the start (-1) or end (1) of that day in the shop; "" where there is no date. */
export function getFormattedDateForQuery(
  value: DateValue,
  startEnd: -1 | 0 | 1,
  bDefaultToday = false,
): number | '' {
  const date = bDefaultToday && !value ? asInShop(Date.now()) : value
  const moment = isMissing(date) ? undefined : momentOf(date)
  return moment ? edges[startEnd](moment).valueOf() : ''
}

/** No number for what is no date: callers then set no bound. */
export const getStartOfDayDateFormat = (value: DateValue): number | undefined =>
  getFormattedDateForQuery(value, -1) || undefined

export const getEndOfDayDateFormat = (value: DateValue): number | undefined =>
  getFormattedDateForQuery(value, 1) || undefined

/** Milliseconds of a time that the server printed, which is the shop's, whatever zone this device is in. */
export const momentOfShop = (printed: string): number =>
  dayjs.tz(printed, rootState.mergedConfigurationsData?.dateTime.timezone).valueOf()
