import dayjs, { type Dayjs } from 'dayjs'
import timezone from 'dayjs/plugin/timezone'
import utc from 'dayjs/plugin/utc'
import { rootState } from '@/state/rootState'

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

/** In the shop's date format; "" where there is no date. */
export const getFormattedDateForReportDisplay = (value: DateValue): string =>
  textOf(value, patterns().dateformat)

export const getFormattedDateTimeForReportDisplay = (value: DateValue): string => {
  const { dateformat, timeformat } = patterns()
  return textOf(value, `${dateformat} ${timeformat}`)
}

const edges = {
  [-1]: (moment: Dayjs) => moment.startOf('day'),
  0: (moment: Dayjs) => moment,
  1: (moment: Dayjs) => moment.endOf('day'),
}

/** Milliseconds of the moment itself (0), or of the start (-1) or end (1) of its local day; "" where there is no date. */
export function getFormattedDateForQuery(
  value: DateValue,
  startEnd: -1 | 0 | 1,
  bDefaultToday = false,
): number | '' {
  const date = bDefaultToday && !value ? new Date() : value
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
