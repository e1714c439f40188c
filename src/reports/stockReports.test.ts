/*
 * Runs the stock reports on one small set of item and inventory documents, loaded once before all
 * tests. The tests only read these documents, so a change to a fixture shifts the expected figures
 * of several of them. Two tests replace something shared, a database method and the clock, and put
 * it back at their end.
 */
import { beforeAll, describe, expect, it, vi } from 'vitest'
import { noBatch } from '@/documents/stock'
import { kassaroPouchSvc } from '@/connection/kassaroPouchSvc'
import { startItemDataSvc } from '@/items/itemDataSvc'
import { openLocalDatabases } from '@/testing/localDatabases'
import { inventoryRep } from './inventoryRep'
import { stockExpiryRep } from './stockLists'
import { stockInventory } from './uncalled/stockInventory'

const item = (item_id: number, info: object, batches: object = {}) => ({
  _id: `item_${item_id}`,
  item_id,
  info: { name: `Item ${item_id}`, ItemType: 'Normal', ...info },
  batches,
})
const inventory = (
  item_id: number,
  quantity: number,
  stock: object = { a: { quantity } },
  transactions = {},
) => ({ _id: `inventory_${item_id}`, quantity, stock, transactions })
const moved = (trans_stockKey: string, trans_inventory: number, trans_comment?: string) => ({
  trans_stockKey,
  trans_inventory,
  trans_comment,
})

/**
 * The quantity here is 0, yet the tests expect 7, -3 and 5: those figures stand in the stock of
 * the inventory documents, under the same key.
 */
const batch = (stockKey: string, batchId: string, expiry?: string) => ({
  stockKey,
  batchId,
  expiry,
  quantity: 0,
})
/**
 * The ids run downwards so that the order of the report has to come from sorting, and by number:
 * as text, "Item 10" would stand before "Item 7". Item 7 has no inventory document, and item 6 is
 * of another type and expected in no list.
 */
const stored = [
  item(10, { reorderLevel: 5 }, { a: batch('a', 'B2', '2026-05-08') }),
  inventory(10, 5),
  item(
    9,
    { reorderLevel: 3, item_number: '8901' },
    {
      a: batch('a', 'B1', '2026-05-10T23:30:00'),
      b: { ...batch('b', noBatch, '2026-05-01T00:10:00'), skuName: 'L/Blue' },
    },
  ),
  inventory(
    9,
    4,
    { a: { quantity: 7 }, b: { quantity: -3 } },
    {
      1: moved('a', -2, 'POS 1'),
      2: moved('a', 5, 'Purchase'),
      3: moved('b', 1, 'POS Return'),
      4: moved('a', 3),
    },
  ),
  item(8, { reorderLevel: '' }, { a: batch('a', 'OLD', '2020-01-01') }),
  inventory(8, 0),
  item(7, { reorderLevel: 1 }),
  item(6, { ItemType: 'Prepared', reorderLevel: 9 }),
  inventory(6, 1),
]

beforeAll(async () => {
  startItemDataSvc()
  await openLocalDatabases({ maindb: stored })
})

describe('the stock of the shop', () => {
  it('is listed by item, with what was sold; an item without a stock document has none', async () => {
    const report = await inventoryRep.getInvRep()
    const row = (id: number, quantity: number, reorderLevel: unknown, soldQuantity = 0) => ({
      name: `Item ${id}`,
      quantity,
      reorderLevel,
      soldQuantity,
      totalQuantity: quantity + soldQuantity,
    })
    // Item 9 counts 7 although its batches add up to 4, as the batch at -3 does not lower it. Sold
    // are 2 less the 1 returned; the purchase and the movement without a comment are not sales.
    expect(report).toEqual({
      data: [row(7, 0, 1), row(8, 0, ''), row(9, 7, 3, 1), row(10, 5, 5)],
      quantity: 12,
      soldQuantity: 1,
      totalQuantity: 13,
    })
    expect(report.data).toMatchObject(inventoryRep.getStock())
  })

  it('is low at the reorder level, and without one when nothing is left', () => {
    expect(inventoryRep.getStock(true).map(({ name }) => name)).toEqual(['Item 8', 'Item 10'])
  })

  it('is checked batch by batch', async () => {
    const { data, ...sums } = await inventoryRep.getInvCheckRep()
    expect(data.filter(({ name }) => name.startsWith('Item 9'))).toMatchObject([
      { batchId: 'B1', quantity: 7, soldQuantity: 2, totalQuantity: 9 },
      { name: 'Item 9 L/Blue', batchId: 'N/A', quantity: -3, soldQuantity: -1, totalQuantity: -4 },
    ])
    // The sums take the batch at -3 as nothing, so 7 + 5 gives 12, as in the report by item.
    expect(sums).toEqual({ quantity: 12, soldQuantity: 1, totalQuantity: 13 })
  })

  it('does not pass for empty when it cannot be read', async () => {
    const failing = vi
      .spyOn(kassaroPouchSvc.getThisLocalPouchDB('maindb')!, 'getMany')
      .mockRejectedValueOnce(new Error('The disk is gone'))
    await expect(inventoryRep.getInvRep()).rejects.toThrow('The disk is gone')
    // Later tests need the real method again.
    failing.mockRestore()
  })

  it('names each stock line that is not used up', () => {
    // The batch of item 8 is left out at 0, while the one at -3 stays.
    expect(stockInventory.getInventoryStock()).toMatchObject([
      { item_number: '8901', batch_id: 'B1', quantity: 7, expiry_date: '2026-05-10', description: 'N/A' },
      { item_number: '8901', batch_id: 'N/A', quantity: -3, expiry_date: '2026-05-01' },
      { batch_id: 'B2', quantity: 5 },
    ])
  })
})

describe('batches in stock that expire', () => {
  const expired = (start?: string, end?: string) =>
    stockExpiryRep
      .getExpiredStock(start && end ? { start_date: new Date(start), end_date: new Date(end) } : undefined)
      .map(({ batch_id }) => batch_id)

  // The hours are chosen to show that whole days count: B1 expires at 23:30 on 10 May and is found
  // with an end at 08:00 or a start at 23:59 of that day. The batch of 1 May never shows, since
  // its quantity is -3.
  it.each([
    ['on the last of these days', '2026-05-09T12:00', '2026-05-10T08:00', ['B1']],
    ['on the first of these days', '2026-05-10T23:59', '2026-05-12T00:00', ['B1']],
    ['in the order in which they do', '2026-05-01T12:00', '2026-05-31T08:00', ['B2', 'B1']],
    ['on none of these days', '2026-05-11T00:00', '2026-05-12T00:00', []],
  ])('%s', (_case, start, end, batches) => expect(expired(start, end)).toEqual(batches))

  it.each([
    ['today', '2026-05-10T08:00', ['B2', 'B1']],
    ['tomorrow', '2026-05-09T23:00', ['B2']],
  ])('%s', (_case, now, batches) => {
    // Only the date is faked, timers keep running. Without days the end is the end of this day, so
    // B1 is listed at 08:00 although it expires at 23:30.
    vi.useFakeTimers({ now: new Date(now), toFake: ['Date'] })
    expect(expired()).toEqual(batches)
    vi.useRealTimers()
  })
})
