import { moneyText } from '@/frame/writing/moneyText'
import { getFormattedDateForReportDisplay } from '@/frame/writing/shopDates'
import { summaryKinds, type SummaryKind, type SummaryKindName } from './summaryKinds'
import { Tally, type TallySums } from './tally'
import { purchasesOf, salesOf, type ReportParams, type Traded } from './tradeQueries'

/** Told how much of a report's documents are counted. */
export type ShowDone = (done: number) => void

/** Five sums as texts, for the head of a report. */
export type SummaryData = Record<'subtotal' | 'total' | 'tax' | 'cost' | 'profit', string>

interface ReportHead {
  title: string
  start: string
  end: string
  summary_data: SummaryData
}

export interface SummaryReport extends ReportHead {
  data: Record<string, unknown>[]
}

export interface GraphicalReport extends ReportHead {
  /** Label and value of each bar, in the same order. */
  lab: string[]
  val: number[]
}

/** Returns alone are told as they are; among sales they take their amounts back. What was rejected does not count. */
export function signOf({ doc, isReturn }: Traded, { sale_type }: ReportParams): number {
  if (doc.bRejected) return 0
  return isReturn && sale_type !== 'returns' ? -1 : 1
}

async function count(kind: SummaryKind, params: ReportParams, showDone: ShowDone): Promise<Tally> {
  const parts = kind.isPurchase?.(params) ? purchasesOf(params) : salesOf(params)
  const tally = new Tally()
  for await (const { documents, done } of parts) {
    const add = await kind.prepare(documents, params)
    for (const traded of documents) add(tally, traded, signOf(traded, params))
    showDone(done)
  }
  await kind.addOlder?.(tally, params)
  return tally
}

export function headOf(
  { start_date, end_date }: ReportParams,
  { subtotal, total, tax, cost }: TallySums,
  profit = subtotal - cost,
) {
  return {
    start: getFormattedDateForReportDisplay(start_date),
    end: getFormattedDateForReportDisplay(end_date),
    summary_data: {
      subtotal: moneyText(subtotal),
      total: moneyText(total),
      tax: moneyText(tax),
      cost: moneyText(cost),
      profit: moneyText(profit),
    },
  }
}

/** One row for each category, customer, item … of the period. */
export async function summaryReport(
  name: SummaryKindName,
  params: ReportParams,
  showDone: ShowDone = () => {},
): Promise<SummaryReport> {
  const kind: SummaryKind = summaryKinds[name]
  const tally = await count(kind, params, showDone)
  // What was bought has earned nothing yet.
  const isPurchase = kind.isPurchase?.(params)
  return {
    ...headOf(params, tally.totals, isPurchase ? 0 : undefined),
    title: kind.title,
    data: Object.values(tally.buckets).map((bucket) => {
      const row = kind.row(bucket)
      return { [kind.rowName]: bucket.label, ...row, ...(isPurchase && 'profit' in row && { profit: 0 }) }
    }),
  }
}

/** The same as one figure each, for a chart. */
export async function graphicalReport(
  name: SummaryKindName,
  params: ReportParams,
  showDone: ShowDone = () => {},
): Promise<GraphicalReport> {
  const kind: SummaryKind = summaryKinds[name]
  const tally = await count(kind, params, showDone)
  const buckets = Object.values(tally.buckets)
  return {
    ...headOf(params, tally.totals),
    title: kind.chartTitle ?? kind.title,
    lab: buckets.map(({ label }) => label),
    val: buckets.map((bucket) => kind.chartValue?.(bucket) ?? 0),
  }
}
