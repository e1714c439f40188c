/*
 * Answers report requests over REST by wrapping the results of the report modules in the shapes
 * that clients expect. `summary` and `detailed` each make a handler for one named report, while
 * the reports in `written` are passed on as they come. Totals are sent as formatted money texts,
 * whereas rows keep the values that the report gave them.
 */
import dayjs from 'dayjs'
import type { DetailedResult, SummaryResult, SupplierChart } from '@/api/reportsServerApis'
import { mapped } from '@/sharedRules/named'
import { namedPeriods } from '@/sharedRules/namedPeriods'
import type { SummaryName } from '@/sharedRules/reports/summaries'
import { writtenMoney } from '@/sharedRules/writtenAmount'
import type { Asked } from '../reports/bills'
import { detailsOf, type DetailedName } from '../reports/details'
import { salesByTaxCode, taxReturn } from '../reports/gst'
import { summaryOf } from '../reports/summaries'
import { days, writtenReports, type Titled } from '../reports/written'
import { readSettings } from '../settings'
import { printedTime } from '../shopTime'
import type { Handler, Handlers } from './request'

/**
 * Formats with the settings that came with the report itself, so they need not be read again.
 */
const moneyTexts = (sums: Record<string, number>, { settings }: Titled) =>
  mapped(sums, (amount) => writtenMoney(amount, settings))

const summary =
  (name: SummaryName): Handler =>
  async ({ shop, params }): Promise<{ data: SummaryResult }> => {
    const report = await summaryOf(shop, name, params as Asked)
    // Each row becomes one flat record, its name under the key that the report chooses in
    // `rowName`.
    const data = report.rows.map(({ name, sums }) => ({ [report.rowName]: name, ...sums }))
    const summary_data = moneyTexts(report.totals, report)
    return { data: { title: report.title, ...days(report), summary_data, data } }
  }

const detailed =
  (name: DetailedName): Handler =>
  async ({ shop, params }): Promise<{ data: DetailedResult }> => {
    const report = await detailsOf(shop, name, params as Asked)
    // The taxes are added after the formatting, since `moneyTexts` takes plain amounts only.
    const overall_summary_data = { ...moneyTexts(report.totals, report), taxes: report.taxes }
    const { title, list, rows } = report
    // The rows go under the key that the report names in `list`. As this comes last, it replaces
    // the empty `details_data` if that is the name; otherwise the empty list stays beside it.
    return { data: { title, ...days(report), details_data: [], overall_summary_data, [list]: rows } }
  }

/** Low stock is asked for over REST to order from it: see `lowStock.ts`. */
const { LowInventoryRestAPI: _, ...alike } = writtenReports

/** Most answers are the same from near and from afar. */
const written: Handlers = Object.fromEntries(
  Object.entries(alike).map(([name, report]): [string, Handler] => [
    `reports/${name}`,
    async ({ shop, params }) => ({ data: await report(shop, params as Asked) }),
  ]),
)

const supplierChart: Handler = async ({ shop, params }): Promise<{ data: SupplierChart }> => {
  // `suplabs` and `supdata` below are matched by position, so both must come from the same rows in
  // the same order.
  const report = await summaryOf(shop, 'suppliers', params as Asked)
  return {
    data: {
      title: 'Suppliers Graphical Report',
      ...days(report),
      summary_data: moneyTexts(report.totals, report),
      suplabs: report.rows.map(({ name }) => name),
      supdata: report.rows.map(({ height }) => height),
    },
  }
}

/**
 * `written` is spread first, so a handler listed below wins over one of the same key.
 */
export const reports: Handlers = {
  ...written,

  'reports/graphicalSummarySupGraphRestAPI': supplierChart,
  'reports/SummarySupplierRestAPI': summary('suppliers'),
  'reports/DetailedDisRestAPI': detailed('discounts'),
  'reports/DetailedSaleRestAPI': detailed('sales'),
  'reports/DetailedRecRestAPI': detailed('purchases'),

  async 'reports/getDateRangesRestApi'({ shop }) {
    // The current day is written out with the shop's settings and then parsed, so that the periods
    // start from the shop's date, which can differ from the server's.
    const today = dayjs(printedTime(Date.now(), await readSettings(shop), 'YYYY-MM-DD'))
    // Each period becomes one text, its edge days joined by a slash.
    const date_range = Object.entries(namedPeriods(today)).map(([label, edges]) => ({
      date: edges.map((day) => day.format('YYYY-MM-DD')).join('/'),
      label,
    }))
    return { date_range }
  },

  async 'reports/getGSTSummaryByHSN'({ shop, params }) {
    return { data: await salesByTaxCode(shop, params as Asked) }
  },
  async 'reports/getGSTReport'({ shop, params }) {
    return { data: await taxReturn(shop, params as Asked) }
  },
}
