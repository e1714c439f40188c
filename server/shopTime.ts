import dayjs from 'dayjs'
import timezone from 'dayjs/plugin/timezone'
import utc from 'dayjs/plugin/utc'
import type { SettingsDocument } from '@/documents/settingsDocument'

dayjs.extend(utc)
dayjs.extend(timezone)

/** A moment in the shop's own time zone. */
export const onShopClock = (time: dayjs.ConfigType, { dateTime }: SettingsDocument) =>
  dayjs(time).tz(dateTime.timezone)

/** A moment as the shop's clock shows it, in the patterns that the owner chose unless another is asked for. */
export function printedTime(time: number, settings: SettingsDocument, pattern?: string): string {
  const { dateformat, timeformat } = settings.dateTime
  return onShopClock(time, settings).format(pattern ?? `${dateformat} ${timeformat}`)
}

/** Written so that the order of the texts is that of the clock: times of tables, orders and reservations. */
export const localTime = (time: number, settings: SettingsDocument): string =>
  printedTime(time, settings, 'YYYY-MM-DD HH:mm:ss')

/** The day alone, as the owner chose to write it. */
export const printedDay = (time: number, settings: SettingsDocument): string =>
  printedTime(time, settings, settings.dateTime.dateformat)

/** The moment that a request names, in milliseconds or as a date's text. */
export function timeFrom(text: unknown, otherwise = Date.now()): number {
  const isNumber = typeof text === 'number' || /^\d{9,}$/.test(String(text))
  const time = isNumber ? Number(text) : Date.parse(String(text ?? ''))
  return Number.isFinite(time) ? time : otherwise
}
