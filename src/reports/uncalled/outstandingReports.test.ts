/*
 * Runs the reports of open bills and the transaction lists against one small local database: a
 * sale, a return and a rejected sale of the same day. The stored header amounts differ on purpose
 * from what the item line works out to, so the expected figures show which of the two a report
 * reads. The documents are loaded once and no test changes them; the settings are set afresh
 * before each test.
 */
import { beforeAll, beforeEach, expect, it } from 'vitest'
import { defaultSettings } from '@/documents/defaultSettings'
import { startItemDataSvc } from '@/items/itemDataSvc'
import { startCustomerDataSvc } from '@/people/customerDataSvc'
import { startAppSettingDataSvc } from '@/settings/AppSettingDataSvc'
import { rootState } from '@/state/rootState'
import { openLocalDatabases } from '@/testing/localDatabases'
import { recOutReport, salesOutReport } from './outstandingReports'
import { salesHistory, saleRecvHelper } from './transactionLists'

/**
 * Months count from zero in Date.UTC, so this is 1 May 2026, 06:00 UTC.
 */
const day = Date.UTC(2026, 4, 1, 6)
const paid = (payment_type: string, payment_amount: number, more: object = {}) => ({
  payment_type,
  payment_amount,
  ...more,
})
/**
 * Spread first into each document, so that a field written after it wins: the return replaces the
 * total and the prefix.
 */
const header = {
  invoicePrefix: 'INV',
  quantity: 2,
  cost: 700,
  subtotal: 900,
  total: 1000,
  profit: 200,
  discount: 10,
  taxes: { VAT: 100, Total: 100 },
  taxDetailed: { 18: { taxable: 900, total: 1000, taxes: {} } },
}
/**
 * Works out to 2 × 500 = 1000, less 10 % = 900, plus 10 % VAT = 990, whereas the header says 1000.
 */
const line = {
  item_id: 1,
  quantity_purchased: 2,
  sellingPrice: 500,
  purchasePrice: 350,
  discount_percent: 10,
  itemTaxList: [{ name: 'VAT', percent: 10 }],
}
/**
 * The sale has its credit entry between two real payments, so that neither the first nor the last
 * payment can be mistaken for it.
 */
const maindb = [
  { _id: 'tax_1', id: 1, name: 'VAT', percent: 10 },
  { _id: 'customer_3', person_id: '3', first_name: 'Anu', last_name: 'Rao', credit_balance: 400 },
  {
    _id: 'sale_1',
    sale_id: 1,
    sale_items: [line],
    sales_info: { ...header, sale_time: day, num: 7, checkNo: '123', customer_id: '3', customer: 'Anu Rao' },
    payments: [
      paid('Cash', 400),
      paid('Sale on credit', 600),
      paid('Cheque', 200, { payment_sale_id: 1, date: '2026-05-09T10:00:00' }),
    ],
  },
  {
    _id: 'saleReturn_1',
    id: 1,
    items: [line],
    payments: [paid('Cash', 1000.4)],
    info: {
      ...header,
      id: 1,
      time: day + 1,
      invoicePrefix: 'SR',
      customer_id: '',
      total: 1000.4,
      round_off_method: 'round',
    },
  },
  {
    _id: 'sale_2',
    sale_id: 2,
    bRejected: true,
    sale_items: [],
    payments: [],
    sales_info: { ...header, sale_time: day + 2, invoicePrefix: '', num: 8, customer_id: '' },
  },
]

beforeAll(async () => {
  startAppSettingDataSvc()
  startItemDataSvc()
  startCustomerDataSvc()
  await openLocalDatabases({ maindb })
})
beforeEach(() => {
  rootState.mergedConfigurationsData = defaultSettings()
})

/**
 * Both ends are the same moment, yet documents one and two milliseconds later are expected too:
 * the period covers the whole day.
 */
const period = { start_date: day, end_date: day }

it('tells what is still owed on each sale', async () => {
  const report = await salesOutReport.getResult({ ...period, sale_type: 'all' })
  // Paid are 400 in cash and 200 by cheque; the 600 on credit do not count, so 1000 - 600 = 400 is
  // due.
  expect(report.summ_data).toMatchObject([
    {
      sale_id: 'INV7',
      customer: 'Anu Rao',
      due_amount: 400,
      sale_on_credit: 600,
      customer_credit: 400,
      payment_type: 'Cheque:200( Date:2026-05-09 )(Cheque No :123)',
      VAT: 100,
      CGST: 0,
      profit: 200,
    },
    { sale_id: 'SR1', profit: '---', due_amount: 0, customer_credit: 0 },
    { bReject: true, payment_type: '' },
  ])
  // The return takes out what was given back, and what was rejected does not count.
  expect(report.overall_summary_data).toMatchObject({ total: 'Rs -0.40', taxes: { VAT: 0, CGST: 0 } })
  // One entry each for the sale, the return and the rejected sale: the register by rate leaves
  // none of them out.
  expect(report.taxPercentFilter['18']).toHaveLength(3)
  // Where returns are listed alone, their amounts count as positive.
  const returns = await salesOutReport.getResult({ ...period, sale_type: 'returns' })
  expect(returns.overall_summary_data).toMatchObject({ total: 'Rs 1,000.40', profit: 'Rs 200.00' })
  expect((await recOutReport.getResult({ ...period, sale_type: 'all' })).summ_data).toEqual([])
})

it('lists transactions as they are stored, and the history of sales with its amounts', async () => {
  const numbers = async (type?: unknown) =>
    (await saleRecvHelper.getTransDetails({ ...period, type })).map(({ num }) => num)
  // The sale shows its `num`, the return its own id, and a document without a prefix its `_id`.
  expect(await numbers()).toEqual(['INV7', 'SR1', 'sale_2'])
  expect(await numbers(1)).toEqual(['INV7', 'sale_2'])
  expect(await numbers(2)).toEqual(['SR1'])
  // Amounts come from the lines here (990, not 1000), and the rejected sale is not listed.
  expect(await salesHistory.getResult({ ...period, sale_type: 'all' })).toMatchObject([
    { sale_id: 'POS 1', customer: 'Anu Rao', quantity: '2', sub: 'Rs 900.00', total: 'Rs 990.00' },
    { sale_id: 'POSR 1', customer: '', payment_type: 'Cash 1000.4', discount: 'Rs 100.00', tax: 'Rs 90.00' },
  ])
})
