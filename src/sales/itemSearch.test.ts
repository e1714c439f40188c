import { expect, it } from 'vitest'
import { readLabel } from '@/items/labels/readLabel'
import { labelledBatches, numberKey } from './itemSearch'

it.each([
  ['0000123', undefined, '123'],
  ['00001239', undefined, '123'],
  ['00003020304057', { itemId: 3, valueCodes: [2, 3, 4, 5] }, '302030405'],
  ['12 in 1 syrup ', undefined, '12 in 1 syrup '],
  ['123456', undefined, '123456'],
])('reads "%s"', (text, code, key) => {
  expect(readLabel(text)).toEqual(code)
  expect(numberKey(text)).toBe(key)
})

it.each([
  ['its only stock line', ['x'], [], 'x'],
  ['every batch of goods without variants', ['x', 'y'], [], 'x y'],
  [
    'the variant, whatever batch',
    ['1_2_4_3', '1_2_4_3_99', '1_25_4_3', '11_2_4_3'],
    [4, 1],
    '1_2_4_3 1_2_4_3_99',
  ],
])('a label finds %s', (_, stockKeys, attributes, found) => {
  const label = readLabel(attributes.length ? '0000302030000' : '0000300000000')!
  const batches = stockKeys.map((stockKey) => ({ stockKey }))
  expect(
    labelledBatches(label, batches, attributes)
      .map(({ stockKey }) => stockKey)
      .join(' '),
  ).toBe(found)
})
