import { billList, type TransactionRow } from '@/sharedRules/reports/billLists'
import { headOf } from './summaryReports'
import { sourceOf, type ReportParams, type ShowDone } from './tradeQueries'

/** What each bill has at each GST rate ("18"), for the tax return: also of what was returned or rejected. */
function byRate(rows: readonly TransactionRow[]) {
  const rates: Record<string, object[]> = {}
  for (const { id, date, gstin, rates: own } of rows)
    for (const [rate, figures] of Object.entries(own))
      (rates[rate] ??= []).push({ id, date, gstin, ...figures })
  return rates
}

async function detailedReport(title: string, params: ReportParams, isPurchase: boolean, showDone?: ShowDone) {
  const { rows, sums, taxes } = await billList(sourceOf(params, isPurchase, showDone))
  const { summary_data, ...period } = headOf(params, sums)
  const { returnCharge } = sums
  return { title, ...period, rows, sums: summary_data, taxes, returnCharge, rates: byRate(rows) }
}

/** Every sale and return of a period, those of one customer or of one employee. */
export const detailedSales = (title: string, params: ReportParams, showDone?: ShowDone) =>
  detailedReport(title, params, false, showDone)

export const detailedPurchases = (params: ReportParams, showDone?: ShowDone) =>
  detailedReport('Detailed Purchase Report', params, true, showDone)

export type DetailedReport = Awaited<ReturnType<typeof detailedReport>>
