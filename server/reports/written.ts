/*
 * Answers the report requests of owners with amounts that are already written out as text. The
 * table at the end maps each requested name to a function; summary, details and chart build these
 * functions from the name of a report, and two stock reports are written in place. A request goes
 * from there to the counting, whose numbers pass through texts and are put under a head with title
 * and period. Settings travel along with each report, because the way of writing amounts and days
 * depends on them.
 */
import dayjs from 'dayjs'
import { mapped } from '@/sharedRules/named'
import type { SummaryName } from '@/sharedRules/reports/summaries'
import { writtenAmount } from '@/sharedRules/writtenAmount'
import type { Shop } from '../data'
import { readSettings } from '../settings'
import { printedDay } from '../shopTime'
import type { Asked, ReportPeriod } from './bills'
import { detailsOf, type DetailedName } from './details'
import { stockValue } from './stockValue'
import { summaryOf } from './summaries'

export type Titled = ReportPeriod & { title: string }

/** The first and the last day, as the shop writes them. */
export const days = ({ settings, from, to }: ReportPeriod) => {
  const [start, end] = [from, to].map((time) => printedDay(time, settings))
  return { start: start!, end: end! }
}

interface Way extends Pick<ReportPeriod, 'settings'> {
  /** What is no money, and is written as it is. */
  counted: readonly string[]
}

/** Written out for owners who read them on their phones, where nothing knows how the shop writes. */
const texts = (sums: Record<string, string | number>, { settings, counted }: Way) =>
  mapped(sums, (value, name) => {
    // Names and dates pass unchanged. Of the numbers, a quantity of 3 becomes "3", while an amount
    // of 261 is written with the shop's decimals, as "261.00".
    if (typeof value === 'string') return value
    return counted.includes(name) ? String(value) : writtenAmount(value, settings)
  })

const head = (report: Titled) => {
  const { start, end } = days(report)
  // Noon is the same day for phones in most of the world.
  const noon = (time: number) => dayjs(time).tz(report.settings.dateTime.timezone).hour(12).startOf('hour')
  // Noon at UTC+5:30 is 06:30 UTC, which is still the same date at UTC-6 and at UTC+14. Going to
  // the start of the hour removes the 59:59.999 that the end of a day brings along.
  const [from, to] = [report.from, report.to].map((time) => noon(time).toISOString())
  return {
    title: report.title,
    subtitle: `${start} - ${end}`,
    start: from,
    end: to,
    startDate: from,
    endDate: to,
  }
}

type Report = (shop: Shop, asked: Asked) => Promise<object>

/**
 * The name is fixed when the table is built; shop and request come with each call.
 */
const summary =
  (name: SummaryName): Report =>
  async (shop, asked) => {
    const report = await summaryOf(shop, name, asked)
    // The row's name goes into a field that the report chooses, such as item or customer. Being
    // text, it is left as it is.
    const data = report.rows.map(({ name, sums }) => texts({ [report.rowName]: name, ...sums }, report))
    return { ...head(report), summary_data: texts(report.totals, report), data }
  }

const details =
  (name: DetailedName): Report =>
  async (shop, asked) => {
    const report = await detailsOf(shop, name, asked)
    const rows = report.rows.map((row) => texts(row, report))
    // The list has its own name in each report, summ_data for sales and summary_data for
    // purchases, so the field is computed.
    return { ...head(report), overall_summary_data: texts(report.totals, report), [report.list]: rows }
  }

/**
 * The two names are the fields for labels and values, which differ between charts. Labels and
 * values are matched by their place, so both lists must come from the same rows in the same order.
 */
const chart =
  (name: SummaryName, [labels, values]: [string, string] = ['lab', 'val']): Report =>
  async (shop, asked) => {
    const report = await summaryOf(shop, name, asked)
    // "Suppliers Summary Report" becomes "Suppliers Graphical Report". The heights stay numbers,
    // since they are there to be drawn, while the totals are written out.
    return {
      ...head({ ...report, title: report.title.replace('Summary', 'Graphical') }),
      summary_data: texts(report.totals, report),
      [labels]: report.rows.map(({ name }) => name),
      [values]: report.rows.map(({ height }) => height),
    }
  }

/** By the names under which owners ask for them. */
export const writtenReports = {
  graphicalSummaryCategoriesGraphRestAPI: chart('categories'),
  graphicalSummaryCustomerGraphRestAPI: chart('customers'),
  graphicalSummaryDiscountGraphRestAPI: chart('discounts'),
  graphicalSummaryEmployeeGraphRestAPI: chart('employees'),
  graphicalSummaryItemGraphRestAPI: chart('items', ['items', 'itemvals']),
  graphicalSummaryPaymentGraphRestAPI: chart('payments'),
  graphicalSummarySaleGraphRestAPI: chart('days', ['salelabs', 'sales']),
  graphicalSummarySupGraphRestAPI: chart('suppliers', ['labs', 'val']),
  graphicalSummaryTaxGraphRestAPI: chart('taxes', ['labs', 'val']),

  SummaryCategoryRestAPI: summary('categories'),
  SummaryCustomerRestAPI: summary('customers'),
  SummaryDiscountRestAPI: summary('discounts'),
  SummaryEmployeeRestAPI: summary('employees'),
  SummaryItemRestAPI: summary('items'),
  SummaryPaymentRestAPI: summary('payments'),
  SummarySaleRestAPI: summary('days'),
  SummarySupplierRestAPI: summary('suppliers'),
  SummaryTaxesRestAPI: summary('taxes'),

  DetailedCustRestAPI: details('customers'),
  DetailedDisRestAPI: details('discounts'),
  DetailedEmpRestAPI: details('employees'),
  DetailedRecRestAPI: details('purchases'),
  DetailedSaleRestAPI: details('sales'),

  // Stock is told as it is now, so the request is not looked at, and the current day stands where
  // other reports have their period.
  async LowInventoryRestAPI(shop) {
    const settings = await readSettings(shop)
    const { rows, counted } = await stockValue(shop)
    // Only low items are kept, and their cost and value are left out.
    const data = rows
      .filter(({ isLow }) => isLow)
      .map(({ name, itemNum, description, quantity, reorder, location }) =>
        texts({ name, itemNum, description, quantity, reorder, location }, { settings, counted }),
      )
    const subtitle = printedDay(Date.now(), settings)
    return { title: 'Low Inventory', subtitle, data }
  },

  async InventorySumRestAPI(shop) {
    const settings = await readSettings(shop)
    const { rows, counted, total } = await stockValue(shop)
    // isLow is taken out because texts handles only strings and numbers.
    const data = rows.map(({ isLow: _, ...row }) => texts(row, { settings, counted }))
    // Here summary_data is a single written amount, not a record of sums as in the other reports.
    return { title: 'Inventory Summary', summary_data: writtenAmount(total, settings), data }
  },
} satisfies Record<string, Report>
