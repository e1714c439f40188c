import { billList } from '@/sharedRules/reports/billLists'
import { headOf } from './summaryReports'
import { sourceOf, type ReportParams, type ShowDone } from './tradeQueries'

export type DetailedReport = Awaited<ReturnType<typeof detailedSales>>

async function detailedReport(title: string, params: ReportParams, isPurchase: boolean, showDone?: ShowDone) {
  const { sums, ...list } = await billList(sourceOf(params, isPurchase, showDone))
  const { summary_data, ...period } = headOf(params, sums)
  return { title, ...period, ...list, sums: summary_data, returnCharge: sums.returnCharge }
}

/** Every sale and return of a period, those of one customer or of one employee. */
export const detailedSales = (title: string, params: ReportParams, showDone?: ShowDone) =>
  detailedReport(title, params, false, showDone)

export const detailedPurchases = (params: ReportParams, showDone?: ShowDone) =>
  detailedReport('Detailed Purchase Report', params, true, showDone)
