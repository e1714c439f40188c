import { reactive } from 'vue'
import { beforeEach, describe, expect, it } from 'vitest'
import { defaultSettings } from '@/documents/defaultSettings'
import { rootState } from '@/state/rootState'
import { utilsSvc } from './utilsSvc'

beforeEach(() => {
  rootState.mergedConfigurationsData = defaultSettings()
})

describe('money', () => {
  it.each([
    ['1234567.891', 'Rs 1,234,567.89'],
    ['-1234.5', 'Rs -1,234.50'],
    ['-123456', 'Rs -123,456.00'],
    ['0.125', 'Rs 0.13'],
    ['-0.125', 'Rs -0.12'],
    ['1.005', 'Rs 1.00'],
    ['2.675', 'Rs 2.68'],
    ['-0.004', 'Rs 0.00'],
    ['999.995', 'Rs 1,000.00'],
    [' 12.5 kg', 'Rs 12.50'],
    ['abc', 'Rs 0.00'],
    ['Infinity', 'Rs 0.00'],
  ])('%s reads %s', (text, money) => expect(utilsSvc.to_currency(text)).toBe(money))

  it('follows the separators and the side of the settings', () => {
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
  expect([2.5, -2.5].map((value) => utilsSvc.numberRoundOffFormat(value))).toEqual([3, -3])
})

it('gives the pattern of dates and times', () => {
  rootState.mergedConfigurationsData!.dateTime.dateformat = 'DD-MM-YY'
  rootState.mergedConfigurationsData!.dateTime.timeformat = 'hh:mm:ss a'
  expect(utilsSvc.getDateTimeFormat()).toBe('dd-MM-yy hh:mm:ss a')
})

it.each([
  ['category_4', 'category', '4'],
  ['sale_2_b', 'sale', '2_b'],
  ['unit', '', 0],
  ['_design/campaign', '', 0],
])('takes %s apart', (id, type, key) => {
  expect(utilsSvc.getConfigType(id)).toBe(type)
  expect(utilsSvc.getId(id)).toBe(key)
})

it('copies a shown document to any depth', () => {
  const doc = reactive({ batches: [{ price: 5, expiry: new Date(0) }] })
  const copy = utilsSvc.clone(doc)
  doc.batches[0]!.price = 9
  expect(copy).toEqual({ batches: [{ price: 5, expiry: new Date(0) }] })
})

it('keeps a list of ids free of repeats', () => {
  const ids = [1, 2]
  utilsSvc.push1(ids, 2)
  utilsSvc.push1(ids, 3)
  utilsSvc.pop1(ids, 1)
  utilsSvc.pop1(ids, 7)
  expect(ids).toEqual([2, 3])
})
