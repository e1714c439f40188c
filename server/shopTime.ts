import dayjs from 'dayjs'
import timezone from 'dayjs/plugin/timezone'
import utc from 'dayjs/plugin/utc'
import type { SettingsDocument } from '@/documents/settingsDocument'

dayjs.extend(utc)
dayjs.extend(timezone)

/** A moment as the shop's clock shows it, in the patterns that the owner chose. */
export function printedTime(time: number, { dateTime }: SettingsDocument): string {
  const { dateformat, timeformat, timezone } = dateTime
  return dayjs(time).tz(timezone).format(`${dateformat} ${timeformat}`)
}

/** The moment that a request names, or now. */
export function timeFrom(text: unknown): number {
  const time = typeof text === 'number' ? text : Date.parse(String(text ?? ''))
  return Number.isFinite(time) ? time : Date.now()
}
