/*
 * Checks that four ways of writing one moment lead to the same day bounds and text, and that what
 * is no date gives neither.
 */
import { expect, it } from 'vitest'
import {
  getEndOfDayDateFormat,
  getFormattedDateForQuery,
  getFormattedDateForReportDisplay,
  getStartOfDayDateFormat,
} from './shopDates'

const afternoon = new Date(2026, 4, 14, 15, 0)
const start = new Date(2026, 4, 14).getTime()
const end = new Date(2026, 4, 14, 23, 59, 59, 999).getTime()

it.each([
  ['a date', afternoon],
  ['milliseconds', afternoon.getTime()],
  ['milliseconds as a text', String(afternoon.getTime())],
  ['an ISO text', afternoon.toISOString()],
])('finds the local day of %s', (_, value) => {
  expect([getStartOfDayDateFormat(value), getEndOfDayDateFormat(value)]).toEqual([start, end])
  expect(getFormattedDateForReportDisplay(value)).toBe('2026-05-14')
})

it('sets no bound for what is no date, or takes today where that is asked for', () => {
  for (const value of [undefined, null, '', 'soon']) {
    expect(getStartOfDayDateFormat(value)).toBeUndefined()
    expect(getFormattedDateForReportDisplay(value)).toBe('')
  }
  // Today stands in for the empty text only because the third argument is true; without it the
  // result is "", which getStartOfDayDateFormat turns into undefined.
  expect(getFormattedDateForQuery('', -1, true)).toBe(new Date().setHours(0, 0, 0, 0))
})
