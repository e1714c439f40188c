/*
 * Holds the catalogue of reports: for each one its family, label, screen, the parameters it asks
 * for and how it is run. Small factories make the entries of a family alike, and each `run`
 * fetches its data and turns it into one common shape of title, sums, columns and rows, or a
 * chart. Column tables further up decide what is shown and on which page of a phone. Screens can
 * list a family through `reportsOf` and then run the chosen entry by its key.
 */
import { reportsServerApis, type MoneyTexts } from '@/api/reportsServerApis'
import { shopClock } from '@/frame/writing/shopClock'
import { moneyText } from '@/frame/writing/moneyText'
import type { StateName } from '@/frame/navigation/navigationStates'
import type { Column } from '@/frame/widgets/tableColumns'
import { customerDataSvc } from '@/people/customerDataSvc'
import { taxNames } from '@/sharedRules/reports/bills'
import { asCounted, personName, type TransactionRow } from '@/sharedRules/reports/billLists'
import type { SummaryName } from '@/sharedRules/reports/summaries'
import { detailedPurchases, detailedSales, type DetailedReport } from './detailedReports'
import { inventoryRep } from './inventoryRep'
import type { FormField } from './reportForm'
import {
  figureColumn,
  moneyColumn,
  quantityColumn,
  textColumn,
  type Chart,
  type ReportRow,
  type ShownReport,
} from './shownReport'
import { stockExpiryRep } from './stockLists'
import { graphicalReport, summaryReport } from './summaryReports'
import type { ReportParams, ShowDone } from './tradeQueries'

/**
 * Each report belongs to one of these, and `reportsOf` picks its list by it.
 */
export type ReportFamily = 'graphicalrep' | 'summaryrep' | 'detailedrep' | 'inventoryrep'

/**
 * What a report needs in order to be offered, asked for and run. The factories below fill in the
 * family and, where it is the same for all their reports, the fields.
 */
export interface ReportKind {
  family: ReportFamily
  label: string
  /** The screen that shows it. */
  state: StateName
  /** Without any it has no period either, and runs at once. */
  fields?: readonly FormField[]
  /**
   * Resolves to the finished report. `showDone` takes the progress as a share up to 1; reports
   * that are quick or come from the server may ignore it.
   */
  run(params: ReportParams, showDone: ShowDone): Promise<ShownReport>
}

export const familyTitles: Record<ReportFamily, string> = {
  graphicalrep: 'Graphical Reports',
  summaryrep: 'Summary Reports',
  detailedrep: 'Detailed Reports',
  inventoryrep: 'Inventory Reports',
}

/**
 * From the label on the screen to the key in the money texts. The labels double as keys of the
 * shown sums, so changing one changes what the user reads.
 */
const labels = {
  'Subtotal:': 'subtotal',
  'Tax:': 'tax',
  'Total:': 'total',
  'Cost:': 'cost',
  'Profit:': 'profit',
} as const
type Label = keyof typeof labels

/**
 * The usual order of the summaries. The customer summary and the charts take the other one, with
 * the total before the tax.
 */
const taxFirst: Label[] = ['Subtotal:', 'Tax:', 'Total:', 'Cost:', 'Profit:']
const totalFirst: Label[] = ['Subtotal:', 'Total:', 'Tax:', 'Cost:', 'Profit:']

/**
 * The order of the labels becomes the order of the keys, and so that in which the sums are listed.
 */
const sumsOf = (sums: MoneyTexts, order: readonly Label[]) =>
  Object.fromEntries(order.map((label) => [label, sums[labels[label]]]))

/** On a phone there are two pages of them, each beside the names. */
const amountColumns = (key: string, title: string) => [
  textColumn(key, title),
  quantityColumn('quantity', 0),
  moneyColumn('subtotal', 'Subtotal', 0),
  moneyColumn('tax', 'Tax', 0),
  moneyColumn('total', 'Total', 1),
  moneyColumn('cost', 'Cost', 1),
  moneyColumn('profit', 'Profit', 1),
]

/** The first names the rows. */
const summaryColumns = {
  categories: amountColumns('category', 'Category'),
  customers: amountColumns('customer', 'Customer'),
  discounts: [textColumn('discount', 'Discount %'), quantityColumn('count')],
  employees: amountColumns('employee', 'Employye Name'),
  items: amountColumns('item', 'Item Name'),
  payments: [
    textColumn('payment', 'Payment type'),
    quantityColumn(),
    moneyColumn('amount', 'Payment Amount'),
  ],
  days: amountColumns('date', 'Sale Date'),
  taxes: [
    textColumn('percent', 'Tax %'),
    quantityColumn('quantity', 1),
    moneyColumn('subtotal', 'Subtotal', 0),
    moneyColumn('tax', 'Tax', 0),
    moneyColumn('total', 'Total', 1),
  ],
} satisfies Partial<Record<SummaryName, Column<ReportRow>[]>>
/**
 * Only summaries with columns above: the factories look their columns up by this name, so a new
 * summary needs its columns first.
 */
