import dayjs from 'dayjs'
import type { StateName } from '@/frame/navigationStates'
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

const dayOf = (date: unknown) => (date ? dayjs(date as string).format('DD/MM/YYYY') : '')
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

const summary = (label: string, path: string, columns: Columns): RemoteReport => ({
  ...{ label, path, fields: ['period', 'sale_type', 'excel'] },
  shown: ({ title, subtitle, start, end, summary_data, data = [] }) => ({
    ...{ title, columns, rows: data, sums: sumsOf(summary_data) },
    subtitle: datedSummaries.includes(path) ? period(start, end) : subtitle,
  }),
})

/** On a phone there are two pages of them, each beside the names; long names leave less room. */
const amountColumns = (name: string, title: string, isLong = false): Columns => [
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

const chart = (
  label: string,
  path: string,
  { labels = 'lab', values = 'val', valueTitle = 'Total', ...drawn }: Drawn,
): RemoteReport => ({
  ...{ label, path, fields: ['period', 'sale_type'] },
  shown: ({ title, start, end, summary_data, ...answer }) => ({
    ...{ title, columns: [], rows: [], sums: sumsOf(summary_data), subtitle: period(start, end) },
    chart: {
      ...{ ...drawn, valueTitle, labels: answer[labels] ?? [] },
      // Some shops send one list of them, others a list with that list in it.
      values: (answer[values] ?? []).flat().map(Number),
    },
  }),
})

const details = (
  label: string,
  path: string,
  fields: readonly AskedField[],
  columns: Columns,
  list = 'summary_data',
): RemoteReport => ({
  ...{ label, path, fields: ['period', ...fields, 'excel', 'stock'] },
  shown: ({ title, subtitle, startDate, endDate, overall_summary_data: sums, [list]: rows = [] }) => ({
    ...{ title, columns, subtitle: subtitle || period(startDate, endDate) },
    rows: rows.map((row: ReportRow) => ({ ...row, date: row.sale_date ?? row.rec_date })),
    sums: fields.includes('rec_type') ? { 'Total:': sums?.total ?? '' } : sumsOf(sums),
  }),
})

/** The number stands on every page that a phone shows, the most wanted figures on the first one. */
const numberColumn = (name: string, title: string, sign = ''): Column<ReportRow> => ({
  ...{ key: name, title },
  value: ({ [name]: number }) => sign + number,
})

const saleColumns = (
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

const inventory = (label: string, path: string, columns: Columns): RemoteReport => ({
  ...{ label, path, fields: ['excel'] },
  shown: ({ title, subtitle, summary_data: total, data = [] }) => ({
    ...{ title, subtitle, columns, rows: data, areSumsLast: true },
    sums: total === undefined ? undefined : { 'Total:': String(total) },
  }),
})

const stockColumns: Columns = [
  textColumn('name', 'Name'),
  textColumn('itemNum', 'Item Number', 1),
  textColumn('description', 'Description', 1),
  figureColumn('quantity', 'Count', 0),
  figureColumn('reorder', 'Reorder Level', 0),
]

/** By the menu that offers them, in its order; each is named after its screen. */
export const remoteReports = {
  iotGraphicalReports: {
    iotCatagoryGraphRep: chart('iCategory', 'graphicalSummaryCategoriesGraphRestAPI', {
      ...{ type: 'pie', partTitle: 'Category' },
    }),
    iotCustomerGraphRep: chart('iCustomers', 'graphicalSummaryCustomerGraphRestAPI', {
      ...{ type: 'bar', partTitle: 'Customer' },
    }),
    iotDiscountGraphRep: chart('iDiscounts', 'graphicalSummaryDiscountGraphRestAPI', {
      ...{ type: 'bar', partTitle: 'Discount %', valueTitle: 'Count' },
    }),
    iotEmployeesGraphRep: chart('iEmployees', 'graphicalSummaryEmployeeGraphRestAPI', {
      ...{ type: 'pie', partTitle: 'Employye Name' },
    }),
    iotItemsGraphRep: chart('iItems', 'graphicalSummaryItemGraphRestAPI', {
      ...{ type: 'bar', partTitle: 'Item Name', labels: 'items', values: 'itemvals' },
    }),
    iotPaymentsGraphRep: chart('iPayments', 'graphicalSummaryPaymentGraphRestAPI', {
      ...{ type: 'pie', partTitle: 'Payment type', valueTitle: 'Payment Amount' },
    }),
    iotSalesGraphRep: chart('iSales', 'graphicalSummarySaleGraphRestAPI', {
      ...{ type: 'line', partTitle: 'Sale Date', labels: 'salelabs', values: 'sales' },
    }),
    iotSupplierGraphRep: chart('iSuppliers', 'graphicalSummarySupGraphRestAPI', {
      ...{ type: 'pie', partTitle: 'Supplier Name', labels: 'labs' },
    }),
    iotTaxGraphRep: chart('iTaxes', 'graphicalSummaryTaxGraphRestAPI', {
      ...{ type: 'pie', partTitle: 'Tax %', valueTitle: 'Tax', labels: 'labs' },
    }),
  },

  iotSummaryReports: {
    iotCatagorySumRep: summary('iCategory', 'SummaryCategoryRestAPI', amountColumns('category', 'Category')),
    iotCustomerSumRep: summary(
      'iCustomers',
      'SummaryCustomerRestAPI',
      amountColumns('customer', 'Customer', true),
    ),
    iotDiscountSumRep: summary('iDiscounts', 'SummaryDiscountRestAPI', [
      textColumn('discount', 'Discount %'),
      figureColumn('count', 'Count'),
    ]),
    iotEmployeeSumRep: summary(
      'iEmployees',
      'SummaryEmployeeRestAPI',
      amountColumns('employee', 'Employye Name', true),
    ),
    iotItemSumRep: summary('iItems', 'SummaryItemRestAPI', amountColumns('item', 'Item Name')),
    iotPaymentsSumRep: summary('iPayments', 'SummaryPaymentRestAPI', [
      textColumn('payment', 'Payment type'),
      figureColumn('quantity', 'Count'),
      figureColumn('amount', 'Payment Amount'),
    ]),
    iotSaleSumRep: summary('iSales', 'SummarySaleRestAPI', amountColumns('date', 'Sale Date')),
    iotSuppliersSumRep: summary(
      'iSuppliers',
      'SummarySupplierRestAPI',
      amountColumns('supplier', 'Supplier Name', true),
    ),
    iotTaxSumRep: summary('iTaxes', 'SummaryTaxesRestAPI', [
      textColumn('percent', 'Tax %'),
      figureColumn('quantity', 'Count', 1),
      figureColumn('subtotal', 'Subtotal', 0),
      figureColumn('total', 'Total', 1),
      figureColumn('tax', 'Tax', 0),
    ]),
  },

  iotDetailedReports: {
    iotSalesDetRep: details(
      'iSales',
      'DetailedSaleRestAPI',
      ['sale_type'],
      [
        numberColumn('sale_id', 'S.Id', '#'),
        textColumn('date', 'S.Date', 0),
        figureColumn('quantity', 'Qty', 1),
        textColumn('employee', 'Sold By', 1),
        textColumn('customer', 'Sold to', 0),
        figureColumn('sub', 'Subtotal', 1),
        figureColumn('total', 'Total', 0),
        figureColumn('tax', 'Tax', 1),
        figureColumn('cost', 'Cost', 2),
        figureColumn('profit', 'Profit', 2),
        textColumn('payment_type', 'Pay Type', 2),
      ],
      'summ_data',
    ),
    iotRecDetRep: details(
      'iReceivings',
      'DetailedRecRestAPI',
      ['rec_type'],
      [
        numberColumn('recId', 'Receiving Id', 'Recv#'),
        textColumn('date', 'Date', 0),
        figureColumn('qty', 'Qty.', 1),
        textColumn('emp', 'Receiver', 1),
        textColumn('sup', 'Supplier', 1),
        figureColumn('tot', 'Total', 0),
        textColumn('paytype', 'Pay type', 2),
        textColumn('invNo', 'Invoice#', 2),
        textColumn('comment', 'Comments', 2),
      ],
    ),
    iotCustDetRep: details(
      'iCustomers',
      'DetailedCustRestAPI',
      ['sale_type', 'customer'],
      saleColumns(['emp', 'Employee'], ['sub', 'tot']),
    ),
    iotDisDetRep: details(
      'iDiscounts',
      'DetailedDisRestAPI',
      ['sale_type', 'dis'],
      saleColumns(['cust', 'Sold To'], ['sub', 'tot'], false),
    ),
    iotEmpDetRep: details(
      'iEmployees',
      'DetailedEmpRestAPI',
      ['sale_type', 'emp'],
      saleColumns(['cust', 'Customer'], ['subtotal', 'total']),
    ),
  },

  iotInventoryReports: {
    iotLowInvRep: inventory('iLow Inventory', 'LowInventoryRestAPI', [
      ...stockColumns,
      textColumn('location', 'Location Id', 1),
    ]),
    iotInvSumRep: inventory('iInventory summary', 'InventorySumRestAPI', [
      ...stockColumns,
      textColumn('location', 'Location', 1),
      figureColumn('cost', 'Cost price', 2),
      figureColumn('unit', 'Unit Price', 2),
      figureColumn('subtotal', 'Subtotal', 0),
    ]),
  },
} satisfies Record<string, Record<string, RemoteReport>>

type Menus = typeof remoteReports
export type RemoteMenu = keyof Menus
export type ReportKey = { [Menu in RemoteMenu]: keyof Menus[Menu] }[RemoteMenu] & string

export const menuTitles: Record<RemoteMenu, string> = {
  iotGraphicalReports: 'Graphical Reports',
  iotSummaryReports: 'Summary Reports',
  iotDetailedReports: 'Detailed Reports',
  iotInventoryReports: 'Inventory Reports',
}

export const isMenu = (name: string): name is RemoteMenu => name in remoteReports

/** Where a report is offered. */
export const menuOf = (key: ReportKey): RemoteMenu =>
  (Object.keys(remoteReports) as RemoteMenu[]).find((menu) => key in remoteReports[menu])!

export const reportOf = (key: ReportKey): RemoteReport =>
  (remoteReports[menuOf(key)] as Record<string, RemoteReport>)[key]!

export const stateOf = (name: ReportKey | RemoteMenu): StateName => `app.${name}`
