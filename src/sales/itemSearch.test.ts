/*
 * Checks numberKey with digit texts of three lengths that get shortened, and with texts that come
 * back unchanged.
 */
import { expect, it } from 'vitest'
import { numberKey } from './itemSearch'

it.each([
  ['0000123', '123'],
  ['00001239', '123'],
  ['00003020304057', '302030405'],
  ['12 in 1 syrup ', '12 in 1 syrup '],
  ['123456', '123456'],
])('looks through numbers for "%s" as %s', (text, key) => {
  expect(numberKey(text)).toBe(key)
})
