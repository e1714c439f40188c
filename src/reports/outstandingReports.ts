/*
 * Lists the bills of a period with what was paid and what is still due, for sales and purchases
 * alike. One routine does both, steered by a table of field names and by `isPurchase`. Bills
 * arrive in batches; for each batch the names of the people are looked up, then every bill becomes
 * a row, is added to the sums with its sign and is entered in the register by tax rate. At the end
 * the sums are turned into the head and summary of the report.
 */
import type { Person } from '@/documents/person'
import { purchaseOnCredit, saleOnCredit, type Payment } from '@/documents/trade'
import { moneyText } from '@/frame/writing/moneyText'
import { getFormattedDateForReportDisplay } from '@/frame/writing/shopDates'
import { AppSettingDataSvc } from '@/settings/AppSettingDataSvc'
import { purchaseId, saleId } from './detailedReports'
import { customerNames, supplierNames } from './names'
import { headOf, signOf } from './summaryReports'
import { emptySums, gstNames, rounded } from './tally'
import { purchasesOf, salesOf, totalOf, type ReportParams, type Traded } from './tradeQueries'
import { byNames } from '@/sharedRules/named'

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
 * Typed after the sale table, so a key added there must be given here too.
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
 * `Number` comes first so that an amount held as text is rounded as a number.
 */
const amountsOf = (amounts: Record<string, number>) =>
  Object.fromEntries(Object.entries(amounts).map(([name, amount]) => [name, rounded(Number(amount))]))

/**
 * A cheque of 500 with number 123 reads `Cheque:500( Date:... )(Cheque No :123)`. A payment
 * without a date of its own shows that of the bill.
 */
function paymentLine({ payment_type, payment_amount, date }: Payment, billDate: string, checkNo?: string) {
  const check = payment_type === 'Cheque' && checkNo ? `(Cheque No :${checkNo})` : ''
  return `${payment_type}:${payment_amount}( Date:${date ? getFormattedDateForReportDisplay(date) : billDate} )${check}`
}

/**
 * Later spreads win: a field in `traded.header` replaces the one of the same name in the document.
 * Spreading `false` adds nothing.
 */
const headerOf = (traded: Traded) => ({
  ...('sales_info' in traded.doc && traded.doc.sales_info),
  ...('receivings_info' in traded.doc && traded.doc.receivings_info),
  ...traded.header,
})

