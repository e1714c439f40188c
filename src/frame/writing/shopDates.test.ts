/*
 * Feeds dates in several forms through the helpers of shopDates.ts and the calendar fields, and
 * expects the shop's day back. The first two tests compare with this device's own midnight; the
 * third sets a zone in the shared settings. It leaves those settings in rootState, so a test added
 * below it starts with them.
 */
import { expect, it } from 'vitest'
import { defaultSettings } from '@/documents/defaultSettings'
import { rootState } from '@/state/rootState'
import {
  getEndOfDayDateFormat,
  getFormattedDateForQuery,
  getFormattedDateForReportDisplay,
  getFormattedDateTimeForReportDisplay,
  getStartOfDayDateFormat,
} from './shopDates'
import { calendarText, calendarValue } from '../widgets/calendarText'

/**
 * Months count from 0, so 4 is May.
 */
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
  // With the flag set, an empty value stands for now, and -1 asks for the start of that day.
  expect(getFormattedDateForQuery('', -1, true)).toBe(new Date().setHours(0, 0, 0, 0))
})

it('keeps to the clock of the shop, whatever the zone of the device', () => {
  const settings = defaultSettings()
  settings.dateTime.timezone = 'Pacific/Kiritimati'
  rootState.mergedConfigurationsData = settings
  // 14 hours ahead of Greenwich.
  const evening = Date.UTC(2026, 4, 14, 10, 30)
  // 10:30 in Greenwich and 14 hours more make 00:30 on the 15th.
  expect(getFormattedDateTimeForReportDisplay(evening)).toMatch(/15.*00:30/)
  expect(getFormattedDateForReportDisplay(evening)).toMatch(/15/)
  // As devices in Kiritimati and elsewhere store the day that somebody picked, or imports write it.
  for (const day of ['2026-05-14T10:00:00.000Z', '2026-05-15'])
    expect(getFormattedDateForReportDisplay(day)).toMatch(/15/)
  const day = calendarValue('2026-05-15')
  expect(calendarText(day, 'date')).toBe('2026-05-15')
  // The 15th in that zone begins at 10:00 UTC on the 14th and ends one millisecond before 10:00
  // UTC on the 15th.
  const [from, to] = [Date.UTC(2026, 4, 14, 10), Date.UTC(2026, 4, 15, 10) - 1]
  expect([getStartOfDayDateFormat(day), getEndOfDayDateFormat(day)]).toEqual([from, to])
  const entered = calendarText(evening, 'datetime-local')
  expect(calendarValue(entered)?.getTime()).toBe(evening)

  // On its way to 1990.
  expect(calendarText(calendarValue('0019-03-01'), 'date')).toBe('0019-03-01')
  expect(calendarValue('123456-03-01')).toBeUndefined()

  settings.dateTime.timezone = 'Atlantis'
  // Intl refuses an unknown zone, so the device's own offset counts and the day starts at local
  // midnight.
  expect(getStartOfDayDateFormat('2026-05-15')).toBe(new Date(2026, 4, 15).getTime())
})
