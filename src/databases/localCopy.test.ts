/*
 * Runs LocalCopy on an in-memory IndexedDB, whose import installs the global that the copy opens.
 * The main test sends each write to the copy and to a plain Map, then compares the copy's reads
 * with the Map, so that errors in blocks, credit records or indexes show as differences. Smaller
 * tests cover stock movements, the clean-up and a failed write. Each test names a copy of its own,
 * so they share no data.
 */
import 'fake-indexeddb/auto'
import { expect, it } from 'vitest'
import type { CopiedDocument } from './blocks'
import { LocalCopy } from './localCopy'
import type { Selector } from './selectors'

type Sale = CopiedDocument & {
  sales_info: { sale_time: number; customer_id?: string; pending_amount: number }
}

const day = 86_400_000

/**
 * Multiples of 7 have open credit, multiples of 3 no customer; the others belong to customer
 * number % 50. Sale 14 is open for customer 14.
 */
const sale = (number: number): Sale => ({
  _id: `sale_${number}`,
  _rev: `1-${number}`,
  sales_info: {
    sale_time: number * 0.3 * day,
    pending_amount: number % 7 ? 0 : 0.5,
    customer_id: number % 3 ? String(number % 50) : undefined,
  },
})

/** The last hundreds first, as a pull brings them, with a few old ones among them. */
const arrivals = Array.from({ length: 15 }, (_, batch) => {
  const first = 1400 - 100 * batch
  const numbers = Array.from({ length: 100 }, (_, index) => first + index)
  // Sale 3 comes with the first batch and again with the last. Batch 7 holds sale 707 twice, so a
  // write also meets a repeated id.
  return [...numbers, 3 + batch, 700 + batch].map(sale)
})

it('finds every document again, whatever the order in which they came and went', async () => {
  const copy = new LocalCopy('maindb')
  const expected = new Map<string, CopiedDocument>()
  async function write(docs: CopiedDocument[]) {
    await copy.write(docs)
    for (const doc of docs) {
      if (doc._deleted) expected.delete(doc._id)
      else expected.set(doc._id, doc)
    }
  }
  await write([{ _id: 'saleReturn_1' }, { _id: 'item_9' }, { _id: 'item_10' }, { _id: 'loyalty' }])
  for (const docs of arrivals) await write(docs)
  await write(
    [...expected.values()].filter((_, index) => index % 5 === 0).map((doc) => ({ ...doc, _deleted: true })),
  )
  // From here on one sale has no sales_info, so the rules below test info before they read it.
  await write([{ _id: 'sale_800', _rev: '2-x' }])

  const all = [...expected.values()]
  const sales = all.filter(({ _id }) => _id.startsWith('sale_'))
  const found = await copy.range<CopiedDocument>('sale_', 'sale_\uffff')
  const numberOf = ({ _id }: CopiedDocument) => Number(_id.slice('sale_'.length))
  expect(found).toEqual(sales.toSorted((a, b) => numberOf(a) - numberOf(b)))
  expect(await copy.range('', '\uffff')).toHaveLength(all.length)
  expect(await copy.revisions()).toEqual(new Map(all.map(({ _id, _rev = '' }) => [_id, _rev])))

  const ids = ['sale_800', 'sale_1', 'sale_77', 'item_10', 'item_1', 'loyalty', 'unit_1']
  expect(await copy.getMany(ids)).toEqual(
    new Map(ids.flatMap((id) => (expected.has(id) ? [[id, expected.get(id)]] : []))),
  )

  const isOpen = ({ sales_info: info }: Sale) => info && info.pending_amount > 0
  // Picks sale 1414. Moving it to customer 7 and back shows that a write also removes the credit
  // record under the former customer.
  const [moved] = (sales as Sale[]).filter((doc) => isOpen(doc) && doc.sales_info.customer_id === '14')
  await write([{ ...moved!, sales_info: { ...moved!.sales_info, customer_id: '7' } } as CopiedDocument])
  expect(await copy.credit('customer_14')).not.toContainEqual(moved)
  await write([moved!])
  const openOf7 = (sales as Sale[]).filter((doc) => isOpen(doc) && doc.sales_info.customer_id === '7')
  expect(new Set(await copy.credit('customer_7'))).toEqual(new Set(openOf7))
  // Sales are 0.3 days apart, so 30 to 60 days means sales 100 to 199. Amounts are 0 or 0.5, so
  // both bounds on them mean open.
  const selections: [Selector, (sale: Sale) => boolean][] = [
    [{ 'sales_info.pending_amount': { $gt: 0 } }, isOpen],
    [
      { 'sales_info.customer_id': '7', 'sales_info.pending_amount': { $gte: 1e-9 } },
      (doc) => isOpen(doc) && doc.sales_info.customer_id === '7',
    ],
    [
      { 'sales_info.sale_time': { $gte: 30 * day, $lt: 60 * day } },
      ({ sales_info: info }) => info && info.sale_time >= 30 * day && info.sale_time < 60 * day,
    ],
  ]
  for (const [selector, isMeant] of selections) {
    const selected = await copy.select<CopiedDocument>(selector)
    expect(new Set(selected)).toEqual(new Set((sales as Sale[]).filter(isMeant)))
    expect(selected.length).toBeGreaterThan(0)
  }
})

