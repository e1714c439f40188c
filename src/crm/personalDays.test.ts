/*
 * Checks which days count for the personal lists: whether a yearly day falls into a span of dates,
 * and who is listed on a given day for a birthday or a long absence. Small helpers turn plain date
 * texts into customers and into midnights on the device's clock. The tests about time zones first
 * put settings for `Asia/Kolkata` into the shared `rootState`.
 */
import { describe, expect, it } from 'vitest'
import { defaultSettings } from '@/documents/defaultSettings'
import type { Customer } from '@/documents/person'
import { rootState } from '@/state/rootState'
import { comesRound, dayLists, midnight } from './personalDays'

/**
 * Without a zone the text is read as local time and then written in UTC, so east of Greenwich the
 * stored text bears the day before.
 */
const born = (date: string) => ({ birth_date: new Date(`${date}T00:00`).toISOString() }) as Customer
const seen = (time: string) => ({ lastTS: String(new Date(time).getTime()) }) as Customer
const day = (text: string) => new Date(`${text}T00:00`)

// The first span crosses the new year: 3 January 2026 lies before it, so 2027 is tried and fits,
// while 27 December is next due in December 2027, too late. 29 February counts as 1 March in 2026,
// but 2028 has the day itself, so a span from 1 March misses it.
it.each([
  ['1990-01-03', '2026-12-28', '2027-01-04', true],
  ['1990-12-27', '2026-12-28', '2027-01-04', false],
  ['1990-12-28', '2026-12-28', '2027-01-04', true],
  ['1992-02-29', '2026-03-01', '2026-03-01', true],
  ['1992-02-29', '2028-03-01', '2028-03-02', false],
  ['1990-06-05', '2020-06-06', '2026-01-01', true],
  ['', '2026-01-01', '2026-12-31', false],
])('finds the day of %s between %s and %s: %s', (date, from, to, isFound) => {
  // An empty date is passed on as it is, because `toISOString` in `born` would throw for an
  // invalid date.
  expect(comesRound(date && born(date).birth_date, day(from), day(to))).toBe(isFound)
})

it('goes by the day in the shop, whatever the zone of the device', () => {
  const settings = (rootState.mergedConfigurationsData = defaultSettings())
  settings.dateTime.timezone = 'Asia/Kolkata'
  // There 15 May has begun, and that is how its devices store the day.
  const today = new Date('2026-05-14T19:00Z')
  // The shop is 5:30 ahead of UTC: 19:00Z is 00:30 on 15 May there, and 18:30Z is the midnight
  // before it.
  expect(dayLists(today).birthday({ birth_date: '1990-05-14T18:30:00.000Z' } as Customer)).toBe(true)
  expect(midnight(today)).toEqual(new Date('2026-05-14T18:30Z'))
})

describe('the lists of a day', () => {
  it('have who was born on it', () => {
    const isListed = (today: string) => dayLists(day(today)).birthday(born('1992-02-29'))
    expect([isListed('2028-02-29'), isListed('2026-03-01'), isListed('2028-02-28')]).toEqual([
      true,
      false,
      false,
    ])
    expect(dayLists(day('2026-01-01')).birthday({} as Customer)).toBe(false)
  })

  it('have who was not seen for a month, which rolls over where the month before is shorter', () => {
    const today = day('2026-03-31')
    // February 2026 has 28 days, so its 31st becomes 3 March.
    expect(midnight(today, { months: -1 })).toEqual(day('2026-03-03'))
    const times = ['2026-03-02T23:59', '2026-03-03T00:00']
    expect(times.map((time) => dayLists(today).bbc(seen(time)))).toEqual([true, false])
    // Without `lastTS` the last visit is NaN, which is not before any time.
    expect(dayLists(today).bbc({} as Customer)).toBe(false)
  })

  it('count the days of the shop, whatever the zone of the device', () => {
    const settings = (rootState.mergedConfigurationsData = defaultSettings())
    settings.dateTime.timezone = 'Asia/Kolkata'
    const isListed = (lastTS: number) =>
      dayLists(day('2026-03-31')).bbc({ lastTS: String(lastTS) } as Customer)
    const midnightInShop = Date.parse('2026-03-03T00:00+05:30')
    // One millisecond before midnight in the shop is still the day before, and midnight itself is
    // not.
    expect([isListed(midnightInShop - 1), isListed(midnightInShop)]).toEqual([true, false])
    rootState.mergedConfigurationsData = undefined
  })
})