type ShownSummary = keyof typeof summaryColumns

/**
 * Makes a table report out of a named summary. The same name picks the data and the columns, whose
 * keys must therefore match the fields of the rows.
 */
const summary = (label: string, state: StateName, name: ShownSummary): ReportKind => ({
  family: 'summaryrep',
  label,
  state,
  fields: ['saleType', 'excel'],
  async run(params, showDone) {
    const { data, summary_data, ...head } = await summaryReport(name, params, showDone)
    return {
      ...head,
      sums: sumsOf(summary_data, name === 'customers' ? totalFirst : taxFirst),
      columns: summaryColumns[name],
      rows: data,
    }
  },
})

/** Where it is not the total. */
const valueTitles: Partial<Record<ShownSummary, string>> = {
  discounts: 'Count',
  payments: 'Payment Amount',
  taxes: 'Tax',
}

/**
 * Makes a chart out of the same summaries that the tables use. It borrows the title of the first
 * column for the parts, so 'categories' is headed 'Category' in both.
 */
const graphical = (
  label: string,
  state: StateName,
  name: ShownSummary,
  type: 'pie' | 'bar' | 'line',
): ReportKind => ({
  family: 'graphicalrep',
  label,
  state,
  fields: ['saleType'],
  async run(params, showDone) {
    // `labels` hides the label map of the module within this function; `sumsOf` still reads the
    // map. Title and period stay in `head`.
    const { lab: labels, val: values, summary_data, ...head } = await graphicalReport(name, params, showDone)
    // Columns and rows stay empty, as the chart carries the figures. Where `valueTitles` has no
    // entry, the values are headed 'Total'.
    return {
      ...head,
      sums: sumsOf(summary_data, totalFirst),
      chart: {
        type,
        partTitle: summaryColumns[name][0]!.title,
        valueTitle: valueTitles[name] ?? 'Total',
        labels,
        values,
      },
      columns: [],
      rows: [],
    }
  },
})

/** The stock of this moment needs no period. */
const inventory = (
  label: string,
  state: StateName,
  columns: readonly Column<ReportRow>[],
  rowsOf: (showDone: ShowDone) => readonly ReportRow[] | Promise<readonly ReportRow[]>,
): ReportKind => ({
  family: 'inventoryrep',
  label,
  state,
  // The parameters are ignored, and the label serves as title. `await` takes rows that are there
  // at once as well as those that must be read first.
  run: async (_, showDone) => ({ title: label, columns, rows: await rowsOf(showDone) }),
})

/**
 * Shared by the low stock list and the full one, which differ in their rows alone. The keys are
 * those of the rows from `getStock`.
 */
const stockColumns = [
  textColumn('name', 'Name'),
  quantityColumn(),
  figureColumn('reorderLevel', 'Reorder Level'),
]
/**
 * The number at the end is the page on a phone. The name has none and stands on both, with the
 * stock on the first page and the sales on the second.
 */
const batchColumns = [
  textColumn('name', 'Name'),
  textColumn('batchId', 'Batch Id', 0),
  figureColumn('quantity', 'Current Quantity', 0),
  figureColumn('reorderLevel', 'Reorder Level', 1),
  figureColumn('soldQuantity', 'Sold Quantity', 1),
  figureColumn('totalQuantity', 'Total Quantity', 1),
]
/**
 * On a phone the expiry date comes on the first page, before batch and quantity, though it is the
 * last column here.
 */
const expiryColumns = [
  textColumn('item_name', 'Item name'),
  textColumn('batch_id', 'Batch id', 1),
  figureColumn('quantity', 'Current Quantity', 1),
  textColumn('expiry_date', 'Expiry Date', 0),
]

/** Time enough to sell it, or to send it back. */
const daysAhead = 90

/** What has expired, and what will soon, in the order in which it does. */
function expiringStock(): ReportRow[] {
  // The clock is read at each run, so the window moves along: 90 * 86,400,000 ms from now.
  // Starting at `new Date(0)` takes in what expired long ago.
  const end_date = new Date(shopClock.now() + daysAhead * 86_400_000)
  return stockExpiryRep.getExpiredStock({ start_date: new Date(0), end_date })
}

