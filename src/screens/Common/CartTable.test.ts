import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import CartTable, { type BillLine } from './CartTable.vue'

/** Each with its batch, as the server numbers them: lines move up when one goes. */
const cart = (...goods: string[]): BillLine[] =>
  goods.map((item, place) => {
    const [name, skuName] = item.split(' ') as [string, string]
    return { line: place + 1, name, skuName, price: 5, quantity: 1, discount: 0 }
  })

it.each<[string, string[], string]>([
  ['stays chosen when another batch above it goes', ['Zinc B2', 'Zinc B3', 'Balm C1'], 'Zinc B2'],
  ['stays chosen when one below it goes', ['Zinc B1', 'Zinc B2', 'Balm C1'], 'Zinc B2'],
  ['gives its place to the next one', ['Zinc B1', 'Zinc B3', 'Balm C1'], 'Zinc B3'],
])('a line %s', async (_, left, chosen) => {
  const lines = cart('Zinc B1', 'Zinc B2', 'Zinc B3', 'Balm C1')
  const table = mount(CartTable<BillLine>, { props: { lines } })
  await table.findAll('.bill-line')[1]!.trigger('click')
  await table.setProps({ lines: cart(...left) })
  const line = table.get('.chosen')
  expect(`${line.get('.full-name').text()} ${line.get('.about').text()}`).toBe(chosen)
})
