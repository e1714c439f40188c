/*
 * Checks which item a scanned code finds and which stock lines of that item carry the code. Four
 * items go into a local database once, before the cases run. A case then looks its item up with
 * itemWithCode and hands the same code on to labelledLines.
 */
import { beforeAll, expect, it } from 'vitest'
import { openLocalDatabases } from '@/testing/localDatabases'
import { startItemDataSvc } from '../itemDataSvc'
import { itemWithCode, labelledLines } from './readLabel'

/**
 * The keys of lines become the stock keys, and a nonempty attributes list marks the item as having
 * variants.
 */
const stored = (item_id: number, attributes: number[], lines: Record<string, object>, item_number = '') => ({
  _id: `item_${item_id}`,
  item_id,
  info: { name: `${item_id}`, item_number, attributes, hasVariants: attributes.length > 0 },
  batches: Object.fromEntries(
    Object.entries(lines).map(([stockKey, attributeInfo]) => [stockKey, { stockKey, attributeInfo }]),
  ),
})

beforeAll(async () => {
  startItemDataSvc()
  const maindb = [
    stored(3, [4, 1], { red: { 1: 2, 4: 3 }, redToo: { 4: '3', 1: '2' }, blue: { 1: 25, 4: 3 } }),
    stored(5, [], { old: {}, fresh: {} }),
    stored(8, [1, 2], { left: { 2: 5 } }),
    stored(9, [], { milk: {} }, '0000512345678'),
  ]
  await openLocalDatabases({ maindb })
})

it.each([
  ['its variant, whatever batch', '0000302030000', 3, 'red redToo'],
  ['with a check digit, too', '00003250300007', 3, 'blue'],
  ['no other variant than its own', '0000303030000', 3, ''],
  ['every batch of goods without variants', '0000500000000', 5, 'old fresh'],
  ['what was left of a variant when an attribute was deleted', '0000805000000', 8, 'left'],
  ['no item by the first digits of another barcode', '0000500275287', undefined, ''],
  ['the item whose own number looks like a label', '0000512345678', 9, ''],
])('a label names %s', (_case, code, id, lines) => {
  // In 0000302030000, 00003 is the item, 02 the value of attribute 1 and 03 that of attribute 4,
  // although the item lists them as 4, 1.
  const item = itemWithCode(code)
  expect(item?.item_id).toBe(id)
  const named = item ? labelledLines(code, item) : []
  expect(named.map(({ stockKey }) => stockKey).join(' ')).toBe(lines)
})
