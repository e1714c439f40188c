import type { Customer } from '@/documents/person'
import { asInShop, momentInShop } from '@/frame/shopZone'

/** At midnight; a day that the month does not have rolls over into the next one. */
export const midnight = (date: Date, { months = 0, days = 0 } = {}): Date =>
  new Date(date.getFullYear(), date.getMonth() + months, date.getDate() + days)

export const endOfDay = (date: Date): Date => new Date(midnight(date, { days: 1 }).getTime() - 1)

/** The other day, at the time of day that was there before. */
export const atSameTime = (day: Date, before: Date | null = null): Date =>
  new Date(midnight(day).getTime() + (before ? before.getTime() - midnight(before).getTime() : 0))

/** The day that it was in the shop. */
const dateOf = (text?: string): Date | undefined => {
  const date = asInShop(Date.parse(text ?? ''))
  return Number.isNaN(date.getTime()) ? undefined : date
}

/** Whether the day of the year comes round between the two. Born on 29 February is born on 1 March in most years. */
export function comesRound(text: string | undefined, from: Date, to: Date): boolean {
  const date = dateOf(text)
  if (!date) return false
  const inYear = (year: number) => new Date(year, date.getMonth(), date.getDate())
  const thisYears = inYear(from.getFullYear())
  return (thisYears >= midnight(from) ? thisYears : inYear(from.getFullYear() + 1)) <= to
}

export const lastVisitOf = ({ lastTS }: Customer): number => (lastTS ? parseInt(lastTS) : NaN)

/** While the shop's clock showed something between the two. */
export const isWithin = (time: number, from: Date, to: Date): boolean =>
  time >= momentInShop(from).getTime() && time <= momentInShop(to).getTime()

/** Before the shop's clock showed that. */
export const isLastSeenBefore = (customer: Customer, shown: Date): boolean =>
  lastVisitOf(customer) < momentInShop(shown).getTime()

export type DayList = 'birthday' | 'anniversary' | 'bbc'

const isToday = (text: string | undefined, today: Date): boolean => {
  const date = dateOf(text)
  return date?.getMonth() === today.getMonth() && date.getDate() === today.getDate()
}

/** Who is written to today: who has their day, and who has not come for a month. */
export const dayLists: Record<DayList, (customer: Customer, today: Date) => boolean> = {
  birthday: ({ birth_date }, today) => isToday(birth_date, today),
  anniversary: ({ anniversary }, today) => isToday(anniversary, today),
  bbc: (customer, today) => isLastSeenBefore(customer, midnight(today, { months: -1 })),
}