/**
 * Lists the sums of a detailed report in reading order: subtotal, each tax, total tax, a return
 * charge if any, then the total. Every name in `taxNames` must have its amount in `taxes`, as
 * nothing stands in for a missing one.
 */
const sumsWithTaxes = (
  sums: MoneyTexts,
  taxes: Record<string, number>,
  isPurchase = false,
  returnCharge = 0,
): ReturnType<typeof sumsOf> => {
  const shown: ReturnType<typeof sumsOf> = { 'Subtotal:': sums.subtotal }
  for (const name of taxNames) shown[`${name}:`] = moneyText(taxes[name]!)
  shown['Total Tax:'] = sums.tax
  // A charge of 0 gets no line, so reports without one look as usual.
  if (returnCharge) shown['Return Charge:'] = moneyText(returnCharge)
  // Purchases end with the total; cost and profit are shown for sales only.
  return { ...shown, ...sumsOf(sums, isPurchase ? ['Total:'] : ['Total:', 'Cost:', 'Profit:']) }
}

/** The id stands on every page that a phone shows, the most wanted figures on the first one. */
const saleColumns = {
  id: textColumn('id', 'S.Id'),
  date: textColumn('date', 'S.Date', 0),
  quantity: quantityColumn('quantity', 1),
  employee: textColumn('employee', 'Sold By', 1),
  person: textColumn('person', 'Sold to', 0),
  subtotal: moneyColumn('subtotal', 'Subtotal', 1),
  tax: moneyColumn('tax', 'Tax', 1),
  total: moneyColumn('total', 'Total', 0),
  cost: moneyColumn('cost', 'Cost', 2),
  profit: {
    ...moneyColumn('profit', 'Profit', 2),
    // The dashes are for the screen and paper. For the file `transactionsForFile` puts a plain
    // money column in place of this one, since text could not be added up.
    value: ({ isReturn, profit }: ReportRow) => (isReturn ? '---' : profit),
  },
  paid: textColumn('paid', 'Pay Type', 2),
}
/**
 * Kept apart from the sale columns, because the list of all sales and that of one employee go
 * without it.
 */
const comment = textColumn('comment', 'Comments', 2)

/** In the reports of one customer and of one employee. */
const ownSaleColumns = {
  ...saleColumns,
  id: textColumn('id', 'Sale Id'),
  date: textColumn('date', 'Date', 0),
  employee: textColumn('employee', 'Employee', 1),
  person: textColumn('person', 'Customer', 0),
  paid: textColumn('paid', 'Payment Type', 2),
}
/**
 * The customer would be the same on every row, so the column is taken out by destructuring. The
 * name with the underscore is there just to leave it out of the rest.
 */
const { person: _customer, ...columnsOfCustomer } = ownSaleColumns
/**
 * Likewise for the report of one employee, where the title already names the person.
 */
const { employee: _employee, ...columnsOfEmployee } = ownSaleColumns

/**
 * Subtotal and tax are not shown here; the file gets them through `ownColumns`.
 */
const purchaseColumns = [
  textColumn('id', 'Id'),
  textColumn('date', 'Date', 0),
  quantityColumn('quantity', 1),
  textColumn('employee', 'Receiver', 1),
  textColumn('person', 'Supplier', 0),
  moneyColumn('total', 'Total', 0),
  textColumn('paid', 'Pay type', 1),
  textColumn('invoiceNumber', 'Invoice#', 2),
  comment,
]

/**
 * What a file must have even if the screen leaves it out. Only those whose key is missing are
 * added.
 */
const ownColumns = [textColumn('id', 'Id'), moneyColumn('subtotal', 'Subtotal'), moneyColumn('tax', 'Tax')]

/**
 * For an accountant, whose sums must come out as those of the report: every amount as it counts, with the tax numbers and
 * each tax by itself.
 */
function transactionsForFile(
  columns: readonly Column<ReportRow>[],
  listed: readonly TransactionRow[],
): Pick<ShownReport, 'columns' | 'rows'> {
  // Collected from all rows, since one bill may have a tax that another lacks. The set keeps each
  // name once, in the order of first occurrence.
  const names = new Set(listed.flatMap(({ taxes }) => Object.keys(taxes)))
  // With no taxes in any row the usual names are used, so that an empty report still has its tax
  // columns.
  const taxColumns = [...(names.size ? names : taxNames)].map((name) => moneyColumn(name, name))
  // Compared by key and not by title: the purchase list has `id` but neither `subtotal` nor `tax`,
  // so it gains those two, and the sale lists gain none.
  const isMissing = ({ key }: Column<ReportRow>) => columns.every((column) => column.key !== key)
  // The profit column is swapped in place, the additions follow at the end. In the status a
  // rejection goes before a return, so a rejected return reads 'Rejected'.
  return {
    columns: [
      ...columns.map((column) => (column.key === 'profit' ? moneyColumn('profit', 'Profit') : column)),
      ...ownColumns.filter(isMissing),
      ...taxColumns,
      textColumn('gstin', 'GSTIN'),
      textColumn('status', 'Status'),
    ],
    rows: listed.map((row) => ({
      ...asCounted(row),
      status: row.isRejected ? 'Rejected' : row.isReturn ? 'Return' : '',
    })),
  }
}

