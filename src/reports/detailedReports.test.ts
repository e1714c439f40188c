/*
 * Runs the detailed reports on a handful of bills in a local database and compares rows, sums and
 * taxes with amounts that can be worked out by hand. The bills are loaded once and shared, so a
 * test must not change them, while the settings are set again before each test. Times and
 * employees of the bills are chosen so that a filter can leave out those a test does not want.
 */
import { beforeAll, beforeEach, expect, it } from 'vitest'
import { defaultSettings } from '@/documents/defaultSettings'
import { startCustomerDataSvc } from '@/people/customerDataSvc'
import { rootState } from '@/state/rootState'
import { openLocalDatabases } from '@/testing/localDatabases'
import { detailedPurchases, detailedSales } from './detailedReports'
import { reportKinds } from './reportKinds'
import { summaryReport } from './summaryReports'

/**
 * Together 18 percent, which is the rate "18" that these lines are listed under.
 */
const local = [
  { name: 'CGST', percent: 9 },
  { name: 'SGST', percent: 9 },
]
/**
 * One piece is worth 10.40 plus 1.872 tax, with a cost of 5 and so a profit of 5.40. The sums
 * expected below are built from these.
 */
const lineOf = (quantity_purchased: number, itemTaxList: object[] = local) => ({
  item_id: 1,
  name: 'Syrup',
  quantity_purchased,
  sellingPrice: 10.4,
  purchasePrice: 5,
  itemTaxList,
})
/**
 * Rounds a bill up to the whole: two pieces come to 24.544 and are counted as 25.
 */
const header = { employee_id: 'ravi', customer_id: '', round_off_method: 'upward', GSTIN: '29A' }
const cash = (payment_amount: number) => ({ payment_type: 'Cash', payment_amount })

/**
 * The return and the first sale point at each other through parentId and mods. The second sale is
 * rejected, and the third lies at 2e12, beyond the end date of 1.5e12 that some tests set.
 */
const maindb = [
  { _id: 'customer_3', person_id: '3', company_name: 'Rao Stores', first_name: 'Anu', last_name: 'Rao' },
  {
    // Worth 12.27: rounded by itself it would be 13.
    _id: 'saleReturn_7',
    id: 7,
    payments: [cash(11)],
    info: { ...header, customer_id: '3', time: 1e12, id: 7, parentId: 1, total: 11, returnCharge: 1.27 },
    items: [lineOf(1)],
  },
  {
    _id: 'sale_1',
    sale_id: 1,
    mods: [7],
    payments: [cash(20), { ...cash(5), payment_type: 'Cheque' }],
    sales_info: { ...header, customer_id: '3', sale_time: 1e12 + 1, num: 12, invoicePrefix: 'B' },
    sale_items: [lineOf(2)],
  },
  {
    _id: 'sale_2',
    sale_id: 2,
    bRejected: true,
    payments: [],
    sales_info: { ...header, sale_time: 1e12 + 2, wcInfo: { name: 'Walk-in Wali' } },
    sale_items: [
      lineOf(100, [
        { name: 'IGST', percent: 18 },
        { name: 'CESS', percent: 12 },
      ]),
    ],
  },
  {
    _id: 'sale_3',
    sale_id: 3,
    payments: [cash(120.36)],
    sales_info: { ...header, employee_id: 'asha', total: 120.36, round_off_method: 'none', sale_time: 2e12 },
    sale_items: [
      {
        ...lineOf(1),
        sellingPrice: 100,
        chargesList: [{ name: 'Service', percent: 2 }],
        chargesTaxList: local,
      },
    ],
  },
  {
    _id: 'receiving_4',
    receiving_id: 4,
    payments: [],
    receivings_info: {
      receiving_time: 1e12,
      supplier_id: '',
      total: 951.4,
      round_off_method: 'round',
      payment_type: 'Cash 951',
      invoice_number: 'MS-1',
      discount: { method: 'onTaxable', percent: 5, amount: 50 },
    },
    receiving_items: [
      { item_id: 1, quantity_purchased: 10, purchasePrice: 100, discount: 10, itemTaxList: local },
    ],
  },
  {
    _id: 'receivingReturn_1',
    id: 1,
    payments: [cash(88.27)],
    info: { id: 1, parentId: 4, time: 1e12, supplier_id: '', total: 88.27, round_off_method: 'round' },
    items: [{ item_id: 1, quantity_purchased: 1, purchasePrice: 74.8, itemTaxList: local }],
  },
]

beforeAll(async () => {
  startCustomerDataSvc()
  await openLocalDatabases({ maindb })
})
beforeEach(() => {
  const invoiceDefaultCheckpoint = {
    value: 1,
    prefix: 'INV',
    sReturnPrefix: 'SR',
    recPrefix: '',
    recReturnPrefix: '',
  }
  // Set anew each time because a test below changes the decimals in them. The prefixes give "SR7"
  // and "INV2", while the first sale brings its own prefix and number, "B12".
  rootState.mergedConfigurationsData = { ...defaultSettings(), invoiceDefaultCheckpoint }
})