it('keeps the movements of stock out of what lists read, and gives them with the document', async () => {
  const copy = new LocalCopy('stock')
  const stock = { _id: 'inventory_7', quantity: 3, transactions: { '1': { trans_inventory: 3 } } }
  await copy.write([stock as CopiedDocument, { _id: 'item_7' }])
  expect(await copy.range('inventory_', 'inventory_\uffff')).toEqual([{ _id: 'inventory_7', quantity: 3 }])
  expect(await copy.get('inventory_7')).toEqual(stock)
  expect([...(await copy.revisions()).keys()]).toEqual(['inventory_7', 'item_7'])
  await copy.write([{ _id: 'inventory_7', _deleted: true }])
  expect(await copy.get('inventory_7')).toBeUndefined()
  expect(await copy.range('', '\uffff')).toEqual([{ _id: 'item_7' }])
})

it('lets old bills go, but none that waits or has open credit', async () => {
  const copy = new LocalCopy('old')
  // Old by its time, but its id begins with neither of the two prefixes that the clean-up reads.
  const waiting = { _id: 'suspendedSale_1', sales_info: { sale_time: 1, pending_amount: 0 } }
  const bought = (time: number) => ({ receivings_info: { receiving_time: time, pending_amount: 0 } })
  const purchases = [1, 5].map((time) => ({ _id: `receiving_${time}`, ...bought(time * day) }))
  // More than one block holds.
  const sales = Array.from({ length: 500 }, (_, index) => sale(index + 1))
  await copy.write([...sales, ...purchases, waiting])
  await copy.cleanUpSalesByDate(3 * day)
  const left = [...(await copy.revisions()).keys()]
  // Sales 1 to 9 are older than 3 days, but sale 7 has open credit; sale 10 falls on the limit and
  // stays. The last 2 are receiving_5 and the waiting sale.
  expect(left).toHaveLength(500 - 9 + 1 + 2)
  expect(left).toEqual(expect.arrayContaining(['sale_7', 'sale_10', 'receiving_5', 'suspendedSale_1']))
})

it('stays where it stood when a write fails', async () => {
  const copy = new LocalCopy('failing')
  await copy.write([sale(1)], { device: 'till', since: 1 })
  // IndexedDB cannot clone a function, so this write fails after the new state was put; only an
  // abort takes that back. The device must match the first write's, or the state would be refused
  // first.
  const unstorable = { _id: 'unit_1', name: () => 'pcs' }
  await expect(copy.write([sale(2), unstorable], { device: 'till', since: 2 })).rejects.toThrow()
  expect(await copy.state()).toMatchObject({ since: 1 })
  expect([...(await copy.revisions()).keys()]).toEqual(['sale_1'])
})
