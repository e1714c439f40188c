/*
 * Checks how a quantity is spread over stock lines, and how a change of several items is held
 * back, sent and cleared. The first cases run stockUtils on made-up lines; the later ones work on
 * a practice shop and watch the server call or the popups.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { itemsServerApis } from '@/api/itemsServerApis'
import type { Batch } from '@/documents/item'
import { openPopups } from '@/frame/dialogs/popups'
import { rootState } from '@/state/rootState'
import { createScope } from '@/state/scope'
import { eventually } from '@/testing/localDatabases'
import { usePracticeShop } from '@/testing/practiceShop'
import { itemDataSvc, startItemDataSvc } from '../itemDataSvc'
import type { ItemRecord } from '../itemRecords'
import { stockUtils } from './stockUtils'
import { allocationOf, updateStockCntrlr } from './updateStockCntrlr'

const item = { _id: 'item_1', item_id: 1, baseUnitId: 2 } as ItemRecord
/**
 * The place in the list serves as stockKey, so results read as pairs of place and quantity.
 */
const linesOf = (...quantities: number[]) => ({
  batches: quantities.map((quantity, place) => ({ stockKey: `${place}`, quantity }) as Batch),
})
const allocate = (quantities: number[], quantity: number, overdraws = true) =>
  stockUtils
    .getBatchesList(item, linesOf(...quantities), quantity, overdraws, ['item_id'], ['stockKey'])
    .map((line) => [Number(line.stockKey), line.quantity])

// Each row has the stock held, the quantity wanted and what is taken. 9 from 2, 0, 5, 10 takes 2,
// skips the empty line, takes 5 and then the last 2. 10 from 3 and 4 leaves 3 over, which joins
// the last line's 4 to make 7. 8 from 5 and 0 gives the skipped last line an entry of its own with
// 3.
it.each([
  [
    [2, 0, 5, 10],
    9,
    [
      [0, 2],
      [2, 5],
      [3, 2],
    ],
  ],
  [[4, 6], 4, [[0, 4]]],
  [
    [3, 4],
    10,
    [
      [0, 3],
      [1, 7],
    ],
  ],
  [
    [5, 0],
    8,
    [
      [0, 5],
      [1, 3],
    ],
  ],
  [[-2], 1, [[0, 1]]],
  [[5], 0, []],
  [[], 5, []],
  [
    [0.1, 0.2, 1],
    0.3,
    [
      [0, 0.1],
      [1, 0.2],
    ],
  ],
])('takes from lines that hold %o: %d', (quantities, quantity, taken) => {
  expect(allocate(quantities, quantity)).toEqual(taken)
})

it('fails where nothing may be taken that is not there', () => {
  // 5 of the 7 are found; the 2 left over raise the error, which carries the item's _id.
  expect(() => allocate([5, 0], 7, false)).toThrow('<item_1>')
})

describe('the stock update', () => {
  usePracticeShop(startItemDataSvc, 'retail')
  const itemOf = (name: string) => itemDataSvc.getAllItems().find((other) => other.name === name)!

  beforeEach(() => void (openPopups.length = 0))

  it('books waste of several items at once, and sends nothing twice', async () => {
    const scope = updateStockCntrlr(createScope(rootState))
    const send = vi.spyOn(itemsServerApis, 'stockEntry')
    const [rice, oil] = [itemOf('Basmati rice 1 kg'), itemOf('Coconut oil 200 ml')]
    const before = [rice.quantity!, oil.quantity!]
    // Rice is added twice and becomes one line with quantity 2, hence the 2 missing from its stock
    // at the end.
    for (const added of [rice, oil, rice]) scope.addItemToUpdtStockList(added)
    await scope.submitUpdatedStock()
    // No type is chosen yet, so the submit returns before it calls the server.
    expect(send).not.toHaveBeenCalled()

    scope.selectTypeStock = 'Wastage'
    scope.selectedUpdtStockItemList[1]!.newStockQuantity = undefined
    expect(scope.missing).toBe('Enter a quantity')
    scope.selectedUpdtStockItemList[1]!.newStockQuantity = before[1]! + 3
    expect(scope.missing).toBe(`Only ${before[1]} of Coconut oil 200 ml in stock`)
    scope.selectedUpdtStockItemList[1]!.newStockQuantity = before[1]!
    expect(rootState.wouldLose!('app.items')).toBe(true)
    // The second call starts while the first is still waiting, and must find isSending set.
    await Promise.all([scope.submitUpdatedStock(), scope.submitUpdatedStock()])
    expect(send).toHaveBeenCalledTimes(1)
    expect(rootState.wouldLose!('app.items')).toBe(false)
    await eventually(() => expect([rice.quantity, oil.quantity]).toEqual([before[0]! - 2, 0]))
  })

  it('wastes what expires first', () => {
    // Listed out of order on purpose: 4 must come as 3 from the soonest and 1 from the later, with
    // the undated line untouched.
    const batches = [
      { stockKey: 'plain', quantity: 9 },
      { stockKey: 'late', quantity: 5, expiry: '2028-01-01T00:00:00.000Z' },
      { stockKey: 'soon', quantity: 3, expiry: '2027-01-01T00:00:00.000Z' },
    ]
    const lines = vi.spyOn(itemDataSvc, 'getBatchesByItemId').mockReturnValue({ batches } as never)
    const taken = allocationOf(item, 4, true).map(({ stockKey, quantity }) => [stockKey, quantity])
    // Restored before the expectation, so that a failure does not leave the mock in place for the
    // next tests.
    lines.mockRestore()
    expect(taken).toEqual([
      ['soon', 3],
      ['late', 1],
    ])
  })

  it.each([
    ['Feature phone', 'has serial numbers'],
    ['Cotton T-shirt', 'has variants'],
  ])('takes no %s: it cannot tell which one is meant', (name, reason) => {
    const scope = updateStockCntrlr(createScope(rootState))
    scope.addItemToUpdtStockList(itemOf(name))
    expect(openPopups.map(({ text }) => text)).toEqual([expect.stringContaining(reason)])
    // The refused item has not entered the list.
    expect(scope.missing).toBe('Choose items')
  })
})
