/*
 * Tells for each summary how sales, returns or purchases become rows, chart values and totals.
 * `prepare` first looks up the names it needs and then hands back a count, which puts one document
 * at a time into the buckets and the totals of a tally. `row` and `chartValue` read the buckets
 * once everything is added. Summaries by line and by bill differ in their amounts, because a bill
 * can be rounded as a whole; each kind therefore has to pair its way of counting with the matching
 * row and revenue functions.
 */
import { computeUtils } from '@/sharedRules/computeUtils'
import { saleOnCredit, type PercentEntry, type StoredSaleLine } from '@/documents/trade'
import { getFormattedDateForReportDisplay } from '@/frame/writing/shopDates'
import type { Column } from '@/frame/widgets/tableColumns'
import { billOf, figuresOf, type Line, type LineFigures } from './billFigures'
import { customerNames, employeeLabel, itemNames, personLabel } from './names'
import { moneyColumn, quantityColumn, textColumn, type ReportRow } from './shownReport'
import { gstNames, rounded, Tally, type Bucket } from './tally'
import { laterPaymentsOf, type ReportParams, type Traded, type TradedSale } from './tradeQueries'

/** Adds one document; `sign` is -1 where a return takes its amounts back out. */
type Count = (tally: Tally, traded: Traded, sign: number) => void

export interface SummaryKind {
  title: string
  /** Of the chart; none is drawn of purchases. */
  chartTitle?: string
  /**
   * Each column reads its value from the row by its key, so the keys must match `rowName` and the
   * fields that `row` returns.
   */
  columns: readonly Column<ReportRow>[]
  /** The rows' own field for their name. */
  rowName: string
  isPurchase?: (params: ReportParams) => boolean
  /** Looks up what the documents name, then tells how each is counted. */
  prepare(documents: readonly Traded[], params: ReportParams): Promise<Count> | Count
  /** What is told by older documents than those of the period. */
  addOlder?(tally: Tally, params: ReportParams): Promise<void>
  /** The fields of a row besides its name. */
  row(bucket: Bucket): Record<string, unknown>
  /** The height of its bar. */
  chartValue?: (bucket: Bucket) => number
}

/** On a phone there are two pages of them, each beside the names. */
export const amountColumns = (key: string, title: string) => [
  textColumn(key, title),
  quantityColumn('quantity', 0),
  moneyColumn('subtotal', 'Subtotal', 0),
  moneyColumn('tax', 'Tax', 0),
  moneyColumn('total', 'Total', 1),
  moneyColumn('cost', 'Cost', 1),
  moneyColumn('profit', 'Profit', 1),
]

/** Each line goes unrounded into its bucket and into the totals. Without a bucket it does not count at all. */
const byLine =
  (
    bucketOf: (tally: Tally, line: Line) => Bucket | undefined,
    addMore?: (bucket: Bucket, figures: LineFigures, sign: number) => void,
  ): Count =>
  (tally, traded, sign) => {
    for (const line of traded.lines) {
      const bucket = bucketOf(tally, line)
      if (!bucket) continue
      const figures = figuresOf(line, traded)
      // A line without a known cost counts as costing 0, so its whole subtotal shows as profit.
      const { quantity, subTotal: subtotal, tax, cost = 0 } = figures
      // The bucket gets no `total` from lines, only the totals do. Rows counted by line therefore
      // have to work it out from subtotal and tax.
      Tally.add(bucket, { subtotal, tax, cost, quantity, count: 1 }, sign)
      Tally.add(tally.totals, { subtotal, tax, cost, total: subtotal + tax }, sign)
      // Unlike `Tally.add`, which is handed the sign, `addMore` has to apply it itself.
      addMore?.(bucket, figures, sign)
    }
  }

/**
 * A document goes as a whole into one bucket, with the figures of its bill: 246.62 rounded to 247
 * counts as 247. Without a bucket it is missing from the totals too.
 */
const byBill =
  (bucketOf: (tally: Tally, traded: Traded) => Bucket | undefined): Count =>
  (tally, traded, sign) => {
    const bucket = bucketOf(tally, traded)
    if (!bucket) return
    const bill = billOf(traded)
    Tally.add(bucket, bill, sign)
    Tally.add(tally.totals, bill, sign)
  }

/**
 * The total adds the tax to the subtotal as already rounded. At two decimals, a subtotal of 10.004
 * with a tax of 0.004 gives 10.00 here, but 10.01 in `revenueOfLines`, which rounds once.
 */
const amountsOfLines = ({ quantity, subtotal, tax, cost }: Bucket) => ({
  quantity,
  subtotal: rounded(subtotal),
  total: rounded(rounded(subtotal) + tax),
  tax: rounded(tax),
  cost: rounded(cost),
  profit: rounded(subtotal - cost),
})

