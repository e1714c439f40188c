/*
 * Builds the reports of open bills for sales and for purchases with one shared routine; the two
 * exports differ only in the field names and the side that they pass to it. Bills arrive in
 * batches, and each becomes a row that shows its amounts without a sign. The same loop adds those
 * amounts, with the sign of the bill, to the totals, and files the tax details of the bill under
 * their rate. The heading is made last, since it needs the finished sums. Bills that are fully
 * paid are listed too, with nothing due.
 */
import type { Person } from '@/documents/person'
import { purchaseOnCredit, saleOnCredit, type Payment } from '@/documents/trade'
import { moneyText } from '@/frame/writing/moneyText'
import { getFormattedDateForReportDisplay } from '@/frame/writing/shopDates'
import { AppSettingDataSvc } from '@/settings/AppSettingDataSvc'
import { byNames, mapped } from '@/sharedRules/named'
import { idOf } from '@/sharedRules/reports/billLists'
import {
  addTo,
  noTaxes,
  taxNames as gstNames,
  totalOf,
  type Bill,
  type ReportSource,
} from '@/sharedRules/reports/bills'
import { headOf } from '../summaryReports'
import { sourceOf, type ReportParams } from '../tradeQueries'

/** In what open bills of customers differ from those of suppliers. */
const saleFields = {
  title: 'OutStanding Sales Report',
  idTitle: 'Sale Id',
  credit: saleOnCredit,
  id: 'sale_id',
  date: 'sale_date',
  person: 'customer',
  balance: 'customer_credit',
  onCredit: 'sale_on_credit',
}
/**
 * Typed after the sales variant, so a key added there has to be added here as well before this
 * compiles.
 */
const purchaseFields: typeof saleFields = {
  title: 'OutStanding Purchase Report',
  idTitle: 'Purchase Id',
  credit: purchaseOnCredit,
  id: 'receiving_id',
  date: 'receiving_date',
  person: 'supplier',
  balance: 'supplier_credit',
  onCredit: 'purchase_on_credit',
}

/**
 * Gives, for example, `Cheque:200( Date:2026-05-09 )(Cheque No :123)`. The cheque number is kept
 * on the bill and not on the payment, so it is shown only if the payment is a cheque. A payment
 * without a date takes that of the bill.
 */
function paymentLine({ payment_type, payment_amount, date }: Payment, billDate: string, checkNo?: string) {
  const check = payment_type === 'Cheque' && checkNo ? `(Cheque No :${checkNo})` : ''
  return `${payment_type}:${payment_amount}( Date:${date ? getFormattedDateForReportDisplay(date) : billDate} )${check}`
}

/** Its other fields are named after what the report is about. */
interface OutstandingRow {
  /**
   * Lets `rowOf` add fields whose names are known only at run time, such as `sale_id` or a tax
   * name.
   */
  [field: string]: unknown
  gstin: string
  sub: number
  tax: number
  taxes: Record<string, number>
  total: number
  cost: number
  discount: number
}

/** A bill with what was paid of it. All amounts are those that it was closed with. */
function rowOf(
  bill: Bill,
  source: ReportSource,
  fields: typeof saleFields,
  taxNames: string[],
  person?: Partial<Person>,
): OutstandingRow {
  const { doc, header, payments, time, isPurchase, isReturn } = bill
  const rounded = (amount: unknown) => source.rounded(Number(amount || 0))
  const date = source.dayOf(time)
  const total = totalOf(bill)
  const taxes = mapped(header.taxes ?? {}, rounded)
  // If a bill has several credit entries, the last one is shown.
  const onCredit = payments.findLast(({ payment_type }) => payment_type === fields.credit)
  // A credit entry is a promise and not money, so it is left out: of 1000 with 400 in cash, 600 on
  // credit and 200 by cheque, 600 are paid and 400 stay due.
  const paid = payments
    .filter(({ payment_type }) => payment_type !== fields.credit)
    .reduce((sum, { payment_amount }) => sum + Number(payment_amount), 0)
  const last = payments.at(-1)
  // A purchase that has no time shows today as the date of an undated payment.
  const paidOn = isPurchase ? source.dayOf(time ?? Date.now()) : date
  const name = isPurchase ? header.supplier : header.customer || header.wcInfo?.name
  return {
    _id: doc._id,
    bReject: !!doc.bRejected,
    gstin: header.GSTIN || '',
    [fields.id]: idOf(bill, source),
    [fields.date]: date,
    [fields.person]: name || '',
    employee: header.employee || '',
    comment: header.comment || '',
    payment_type: last ? paymentLine(last, paidOn, header.checkNo) : '',
    quantity: rounded(header.quantity),
    cost: rounded(header.cost),
    sub: rounded(header.subtotal),
    total,
    profit: isReturn ? '---' : rounded(header.profit),
    tax: taxes.Total ?? 0,
    taxes,
    payments,
    discount: isPurchase ? 0 : rounded(header.discount),
    due_amount: rounded(total - paid),
    [fields.onCredit]: Number(onCredit?.payment_amount ?? 0),
    [fields.balance]: rounded(person?.credit_balance),
    ...Object.fromEntries(taxNames.map((name) => [name, taxes[name] ?? 0])),
  }
}

