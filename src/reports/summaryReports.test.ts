/*
 * Checks the summaries from stored documents to finished rows, on a local database that is filled
 * once and only read. The main figures come from 1 and 2 May 2026; the special cases lie in April
 * 2026, 2001 and 2002, each in a period of its own. A new document must keep clear of these
 * periods, or it changes figures that other tests expect. Amounts in rows are numbers, those in
 * `summary_data` are formatted texts.
 */
import { beforeAll, beforeEach, describe, expect, it } from 'vitest'
import { defaultSettings } from '@/documents/defaultSettings'
import { moneyText } from '@/frame/writing/moneyText'
import { startItemDataSvc } from '@/items/itemDataSvc'
import { startCustomerDataSvc } from '@/people/customerDataSvc'
import { startAppSettingDataSvc } from '@/settings/AppSettingDataSvc'
import { rootState } from '@/state/rootState'
import { openLocalDatabases } from '@/testing/localDatabases'
import { graphicalReport, summaryReport } from './summaryReports'
import { summaryKinds, type SummaryName } from '@/sharedRules/reports/summaries'

/**
 * Splits the rate in halves: 18 gives two taxes of 9 %, so each such line appears in two rows of
 * the tax summary.
 */
const gst = (percent: number) => [
  { name: 'CGST', percent: percent / 2 },
  { name: 'SGST', percent: percent / 2 },
]
/**
 * Each piece costs 50, which the expected costs and profits rest on; `more` replaces any of these
 * fields.
 */
const line = (item_id: number, quantity_purchased: number, sellingPrice: number, more: object = {}) => ({
  item_id,
  name: `Item ${item_id}`,
  quantity_purchased,
  sellingPrice,
  purchasePrice: 50,
  discount_percent: 0,
  itemTaxList: gst(18),
  chargesList: [],
  chargesTaxList: [],
  ...more,
})
/**
 * Months count from 0, so 4 is May. At 06:00 UTC it is already 1 May in every time zone from UTC-6
 * eastwards.
 */
const day = Date.UTC(2026, 4, 1, 6)
const header = { employee_id: 'ravi', customer_id: '3', round_off_method: 'round' }

/** 2 × 100 and 1 × 10 at 10 % off, with tax 246.62, paid 247; one of the first two comes back for 118. */
const maindb = [
  { _id: 'category_1', id: 1, name: 'Tablets' },
  { _id: 'item_1', item_id: 1, info: { name: 'Paracetamol', categoryId: 1, hsn: '3004' }, batches: {} },
  { _id: 'item_2', item_id: 2, deleted: '1', info: { name: 'Syrup', categoryId: 1 }, batches: {} },
  { _id: 'customer_3', person_id: '3', first_name: 'Anu', last_name: 'Rao', company_name: '' },
  {
    _id: 'sale_1',
    sale_id: 1,
    payments: [{ payment_type: 'Cash', payment_amount: 247 }],
    sales_info: { ...header, sale_time: day },
    sale_items: [line(1, 2, 100), line(2, 1, 10, { discount_percent: 10 })],
  },
  {
    _id: 'saleReturn_1',
    id: 1,
    payments: [{ payment_type: 'Cash', payment_amount: 118 }],
    info: { ...header, time: day + 1, parentId: 1 },
    items: [line(1, 1, 100)],
  },
  {
    _id: 'sale_2',
    sale_id: 2,
    bRejected: true,
    payments: [],
    sales_info: { ...header, sale_time: day },
    sale_items: [line(1, 9, 100)],
  },
  {
    _id: 'sale_3',
    sale_id: 3,
    payments: [{ payment_type: 'Cheque', payment_amount: 11.8 }],
    sales_info: { ...header, customer_id: '', round_off_method: 'none', sale_time: day + 86_400_000 },
    sale_items: [line(1, 1, 10)],
  },
  // Bought on credit long ago, and paid since in two parts.
  {
    _id: 'sale_6',
    sale_id: 6,
    payments: [
      { payment_type: 'Sale on credit', payment_amount: 100 },
      { payment_type: 'Cash', payment_amount: 60, date: '2026-04-05T06:00:00.000Z' },
      { payment_type: 'Cheque', payment_amount: 40, date: '2026-04-06T06:00:00.000Z' },
    ],
    sales_info: { ...header, customer_id: '4', total: 100, sale_time: Date.UTC(2026, 3, 2) },
    sale_items: [line(1, 1, 100, { itemTaxList: [] })],
  },
  // As older servers left them.
  {
    _id: 'sale_4',
    sale_id: 4,
    payments: null,
    sales_info: { ...header, sale_time: Date.UTC(2001, 0, 2) },
    sale_items: [line(1, 1, 10, { itemTaxList: null, chargesList: 'none' })],
  },
  { _id: 'sale_5', sale_id: 5, payments: 'Cash', sales_info: { ...header, sale_time: Date.UTC(2001, 0, 2) } },
  { _id: 'saleReturn_2', id: 2, payments: 'Cash', info: { ...header, time: Date.UTC(2001, 0, 2) } },
  {
    _id: 'sale_7',
    sale_id: 7,
    payments: ['__proto__', 'constructor'].map((payment_type) => ({ payment_type, payment_amount: 5 })),
    sales_info: { ...header, customer_id: '', sale_time: Date.UTC(2002, 0, 2) },
    sale_items: [line(1, 1, 10, { itemTaxList: [{ name: '__proto__', percent: 10 }] })],
  },
]

