import type { Customer } from '@/documents/person'
import { onShopClock } from '@/frame/writing/shopDates'
import { asInShop, momentInShop } from '@/frame/writing/shopZone'

/** The start of the day in the shop; one that the month does not have rolls over into the next month. */
export function midnight(time: Date, { months = 0, days = 0 } = {}): Date {
  const day = asInShop(time.getTime())
  return momentInShop(new Date(day.getFullYear(), day.getMonth() + months, day.getDate() + days))
}

export const endOfDay = (date: Date): Date => new Date(midnight(date, { days: 1 }).getTime() - 1)

/** This day, at the time of day that `before` has. */
export const atSameTime = (day: Date, before: Date | null = null): Date =>
  new Date(midnight(day).getTime() + (before ? before.getTime() - midnight(before).getTime() : 0))

/** Whether the day of the year comes round between the two. Born on 29 February is born on 1 March in most years. */
export function comesRound(text: string | undefined, from: Date, to: Date): boolean {
  const day = onShopClock(text)
  if (!day) return false
  const year = asInShop(from.getTime()).getFullYear()
  const inYear = (year: number) => momentInShop(new Date(year, day.month(), day.date()))
  const thisYears = inYear(year)
  return (thisYears >= midnight(from) ? thisYears : inYear(year + 1)) <= to
}

export const lastVisitOf = ({ lastTS }: Customer): number => (lastTS ? parseInt(lastTS) : NaN)

export const isWithin = (time: number, from: Date, to: Date): boolean =>
  time >= from.getTime() && time <= to.getTime()

export const isLastSeenBefore = (customer: Customer, time: Date): boolean =>
  lastVisitOf(customer) < time.getTime()

export type DayList = 'birthday' | 'anniversary' | 'bbc'

/** Who is written to today: who has their day, and who has not come for a month. */
export function dayLists(today: Date): Record<DayList, (customer: Customer) => boolean> {
  const now = asInShop(today.getTime())
  const monthAgo = midnight(today, { months: -1 })
  const isToday = (text: string | undefined) => {
    const day = onShopClock(text)
    return day?.month() === now.getMonth() && day.date() === now.getDate()
  }
  return {
    birthday: ({ birth_date }) => isToday(birth_date),
    anniversary: ({ anniversary }) => isToday(anniversary),
    bbc: (customer) => isLastSeenBefore(customer, monthAgo),
  }
}
