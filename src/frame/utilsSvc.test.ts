/*
 * Checks how amounts are written, how documents are copied and how a type is read from an id.
 * Money follows the settings in `rootState`, which are set back to the defaults before each test.
 */
import { reactive } from 'vue'
import { beforeEach, describe, expect, it } from 'vitest'
import { defaultSettings } from '@/documents/defaultSettings'
import { rootState } from '@/state/rootState'
import { utilsSvc } from './utilsSvc'

beforeEach(() => {
  rootState.mergedConfigurationsData = defaultSettings()
})

describe('money', () => {
  // Exact halves go up, 0.125 to 0.13 and -0.125 to -0.12. 1.005 is stored slightly below its half
  // and stays 1.00. -0.004 loses its minus sign along with its digits, and NaN or Infinity read as
  // zero.
  it.each([
    [1234567.891, 'Rs 1,234,567.89'],
    [-1234.5, 'Rs -1,234.50'],
    [-123456, 'Rs -123,456.00'],
    [0.125, 'Rs 0.13'],
    [-0.125, 'Rs -0.12'],
    [1.005, 'Rs 1.00'],
    [2.675, 'Rs 2.68'],
    [-0.004, 'Rs 0.00'],
    [999.995, 'Rs 1,000.00'],
    [NaN, 'Rs 0.00'],
    [Infinity, 'Rs 0.00'],
  ])('%s reads %s', (amount, money) => expect(utilsSvc.to_currency2(amount)).toBe(money))

  it('follows the separators and the side of the settings', () => {
    // Side 1 puts the symbol behind the amount, and the text '0' puts it in front.
    Object.assign(rootState.mergedConfigurationsData!, {
      thousandsSeparator: { value: '.' },
      decimalPoint: { value: ',' },
      currencySymbol: { value: '$ ' },
      currencySide: { value: 1 },
    })
    expect(utilsSvc.to_currency2(1234567.891)).toBe('1.234.567,89$ ')
    Object.assign(rootState.mergedConfigurationsData!, {
      thousandsSeparator: { value: '' },
      currencySide: { value: '0' },
    })
    expect(utilsSvc.to_currency2(1234567.891)).toBe('$ 1234567,89')
  })
})

it('copies a shown document to any depth', () => {
  const doc = reactive({ batches: [{ price: 5, expiry: new Date(0) }] })
  const copy = utilsSvc.clone(doc)
  // Changed after copying, so a copy that shared the inner objects would show 9.
  doc.batches[0]!.price = 9
  expect(copy).toEqual({ batches: [{ price: 5, expiry: new Date(0) }] })
})

it.each([
  ['category_4', 'category'],
  ['sale_2_b', 'sale'],
  ['unit', ''],
  ['_design/campaign', ''],
])('the type of %s is "%s"', (id, type) => expect(utilsSvc.getConfigType(id)).toBe(type))
