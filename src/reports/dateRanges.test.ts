/*
 * Checks the named periods for fixed days, including days on which two names mean the same period.
 */
import dayjs from 'dayjs'
import { expect, it } from 'vitest'
import { dateRanges } from './dateRanges'

/**
 * The time is mid-afternoon, so whole days in the result cannot come from the time given.
 */
const rangesOn = (day: string) =>
  dateRanges(dayjs(`${day}T15:30:00`)).map(({ date, label }) => {
    const [start, end] = date.split('/')
    expect([start!.slice(11, 19), end!.slice(11, 19)]).toEqual(['00:00:00', '23:59:59'])
    return `${label}: ${start!.slice(0, 10)} ${end!.slice(0, 10)}`
  })

it('names the usual periods', () => {
  expect(rangesOn('2024-05-15')).toEqual([
    'Today: 2024-05-15 2024-05-15',
    'Today Last Year: 2023-05-15 2023-05-15',
    'Yesterday: 2024-05-14 2024-05-14',
    'Last 7 Days: 2024-05-09 2024-05-15',
    'This Month To Today: 2024-05-01 2024-05-15',
    'This Month: 2024-05-01 2024-05-31',
    'This Month To Today Last Year: 2023-05-01 2023-05-15',
    'This Month Last Year: 2023-05-01 2023-05-31',
    'Last Month: 2024-04-01 2024-04-30',
    'This Year: 2024-01-01 2024-12-31',
    'Last Year: 2023-01-01 2023-12-31',
    'All Time: 1974-05-15 2024-05-15',
  ])
})

it('lists the same days once, under the later name in the earlier place', () => {
  // On the first of a month "Today" and "This Month To Today" are the same day, so the later name
  // takes the first place.
  expect(rangesOn('2024-05-01').slice(0, 3)).toEqual([
    'This Month To Today: 2024-05-01 2024-05-01',
    'This Month To Today Last Year: 2023-05-01 2023-05-01',
    'Yesterday: 2024-04-30 2024-04-30',
  ])
  // 29 February has no counterpart in 2023 and becomes the 28th.
  expect(rangesOn('2024-02-29')[1]).toBe('Today Last Year: 2023-02-28 2023-02-28')
})
