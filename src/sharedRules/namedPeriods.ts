/*
 * Turns one moment into pairs of days, both ends included. All are derived from the start of that
 * day, and since Dayjs objects do not change, pairs can share them.
 */
import type { Dayjs } from 'dayjs'

/** The first and the last day of each period, by its name. */
export function namedPeriods(now: Dayjs): Record<string, [Dayjs, Dayjs]> {
  const today = now.startOf('day')
  const month = today.startOf('month')
  const year = today.startOf('year')
  // The last millisecond of the month, whereas ends made from today are the start of their day.
  const endOfMonth = month.endOf('month')
  const lastMonth = month.subtract(1, 'month')
  const yesterday = today.subtract(1, 'day')
  // Today counts as one of the seven, hence 6: on the 15th the period starts on the 9th.
  return {
    Today: [today, today],
    'Today Last Year': [today.subtract(1, 'year'), today.subtract(1, 'year')],
    Yesterday: [yesterday, yesterday],
    'Last 7 Days': [today.subtract(6, 'days'), today],
    'This Month To Today': [month, today],
    'This Month': [month, endOfMonth],
    'This Month To Today Last Year': [month.subtract(1, 'year'), today.subtract(1, 'year')],
    'This Month Last Year': [month.subtract(1, 'year'), endOfMonth.subtract(1, 'year')],
    'Last Month': [lastMonth, lastMonth.endOf('month')],
    'This Year': [year, year.endOf('year')],
    'Last Year': [year.subtract(1, 'year'), year.subtract(1, 'day')],
    'All Time': [today.subtract(50, 'years'), today],
  }
}