/**
 * Put in right before the total, and only if at least one row has a charge.
 */
const returnCharge = moneyColumn('returnCharge', 'Return Charge', 2)

/** Where the shop kept something, subtotal and tax alone don't come to the total. */
const withReturnCharge = (columns: readonly Column<ReportRow>[], rows: readonly TransactionRow[]) =>
  rows.some((row) => row.returnCharge)
    ? columns.flatMap((column) => (column.key === 'total' ? [returnCharge, column] : column))
    : columns

/**
 * Makes a report that lists single bills. The caller gives the columns for the screen and the
 * query; sums, return charge and the version for files are added here.
 */
const detailed = (
  label: string,
  state: StateName,
  fields: readonly FormField[],
  plainColumns: readonly Column<ReportRow>[],
  report: (params: ReportParams, showDone: ShowDone) => Promise<DetailedReport>,
): ReportKind => ({
  family: 'detailedrep',
  label,
  state,
  fields,
  async run(params, showDone) {
    const { title, start, end, rows, ...result } = await report(params, showDone)
    // Purchases are told by their screen. If that state is renamed in the catalogue, it must be
    // renamed here too, or their sums gain cost and profit and the file name changes.
    const isPurchase = state === 'app.recdetailedrep'
    const sums = sumsWithTaxes(result.sums, result.taxes, isPurchase, result.returnCharge)
    const columns = withReturnCharge(plainColumns, rows)
    // Undefined leaves the name to whoever writes the file; the mail then uses the title with
    // `.csv`.
    const fileName = isPurchase ? 'Purchase_Detailed_Report.csv' : undefined
    // Worked out when a file is asked for and not on every run. It starts from the columns with
    // the return charge, if there is one.
    const forFile = () => transactionsForFile(columns, rows)
    return { title, start, end, sums, columns, rows, fileName, forFile, hasTransactions: true }
  },
})

/**
 * The keys are those of the server's rows, such as `qty`, `cust` and `tot`, except `date`, which
 * is renamed when the reply arrives.
 */
const discountColumns = [
  textColumn('saleId', 'Sale Id'),
  textColumn('date', 'Date', 0),
  quantityColumn('qty', 1),
  textColumn('cust', 'Sold To', 0),
  moneyColumn('sub', 'Subtotal', 1),
  moneyColumn('tax', 'Tax', 1),
  moneyColumn('tot', 'Total', 0),
  textColumn('paytype', 'Pay Type', 2),
  comment,
]

/** For callers to come: what only the shop server works out. No list offers it. */
const serverKinds = {
  supplierReport: {
    family: 'graphicalrep',
    label: 'Suppliers',
    state: 'app.suprep',
    fields: ['saleType'],
    // Here the server has done the sums, so there is no progress to tell. Labels and values come
    // as two lists that belong together by position.
    async run(params) {
      const { summary_data, suplabs, supdata, ...head } = await reportsServerApis.SupRep(params)
      const chart: Chart = {
        type: 'pie',
        partTitle: 'Supplier',
        valueTitle: 'Total',
        labels: suplabs,
        values: supdata,
      }
      return { ...head, sums: sumsOf(summary_data, totalFirst), chart, columns: [], rows: [] }
    },
  },
  supSumReport: {
    family: 'summaryrep',
    label: 'Suppliers',
    state: 'app.suppliersumrep',
    fields: ['saleType', 'excel'],
    async run(params) {
      const { summary_data, data: rows, ...head } = await reportsServerApis.SupSumRep(params)
      // The same amount columns as in the summaries made on the device, with the supplier as the
      // name of the row.
      const columns = amountColumns('supplier', 'Supplier Name')
      return { ...head, sums: sumsOf(summary_data, taxFirst), columns, rows }
    },
  },
  discountDetReport: {
    family: 'detailedrep',
    label: 'Discounts',
    state: 'app.disdetailedrep',
    fields: ['saleType', 'excel', 'discount'],
    async run(params) {
      const reply = await reportsServerApis.DisDetRep(params)
      // The names differ from the other replies: `summary_data` holds the rows here and
      // `overall_summary_data` the sums. A reply without rows gives an empty list.
      const { title, start, end, overall_summary_data: sums, summary_data = [] } = reply
      // `sale_date` becomes `date`, the key under which `discountColumns` looks for it.
      const rows = summary_data.map(({ sale_date: date, ...row }) => ({ date, ...row }))
      return { title, start, end, sums: sumsWithTaxes(sums, sums.taxes), columns: discountColumns, rows }
    },
  },
} satisfies Record<string, ReportKind>

