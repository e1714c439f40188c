import dayjs from 'dayjs'
import type { DetailedResult, SummaryResult, SupplierChart } from '@/api/reportsServerApis'
import { writtenAmount, writtenMoney } from '@/frame/writtenAmount'
import { namedPeriods } from '@/reports/dateRanges'
import type { Asked, Period } from '../reports/bills'
import { detailsOf, type DetailedName } from '../reports/details'
import { salesByTaxCode, taxReturn } from '../reports/gst'
import { stockValue } from '../reports/stockValue'
import { summaryOf, type SummaryName, type Sums } from '../reports/summaries'
import { readSettings } from '../settings'
import { printedTime } from '../shopTime'
import type { Handler, Handlers } from './request'

type Report = Period & { title: string }

const mapped = <From, To>(record: Record<string, From>, change: (value: From, name: string) => To) =>
  Object.fromEntries(Object.entries(record).map(([name, value]) => [name, change(value, name)]))

const days = ({ settings, from, to }: Report) => {
  const [start, end] = [from, to].map((time) => printedTime(time, settings, settings.dateTime.dateformat))
  return { start: start!, end: end! }
}

const moneyTexts = (sums: Sums, { settings }: Report) =>
  mapped(sums, (amount) => writtenMoney(amount, settings))

const summary =
  (name: SummaryName): Handler =>
  async ({ shop, params }): Promise<{ data: SummaryResult }> => {
    const report = await summaryOf(shop, name, params as Asked)
    const data = report.rows.map(({ name, sums }) => ({ [report.rowName]: name, ...sums }))
    const summary_data = moneyTexts(report.totals, report)
    return { data: { title: report.title, ...days(report), summary_data, data } }
  }

const detailed =
  (name: DetailedName): Handler =>
  async ({ shop, params }): Promise<{ data: DetailedResult }> => {
    const report = await detailsOf(shop, name, params as Asked)
    const overall_summary_data = { ...moneyTexts(report.totals, report), taxes: report.taxes }
    const { title, list, rows } = report
    return { data: { title, ...days(report), details_data: [], overall_summary_data, [list]: rows } }
  }

/** Written out for owners who read them on their phones, where nothing knows how the shop writes. */
const plainTexts = (sums: Record<string, string | number>, { settings }: Pick<Report, 'settings'>) =>
  mapped(sums, (value, name) => {
    if (typeof value === 'string') return value
    return /^(quantity|qty|count|reorder)$/.test(name) ? String(value) : writtenAmount(value, settings)
  })

const plainHead = (report: Report) => {
  const { start, end } = days(report)
  const [from, to] = [report.from, report.to].map((time) => new Date(time).toISOString())
  return {
    title: report.title,
    subtitle: `${start} - ${end}`,
    ...{ start: from, end: to, startDate: from, endDate: to },
  }
}

const plainSummary =
  (name: SummaryName): Handler =>
  async ({ shop, params }) => {
    const report = await summaryOf(shop, name, params as Asked)
    const data = report.rows.map(({ name, sums }) => plainTexts({ [report.rowName]: name, ...sums }, report))
    return { data: { ...plainHead(report), summary_data: plainTexts(report.totals, report), data } }
  }

const plainDetails =
  (name: DetailedName): Handler =>
  async ({ shop, params }) => {
    const report = await detailsOf(shop, name, params as Asked)
    const rows = report.rows.map((row) => plainTexts(row, report))
    const overall_summary_data = plainTexts(report.totals, report)
    return { data: { ...plainHead(report), overall_summary_data, [report.list]: rows } }
  }

/** What a chart draws of each row. */
const heightOf = ({ amount, count, total = 0 }: Sums) => amount ?? count ?? total

const chart =
  (name: SummaryName, [labels, values]: [string, string] = ['lab', 'val']): Handler =>
  async ({ shop, params }) => {
    const report = await summaryOf(shop, name, params as Asked)
    return {
      data: {
        ...plainHead(report),
        summary_data: plainTexts(report.totals, report),
        [labels]: report.rows.map(({ name }) => name),
        [values]: report.rows.map(({ sums }) => (name === 'taxes' ? sums.tax! : heightOf(sums))),
      },
    }
  }

const supplierChart: Handler = async ({ shop, params }): Promise<{ data: SupplierChart }> => {
  const report = await summaryOf(shop, 'suppliers', params as Asked)
  return {
    data: {
      ...{ title: 'Suppliers Graphical Report', ...days(report) },
      summary_data: moneyTexts(report.totals, report),
      suplabs: report.rows.map(({ name }) => name),
      supdata: report.rows.map(({ sums }) => heightOf(sums)),
    },
  }
}

export const reports: Handlers = {
  'reports/graphicalSummarySupGraphRestAPI': supplierChart,
  'reports/SummarySupplierRestAPI': summary('suppliers'),
  'reports/DetailedDisRestAPI': detailed('discounts'),
  'reports/DetailedSaleRestAPI': detailed('sales'),
  'reports/DetailedRecRestAPI': detailed('purchases'),

  async 'reports/getDateRangesRestApi'({ shop }) {
    const today = dayjs(printedTime(Date.now(), await readSettings(shop), 'YYYY-MM-DD'))
    const date_range = Object.entries(namedPeriods(today)).map(([label, edges]) => ({
      date: edges.map((day) => day.format('YYYY-MM-DD')).join('/'),
      label,
    }))
    return { date_range }
  },

  'reports/graphicalSummaryCategoriesGraphRestAPI': chart('categories'),
  'reports/graphicalSummaryCustomerGraphRestAPI': chart('customers'),
  'reports/graphicalSummaryDiscountGraphRestAPI': chart('discounts'),
  'reports/graphicalSummaryEmployeeGraphRestAPI': chart('employees'),
  'reports/graphicalSummaryItemGraphRestAPI': chart('items', ['items', 'itemvals']),
  'reports/graphicalSummaryPaymentGraphRestAPI': chart('payments'),
  'reports/graphicalSummarySaleGraphRestAPI': chart('days', ['salelabs', 'sales']),
  'reports/graphicalSummaryTaxGraphRestAPI': chart('taxes', ['labs', 'val']),
  'reports/SummaryCategoryRestAPI': plainSummary('categories'),
  'reports/SummaryCustomerRestAPI': plainSummary('customers'),
  'reports/SummaryDiscountRestAPI': plainSummary('discounts'),
  'reports/SummaryEmployeeRestAPI': plainSummary('employees'),
  'reports/SummaryItemRestAPI': plainSummary('items'),
  'reports/SummaryPaymentRestAPI': plainSummary('payments'),
  'reports/SummarySaleRestAPI': plainSummary('days'),
  'reports/SummaryTaxesRestAPI': plainSummary('taxes'),
  'reports/DetailedCustRestAPI': plainDetails('customers'),
  'reports/DetailedEmpRestAPI': plainDetails('employees'),

  async 'reports/InventorySumRestAPI'({ shop }) {
    const settings = await readSettings(shop)
    const { rows, total } = await stockValue(shop)
    const data = rows.map((row) => plainTexts(row, { settings }))
    return { data: { title: 'Inventory Summary', summary_data: writtenAmount(total, settings), data } }
  },

  async 'reports/getGSTSummaryByHSN'({ shop, params }) {
    return { data: await salesByTaxCode(shop, params as Asked) }
  },
  async 'reports/getGSTReport'({ shop, params }) {
    return { data: await taxReturn(shop, params as Asked) }
  },
}
