// @vitest-environment node
import { describe, expect, it } from 'vitest'
import type { Item } from '@/documents/item'
import type { Customer } from '@/documents/person'
import { storedDocument } from './testing'
import { useTestShop } from './useTestShop'

const { shop, admin } = useTestShop()

/** Of the shop's first month, whose trade is always the same: a sale of 261 with 101 taken back, and one of 488.34. */
const report = async (key: string, asked: object = {}) => {
  // Whatever a test asks for is spread last, so it can replace either end of May and add fields
  // such as sale_type.
  const may = { start_date: '2026-05-01T08:00:00Z', end_date: '2026-05-31T08:00:00Z' }
  return (await admin.call<{ data: object }>('GET', `reports/${key}`, { ...may, ...asked })).body.data
}

describe('what the shop sold and bought', () => {
  it('is summed for each supplier, with what went back taken off', async () => {
    const head = { start: '2026-05-01', end: '2026-05-01' }
    const firstDay = { end_date: '2026-05-01T08:00:00Z' }
    // toEqual allows no further fields, so this also fixes the shape of the report. The figures
    // belong together: 850 and a tax of 102 make 952.
    expect(await report('SummarySupplierRestAPI', firstDay)).toEqual({
      title: 'Suppliers Summary Report',
      ...head,
      summary_data: {
        subtotal: 'Rs 850.00',
        tax: 'Rs 102.00',
        total: 'Rs 952.00',
        cost: 'Rs 0.00',
        profit: 'Rs 0.00',
      },
      data: [
        { supplier: 'Medi Supply', quantity: 10, subtotal: 850, tax: 102, total: 952, cost: 0, profit: 0 },
      ],
    })
    // Over the whole month 761.6 is left, which is 190.4 less than the 952 of the first day,
    // because what went back is taken off.
    const chart = { suplabs: ['Medi Supply'], supdata: [761.6] }
    expect(await report('graphicalSummarySupGraphRestAPI')).toMatchObject(chart)
  })

  it.each([
    ['all', ['INV1', 'SR1', 'INV12'], 'Rs 648.34'],
    ['sales', ['INV1', 'INV12'], 'Rs 749.34'],
    ['returns', ['SR1'], 'Rs 101.00'],
  ])('is listed bill by bill: %s', async (sale_type, ids, total) => {
    // The arrays must agree in length and order, so a missing, additional or misplaced bill fails.
    // With all bills, 261 - 101 + 488.34 gives 648.34; sales alone give 749.34. The row of the
    // return shows 101 without a minus sign, although the total subtracts it, and has dashes for
    // its profit.
    expect(await report('DetailedSaleRestAPI', { sale_type })).toMatchObject({
      overall_summary_data: { total },
      summ_data: ids.map((sale_id) =>
        sale_id === 'SR1' ? { sale_id, total: 101, profit: '---' } : { sale_id },
      ),
    })
  })

  it('counts a rejected sale as nothing, but lists it', async () => {
    // Read before the rejection, because the rows have to be the same afterwards.
    const before = (await report('DetailedSaleRestAPI')) as { summ_data: object[] }
    await admin.call('PUT', 'sales/rejectSale', { sale_id: 12 })
    const after = await report('DetailedSaleRestAPI')
    // The total falls from 648.34 by the rejected 488.34 to 160, which is 261 - 101, while the
    // rows stay as they were.
    expect(after).toMatchObject({ summ_data: before.summ_data, overall_summary_data: { total: 'Rs 160.00' } })
  })

  it('gives two customers of one name a row each', async () => {
    // A day in April, away from the trade of May, so that only the two sales made here are in the
    // report.
    const day = '2026-04-12T08:00:00Z'
    for (const person_id of ['3', '25']) {
      const stored = await storedDocument<Customer>(shop, 'maindb', `customer_${person_id}`)
      // Both customers get the same name and differ only by their id. A report that grouped by
      // name would show one row of 236 instead of two of 118.
      const customer = { ...stored, first_name: 'Asha', last_name: 'Rao' }
      await admin.call('PUT', 'customers/update', { customer })
      await admin.call('POST', 'sales/additemRestApi', { item: 3 })
      await admin.call('POST', 'sales/addCustomer2SaleRestApi', { customer_id: person_id })
      await admin.call('POST', 'sales/add_paymentRestApi', { payment_type: 'Cash', amount_tendered: 118 })
      // The sale is built up call by call, so item, customer and payment must be in it before it
      // is completed. The time stamp puts it on the day in April.
      await admin.call('POST', 'sales/completeSaleRestApi', { timeStamp: day })
    }
    const rows = await report('SummaryCustomerRestAPI', { start_date: day, end_date: day })
    const row = { customer: 'Asha Rao', total: '118.00' }
    expect(rows).toMatchObject({ data: [row, row] })
  })

  it('counts what has no tax in the totals of the tax report, too', async () => {
    // Bought at 80 and sold at 90, with no tax named.
    const initialStock = [{ quantity: 5, purchasePrice: 80, sellingPrice: 90, mrp: 90 }]
    const { body } = await admin.call<{ item_id: number }>('POST', 'items/create', {
      item: { name: 'Diesel', categoryId: 1, hasBatchNumber: false, initialStock },
    })
    await admin.call('POST', 'sales/additemRestApi', { item: body.item_id })
    await admin.call('POST', 'sales/quickSaleRestApi', { payment_type: 'Cash', amount_tendered: 90 })
    // The quick sale carries no time stamp and so falls on the current day.
    const today = { start_date: new Date().toISOString(), end_date: new Date().toISOString() }
    const totals = { summary_data: { subtotal: '90.00', tax: '0.00', total: '90.00' } }
    // There is no tax to make a row of, so data is empty, and yet the 90 must appear in the
    // totals.
    expect(await report('SummaryTaxesRestAPI', today)).toMatchObject({ ...totals, data: [] })
  })

  it('counts what is paid later on the day on which it is paid', async () => {
    const anu = await storedDocument<Customer>(shop, 'maindb', 'customer_3')
    // A limit of 1000 leaves room for the 118 that are sold on credit below.
    await admin.call('PUT', 'customers/update', { customer: { ...anu, credit_limit: 1000 } })
    await admin.call('POST', 'sales/additemRestApi', { item: 3 })
    await admin.call('POST', 'sales/addCustomer2SaleRestApi', { customer_id: '3' })
    const credit = { payment_type: 'Sale on credit', amount_tendered: 118 }
    await admin.call('POST', 'sales/add_paymentRestApi', credit)
    const { body } = await admin.call<{ sale_id: string }>('POST', 'sales/completeSaleRestApi', {
      timeStamp: '2026-04-10T08:00:00Z',
    })
    const april = { start_date: '2026-04-10T08:00:00Z', end_date: '2026-04-10T08:00:00Z' }
    const today = { start_date: new Date().toISOString(), end_date: new Date().toISOString() }
    // Turns the rows into amounts by kind of payment, and the written amounts back into numbers so
    // that they can be added up.
    const rows = async (day: object) => {
      const { data } = (await report('SummaryPaymentRestAPI', day)) as { data: Record<string, string>[] }
      return Object.fromEntries(data.map(({ payment, amount }) => [payment, Number(amount)]))
    }
    // Today may already hold cash from other sales, so the payment is measured against what was
    // there before it.
    const before = await rows(today)
    // The reply names the sale as "POS" and a number, while this call takes the number alone.
    await admin.call('POST', 'sales/makeCustomerCreditPayment', {
      customerId: '3',
      payments: { Cash: 50 },
      pendingTransactions: [{ sale_id: Number(body.sale_id.replace('POS ', '')) }],
    })
    // The day of the sale keeps its 118 on credit. The 50 count today, once as cash received and
    // once as -50 on credit, so the debt goes down without changing the report of April.
    expect(await rows(april)).toEqual({ 'Sale on credit': 118 })
    expect(await rows(today)).toEqual({ Cash: (before.Cash ?? 0) + 50, 'Sale on credit': -50 })
  })

  it('tells renamed items under the name that they have by now', async () => {
    const names = async () => {
      const { data } = (await report('SummaryItemRestAPI')) as { data: { item: string }[] }
      return data.map(({ item }) => item)
    }
    // Taken before the renaming, so the expected list differs from it in that one name and keeps
    // its order.
    const before = await names()
    const item = await storedDocument<Item>(shop, 'maindb', 'item_3')
    const { body } = await admin.call('PUT', 'items/update', {
      item: { ...item.info, item_id: 3, name: 'Honey syrup' },
    })
    // The second argument is the message of a failure: if the update was refused, its reply is
    // shown there.
    expect(await names(), JSON.stringify(body)).toEqual(
      before.map((name) => (name === item.info.name ? 'Honey syrup' : name)),
    )
  })

  it('is written out for owners on the road', async () => {
    // Each day has its own row with its figures as text. The return on 3 May makes that day
    // negative, and 261 - 101 gives the total of 160.
    expect(await report('SummarySaleRestAPI', { end_date: '2026-05-03T08:00:00Z' })).toMatchObject({
      summary_data: { total: '160.00' },
      data: [
        { date: '2026-05-01', quantity: '3', total: '261.00' },
        { date: '2026-05-03', quantity: '-1', total: '-101.00' },
      ],
    })
  })
})

it('names the usual periods in days of the shop', async () => {
  const { body } = await admin.call<{ date_range: { date: string; label: string }[] }>(
    'GET',
    'reports/getDateRangesRestApi',
  )
  expect(body.date_range).toHaveLength(12)
  // The \1 demands the same day on both sides of the slash, as in 2026-05-01/2026-05-01. This is
  // the form that a report takes as its Range.
  expect(body.date_range[0]).toMatchObject({
    label: 'Today',
    date: expect.stringMatching(/^([\d-]{10})\/\1$/),
  })
})
