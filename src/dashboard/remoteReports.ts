/*
 * Lists the reports that the shop server can be asked for, grouped by menu, and finds them again
 * by key. Each entry comes from `chart`, `summary`, `details` or `inventory`, which settle the
 * fields to ask for and how an answer becomes a table or a chart; the entry adds its label, its
 * path and its columns or data names. The types below are derived from the keys, and `stateOf`
 * makes navigation states of them, so renaming a key also changes the screen it leads to.
 * `reportService` takes the path from `reportOf` when it asks, and later the same entry's `shown`
 * for the answer.
 */
import type { StateName } from '@/frame/navigation/navigationStates'
import { figureColumn, textColumn } from '@/reports/shownReport'
import {
  amountColumns,
  chart,
  details,
  inventory,
  numberColumn,
  saleColumns,
  stockColumns,
  summary,
  type RemoteReport,
} from './remoteReportShapes'

/** By the menu that offers them, in its order; each is named after its screen. */
export const remoteReports = {
  iotGraphicalReports: {
    iotCatagoryGraphRep: chart('iCategory', 'graphicalSummaryCategoriesGraphRestAPI', {
      type: 'pie',
      partTitle: 'Category',
    }),
    iotCustomerGraphRep: chart('iCustomers', 'graphicalSummaryCustomerGraphRestAPI', {
      type: 'bar',
      partTitle: 'Customer',
    }),
    iotDiscountGraphRep: chart('iDiscounts', 'graphicalSummaryDiscountGraphRestAPI', {
      type: 'bar',
      partTitle: 'Discount %',
      valueTitle: 'Count',
    }),
    iotEmployeesGraphRep: chart('iEmployees', 'graphicalSummaryEmployeeGraphRestAPI', {
      type: 'pie',
      partTitle: 'Employye Name',
    }),
    iotItemsGraphRep: chart('iItems', 'graphicalSummaryItemGraphRestAPI', {
      type: 'bar',
      partTitle: 'Item Name',
      labels: 'items',
      values: 'itemvals',
    }),
    iotPaymentsGraphRep: chart('iPayments', 'graphicalSummaryPaymentGraphRestAPI', {
      type: 'pie',
      partTitle: 'Payment type',
      valueTitle: 'Payment Amount',
    }),
    iotSalesGraphRep: chart('iSales', 'graphicalSummarySaleGraphRestAPI', {
      type: 'line',
      partTitle: 'Sale Date',
      labels: 'salelabs',
      values: 'sales',
    }),
    iotSupplierGraphRep: chart('iSuppliers', 'graphicalSummarySupGraphRestAPI', {
      type: 'pie',
      partTitle: 'Supplier Name',
      labels: 'labs',
    }),
    iotTaxGraphRep: chart('iTaxes', 'graphicalSummaryTaxGraphRestAPI', {
      type: 'pie',
      partTitle: 'Tax %',
      valueTitle: 'Tax',
      labels: 'labs',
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

/**
 * The `satisfies` above checks the entries without widening them, so the literal names of menus
 * and reports survive for these types. An annotation as `Record<string, ...>` would reduce the
 * keys to plain `string`.
 */
type Menus = typeof remoteReports
/**
 * One of the outer keys, such as `iotSummaryReports`. A menu added to `remoteReports` joins by
 * itself.
 */
export type RemoteMenu = keyof Menus
/**
 * Goes through the menus one at a time and unites the report keys of each. A plain `keyof
 * Menus[RemoteMenu]` would give only the keys that all menus share, and they share none.
 */
export type RemoteReportKey = { [Menu in RemoteMenu]: keyof Menus[Menu] }[RemoteMenu] & string

/**
 * A full `Record`, so a menu without a title does not compile.
 */
export const menuTitles: Record<RemoteMenu, string> = {
  iotGraphicalReports: 'Graphical Reports',
  iotSummaryReports: 'Summary Reports',
  iotDetailedReports: 'Detailed Reports',
  iotInventoryReports: 'Inventory Reports',
}

/**
 * Narrows a plain string so that it can index `menuTitles` or `remoteReports`. Only the outer keys
 * count: `iotTaxSumRep` gives false because it is a report inside a menu, and so does
 * `app.iotSummaryReports` because of its prefix.
 */
export const isMenu = (name: string): name is RemoteMenu => name in remoteReports

/** Where a report is offered. */
export const menuOf = (key: RemoteReportKey): RemoteMenu =>
  (Object.keys(remoteReports) as RemoteMenu[]).find((menu) => key in remoteReports[menu])!

/**
 * Finds the menu first, since the reports lie one level down: `iotTaxSumRep` is in
 * `iotSummaryReports`, and its entry there has the path `SummaryTaxesRestAPI`. The cast is needed
 * because the compiler cannot tell that the key belongs to the menu just found. The `!` holds for
 * every real `RemoteReportKey`; with some other string cast to that type, `menuOf` returns
 * undefined and the lookup throws.
 */
export const reportOf = (key: RemoteReportKey): RemoteReport =>
  (remoteReports[menuOf(key)] as Record<string, RemoteReport>)[key]!

/**
 * `iotTaxSumRep` becomes `app.iotTaxSumRep`. `reportService` both stores a shown report under this
 * name and navigates to it, so the two must stay the same string.
 */
export const stateOf = (name: RemoteReportKey | RemoteMenu): StateName => `app.${name}`
