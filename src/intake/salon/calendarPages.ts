import dayjs, { type Dayjs } from 'dayjs'
import type { EventData } from './appointmentEvents'

export type CalendarView = 'month' | 'week' | 'day'

/** The days that a page shows: whole weeks but for a single day. */
export function daysOf(view: CalendarView, date: Date): Dayjs[] {
  const day = dayjs(date).startOf('day')
  if (view === 'day') return [day]
  const first = (view === 'month' ? day.startOf('month') : day).startOf('week')
  const last = (view === 'month' ? day.endOf('month') : day).endOf('week')
  return Array.from({ length: Math.round(last.diff(first, 'day', true)) }, (_, index) =>
    first.add(index, 'day'),
  )
}

/** "December 2026", "Dec 20 – 26, 2026", "December 25, 2026" */
export function titleOf(view: CalendarView, date: Date): string {
  const days = daysOf(view, date)
  if (view !== 'week') return dayjs(date).format(view === 'month' ? 'MMMM YYYY' : 'MMMM D, YYYY')
  const [first, last] = [days[0]!, days.at(-1)!]
  return `${first.format('MMM D')} – ${last.format(first.month() === last.month() ? 'D, YYYY' : 'MMM D, YYYY')}`
}

export const byStart = (events: readonly EventData[]): EventData[] =>
  events.toSorted((one, other) => one.start.getTime() - other.start.getTime())

/** By the day on which they begin, as `dayKey` names it. */
export function eventsByDay(events: readonly EventData[]): Map<string, EventData[]> {
  const days = new Map<string, EventData[]>()
  for (const event of byStart(events)) {
    const key = dayKey(event.start)
    const others = days.get(key)
    if (others) others.push(event)
    else days.set(key, [event])
  }
  return days
}

export const dayKey = (date: Date | Dayjs): string => dayjs(date).format('YYYY-MM-DD')

/** Quarters of an hour since midnight. */
const quarterOf = (date: Date, round: (value: number) => number) =>
  round((date.getHours() * 60 + date.getMinutes()) / 15)

export interface PlacedEvent {
  event: EventData
  from: number
  to: number
  /** Those at the same time stand side by side. */
  lane: number
  lanes: number
}

/** One day's events, in the order of their start. */
export function placeEvents(events: readonly EventData[]): PlacedEvent[] {
  const placed: PlacedEvent[] = []
  /** Where each lane of the present crowd is free again. */
  let free: number[] = []
  let crowd: PlacedEvent[] = []
  for (const event of events) {
    const from = quarterOf(event.start, Math.floor)
    const endsToday = dayKey(event.end) === dayKey(event.start)
    const to = Math.max(from + 1, endsToday ? quarterOf(event.end, Math.ceil) : 96)
    if (free.every((end) => end <= from)) [free, crowd] = [[], []]
    const lane = free.findIndex((end) => end <= from)
    const place = { event, from, to, lane: lane < 0 ? free.length : lane, lanes: 1 }
    free[place.lane] = to
    crowd.push(place)
    placed.push(place)
    for (const neighbour of crowd) neighbour.lanes = free.length
  }
  return placed
}

/** Events at the same time, too many to be read side by side. */
export interface Crowd {
  from: number
  to: number
  count: number
}

/** Takes out of a day's events those that stand with two others or more in a column of a week. */
export function gatherCrowds(places: readonly PlacedEvent[]): { places: PlacedEvent[]; crowds: Crowd[] } {
  const crowds: Crowd[] = []
  for (const { from, to, lanes } of places) {
    if (lanes < 3) continue
    const last = crowds.at(-1)
    if (last && from < last.to) Object.assign(last, { to: Math.max(to, last.to), count: last.count + 1 })
    else crowds.push({ from, to, count: 1 })
  }
  return { places: places.filter(({ lanes }) => lanes < 3), crowds }
}

export const openingHours = [9, 19] as const

/** The opening hours, and more where there are events before or after them. */
export const hoursOf = (
  places: readonly Pick<PlacedEvent, 'from' | 'to'>[],
): { first: number; last: number } => ({
  first: Math.min(openingHours[0], ...places.map(({ from }) => Math.floor(from / 4))),
  last: Math.max(openingHours[1], ...places.map(({ to }) => Math.ceil(to / 4))),
})