/**
 * The total is the bill's own and need not be subtotal plus tax: 109 and 19.62 make 128.62, where
 * the bill may say 129. The profit is taken from the rounded amounts, so it agrees with the two
 * columns beside it.
 */
const amountsOfBills = ({ quantity, subtotal, total, tax, cost }: Bucket) => ({
  quantity,
  subtotal: rounded(subtotal),
  total: rounded(total),
  tax: rounded(tax),
  cost: rounded(cost),
  profit: rounded(rounded(subtotal) - rounded(cost)),
})

const revenueOfLines = ({ subtotal, tax }: Bucket) => rounded(subtotal + tax)
const revenueOfBills = ({ total }: Bucket) => rounded(total)

/**
 * A set, so that an item sold on many lines is asked for once.
 */
const itemIds = (documents: readonly Traded[]) =>
  new Set(documents.flatMap(({ lines }) => lines.map(({ item_id }) => item_id)))

/**
 * Name and percentage together make the row: the same tax at two rates gets two rows, such as
 * "CGST-9%" and "CGST-6%".
 */
const taxKey = ({ name, percent }: PercentEntry) => `${name}-${percent}%`

/** A line counts under each of its taxes, once in the totals. */
const byTax: Count = (tally, traded, sign) => {
  for (const line of traded.lines) {
    const { quantity, subTotal: subtotal, cost = 0 } = figuresOf(line, traded)
    // Added before the taxes are gone through, so a line without any still counts in the totals. A
    // line of 100 with two taxes of 9 % gives two rows, each with subtotal 100 and tax 9, but
    // totals of 100 and 18, together 118.
    Tally.add(tally.totals, { subtotal, cost, total: subtotal }, sign)
    for (const entry of line.itemTaxList ?? []) {
      const tax = computeUtils.computepxax0dot01(entry.percent, subtotal)
      Tally.add(tally.bucket(taxKey(entry)), { quantity, subtotal, tax }, sign)
      Tally.add(tally.totals, { tax, total: tax }, sign)
    }
  }
}

/**
 * Shared by the summaries of sales and of purchases; the chart is added below for sales only.
 */
const taxes = {
  title: 'Taxes Summary Report',
  columns: [
    textColumn('percent', 'Tax %'),
    quantityColumn('quantity', 1),
    moneyColumn('subtotal', 'Subtotal', 0),
    moneyColumn('tax', 'Tax', 0),
    moneyColumn('total', 'Total', 1),
  ],
  rowName: 'percent',
  prepare: () => byTax,
  row: ({ quantity, subtotal, tax }: Bucket) => ({
    quantity,
    subtotal: rounded(subtotal),
    total: rounded(subtotal + tax),
    tax: rounded(tax),
  }),
}

/**
 * `satisfies` checks each entry but keeps the exact keys, from which `SummaryKindName` is made. A
 * new kind added here is thereby a valid name at once.
 */
