import dayjs from 'dayjs'
import { shopNow } from '@/frame/writing/shopZone'
import { namedPeriods } from '@/sharedRules/namedPeriods'

/** A period with a name: its first and last moment as the shop's clock shows them, joined by "/". */
export interface DateRange {
  date: string
  label: string
}

/** Of two names for the same days the later one stands, in the place of the earlier one. */
export function dateRanges(now = dayjs(shopNow())): DateRange[] {
  const labels = new Map<string, string>()
  for (const [label, [start, end]] of Object.entries(namedPeriods(now))) {
    labels.set([start, end.endOf('day')].map((shown) => shown.format()).join('/'), label)
  }
  return [...labels].map(([date, label]) => ({ date, label }))
}
