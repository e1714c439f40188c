/*
 * Checks what earlier returns leave of a sale or a purchase, and how sales are found, against
 * small documents put into a local database. The builders make bills and returns that fit each
 * other by default, and each test changes just the field it is about. A bill names its returns in
 * `mods`; the service fetches these and takes their lines off, so both sides have to be set up.
 */
import { expect, it } from 'vitest'
import { openLocalDatabases } from '@/testing/localDatabases'
import { salesReturnsHelperSvc } from './salesReturnsHelperSvc'

/**
 * Lines made here are equal goods unless `more` changes the stock key or the serial number; the
 * line number alone does not tell them apart.
 */
const line = (number: number, quantity_purchased: number, more: object = {}) => ({
  line: number,
  item_id: 1,
  stockKey: 'B1',
  serialnumber: '',
  imeiNumbers: [],
  quantity_purchased,
  sellingPrice: 10,
  purchasePrice: 5,
  itemTaxList: [],
  chargesList: [],
  chargesTaxList: [],
  ...more,
})

/**
 * `info` is spread last, so even an undefined value in it replaces the default, as the test of old
 * sales needs.
 */
const sale = (id: number, mods: number[], sale_items: object[], info: object = {}) => ({
  _id: `sale_${id}`,
  sale_id: id,
  mods,
  sale_items,
  bRejected: false,
  sales_info: { num: id, invoiceCheckpoint: 1, sale_time: 1000, total: 50, pending_amount: 20, ...info },
})

const back = (id: number, parentId: number, ...items: object[]) => ({
  _id: `saleReturn_${id}`,
  id,
  items,
  info: { parentId, total: 10, creditAmt: 5 },
})

const purchase = (mods: number[], ...receiving_items: object[]) => ({
  _id: 'receiving_1',
  receiving_id: 1,
  mods,
  receiving_items,
  bRejected: false,
  receivings_info: { total: 50, pending_amount: 0 },
})

const unit = (number: number, serialnumber: string) => line(number, 1, { serialnumber })

// The numbers expected are quantities left, in the order of the bill: 5 - 2 - 1 = 2 in the first
// case. In the third, S2 goes although S1 has the same stock key.
it.each<[string, object[], number[]]>([
  ['several returns', [sale(1, [1, 2], [line(1, 5)]), back(1, 1, line(1, 2)), back(2, 1, line(1, 1))], [2]],
  ['all of it', [sale(1, [1], [line(1, 0.3)]), back(1, 1, line(1, 0.3))], [0]],
  ['the unit itself', [sale(1, [1], [unit(1, 'S1'), unit(2, 'S2')]), back(1, 1, unit(2, 'S2'))], [1, 0]],
  [
    'lines in any order',
    [
      sale(1, [1], [line(1, 2), line(2, 2, { stockKey: 'B2' })]),
      back(1, 1, line(2, 1, { stockKey: 'B2' }), line(1, 1)),
    ],
    [1, 1],
  ],
])('takes off what came back already: %s', async (_, maindb, left) => {
  await openLocalDatabases({ maindb })
  const [found] = await salesReturnsHelperSvc.getSalesDetails({ sale_id: 1 })
  expect(found!.sale_items.map(({ quantity_purchased }) => quantity_purchased)).toEqual(left)
})

it('tells what can still be paid back, and what is still owed', async () => {
  await openLocalDatabases({ maindb: [sale(1, [1], [line(1, 5)]), back(1, 1, line(1, 1))] })
  const [found] = await salesReturnsHelperSvc.getSalesDetails({ sale_id: 1 })
  // 50 paid less 10 given back is 40; 20 owed less 5 is 15. The cart is computed from the 4 pieces
  // left, at 10 each.
  expect(found).toMatchObject({ refundable: 40, openCredit: 15, cart: { total: 40 } })
})

it('goes on to the next equal line of a purchase, and never below 0', async () => {
  const returned = { _id: 'receivingReturn_1', items: [line(1, 5)], info: { total: 1 } }
  await openLocalDatabases({ maindb: [purchase([1], line(1, 3), line(2, 3)), returned] })
  const [found] = await salesReturnsHelperSvc.getPurchaseDetails(1)
  expect(found!.receiving_items.map(({ quantity_purchased }) => quantity_purchased)).toEqual([0, 1])
})

// In each case what is left cannot be known, so the service throws instead of offering too much:
// the return is not there, names sale 2 as its parent, or holds a stock key the sale lacks.
it.each<[string, object[]]>([
  ['a return that has not arrived yet', [sale(1, [1], [line(1, 5)])]],
  ['a return of another bill', [sale(1, [1], [line(1, 5)]), back(1, 2, line(1, 1))]],
  ['a return of other goods', [sale(1, [1], [line(1, 5)]), back(1, 1, line(1, 1, { stockKey: 'B9' }))]],
])('finds no sale with %s', async (_, maindb) => {
  await openLocalDatabases({ maindb })
  await expect(salesReturnsHelperSvc.getSalesDetails({ sale_id: 1 })).rejects.toThrow()
})

it('lists the sales of a day, and none that is still open', async () => {
  const today = { sale_time: Date.now() }
  // Has today's time but an id outside the range of sales. Sale 3 is in that range, but its time
  // is long past.
  const suspended = { _id: 'suspendedSale_2', sales_items: [], sales_info: today }
  await openLocalDatabases({ maindb: [sale(1, [], [line(1, 5)], today), suspended, sale(3, [], [])] })
  const found = await salesReturnsHelperSvc.getSalesDetails({})
  expect(found.map(({ sale_id }) => sale_id)).toEqual([1])
})

it('finds sales by their number in a series, and old ones by their id', async () => {
  const old = { num: undefined, invoiceCheckpoint: undefined }
  await openLocalDatabases({
    maindb: [sale(12, [], []), sale(30, [], [], { num: 12, invoiceCheckpoint: 2 }), sale(7, [], [], old)],
  })
  // The second entry holds the time at which numbered invoices began; sales by id count only from
  // before it. Without a value the present time is the limit.
  const find = async (id: number, series: number, second = false, begin?: number) =>
    (await salesReturnsHelperSvc.getSalesId(id, series, [{}, { value: begin }], second)).map(
      ({ sale_id }) => sale_id,
    )
  expect(await find(12, 1)).toEqual([12])
  expect(await find(12, 2)).toEqual([30])
  // The old sale has no number, so the first search misses it and the second takes 7 as its id.
  // Its time of 1000 is not before 900, hence nothing in the last case.
  expect(await find(7, 1)).toEqual([])
  expect(await find(7, 1, true)).toEqual([7])
  expect(await find(7, 1, true, 900)).toEqual([])
})
