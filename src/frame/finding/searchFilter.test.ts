/*
 * Checks which parts of a record the search reads, and that capitals make no difference.
 */
import { expect, it } from 'vitest'
import { searchFilter } from './searchFilter'

const slabs = [
  { _rev: '7-abc', $index: 7, name: 'Garments', rates: [{ max: 1000 }] },
  { _rev: '1-def', $index: 0, name: 'Shoes', rates: [{ max: 700 }], description: null },
]

// A 7 finds the rate 700, but neither the revision "7-abc" nor `$index` 7; null adds only empty
// text.
it.each([
  ['', ['Garments', 'Shoes']],
  ['GARM', ['Garments']],
  ['7', ['Shoes']],
  ['null', []],
])('searches every field that is shown: "%s"', (text, names) => {
  expect(searchFilter(slabs, text).map(({ name }) => name)).toEqual(names)
})

it('finds people by the whole name that lists show', () => {
  const people = [{ person: { last_name: 'Rao', first_name: 'Anu' } }, { person: { first_name: 'Anu' } }]
  expect(searchFilter(people, 'anu rao')).toEqual([people[0]])
})
