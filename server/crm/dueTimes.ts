import dayjs, { type Dayjs } from 'dayjs'
import {
  firstSendingHour,
  isSendingHour,
  type ScheduledCampaign,
  type Timetable,
  type Wisher,
} from '@/documents/campaigns'
import type { Customer } from '@/documents/person'
import type { SettingsDocument } from '@/documents/settingsDocument'
import { onShopClock } from '../shopTime'

const atTime = (day: Dayjs, time: string, { dateTime }: SettingsDocument): number =>
  dayjs.tz(`${day.format('YYYY-MM-DD')} ${time}`, dateTime.timezone).valueOf()

/** When something that is due "now" really goes out. */
export function nextSendingTime(now: number, settings: SettingsDocument): number {
  const clock = onShopClock(now, settings)
  if (isSendingHour(clock.hour())) return now
  const day = clock.hour() < firstSendingHour ? clock : clock.add(1, 'day')
  return atTime(day, `0${firstSendingHour}:00`, settings)
}

/**
 * The sending times that have come since `since`, the oldest first. What fell due while the shop server was off, or at
 * night, is made up for until the end of the next day: later than that nobody wants it.
 */
export function dueTimes(
  timesOfDay: string[],
  since: number,
  now: number,
  settings: SettingsDocument,
  daysBack = 1,
): number[] {
  const today = onShopClock(now, settings)
  const days = Array.from({ length: daysBack + 1 }, (_, back) => today.subtract(back, 'day'))
  return days
    .flatMap((day) => timesOfDay.map((time) => atTime(day, time, settings)))
    .filter((time) => time > since && time <= now)
    .sort((one, other) => one - other)
}

/** "09:30" */
export const timesOfDay = ({ timeOfDayArr }: Timetable, settings: SettingsDocument): string[] =>
  timeOfDayArr.map((time) => onShopClock(time, settings).format('HH:mm'))

export function isSentOn(
  { startDate, endDate, dayOfWeekArr }: ScheduledCampaign,
  now: number,
  settings: SettingsDocument,
): boolean {
  const today = onShopClock(now, settings)
  return (
    dayOfWeekArr.includes(today.day()) &&
    !today.isBefore(onShopClock(startDate, settings), 'day') &&
    !today.isAfter(onShopClock(endDate, settings), 'day')
  )
}

/** How many days ahead of today a greeted customer's own day may be. */
function daysAhead({ onType, repeat, daysBefore, dayOfWeekArr }: Wisher, today: Dayjs): number[] {
  if (onType === 'true') return [0]
  if (repeat !== 'true') return [daysBefore]
  return dayOfWeekArr.includes(today.day()) ? Array.from({ length: daysBefore }, (_, index) => index + 1) : []
}

/** Who is greeted on the day of `now`. Born on 29 February is born on 1 March in most years. */
export function greetedOn(
  wisher: Wisher,
  customers: Customer[],
  now: number,
  settings: SettingsDocument,
): Customer[] {
  const today = onShopClock(now, settings)
  const days = daysAhead(wisher, today).map((ahead) => today.add(ahead, 'day'))
  return customers.filter((customer) => {
    const date = customer[wisher.type]
    if (!date) return false
    const own = onShopClock(date, settings)
    return days.some((day) => {
      const thisYears = new Date(Date.UTC(day.year(), own.month(), own.date()))
      return thisYears.getUTCMonth() === day.month() && thisYears.getUTCDate() === day.date()
    })
  })
}
