import { getFormattedDateForReportDisplay, type DateValue } from '@/frame/writing/shopDates'
import type { Column } from '@/frame/widgets/tableColumns'
import { figureColumn, textColumn, type Chart, type ReportRow, type ShownReport } from '@/reports/shownReport'

/** What the parameter dialog asks, by the field that it sets. */
export type AskedField = 'period' | 'sale_type' | 'rec_type' | 'excel' | 'stock' | 'customer' | 'dis' | 'emp'

export interface RemoteReport {
  label: string
  /** What the shop server knows it by. */
  path: string
  fields: readonly AskedField[]
  /** The shop has written out every figure. */
  shown(answer: Record<string, any>): ShownReport
}

/** Shops may write out the figures of a chart as well. */
const numberOf = (figure: string | number) => Number(String(figure).replaceAll(',', ''))

const dayOf = (date: unknown) => getFormattedDateForReportDisplay(date as DateValue)
const period = (start: unknown, end: unknown) => (start ? `${dayOf(start)} - ${dayOf(end)}` : '')

const totals = {
  'Subtotal:': 'subtotal',
  'Total:': 'total',
  'Tax:': 'tax',
  'Cost:': 'cost',
  'Profit:': 'profit',
}
const sumsOf = (sums: Record<string, string> = {}) =>
  Object.fromEntries(Object.entries(totals).map(([label, name]) => [label, sums[name] ?? '']))

type Columns = readonly Column<ReportRow>[]

/** Of the others the shop words the period itself. */
const datedSummaries = ['SummarySaleRestAPI', 'SummaryItemRestAPI']

export const summary = (label: string, path: string, columns: Columns): RemoteReport => ({
  label,
  path,
  fields: ['period', 'sale_type', 'excel'],
  shown: ({ title, subtitle, start, end, summary_data, data = [] }) => ({
    title,
    columns,
    rows: data,
    sums: sumsOf(summary_data),
    subtitle: datedSummaries.includes(path) ? period(start, end) : subtitle,
  }),
})

/** On a phone there are two pages of them, each beside the names; long names leave less room. */
export const amountColumns = (name: string, title: string, isLong = false): Columns => [
  textColumn(name, title),
  figureColumn('quantity', 'Count', 0),
  figureColumn('subtotal', 'Subtotal', 0),
  figureColumn('total', 'Total', isLong ? 1 : 0),
  figureColumn('tax', 'Tax', 1),
  figureColumn('cost', 'Cost', 1),
  figureColumn('profit', 'Profit', 1),
]

interface Drawn extends Pick<Chart, 'type' | 'partTitle'> {
  valueTitle?: string
  labels?: string
  values?: string
}

export const chart = (
  label: string,
  path: string,
  { labels = 'lab', values = 'val', valueTitle = 'Total', ...drawn }: Drawn,
): RemoteReport => ({
  label,
  path,
  fields: ['period', 'sale_type'],
  shown: ({ title, start, end, summary_data, ...answer }) => ({
    title,
    columns: [],
    rows: [],
    sums: sumsOf(summary_data),
    subtitle: period(start, end),
    chart: {
      ...drawn,
      valueTitle,
      labels: answer[labels] ?? [],
      // Some shops send one list of them, others a list with that list in it.
      values: (answer[values] ?? []).flat().map(numberOf),
    },
  }),
})

export const details = (
  label: string,
  path: string,
  fields: readonly AskedField[],
  columns: Columns,
  list = 'summary_data',
): RemoteReport => ({
  label,
  path,
  fields: ['period', ...fields, 'excel', 'stock'],
  shown: ({ title, subtitle, startDate, endDate, overall_summary_data: sums, [list]: rows = [] }) => ({
    title,
    columns,
    subtitle: fields.includes('customer') ? period(startDate, endDate) : subtitle,
    rows: rows.map((row: ReportRow) => ({ ...row, date: row.sale_date ?? row.rec_date })),
    sums: fields.includes('rec_type') ? { 'Total:': sums?.total ?? '' } : sumsOf(sums),
  }),
})

/** The number stands on every page that a phone shows, the most wanted figures on the first one. */
export const numberColumn = (name: string, title: string, sign = ''): Column<ReportRow> => ({
  key: name,
  title,
  value: ({ [name]: number = '' }) => sign + number,
})

export const saleColumns = (
  [person, personTitle]: [string, string],
  [subtotal, total]: [string, string],
  isWithCost = true,
): Columns => [
  numberColumn('saleId', 'Sale Id'),
  textColumn('date', 'Date', 0),
  figureColumn('qty', isWithCost ? 'Qty' : 'Qty.', 1),
  textColumn(person, personTitle, 0),
  figureColumn(subtotal, 'Subtotal', 1),
  figureColumn(total, 'Total', 0),
  figureColumn('tax', 'Tax', 1),
  ...(isWithCost ? [figureColumn('cost', 'Cost', 2), figureColumn('profit', 'Profit', 2)] : []),
  textColumn('paytype', isWithCost ? 'Payment Type' : 'Pay Type', 2),
  textColumn('comment', 'Comments', 2),
]

export const inventory = (label: string, path: string, columns: Columns): RemoteReport => ({
  label,
  path,
  fields: ['excel'],
  shown: ({ title, subtitle, summary_data: total, data = [] }) => ({
    title,
    subtitle,
    columns,
    rows: data,
    areSumsLast: true,
    sums: total === undefined ? undefined : { 'Total:': String(total) },
  }),
})

export const stockColumns: Columns = [
  textColumn('name', 'Name'),
  textColumn('itemNum', 'Item Number', 1),
  textColumn('description', 'Description', 1),
  figureColumn('quantity', 'Count', 0),
  figureColumn('reorder', 'Reorder Level', 0),
]
