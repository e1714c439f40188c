import dayjs from 'dayjs'
import timezone from 'dayjs/plugin/timezone'
import utc from 'dayjs/plugin/utc'
import type { SettingsDocument } from '@/documents/settingsDocument'

dayjs.extend(utc)
dayjs.extend(timezone)

/** A moment as the shop's clock shows it, in the patterns that the owner chose unless another is asked for. */
export function printedTime(time: number, { dateTime }: SettingsDocument, pattern?: string): string {
  const { dateformat, timeformat, timezone } = dateTime
  return dayjs(time)
    .tz(timezone)
    .format(pattern ?? `${dateformat} ${timeformat}`)
}

/** The moment that a request names. */
export function timeFrom(text: unknown, otherwise = Date.now()): number {
  const time = typeof text === 'number' ? text : Date.parse(String(text ?? ''))
  return Number.isFinite(time) ? time : otherwise
}