beforeAll(async () => {
  startAppSettingDataSvc()
  startItemDataSvc()
  startCustomerDataSvc()
  await openLocalDatabases({ maindb })
})
beforeEach(() => {
  // Set again before each test, because `rootState` is shared by them all.
  rootState.mergedConfigurationsData = defaultSettings()
})

/**
 * Both days of May: a sale and its return on the first, a small sale without a customer on the
 * second. The rejected sale of 9 pieces lies in the period too and must not show in any figure.
 */
const report = (name: SummaryName, sale_type = 'all') =>
  summaryReport(name, { sale_type, start_date: day, end_date: day + 86_400_000 })

it('counts what is known of documents that lack a list', async () => {
  const period = { sale_type: 'all', start_date: Date.UTC(2001, 0, 1), end_date: Date.UTC(2001, 0, 3) }
  // Here each summary only has to finish without an error, with payments that are null or a text
  // and with documents that have no lines at all.
  for (const name of Object.keys(summaryKinds) as SummaryName[]) await summaryReport(name, period)
  // Just one of the three documents of 2001 has a line, and its missing tax list must not keep it
  // from counting.
  expect((await summaryReport('items', period)).data).toMatchObject([{ quantity: 1, subtotal: 10 }])
})

// A sale of 100 on credit on 2 April is paid with 60 on the 5th and 40 on the 6th. Each payment
// takes its amount off the credit on its own day, so 100 - 60 - 40 leaves 0 over the three days.
// The total is 0 on the later days, as nothing was sold then.
it.each([
  [2, { 'Sale on credit': 100 }, 100],
  [5, { Cash: 60, 'Sale on credit': -60 }, 0],
  [6, { Cheque: 40, 'Sale on credit': -40 }, 0],
])('counts each payment on its own day: April %i', async (date, amounts, total) => {
  const time = Date.UTC(2026, 3, date, 8)
  // Start and end are the same moment, so the report itself has to widen them to the whole day.
  const period = { sale_type: 'all', start_date: time, end_date: time }
  const { data, summary_data } = await summaryReport('payments', period)
  expect(Object.fromEntries(data.map(({ payment, amount }) => [payment, amount]))).toEqual(amounts)
  expect(summary_data.total).toBe(moneyText(total))
  // A later payment belongs to a sale, so it must not turn up when only returns are asked for.
  expect((await summaryReport('payments', { ...period, sale_type: 'returns' })).data).toEqual([])
})

