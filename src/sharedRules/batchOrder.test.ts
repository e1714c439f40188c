/*
 * Runs one mixed set of batches through inSellingOrder, with expiry dates set relative to the
 * present so that the outcome does not age.
 */
import { expect, it } from 'vitest'
import { inSellingOrder } from './batchOrder'

it('offers what expires first, and neither what has expired nor what is empty before the rest', () => {
  // ISO strings in UTC sort as text just as they do in time, so plain < is enough.
  const isDayOver = (expiry?: string) => !!expiry && expiry < day(-1)
  const day = (days: number) => new Date(Date.now() + days * 86_400_000).toISOString()
  const batches = [
    { name: 'long gone', quantity: 0, expiry: day(-90) },
    { name: 'empty', quantity: 0, expiry: day(1) },
    { name: 'expired', quantity: 5, expiry: day(-2) },
    { name: 'undated', quantity: 5 },
    { name: 'later', quantity: 5, expiry: day(90) },
    { name: 'today', quantity: 1, expiry: day(0) },
    { name: 'oversold', quantity: -2 },
  ]
  // The ranks are 0 for the first three, 2 for expired, 3 for empty and oversold, 4 for long gone;
  // within a rank, undated comes last.
  expect(inSellingOrder(batches, isDayOver).map(({ name }) => name)).toEqual([
    ...['today', 'later', 'undated', 'expired', 'empty', 'oversold', 'long gone'],
  ])
})
