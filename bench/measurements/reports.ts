/*
 * Times the reports of a month and of all time beside bare reads of the same sales, which shows
 * how much of each report is mere reading.
 */
import { detailedSales } from '@/reports/detailedReports'
import { summaryReport } from '@/reports/summaryReports'
import { salesOf, type ReportParams } from '@/reports/tradeQueries'
import { timed, type Measurements } from '../till'

const ever = { sale_type: 'all' }
/**
 * A function, so that the 30 days are counted back from the moment of each run.
 */
const lastMonth = () => ({ ...ever, start_date: Date.now() - 30 * 86_400_000, end_date: Date.now() })

async function readBare(params: ReportParams): Promise<void> {
  const parts = salesOf(params)
  // Draws every part and drops it; the loop needs no body, as asking for the next part is the
  // work.
  while (!(await parts.next()).done);
}

export default {
  'A bare read of a month': { run: () => timed(() => readBare(lastMonth())) },
  'Items of a month, summed up': { limit: 300, run: () => timed(() => summaryReport('items', lastMonth())) },
  'Each bill of a month': { limit: 300, run: () => timed(() => detailedSales('', lastMonth())) },
  'A bare read of all sales': { run: () => timed(() => readBare(ever)) },
  'Items of all time, summed up': { run: () => timed(() => summaryReport('items', ever)) },
  'Customers of all time, summed up': { run: () => timed(() => summaryReport('customers', ever)) },
  'Each bill of all time': { run: () => timed(() => detailedSales('', ever)) },
} satisfies Measurements
