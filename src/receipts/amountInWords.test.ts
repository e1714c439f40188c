/*
 * Converts sample amounts and compares the exact text, including the blank that follows the last
 * word.
 */
import { expect, it } from 'vitest'
import { convertNumberToWords } from './amountInWords'

// Commas and paise are dropped before converting. 121 gets "and" since its last two digits exceed
// 20 and do not end in 0, unlike 105, 115 and 120.
it.each([
  [0, ''],
  [99.99, 'Ninety Nine '],
  ['1,23,456.78', 'One Lakhs Twenty Three Thousand Four Hundred and Fifty Six '],
  [121, 'One Hundred and Twenty One '],
  [105, 'One Hundred Five '],
  [115, 'One Hundred Fifteen '],
  [120, 'One Hundred Twenty '],
  [10500, 'Ten Thousand Five Hundred '],
  [110000, 'One Lakhs Ten Thousand '],
  [100000000, 'Ten Crores '],
  [12345678, 'One Crores Twenty Three Lakhs Forty Five Thousand Six Hundred and Seventy Eight '],
  [1000000000, ''],
])('writes %s in words', (amount, words) => {
  expect(convertNumberToWords(amount)).toBe(words)
})