// With a plain object as the map, looking up these names would find what it inherits instead of a
// bucket of their own.
it('takes names that every object knows for ordinary ones', async () => {
  const period = { sale_type: 'all', start_date: Date.UTC(2002, 0, 1), end_date: Date.UTC(2002, 0, 3) }
  const rows = ['__proto__', 'constructor'].map((payment) => ({ payment, quantity: 1, amount: 5 }))
  expect((await summaryReport('payments', period)).data).toMatchObject(rows)
  expect((await summaryReport('taxes', period)).data).toMatchObject([{ percent: '__proto__-10%', tax: 1 }])
})

describe('a summary of sales and a return', () => {
  // By line, the subtotals 200 + 9 - 100 + 10 make 119, and 18 % tax brings them to 140.42. By
  // bill it is 247 - 118 + 11.80 = 140.80; the 0.38 between them is the rounding of the first
  // bill. Customers come to 129 because the sale of 11.80 has none, and discounts to 10.62 because
  // only one line has one.
  it.each<[SummaryName, object[], string]>([
    [
      'categories',
      [{ category: 'Tablets', quantity: 3, subtotal: 119, total: 140.42, cost: 150, profit: -31 }],
      'Rs 140.42',
    ],
    [
      'items',
      [
        {
          item: 'Paracetamol',
          hsn: '3004',
          quantity: 2,
          total: 129.8,
          taxes: { CGST: 9.9, SGST: 9.9, Total: 19.8 },
        },
        { item: 'Syrup', hsn: '', quantity: 1, total: 10.62 },
      ],
      'Rs 140.42',
    ],
    ['customers', [{ customer: 'AnuRao', quantity: 2, subtotal: 109, total: 129 }], 'Rs 129.00'],
    ['employees', [{ employee: 'ravi', total: 140.8 }], 'Rs 140.80'],
    [
      'days',
      [
        { date: '2026-05-01', total: 129 },
        { date: '2026-05-02', total: 11.8 },
      ],
      'Rs 140.80',
    ],
    ['discounts', [{ discount: '10%', count: 1 }], 'Rs 10.62'],
    [
      'payments',
      [
        { payment: 'Cash', quantity: 2, amount: 129 },
        { payment: 'Cheque', quantity: 1, amount: 11.8 },
      ],
      'Rs 140.80',
    ],
    [
      'taxes',
      [{ percent: 'CGST-9%', quantity: 3, subtotal: 119, tax: 10.71 }, { percent: 'SGST-9%' }],
      'Rs 140.42',
    ],
  ])('by %s', async (name, data, total) => {
    const { data: rows, summary_data } = await report(name)
    expect(rows).toMatchObject(data)
    expect(rows).toHaveLength(data.length)
    expect(summary_data.total).toBe(total)
  })

  it('tells returns alone as they are', async () => {
    // Asked for alone, returns are not taken off anything: 118 stands there, not -118.
    expect((await report('items', 'returns')).data).toMatchObject([{ quantity: 1, total: 118 }])
  })
})

it('draws the same figures, and ends with the last day', async () => {
  const params = { sale_type: 'all', start_date: day, end_date: day }
  const { lab, val, start, summary_data } = await graphicalReport('days', params)
  expect({ lab, val, start }).toEqual({ lab: ['2026-05-01'], val: [129], start: '2026-05-01' })
  // Profit is subtotal less cost, without tax or the rounding of the bill: 209 - 100 is 109, and
  // the two pieces that remain sold cost 100.
  expect(summary_data.profit).toBe('Rs 9.00')
})

it('finds the sales of all time to one customer by one employee', async () => {
  // The start may also be given as a text, and the end may be left out.
  const params = {
    sale_type: 'all',
    start_date: '1970-01-01',
    selectedCustomer: '3',
    employee: { name: 'ravi' },
  }
  expect((await summaryReport('days', params)).data).toHaveLength(1)
})
