import { expect, it } from 'vitest'
import { searchFilter } from './searchFilter'

const slabs = [
  { _rev: '7-abc', $index: 7, name: 'Garments', rates: [{ max: 1000 }] },
  { _rev: '1-def', $index: 0, name: 'Shoes', rates: [{ max: 700 }], description: null },
]

it.each([
  ['', ['Garments', 'Shoes']],
  ['GARM', ['Garments']],
  ['7', ['Shoes']],
  ['null', []],
])('searches every field that is shown: "%s"', (text, names) => {
  expect(searchFilter(slabs, text).map(({ name }) => name)).toEqual(names)
})
