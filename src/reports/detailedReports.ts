import { getFormattedDateForReportDisplay } from '@/frame/writing/shopDates'
import type { RateTable } from '@/sharedRules/computeUtils'
import { byNames } from '@/sharedRules/named'
import { rootState } from '@/state/rootState'
import { paymentText } from '@/sharedRules/paymentText'
import { taxesOfSaleLine } from '@/sharedRules/taxSums'
import { billOf, figuresOf, type Line, type LineFigures } from './billFigures'
import { customerNames, employeeLabel, personName, supplierNames } from './names'
import { headOf, signOf, type ShowDone, type SummaryData } from './summaryReports'
import { emptyGst, emptySums, gstNames, rounded } from './tally'
import {
  purchasesOf,
  salesOf,
  type TradePart,
  type ReportParams,
  type Traded,
  type TradedPurchase,
  type TradedSale,
} from './tradeQueries'

/** One sale, purchase or return. Its amounts are its own, whatever it adds to the sums. */
export interface TransactionRow {
  /** Of its document. */
  _id: string
  number: number
  /** As the customer reads it: "INV12". */
  id: string
  /** The number in its series, of sales. */
  num?: number
  prefix?: string
  invoiceCheckpoint?: number
  date: string
  quantity: number
  employee: string
  /** Customer or supplier. */
  person: string
  gstin: string
  subtotal: number
  tax: number
  taxes: Record<string, number>
  total: number
  /** What the shop kept of a return: below zero, because the total is smaller by it. */
  returnCharge: number
  cost: number
  profit: number
  paid: string
  comment: string
  /** Of the supplier's bill. */
  invoiceNumber?: string
  /** How it counts in the sums: what was rejected not at all, a return among sales against them. */
  sign: number
  isReturn: boolean
  isReturned: boolean
  isRejected: boolean
}

/** What one document has at one GST rate. */
interface RateEntry {
  id: string
  date: string
  gstin: string
  subtotal: number
  total: number
  taxes: Record<string, number>
}

export interface DetailedReport {
  title: string
  start: string
  end: string
  rows: TransactionRow[]
  sums: SummaryData
  taxes: Record<string, number>
  /** Kept of returns, as it counts in the total. */
  returnCharge: number
  /** By GST rate ("18"), for the tax return. */
  rates: Record<string, RateEntry[]>
}

/** A bill keeps the prefix that it was printed with; older ones take the shop's. */
export function saleId({ header: { invoicePrefix }, number, num = number, isReturn }: TradedSale): string {
  const { prefix = '', sReturnPrefix = '' } =
    rootState.mergedConfigurationsData?.invoiceDefaultCheckpoint ?? {}
  return `${invoicePrefix || (isReturn ? sReturnPrefix : prefix)}${num}`
}

export const purchaseId = ({ number, isReturn }: TradedPurchase) => `${isReturn ? 'RECR' : 'REC'} ${number}`

/** Taxes on charges are in the taxes of the same name, as on the receipt: together they are the whole tax. */
const taxesOf = (line: Line, { taxes }: LineFigures) =>
  'chargesTaxList' in line && line.chargesTaxList?.length ? taxesOfSaleLine(line) : taxes

/** The figures of all lines together, and those of each GST rate. */
function figuresOfBill(traded: Traded) {
  const rates: RateTable = {}
  const taxes: Record<string, number> = Object.assign(byNames<number>(), emptyGst())
  const lines = traded.lines.map((line) => {
    const figures = figuresOf(line, traded, rates)
    for (const [name, tax] of Object.entries(taxesOf(line, figures))) taxes[name] = (taxes[name] ?? 0) + tax
    return figures
  })
  for (const [name, sum] of Object.entries(taxes)) taxes[name] = rounded(sum)
  return { rates, taxes, ...billOf(traded, lines) }
}

type Labels = Pick<TransactionRow, 'id' | 'person'> & Partial<TransactionRow>

async function detailedReport<Document extends Traded>(
  title: string,
  params: ReportParams,
  parts: AsyncGenerator<TradePart<Document>>,
  labelling: (documents: Document[]) => Promise<(traded: Document) => Labels>,
  showDone: ShowDone = () => {},
): Promise<DetailedReport> {
  const rows: TransactionRow[] = []
  const sums = emptySums()
  const taxes = emptyGst()
  let returnCharge = 0
  const rates: DetailedReport['rates'] = {}
  for await (const { documents, done } of parts) {
    const labelsOf = await labelling(documents)
    for (const traded of documents) {
      const { doc, header, isReturn } = traded
      const { rates: ratesOfBill, ...figures } = figuresOfBill(traded)
      const sign = signOf(traded, params)
      const row: TransactionRow = {
        _id: doc._id,
        number: traded.number,
        date: getFormattedDateForReportDisplay(traded.time),
        employee: employeeLabel(header.employee_id, ' '),
        gstin: header.GSTIN || '',
        returnCharge: 'info' in doc ? 0 - (doc.info.returnCharge ?? 0) : 0,
        profit: rounded(figures.subtotal - figures.cost),
        paid: paymentText(doc.payments),
        comment: header.comment || '',
        sign,
        isReturn,
        isReturned: 'mods' in doc && !!doc.mods?.length,
        isRejected: !!doc.bRejected,
        ...figures,
        ...labelsOf(traded),
      }
      rows.push(row)
      for (const name of ['subtotal', 'tax', 'cost', 'total'] as const) sums[name] += row[name] * sign
      returnCharge += row.returnCharge * sign
      for (const name of gstNames) taxes[name] += row.taxes[name]! * sign
      const { id, date, gstin } = row
      for (const [rate, { subTotal: subtotal, total, taxes }] of Object.entries(ratesOfBill))
        (rates[rate] ??= []).push({ id, date, gstin, subtotal, total, taxes })
    }
    showDone(done)
  }
  const { summary_data, ...period } = headOf(params, sums)
  for (const name of gstNames) taxes[name] = rounded(taxes[name])
  return { title, ...period, rows, sums: summary_data, taxes, returnCharge: rounded(returnCharge), rates }
}

/** Every sale and return of a period, those of one customer or of one employee. */
export const detailedSales = (title: string, params: ReportParams, showDone?: ShowDone) =>
  detailedReport(
    title,
    params,
    salesOf(params),
    async (documents) => {
      const customerOf = await customerNames(documents.map(({ header }) => header.customer_id))
      return (traded) => {
        const { customer_id, wcInfo } = traded.header
        return {
          id: saleId(traded),
          num: traded.num,
          prefix: traded.header.invoicePrefix,
          invoiceCheckpoint: 'sales_info' in traded.doc ? traded.doc.sales_info.invoiceCheckpoint : undefined,
          person: customer_id ? personName(customerOf(customer_id)) : (wcInfo?.name ?? ''),
        }
      }
    },
    showDone,
  )

export const detailedPurchases = (params: ReportParams, showDone?: ShowDone) =>
  detailedReport(
    'Detailed Purchase Report',
    params,
    purchasesOf(params),
    async (documents) => {
      const supplierOf = await supplierNames(documents.map(({ header }) => header.supplier_id))
      return (traded) => ({
        id: purchaseId(traded),
        person: personName(supplierOf(traded.header.supplier_id)),
        paid: traded.header.payment_type || '',
        invoiceNumber: 'receivings_info' in traded.doc ? traded.doc.receivings_info.invoice_number : '',
      })
    },
    showDone,
  )
