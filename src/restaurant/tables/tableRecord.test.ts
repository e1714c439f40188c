/*
 * Checks what a TableRecord derives from its orders: the number of guests, the start of its clock
 * and the customer of an order. The small builders fill in the required fields, so each test
 * states only the details that matter to it. Default settings are put back before each test, since
 * the expected times depend on the shop's time zone.
 */
import { beforeEach, expect, it } from 'vitest'
import { defaultSettings } from '@/documents/defaultSettings'
import type { Kot, TableOrder } from '@/documents/table'
import { rootState } from '@/state/rootState'
import { TableRecord } from './tableRecord'

const ticket = (sale_time: string, customer_id?: string | null): Kot => ({
  sale_id: 1,
  sale_time,
  customer_id,
  KOT_bill: 0,
  kot_items: [],
})
const order = (details: Partial<TableOrder>): TableOrder => ({ order_no: 1, Kots: [], ...details })
const table = (...orders: TableOrder[]) => new TableRecord({ _id: 'table_5', table_no: 5, orders })

beforeEach(() => {
  rootState.mergedConfigurationsData = defaultSettings()
})

it('counts the guests of orders that were split from one only once', () => {
  const guests = (...pairs: [number | undefined, number][]) =>
    table(...pairs.map(([parent_order_no, guests]) => order({ parent_order_no, guests }))).totGuests
  expect(guests()).toBe(0)
  // A parent of -1 marks no split, so 2 and 3 both count; of the two orders with parent 7 only the
  // first does: 2 + 3 + 4 = 9.
  expect(guests([-1, 2], [-1, 3], [7, 4], [7, 5])).toBe(9)
  expect(guests([undefined, 2], [undefined, 3])).toBe(5)
})

it('starts the clock with the first ticket of the table, by the clock of the shop', () => {
  const [late, early] = ['2026-05-14 14:05:09', '2026-05-14 09:05:00'].map((time) => ticket(time))
  // The later ticket comes first on purpose: the earliest has to be found by its time and not by
  // its place.
  const { sale_time, orders } = table(order({ Kots: [late!] }), order({}), order({ Kots: [late!, early!] }))
  // 09:05 at the shop is 03:35 in UTC, an offset of five and a half hours.
  expect(new Date(sale_time).toISOString()).toBe('2026-05-14T03:35:00.000Z')
  expect(orders.map(({ orderTime }) => orderTime)).toEqual(['2026-05-14 14:05:09', 0, '2026-05-14 09:05:00'])
  expect(table(order({})).sale_time).toBe(0)
})

it('names the customer of the last ticket that has one', () => {
  const time = '2026-05-14 14:05:09'
  const customers = (...ids: (string | null | undefined)[]) =>
    table(order({ Kots: ids.map((id) => ticket(time, id)) })).orders[0]!.customer_id
  // A null after "2" does not hide it, and an order without tickets gives null as well.
  expect([customers('1', undefined, '2', null), customers(null), customers()]).toEqual(['2', null, null])
})
