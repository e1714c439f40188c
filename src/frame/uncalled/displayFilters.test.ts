/*
 * Feeds the display filters plain values and compares what a list or report would show. Most cases
 * sit on an edge: halves, negative numbers, values of the wrong type, positions that are no
 * number. Only the report cells depend on settings, which their table puts into the shared
 * rootState before each call.
 */
import { describe, expect, it } from 'vitest'
import { defaultSettings } from '@/documents/defaultSettings'
import { rootState } from '@/state/rootState'
import {
  dateTimeDisplay,
  decimalsLimitFilter,
  matchAccessLevel,
  pagination,
  rptFilter,
  startFrom,
  stringLimitFilter,
  unique,
} from './displayFilters'

it.each([
  [12, undefined, 12],
  [5.5, undefined, '5.50'],
  [12.345, undefined, '12.35'],
  [12.345, 0, '12'],
  [0.125, undefined, '0.13'],
  [-0.125, undefined, '-0.13'],
  [-0.001, undefined, '0.00'],
  ['12.5', undefined, undefined],
])('writes %s with %s decimals as %s', (value, decimals, expected) => {
  expect(decimalsLimitFilter(value, decimals)).toBe(expected)
})

describe('a report cell', () => {
  it.each([
    [0, 'upward', 0],
    [7, 'upward', 7],
    [7.25, 'upward', 8],
    [7.25, 'downward', 7],
    [7.25, 'round', 7],
    [7.25, 'none', 7.3],
    ['Paracetamol 500', 'none', 'Paracetamo'],
    [[7.25], 'none', undefined],
  ])('shows %s, rounded %s, as %s', (value, roundOffMethod, expected) => {
    // One decimal instead of the usual two shows that the setting is used: 7.25 becomes 7.3. Zero
    // and whole numbers return before the rounding rule is read, and an array is neither number
    // nor text, so it gives undefined.
    const numberFormat = { ...defaultSettings().numberFormat, roundOffMethod, decimalDigits: 1 }
    rootState.mergedConfigurationsData = { ...defaultSettings(), numberFormat }
    expect(rptFilter(value)).toBe(expected)
  })

  it('keeps two decimals while no settings are in force', () => {
    expect(rptFilter(7.255)).toBe(7.26)
  })
})

it('cuts names, and nothing else, to ten characters', () => {
  expect([stringLimitFilter('Venkateswarlu'), stringLimitFilter(12)]).toEqual(['Venkateswa', undefined])
})

// Runs of spaces shrink to one and only the first becomes a line break, so "2:07 PM" keeps its
// own.
it.each([
  ['2026-03-05T14:07:00', undefined, '3/5/26\n2:07 PM'],
  ['2026-03-05T14:07:00', 'yyyy-MM-dd  HH:mm', '2026-03-05\n14:07'],
  ['soon', undefined, undefined],
])('shows the moment %s in the format %s', (value, format, expected) => {
  expect(dateTimeDisplay(value, format)).toBe(expected)
})

it('gives the rows from a position on', () => {
  const rows = [1, 2, 3, 4, 5]
  expect(startFrom(rows, '2')).toEqual([3, 4, 5])
  // A start that is no number counts as 0, and a negative one counts from the end, as slice does.
  expect(startFrom(rows, 'second')).toEqual(rows)
  expect(startFrom(rows, -1)).toEqual([5])
  expect(startFrom(undefined, 2)).toBeUndefined()
  // pagination parses leading digits, so "3rd" means 3, where startFrom alone would fall back to
  // 0.
  expect(pagination(rows, '3rd')).toEqual([4, 5])
})

it('opens a list from a total of 300 on', () => {
  const withTotal = (total: number) => Object.assign([1], { total })
  expect([299, 300].map((total) => matchAccessLevel(withTotal(total)))).toEqual([[], [1]])
})

it('counts the rows of each value', () => {
  const rows = ['A', 'B', 'A', null].map((category) => ({ category }))
  expect(unique(rows, 'category')).toEqual({ A: 2, B: 1 })
})
