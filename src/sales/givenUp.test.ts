/*
 * Checks which sentences differencesTo makes from a cart and the bill as it was opened, and how
 * many of them.
 */
import { expect, it } from 'vitest'
import type { CartLine } from '@/documents/openSale'
import { differencesTo } from './givenUp'

const milk = { item_id: 1, stockKey: 'a', name: 'Milk', quantity: 2, price: 20, discounted_total: 40 }
const phone = { item_id: 2, stockKey: 'a', name: 'Phone', quantity: 1, serialnumber: 'F1' }

it.each([
  ['nothing', {}, {}, []],
  ['fewer', { quantity: 1 }, {}, ['without 1 Milk']],
  ['another batch', { stockKey: 'b' }, {}, [/^2 Milk for /]],
  ['another unit', {}, { serialnumber: 'F2' }, [/^1 Phone for /]],
])('tells what has become of a bill: %s', (_, ofMilk, ofPhone, told) => {
  const cart = [
    { ...milk, ...ofMilk },
    { ...phone, ...ofPhone },
  ] as CartLine[]
  const differences = differencesTo({ cart }, { cart: [milk, phone] as CartLine[] })
  expect(differences).toEqual(told.map((text) => expect.stringMatching(text)))
})

it('tells of portions that were put together at one price', () => {
  const portion = (quantity: number, price: number) => ({ ...milk, quantity, price }) as CartLine
  const opened = { cart: [portion(0.2, 12), portion(0.1, 10)] }
  // In binary, 0.2 + 0.1 comes out slightly above 0.3. Without rounding, the merged line would
  // pass for what is left of the old portion at 10, and the merge would go untold.
  expect(differencesTo({ cart: [portion(0.3, 10)] }, opened)).toHaveLength(1)
})