/** By GST rate, for the tax return: also of what was returned or rejected. */
type RateRegister = Record<string, Record<string, unknown>[]>

/**
 * `fields` and `isPurchase` must stand for the same side: the flag selects the bills and the
 * persons, the fields select the credit type and the names in the row.
 */
async function outstanding(fields: typeof saleFields, params: ReportParams, isPurchase: boolean) {
  const source = sourceOf({ ...params, isDetailRep: true }, isPurchase)
  const others = AppSettingDataSvc.getAllTaxes().map(({ name }) => name)
  // Each name becomes a column of every row, with 0 where a bill has no such tax.
  const taxNames = [...gstNames, ...others.filter((name) => !['GST', 'CESS'].includes(name))]
  const rows: OutstandingRow[] = []
  const sums = { subtotal: 0, tax: 0, cost: 0, total: 0, profit: 0, discount: 0 }
  // Starts from zeros, so that the summary names a tax even if no bill has it.
  const taxes = Object.assign(byNames<number>(), noTaxes(), { Total: 0 })
  const taxPercentFilter: RateRegister = {}

  for await (const bills of source.bills) {
    const ids = bills.map(({ personId }) => personId)
    // Persons are looked up once for a whole batch, not bill by bill.
    const personOf = await source.find(isPurchase ? 'supplier' : 'customer', ids)
    for (const bill of bills) {
      const { header, sign } = bill
      const row = rowOf(bill, source, fields, taxNames, personOf(bill.personId))
      rows.push(row)
      const { sub: subtotal, tax, cost, total, discount } = row
      // Profit is taken from the header, because the row of a return holds '---' instead of a
      // number. A return lowers the sums when it is listed together with sales.
      addTo(sums, { subtotal, tax, cost, total, discount, profit: Number(header.profit || 0) }, sign)
      addTo(taxes, row.taxes, sign)
      // No sign is applied here. `taxable` is taken out of the entry and comes back as 'Sub
      // Total'; where it is missing or 0, the subtotal of the bill stands in.
      for (const [rate, { taxable, ...entry }] of Object.entries(header.taxDetailed ?? {}))
        (taxPercentFilter[rate] ??= []).push({
          ...entry,
          [fields.idTitle]: row[fields.id],
          Date: row[fields.date],
          GSTIN: row.gstin,
          'Sub Total': taxable || row.sub,
        })
    }
  }

  const { summary_data, ...period } = headOf(params, sums)
  return {
    title: fields.title,
    ...period,
    summ_data: rows,
    taxPercentFilter,
    overall_summary_data: {
      ...summary_data,
      totalDiscount: moneyText(sums.discount),
      taxes: mapped(taxes, source.rounded),
    },
  }
}

/** What is still owed on each sale of a period. */
export const salesOutReport = {
  getResult: (params: ReportParams) => outstanding(saleFields, params, false),
}

/** What the shop still owes on each purchase. */
export const recOutReport = {
  getResult: (params: ReportParams) => outstanding(purchaseFields, params, true),
}