/** Every report that can be chosen, in the order of its list. */
export const reportKinds = {
  categoryReport: graphical('Category', 'app.repgraph', 'categories', 'pie'),
  customerReport: graphical('Customers', 'app.custrep', 'customers', 'bar'),
  discountReport: graphical('Discounts', 'app.custrep', 'discounts', 'bar'),
  employeeReport: graphical('Employees', 'app.repgraph', 'employees', 'pie'),
  itemsReport: graphical('Items', 'app.itemrep', 'items', 'bar'),
  paymentsReport: graphical('Payments', 'app.repgraph', 'payments', 'pie'),
  salesReport: graphical('Sale', 'app.salerep', 'days', 'line'),
  taxReport: graphical('Taxes', 'app.suprep', 'taxes', 'pie'),

  categorySumReport: summary('Category', 'app.catsumrep', 'categories'),
  customerSumReport: summary('Customers', 'app.custsumrep', 'customers'),
  discountSumReport: summary('Discounts', 'app.dissumrep', 'discounts'),
  employeeSumReport: summary('Employees', 'app.empsumrep', 'employees'),
  itemsSumReport: summary('Items', 'app.itemsumrep', 'items'),
  paymentSumReport: summary('Payments', 'app.paymentsumrep', 'payments'),
  salesSumReport: summary('Sale', 'app.salesumrep', 'days'),
  taxSumReport: summary('Taxes', 'app.taxsumrep', 'taxes'),

  salesDetReport: detailed(
    'Sale',
    'app.saledetailedrep',
    ['saleType', 'stock'],
    Object.values(saleColumns),
    (params, showDone) => detailedSales('Detailed Sales Report', { ...params, isDetailRep: true }, showDone),
  ),
  receivingsDetReport: detailed(
    'Purchases',
    'app.recdetailedrep',
    ['purchaseType', 'stock'],
    purchaseColumns,
    (params, showDone) => detailedPurchases({ ...params, isDetailRep: true }, showDone),
  ),
  custDetReport: detailed(
    'Customers',
    'app.custdetailedrep',
    ['saleType', 'customer'],
    [...Object.values(columnsOfCustomer), comment],
    (params, showDone) => {
      // Looked up for the title only; the narrowing to this customer is left to the query, which
      // gets the same parameters. A customer must have been chosen.
      const customer = customerDataSvc.getCustomerById(params.selectedCustomer!)
      return detailedSales(`${personName(customer)} Report`, params, showDone)
    },
  ),
  employeeDetReport: detailed(
    'Employees',
    'app.empdetailedrep',
    ['saleType', 'employee'],
    Object.values(columnsOfEmployee),
    (params, showDone) => detailedSales(`${personName(params.employee)} Report`, params, showDone),
  ),

  lowInvReport: inventory('Low Inventory', 'app.lowinventory', stockColumns, () =>
    inventoryRep.getStock(true),
  ),
  inventorySumReport: inventory('Inventory summary', 'app.inventorysum', stockColumns, () =>
    inventoryRep.getStock(),
  ),
  inventoryCheckReport: inventory(
    'Batches',
    'app.inventorysum',
    batchColumns,
    async (showDone) => (await inventoryRep.getInvCheckRep(showDone)).data,
  ),
  stockExpiryReport: inventory('Stock Expiry', 'app.inventorysum', expiryColumns, expiringStock),

  ...serverKinds,
} satisfies Record<string, ReportKind>

/**
 * Includes the server reports, so they can be run by key although no list shows them.
 */
export type ReportKey = keyof typeof reportKinds

/**
 * The keys come in the order in which they are written above, so moving an entry moves it in the
 * list. Those of `serverKinds` are held back.
 */
export const reportsOf = (family: ReportFamily): { key: ReportKey; label: string }[] =>
  (Object.keys(reportKinds) as ReportKey[])
    .filter((key) => reportKinds[key].family === family && !(key in serverKinds))
    .map((key) => ({ key, label: reportKinds[key].label }))
