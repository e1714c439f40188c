/*
 * Counts the till's summary reports from its own documents, as a table or as a chart. Both forms
 * go through count, which picks the kind of summary, lets summaryOf read what sourceOf supplies,
 * and puts the period and its totals as texts beside the rows. The table spreads the sums of each
 * row; the chart keeps just names and heights.
 */
import { moneyText } from '@/frame/writing/moneyText'
import { getFormattedDateForReportDisplay } from '@/frame/writing/shopDates'
import { mapped } from '@/sharedRules/named'
import { summaryKinds, summaryOf, type Summary, type SummaryName } from '@/sharedRules/reports/summaries'
import { sourceOf, type ReportParams, type ShowDone } from './tradeQueries'

type Totals = Summary['totals']

/** The period, and its sums as texts. */
export const headOf = (
  { start_date, end_date }: ReportParams,
  { subtotal, total, tax, cost, profit }: Totals,
) => ({
  start: getFormattedDateForReportDisplay(start_date),
  end: getFormattedDateForReportDisplay(end_date),
  summary_data: mapped({ subtotal, total, tax, cost, profit }, moneyText),
})

async function count(name: SummaryName, params: ReportParams, showDone?: ShowDone) {
  // Besides the kinds that are about purchases anyway, the items report changes sides by its
  // sale_type: "Purchases" reads purchases, "all" reads sales and sale returns.
  const isPurchase = summaryKinds[name].isPurchase || (name === 'items' && /purchase/i.test(params.sale_type))
  // The callers still see the name items, so summaryReport adds hsn and taxes to the rows by tax
  // code as well.
  const kind = name === 'items' && params.groupBy === 'hsn' ? 'taxCodes' : name
  const summary = await summaryOf(kind, sourceOf(params, isPurchase, showDone))
  return { ...summary, ...headOf(params, summary.totals) }
}

/** One row for each category, customer, item … of the period. */
export async function summaryReport(name: SummaryName, params: ReportParams, showDone?: ShowDone) {
  const { title, rowName, rows, start, end, summary_data } = await count(name, params, showDone)
  const data = rows.map(({ name: label, sums, hsn, taxes }): Record<string, unknown> => {
    const row = { [rowName]: label, ...sums }
    return name === 'items' ? { ...row, hsn, taxes: { ...taxes, Total: sums.tax } } : row
  })
  return { title, start, end, summary_data, data }
}

/** One figure for each category, customer, item … of the period: labels and values of a chart, in the same order. */
export async function graphicalReport(name: SummaryName, params: ReportParams, showDone?: ShowDone) {
  const { title, rows, start, end, summary_data } = await count(name, params, showDone)
  const [lab, val] = [rows.map(({ name }) => name), rows.map(({ height }) => height)]
  return { title: title.replace('Summary', 'Graphical'), start, end, summary_data, lab, val }
}
