import { saleOnCredit, type StoredSaleLine } from '@/documents/trade'
import { computeUtils } from '../computeUtils'
import { byNames, mapped } from '../named'
import { money, withoutNoise } from '../roundOff'
import {
  addTaxesOf,
  addTo,
  amountsOf,
  figuresOf,
  listed,
  noTaxes,
  type Bill,
  type BillLine,
  type Known,
  type Register,
  type ReportSource,
  type Rounded,
} from './bills'

/** What a summary can add up. */
const isMoney = {
  quantity: false,
  subtotal: true,
  charges: true,
  tax: true,
  total: true,
  cost: true,
  profit: true,
  /** Lines. */
  count: false,
  /** Paid. */
  amount: true,
}
type Figure = keyof typeof isMoney
type Sums = Record<Figure, number>
const noSums = (): Sums => mapped(isMoney, () => 0)

type Key = string | number

interface Row {
  name: string
  sums: Sums
  /** Of the goods in it, by name. */
  taxes: Record<string, number>
  /** The first that went into it. */
  line?: BillLine
}

/** The sums of a report while its bills are read. */
class Tally {
  /** By what the bills say; names are looked up once all are counted. */
  readonly rows = new Map<Key, Row>()
  /** Where they are not the sum of the rows. */
  totals?: Sums

  row(key: Key, line?: BillLine): Row {
    let row = this.rows.get(key)
    if (!row) this.rows.set(key, (row = { name: String(key), sums: noSums(), taxes: noTaxes(), line }))
    return row
  }
  add(key: Key, amounts: Partial<Sums>, sign = 1): void {
    addTo(this.row(key).sums, amounts, sign)
  }
  addToTotals(amounts: Partial<Sums>, sign: number): void {
    addTo((this.totals ??= noSums()), amounts, sign)
  }
}

interface SummaryKind {
  title: string
  /** What a row's name is called. */
  rowName: string
  isPurchase?: boolean
  /** What a row tells besides its name, and what a chart draws of it. */
  figures: readonly Figure[]
  drawn: Figure
  count(tally: Tally, bill: Bill, source: ReportSource): void
  /** What is told by older bills than those of the period. */
  addOlder?(tally: Tally, source: ReportSource): Promise<void>
  /** Whose keys the rows have, and how a row is called. One that nobody can name is dropped with its amounts. */
  register?: Register
  nameOf?(known: Known | undefined, row: Row, source: ReportSource): string | undefined
  totalOf?(sums: Sums, rounded: Rounded): number
}

/** Unrounded, whatever the bills were rounded to. */
const byLine =
  (keyOf: (line: BillLine) => Key | undefined): SummaryKind['count'] =>
  (tally, bill) => {
    for (const line of bill.lines) {
      const key = keyOf(line)
      if (!key) continue
      const figures = figuresOf(line, bill)
      const row = tally.row(key, line)
      addTo(row.sums, figures, bill.sign)
      addTaxesOf(line, figures, row.taxes, bill.sign)
    }
  }

const byBill =
  (keyOf: (bill: Bill, source: ReportSource) => Key | undefined): SummaryKind['count'] =>
  (tally, bill, source) => {
    const key = keyOf(bill, source)
    if (key) tally.add(key, amountsOf(bill, source.rounded), bill.sign)
  }

const amounts = {
  figures: ['quantity', 'subtotal', 'tax', 'total', 'cost', 'profit'],
  drawn: 'total',
} satisfies Partial<SummaryKind>

const ofGoods = {
  ...amounts,
  register: 'item',
  count: byLine(({ item_id }) => item_id),
} satisfies Partial<SummaryKind>

/** Without those who walk in. Somebody is called by the company, if there is one. */
const ofPeople = {
  ...amounts,
  count: byBill(({ personId }) => personId),
  nameOf: (known, _, { nameGap }) =>
    known && (known.company_name || [known.first_name, known.last_name].filter(Boolean).join(nameGap)),
} satisfies Partial<SummaryKind>

const taxes = {
  title: 'Taxes Summary Report',
  rowName: 'percent',
  figures: ['quantity', 'subtotal', 'tax', 'total'],
  drawn: 'tax',
  /** A line counts under each of its taxes, once in the totals. */
  count(tally, bill) {
    const { sign } = bill
    for (const line of bill.lines) {
      const { quantity, subtotal, cost, profit } = figuresOf(line, bill)
      tally.addToTotals({ subtotal, cost, profit, total: subtotal }, sign)
      for (const { name, percent } of listed(line.itemTaxList)) {
        const tax = computeUtils.computepxax0dot01(percent, subtotal)
        tally.add(`${name}-${percent}%`, { quantity, subtotal, tax, total: subtotal + tax }, sign)
        tally.addToTotals({ tax, total: tax }, sign)
      }
    }
  },
} satisfies SummaryKind

const items = {
  ...ofGoods,
  title: 'Items Summary Report',
  rowName: 'item',
  nameOf: (item, { line }) => item?.name ?? line!.name ?? '',
} satisfies SummaryKind

