/*
 * Checks which line of the cart table is chosen after the list gets shorter. Each test clicks the
 * second line, hands over new lines and reads the marked one. The cases renumber their lines as
 * the server does, while the last test keeps the numbers, and the table has to cope with both.
 */
import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import CartTable, { type BillLine } from './CartTable.vue'

/** Each with its batch, as the server numbers them: lines move up when one goes. */
const cart = (...goods: string[]): BillLine[] =>
  goods.map((item, place) => {
    const [name, skuName] = item.split(' ') as [string, string]
    return { line: place + 1, name, skuName, price: 5, quantity: 1, discount: 0 }
  })

const bill = ['Zinc B1', 'Zinc B2', 'Zinc B3', 'Balm C1']

it.each<[string, string[], string[], string]>([
  ['stays chosen when another batch above it goes', bill, ['Zinc B2', 'Zinc B3', 'Balm C1'], 'Zinc B2'],
  ['stays chosen when one below it goes', bill, ['Zinc B1', 'Zinc B2', 'Balm C1'], 'Zinc B2'],
  ['gives its place to the next one', bill, ['Zinc B1', 'Zinc B3', 'Balm C1'], 'Zinc B3'],
  ['that has a twin above does so too', ['Zinc B1', 'Zinc B1', 'Balm C1'], ['Zinc B1', 'Balm C1'], 'Balm C1'],
])('a line %s', async (_, lines, left, chosen) => {
  const table = mount(CartTable<BillLine>, { props: { lines: cart(...lines) } })
  // Index 1 is 'Zinc B2' in `bill`, and the lower of the twins in the last case.
  await table.findAll('.bill-line')[1]!.trigger('click')
  await table.setProps({ lines: cart(...left) })
  const line = table.get('.chosen')
  expect(`${line.get('.full-name').text()} ${line.get('.about').text()}`).toBe(chosen)
})

it('stays with the chosen one of two alike lines when the other goes, where lines keep their numbers', async () => {
  const lines = cart('Zinc B1', 'Zinc B1', 'Balm C1')
  const table = mount(CartTable<BillLine>, { props: { lines } })
  await table.findAll('.bill-line')[1]!.trigger('click')
  // Numbers 2 and 3 are left, and the chosen line is still number 2 though it now stands first. A
  // choice kept by place would move to 'Balm'.
  await table.setProps({ lines: lines.slice(1) })
  expect(table.get('.chosen .full-name').text()).toBe('Zinc')
})
