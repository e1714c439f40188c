/*
 * Checks the wider service: money from text, rounding, date patterns, keys of ids and lists
 * without repeats. Default settings are renewed before each test, because some tests change them
 * in the shared `rootState`.
 */
import { beforeEach, expect, it } from 'vitest'
import { defaultSettings } from '@/documents/defaultSettings'
import { rootState } from '@/state/rootState'
import { utilsSvc } from './utilsSvc'

beforeEach(() => {
  rootState.mergedConfigurationsData = defaultSettings()
})

it.each([
  ['-1234.5', 'Rs -1,234.50'],
  [' 12.5 kg', 'Rs 12.50'],
  ['abc', 'Rs 0.00'],
])('the text "%s" reads %s', (text, money) => expect(utilsSvc.to_currency(text)).toBe(money))

// 223.99999999999997 is 224 with a floating-point error, so rounding downward must not make it
// 223. The comma of "1,234.567" is removed before parsing, which would otherwise stop at 1.
it.each([
  [223.99999999999997, 'downward', 224],
  [-2.1, 'upward', -2],
  [2.5, 'round', 3],
  [-2.5, 'round', -2],
  ['1,234.567', 'none', 1234.57],
  [1.005, 'none', 1.01],
  [undefined, 'none', 0],
  ['abc', 'round', NaN],
])('rounds %s %s to %s', (value, method, rounded) =>
  expect(utilsSvc.numberRoundOffFormat(value, method)).toBe(rounded),
)

it('keeps as many decimals as the settings say', () => {
  rootState.mergedConfigurationsData!.numberFormat.decimalDigits = 0
  // Without a method halves go away from zero, so -2.5 gives -3, where "round" gives -2.
  expect([2.5, -2.5].map((value) => utilsSvc.numberRoundOffFormat(value))).toEqual([3, -3])
})

it('gives the pattern of dates and times', () => {
  rootState.mergedConfigurationsData!.dateTime.dateformat = 'DD-MM-YY'
  rootState.mergedConfigurationsData!.dateTime.timeformat = 'hh:mm:ss a'
  expect(utilsSvc.getDateTimeFormat()).toBe('dd-MM-yy hh:mm:ss a')
})

// Only the first underscore parts type and key, so "2_b" stays whole.
it.each([
  ['category_4', '4'],
  ['sale_2_b', '2_b'],
  ['unit', 0],
  ['_design/campaign', 0],
])('the key of %s is %j', (id, key) => expect(utilsSvc.getId(id)).toBe(key))

it('keeps a list of ids free of repeats', () => {
  const ids = [1, 2]
  utilsSvc.push1(ids, 2)
  utilsSvc.push1(ids, 3)
  utilsSvc.pop1(ids, 1)
  // 7 is not in the list, so nothing is removed.
  utilsSvc.pop1(ids, 7)
  expect(ids).toEqual([2, 3])
})
