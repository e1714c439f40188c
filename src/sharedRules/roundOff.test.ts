/*
 * Pins down how `roundOff` treats binary noise, halves, signs, NaN and an undefined method, as the
 * totals of bills and reports go through it.
 */
import { expect, it } from 'vitest'
import { roundOff } from './roundOff'

it.each([
  ['upward', 69.00000000000001, 69],
  ['upward', 69.01, 70],
  ['upward', -0.4, 0],
  ['downward', 223.99999999999997, 224],
  ['downward', -2.1, -3],
  ['round', 2.5, 3],
  ['round', 3.4999999999999996, 4],
  ['round', -2.5, -2],
  ['none', 1.005, 1.01],
  ['none', -1.005, -1.01],
  ['none', 8.325 * 3, 24.98],
  ['none', 1234.567, 1234.57],
  ['none', -0.001, 0],
  ['none', NaN, 0],
  [undefined, 488.345, 488.35],
])('rounds %s: %d → %d', (method, value, expected) => {
  // `toBe` tells -0 from 0, so -0.4 upward also proves that zero loses its sign.
  expect(roundOff(value, method)).toBe(expected)
})

it('keeps halves away from zero with the decimals that the shop shows', () => {
  expect([2.5, -2.5].map((value) => roundOff(value, 'none', 0))).toEqual([3, -3])
})