const kinds = {
  categories: {
    ...ofGoods,
    title: 'Categories Summary Report',
    rowName: 'category',
    nameOf: (item) => item?.category ?? '',
    totalOf: ({ subtotal, tax }, rounded) => rounded(subtotal) + tax,
  },
  customers: {
    ...ofPeople,
    title: 'Customers Summary Report',
    rowName: 'customer',
    register: 'customer',
  },
  suppliers: {
    ...ofPeople,
    title: 'Suppliers Summary Report',
    rowName: 'supplier',
    register: 'supplier',
    isPurchase: true,
  },
  discounts: {
    title: 'Discounts Summary Report',
    rowName: 'discount',
    figures: ['count'],
    drawn: 'count',
    count: byLine((line) => (line as StoredSaleLine).discount_percent),
    nameOf: (_, { name }) => `${name}%`,
  },
  employees: {
    ...ofPeople,
    title: 'Employees Summary Report',
    rowName: 'employee',
    register: 'employee',
    count: byBill(({ header }) => header.employee_id),
    nameOf: (known, row, source) => ofPeople.nameOf(known, row, source) || row.name,
  },
  items,
  /** By the codes under which the tax return asks for them. */
  taxCodes: { ...items, nameOf: (item) => item?.hsn ?? '' },
  /**
   * Every payment counts once, also one that is given back, and on its own day: what a customer pays later is no longer
   * on credit from then on. So the rows of a day add up to its sales, and stay as they were.
   */
  payments: {
    title: 'Payments Summary Report',
    rowName: 'payment',
    figures: ['quantity', 'amount'],
    drawn: 'amount',
    count(tally, bill, { rounded }) {
      tally.addToTotals(amountsOf(bill, rounded), bill.sign)
      for (const { payment_type, payment_amount, date } of bill.payments)
        if (!date) tally.add(payment_type, { quantity: 1, amount: Number(payment_amount) * bill.sign })
    },
    async addOlder(tally, { laterPayments }) {
      for (const { payment_type, payment_amount: amount } of await laterPayments()) {
        tally.add(payment_type, { quantity: 1, amount })
        tally.add(saleOnCredit, { amount }, -1)
      }
    },
  },
  days: {
    ...amounts,
    title: 'Sales Summary Report',
    rowName: 'date',
    count: byBill(({ time }, { dayOf }) => dayOf(time)),
  },
  taxes,
  purchaseTaxes: { ...taxes, isPurchase: true },
} satisfies Record<string, SummaryKind>

export type SummaryName = keyof typeof kinds
export const summaryKinds: Record<SummaryName, SummaryKind> = kinds

/** One row for each category, customer, item … of the period. */
export async function summaryOf(name: SummaryName, source: ReportSource) {
  const kind = summaryKinds[name]
  const { rounded } = source
  const tally = new Tally()
  for await (const bills of source.bills)
    for (const bill of bills) if (bill.sign) kind.count(tally, bill, source)
  await kind.addOlder?.(tally, source)

  const known = kind.register && (await source.find(kind.register, tally.rows.keys()))
  // Such an object has its whole-number keys first, rising, and the others as they were met: the order of the rows.
  const rows = byNames<Row & { hsn: string }>()
  for (const [key, row] of tally.rows) {
    const entry = known?.(key)
    const name = kind.nameOf ? kind.nameOf(entry, row, source) : row.name
    if (name === undefined) continue
    // Goods of one name are one row, people of one name are not.
    const place = kind.register === 'item' ? name : key
    const same = rows[place]
    if (same) {
      addTo(same.sums, row.sums)
      addTo(same.taxes, row.taxes)
    } else rows[place] = { ...row, name, hsn: entry?.hsn ?? '' }
  }

  const figure = (sums: Sums, name: Figure) => {
    if (!isMoney[name]) return withoutNoise(sums[name]) + 0
    return rounded(name === 'total' && kind.totalOf ? kind.totalOf(sums, rounded) : sums[name])
  }
  const all = Object.values(rows)
  const { subtotal, tax, total, cost, profit } =
    tally.totals ?? all.reduce((totals, { sums }) => addTo(totals, sums), noSums())
  return {
    title: kind.title,
    rowName: kind.rowName,
    /** Which figures are no money. */
    counted: kind.figures.filter((name) => !isMoney[name]),
    rows: all.map(({ sums, taxes, ...row }) => ({
      ...row,
      sums: Object.fromEntries(kind.figures.map((name) => [name, figure(sums, name)])) as Partial<Sums>,
      /** What a chart draws of it. */
      height: kind.drawn === 'total' ? rounded(sums.total) : figure(sums, kind.drawn),
      taxes: mapped(taxes, rounded),
    })),
    totals: mapped({ subtotal, tax, total, cost, profit }, money),
  }
}
export type Summary = Awaited<ReturnType<typeof summaryOf>>