/** Its other fields are named after what the report is about. */
interface OutstandingRow {
  /**
   * Needed because the keys for id, date, person, balance and credit are computed from the field
   * table at run time.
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
  traded: Traded,
  fields: typeof saleFields,
  taxNames: string[],
  person?: Partial<Person>,
): OutstandingRow {
  const { doc, time, isReturn } = traded
  const header = headerOf(traded)
  const date = getFormattedDateForReportDisplay(time)
  const total = totalOf(traded)
  const taxes = amountsOf(header.taxes)
  const payments = doc.payments ?? []
  // If credit was entered more than once, the last entry is the one shown. None of them counts as
  // paid.
  const onCredit = payments.findLast(({ payment_type }) => payment_type === fields.credit)
  // Credit is a promise and not money received. A bill of 1000 with 600 in cash and 400 on credit
  // has 600 paid and 400 due.
  const paid = payments
    .filter(({ payment_type }) => payment_type !== fields.credit)
    .reduce((sum, { payment_amount }) => sum + Number(payment_amount), 0)
  // The text column shows this payment alone; the row carries the full list in `payments`.
  const last = payments.at(-1)
  const paidOn = traded.isPurchase ? getFormattedDateForReportDisplay(time ?? Date.now()) : date
  const name = traded.isPurchase
    ? traded.header.supplier
    : traded.header.customer || traded.header.wcInfo?.name
  const discount = traded.isPurchase ? 0 : traded.header.discount
  // The tax names are spread last, with 0 where the bill lacks one, so that the rows share the
  // same tax columns. A tax named like another field would replace it.
  return {
    _id: doc._id,
    bReject: !!doc.bRejected,
    gstin: header.GSTIN || '',
    [fields.id]: traded.isPurchase ? purchaseId(traded) : saleId(traded),
    [fields.date]: date,
    [fields.person]: name || '',
    employee: header.employee || '',
    comment: header.comment || '',
    payment_type: last ? paymentLine(last, paidOn, header.checkNo) : '',
    quantity: rounded(Number(header.quantity)),
    cost: rounded(Number(header.cost)),
    sub: rounded(Number(header.subtotal)),
    total,
    profit: isReturn ? '---' : rounded(Number(header.profit)),
    tax: taxes.Total ?? 0,
    taxes,
    payments,
    discount: rounded(Number(discount || 0)),
    due_amount: rounded(total - paid),
    [fields.onCredit]: Number(onCredit?.payment_amount ?? 0),
    [fields.balance]: rounded(Number(person?.credit_balance ?? 0)),
    ...Object.fromEntries(taxNames.map((name) => [name, taxes[name] ?? 0])),
  }
}

/** By GST rate, for the tax return: also of what was returned or rejected. */
type RateRegister = Record<string, Record<string, unknown>[]>

async function outstanding(fields: typeof saleFields, params: ReportParams, isPurchase: boolean) {
  const asked = { ...params, isDetailRep: true }
  // These become columns of each row: first `gstNames`, then the taxes of the settings except GST
  // and CESS.
  const taxNames: string[] = [
    ...gstNames,
    ...AppSettingDataSvc.getAllTaxes()
      .map(({ name }) => name)
      .filter((name) => !['GST', 'CESS'].includes(name)),
  ]
  const rows: OutstandingRow[] = []
  const sums = { ...emptySums(), profit: 0, discount: 0 }
  // Starting from 0 keeps these names in the summary even if no bill has them. Other taxes join
  // when they first occur.
  const taxes = Object.assign(
    byNames<number>(),
    Object.fromEntries([...gstNames, 'Total'].map((name) => [name, 0])),
  )
  const taxPercentFilter: RateRegister = {}

  for await (const { documents } of isPurchase ? purchasesOf(asked) : salesOf(asked)) {
    const idOf = ({ header }: Traded) => ('supplier_id' in header ? header.supplier_id : header.customer_id)
    // One lookup serves the whole batch, and must be done before its rows are built.
    const personOf = await (isPurchase ? supplierNames : customerNames)(documents.map(idOf))
    for (const traded of documents) {
      const row = rowOf(traded, fields, taxNames, personOf(idOf(traded)))
      rows.push(row)
      const { header } = traded
      // Only the sums take the sign. With -1 a row of 200 lowers the total by 200 and still shows
      // 200 itself.
      const sign = signOf(traded, params)
      sums.subtotal += row.sub * sign
      sums.tax += row.tax * sign
      sums.cost += row.cost * sign
      sums.total += row.total * sign
      // Taken from the header, since the row of a return holds '---', which would turn the sum
      // into NaN.
      sums.profit += Number(header.profit || 0) * sign
      sums.discount += row.discount * sign
      for (const [name, amount] of Object.entries(row.taxes)) taxes[name] = (taxes[name] ?? 0) + amount * sign
      // A bill with two rates gets an entry under both. Where a rate has no taxable amount, or 0,
      // the subtotal of the bill stands in. The amounts are entered without the sign.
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

  // The money texts are split off so that discount and taxes can join them; the rest of the head
  // goes to the top level of the result.
  const { summary_data, ...period } = headOf(params, sums, sums.profit)
  return {
    title: fields.title,
    ...period,
    summ_data: rows,
    taxPercentFilter,
    overall_summary_data: {
      ...summary_data,
      totalDiscount: moneyText(sums.discount),
      taxes: amountsOf(taxes),
    },
  }
}

/** For callers to come: what is still owed on each sale of a period. */
export const salesOutReport = {
  getResult: (params: ReportParams) => outstanding(saleFields, params, false),
}

/** For callers to come: what the shop still owes on each purchase. */
export const recOutReport = {
  getResult: (params: ReportParams) => outstanding(purchaseFields, params, true),
}