it('lists every bill with its own amounts, and counts what is left of them', async () => {
  const { rows, sums, taxes, rates } = await detailedSales('Sales', {
    sale_type: 'all',
    isDetailRep: true,
    end_date: 1.5e12,
  })
  expect(rows).toMatchObject([
    { id: 'SR7', isReturn: true, total: 11, person: 'Rao Stores Anu Rao' },
    { id: 'B12', isReturned: true, total: 25, subtotal: 20.8, profit: 10.8, paid: 'Cash 20, Cheque 5' },
    { id: 'INV2', isRejected: true, total: 1352, person: 'Walk-in Wali', employee: 'ravi' },
  ])
  // The sale less the return: 25 - 11 = 14, 20.80 - 10.40 = 10.40, and a profit of 10.80 - 5.40 =
  // 5.40. The rejected bill is listed but adds nothing.
  expect(sums).toMatchObject({ total: 'Rs 14.00', subtotal: 'Rs 10.40', profit: 'Rs 5.40' })
  // Each bill's tax is rounded before it is counted: 1.87 - 0.94 = 0.93, where the unrounded
  // difference of 0.936 would give 0.94. Taxes found just on the rejected bill stay in the list
  // with 0.
  expect(taxes).toEqual({ CGST: 0.93, SGST: 0.93, IGST: 0, CESS: 0 })
  // Here the return and the rejected bill stand with their full amounts, unsigned. CESS does not
  // raise the rate: a line with 18 percent IGST and 12 percent CESS is still found under 18.
  expect(rates['18']).toMatchObject([
    { id: 'SR7', subTotal: 10.4 },
    { id: 'B12', subTotal: 20.8 },
    { id: 'INV2', subTotal: 1040 },
  ])
})

it('adds taxes on charges to those of the same name, as the receipt does', async () => {
  const { rows, sums, taxes } = await detailedSales('', { sale_type: 'all', employee: { name: 'asha' } })
  // The charge of 2 percent on 100 makes the subtotal 102. Tax is 18 on the item and 0.36 on the
  // charge, half of it under each name.
  expect(rows).toMatchObject([{ subtotal: 102, tax: 18.36, taxes: { CGST: 9.18, SGST: 9.18 } }])
  expect([sums.tax, taxes.CGST]).toEqual(['Rs 18.36', 9.18])
})

it('tells what was paid, also when the shop shows fewer decimals by now', async () => {
  rootState.mergedConfigurationsData!.numberFormat.decimalDigits = 0
  const { sums } = await detailedSales('', { sale_type: 'all', employee: { name: 'asha' } })
  // With no decimals the amount would read 120, which is not what was paid.
  expect(sums.total).toBe('Rs 120.36')
})

it('lists returns alone as they are, and those of one customer', async () => {
  // By themselves returns count as positive amounts; among sales they are subtracted.
  expect((await detailedSales('', { sale_type: 'returns' })).sums.total).toBe('Rs 11.00')
  const ofCustomer = await detailedSales('', { sale_type: 'all', selectedCustomer: '3' })
  expect(ofCustomer.rows.map(({ id }) => id)).toEqual(['SR7', 'B12'])
})

it('tells what was kept of returns, so that the amounts come to the total', async () => {
  const { columns, rows, sums, forFile } = await reportKinds.salesDetReport.run(
    { sale_type: 'all', end_date: 1.5e12 },
    () => {},
  )
  // The return gave back 12.27 less the 1.27 that was kept, so 11. The charge is therefore a gain
  // among the sums, although the row on the screen shows it as -1.27.
  expect(sums).toMatchObject({ 'Subtotal:': 'Rs 10.40', 'Return Charge:': 'Rs 1.27', 'Total:': 'Rs 14.00' })
  expect(columns.map(({ title }) => title)).toContain('Return Charge')
  expect(rows[0]).toMatchObject({ returnCharge: -1.27 })
  // In the file a return has its signs turned, so that its own columns add up: -10.40 - 1.87 +
  // 1.27 = -11.
  expect(forFile!().rows[0]).toMatchObject({ subtotal: -10.4, tax: -1.87, returnCharge: 1.27, total: -11 })
  const sales = await reportKinds.salesDetReport.run({ sale_type: 'sales', end_date: 1.5e12 }, () => {})
  // Without returns in the list there is no such sum at all.
  expect(sales.sums).not.toHaveProperty('Return Charge:')
})

it("takes a purchase's total from the supplier's bill", async () => {
  const { rows, sums } = await detailedPurchases({ sale_type: 'purchases' })
  // Ten at 100 less 10 percent are 900, and 50 off the whole bill leaves 850. With 153 tax that
  // would be 1003, but the stored total of 951.40 counts, rounded to 951.
  expect(rows).toMatchObject([
    { id: 'REC 4', subtotal: 850, tax: 153, total: 951, invoiceNumber: 'MS-1', person: '', paid: 'Cash 951' },
  ])
  expect(sums.total).toBe('Rs 951.00')
  // 951 less the 88.27 of the return.
  expect((await detailedPurchases({ sale_type: 'all' })).sums.total).toBe('Rs 862.73')
  const { data, summary_data } = await summaryReport('items', { sale_type: 'purchases' })
  // Buying brings no profit, so the summary shows 0 and not the cost as a loss.
  expect([data[0], summary_data]).toMatchObject([{ subtotal: 850, profit: 0 }, { profit: 'Rs 0.00' }])
})