export const summaryKinds = {
  categories: {
    title: 'Categories Summary Report',
    chartTitle: 'Categories Graphical Report',
    columns: amountColumns('category', 'Category'),
    rowName: 'category',
    async prepare(documents) {
      // All names are fetched beforehand, because a count is synchronous and cannot wait for them.
      const itemOf = await itemNames(itemIds(documents))
      return byLine((tally, { item_id }) => tally.bucket(itemOf(item_id).category ?? ''))
    },
    row: amountsOfLines,
    chartValue: revenueOfLines,
  },

  /** Without the walk-in customers. */
  customers: {
    title: 'Customers Summary Report',
    chartTitle: 'Customers Graphical Report',
    columns: amountColumns('customer', 'Customer'),
    rowName: 'customer',
    async prepare(documents) {
      const idOf = ({ header }: Traded) => (header as TradedSale['header']).customer_id
      const customerOf = await customerNames(documents.map(idOf))
      return byBill((tally, traded) => {
        const customer = customerOf(idOf(traded))
        // Keyed by id and only labelled by name, so two customers of the same name keep separate
        // rows. Where no customer is found there is no bucket, and the document leaves the totals
        // as well.
        return customer && tally.bucket(idOf(traded), () => personLabel(customer))
      })
    },
    row: amountsOfBills,
    chartValue: revenueOfBills,
  },

  discounts: {
    title: 'Discounts Summary Report',
    chartTitle: 'Discounts Graphical Report',
    columns: [textColumn('discount', 'Discount %'), quantityColumn('count')],
    rowName: 'discount',
    prepare: () =>
      byLine((tally, line) => {
        const percent = (line as StoredSaleLine).discount_percent
        // No discount, or one of 0, means no bucket, so the totals of this summary are those of
        // the discounted lines alone.
        return percent ? tally.bucket(percent, () => `${percent}%`) : undefined
      }),
    row: ({ count }) => ({ count }),
    chartValue: ({ count }) => count,
  },

  employees: {
    title: 'Employees Summary Report',
    chartTitle: 'Employees Graphical Report',
    columns: amountColumns('employee', 'Employye Name'),
    rowName: 'employee',
    prepare: () =>
      byBill((tally, { header: { employee_id } }) =>
        employee_id ? tally.bucket(employee_id, () => employeeLabel(employee_id)) : undefined,
      ),
    row: amountsOfBills,
    chartValue: revenueOfBills,
  },

  items: {
    title: 'Items Summary Report',
    chartTitle: 'Items Graphical Report',
    columns: amountColumns('item', 'Item Name'),
    rowName: 'item',
    isPurchase: ({ sale_type }) => /purchase/i.test(sale_type),
    async prepare(documents, { groupBy }) {
      const itemOf = await itemNames(itemIds(documents))
      return byLine(
        (tally, line) => {
          const { name = line.name, hsn = '' } = itemOf(line.item_id)
          // Grouped by the name and not the id: items of the same name share a row. Where the item
          // gives no name, the line's own is used.
          return tally.bucket(groupBy === 'hsn' ? hsn : name, undefined, hsn)
        },
        ({ taxes }, figures, sign) => {
          // A tax that the line lacks has to count as 0, or the sum would turn into NaN.
          for (const name of gstNames) taxes[name] += (figures.taxes[name] ?? 0) * sign
        },
      )
    },
    // `total` comes after the spread on purpose: it replaces the one rounded twice and so equals
    // the height of the bar. `Total` among the taxes is the whole tax rounded once, not the sum of
    // the rounded parts.
    row(bucket) {
      const taxes = Object.fromEntries(gstNames.map((name) => [name, rounded(bucket.taxes[name])]))
      const amounts = amountsOfLines(bucket)
      return {
        hsn: bucket.hsn,
        ...amounts,
        total: revenueOfLines(bucket),
        taxes: { ...taxes, Total: amounts.tax },
      }
    },
    chartValue: revenueOfLines,
  },

  /**
   * Every payment counts once, also one that is given back, and on its own day: what a customer pays later is no longer
   * on credit from then on. So the rows of a day add up to its sales, and stay as they were.
   */
  payments: {
    title: 'Payments Summary Report',
    chartTitle: 'Payments Graphical Report',
    columns: [
      textColumn('payment', 'Payment type'),
      quantityColumn(),
      moneyColumn('amount', 'Payment Amount'),
    ],
    rowName: 'payment',
    prepare: () => (tally, traded, sign) => {
      Tally.add(tally.totals, billOf(traded), sign)
      for (const { payment_type, payment_amount, date } of traded.doc.payments ?? []) {
        // Paid later than the sale: `addOlder` counts it on its own day, and counting it here too
        // would double it.
        if (date) continue
        const bucket = tally.bucket(payment_type)
        // Without the sign, unlike the amount: 247 taken and 118 given back are 2 payments that
        // come to 129.
        bucket.count += 1
        bucket.amount += Number(payment_amount) * sign
      }
    },
    async addOlder(tally, params) {
      for (const { payment_type, payment_amount: amount } of await laterPaymentsOf(params)) {
        Tally.add(tally.bucket(payment_type), { count: 1, amount })
        // What comes in under one type goes off the credit, so a later payment of 60 gives 60 and
        // -60 and leaves the totals alone. The count of the credit row stays as it is, since
        // nothing new was sold on credit.
        Tally.add(tally.bucket(saleOnCredit), { amount }, -1)
      }
    },
    row: ({ count, amount }) => ({ quantity: count, amount: rounded(amount) }),
    chartValue: ({ amount }) => rounded(amount),
  },

  days: {
    title: 'Sales Summary Report',
    chartTitle: 'Sales Graphical Report',
    columns: amountColumns('date', 'Sale Date'),
    rowName: 'date',
    prepare: () =>
      byBill((tally, { time }) => {
        // A document whose time gives no day is left out, also from the totals.
        const day = getFormattedDateForReportDisplay(time)
        return day ? tally.bucket(day) : undefined
      }),
    row: amountsOfBills,
    chartValue: revenueOfBills,
  },

  taxes: { ...taxes, chartTitle: 'Taxes Graphical Report', chartValue: ({ tax }) => rounded(tax) },
  purchaseTaxes: { ...taxes, isPurchase: () => true },
} satisfies Record<string, SummaryKind>

export type SummaryKindName = keyof typeof summaryKinds
