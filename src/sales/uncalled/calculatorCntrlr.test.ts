/*
 * Feeds rows of keys, separated by spaces, to a new calculator each time and compares the final
 * display.
 */
import { expect, it } from 'vitest'
import { calculatorCntrlr, type OperationKey } from './calculatorCntrlr'

it.each([
  ['1 2 + 3 =', '15'],
  ['2 + 3 * 4 =', '20'],
  ['8 + 2 = =', '12'],
  ['1 0 0 /100 1 0 = =', '81'],
  ['5 * 0 +', '0'],
  ['5 - 5 = =', '-5'],
  ['5 * =', '0'],
  ['7 =', '0'],
  ['8 + 2 = C 5 =', '0'],
  ['1 . 2 . 5 + 1 =', '2.25'],
  ['0 / 0 = =', '0'],
])('%s shows %s', (keys, shown) => {
  const calculator = calculatorCntrlr()
  for (const key of keys.split(' ')) {
    // The length matters: '/100' ends in a digit too, but is an operation and has to reach
    // `operate`.
    if (/\d$/.test(key) && key.length === 1) calculator.updateOutput(key)
    else if (key === '.') calculator.updateDot()
    else if (key === '=') calculator.calculate()
    else if (key === 'C') calculator.clear()
    else calculator.operate(key as OperationKey)
  }
  expect(calculator.output).toBe(shown)
})
