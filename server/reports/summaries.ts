import type { Item } from '@/documents/item'
import type { NamedMaster } from '@/documents/masters'
import { saleOnCredit } from '@/documents/trade'
import { money, withoutNoise } from '@/sharedRules/roundOff'
import type { Shop } from '../data'
import { printedDay } from '../shopTime'
import {
  laterPaymentsOf,
  periodOf,
  purchasesOf,
  salesOf,
  withPauses,
  type Asked,
  type Bill,
  type Line,
  type ReportPeriod,
} from './bills'

/** Amounts by their names; `quantity` and `count` are pieces. */
export type Sums = Record<string, number>

export interface Summary extends ReportPeriod {
  title: string
  /** What a row's name is called. */
  rowName: string
  rows: { name: string; sums: Sums }[]
  totals: Sums
}

/** What a bill adds to a row, and to the totals. Rows of people have ids: two may have one name. */
type Share = [name: string, sums: Sums, id?: string]
type Count = (bill: Bill) => Share[]

interface Kind {
  title: string
  rowName: string
  isPurchase?: boolean
  /** What a bill adds to the totals, where it is not the sum of its rows. */
  totalsOf?(bill: Bill): Sums[]
  prepare(shop: Shop, period: ReportPeriod, bills: Bill[]): Count | Promise<Count>
  /** What older bills add to the rows. */
  older?(shop: Shop, asked: Asked, period: ReportPeriod): Promise<Share[]>
}

const ofBill = ({ header, isPurchase }: Bill): Sums => {
  const { quantity, subtotal, taxes, total } = header
  const cost = isPurchase ? 0 : header.cost
  return { quantity, subtotal, tax: taxes.Total ?? 0, total, cost, profit: isPurchase ? 0 : subtotal - cost }
}

const ofLine = ({ quantity, subtotal, tax, total, cost }: Line): Sums => ({
  quantity,
  subtotal,
  tax,
  total,
  cost,
  profit: subtotal - cost,
})

const isDiscounted = ({ discount }: Line) => !!discount

const byBill = (nameOf: (bill: Bill) => string): Count => {
  return (bill) => (nameOf(bill) ? [[nameOf(bill), ofBill(bill)]] : [])
}

const byPerson: Count = (bill) => (bill.person ? [[bill.person, ofBill(bill), bill.personId]] : [])

/** As the register describes them by now. */
async function itemsOf({ maindb }: Shop, bills: Bill[]) {
  const ids = new Set<string>()
  for await (const { lines } of withPauses(bills))
    for (const { item_id } of lines()) ids.add(`item_${item_id}`)
  return new Map((await maindb.getMany<Item>([...ids])).map((item) => [item.item_id, item.info]))
}

async function categoriesOf(shop: Shop, bills: Bill[]) {
  const items = await itemsOf(shop, bills)
  const masters = await shop.maindb.all<NamedMaster>('category_')
  const names = new Map(masters.map(({ id, name }) => [id, name]))
  return (item_id: number) => {
    const info = items.get(item_id)
    return names.get(info?.categoryId ?? 0) ?? info?.category ?? ''
  }
}

export const summaryKinds = {
  categories: {
    title: 'Categories Summary Report',
    rowName: 'category',
    async prepare(shop, _period, bills) {
      const categoryOf = await categoriesOf(shop, bills)
      return ({ lines }) => lines().map((line) => [categoryOf(line.item_id), ofLine(line)])
    },
  },
  customers: {
    title: 'Customers Summary Report',
    rowName: 'customer',
    prepare: () => (bill) => (bill.personId ? byPerson(bill) : []),
  },
  suppliers: {
    title: 'Suppliers Summary Report',
    rowName: 'supplier',
    isPurchase: true,
    prepare: () => byPerson,
  },
  discounts: {
    title: 'Discounts Summary Report',
    rowName: 'discount',
    totalsOf: ({ lines }) => lines().filter(isDiscounted).map(ofLine),
    prepare: () => (bill) =>
      bill
        .lines()
        .filter(isDiscounted)
        .map(({ discount }) => [`${discount}%`, { count: 1 }]),
  },
  employees: {
    title: 'Employees Summary Report',
    rowName: 'employee',
    prepare: () => byBill(({ header }) => header.employee),
  },
  items: {
    title: 'Items Summary Report',
    rowName: 'item',
    async prepare(shop, _period, bills) {
      const items = await itemsOf(shop, bills)
      return ({ lines }) => lines().map((line) => [items.get(line.item_id)?.name ?? line.name, ofLine(line)])
    },
  },
  payments: {
    title: 'Payments Summary Report',
    rowName: 'payment',
    totalsOf: (bill) => [ofBill(bill)],
    prepare: () => (bill) =>
      bill.payments
        .filter(({ date }) => !date)
        .map(({ payment_type, payment_amount }) => [
          payment_type,
          // Every payment counts once, also one that is given back.
          { quantity: bill.sign, amount: payment_amount },
        ]),
    /** On the day on which a customer pays, it is no longer on credit. */
    async older(shop, asked, period) {
      const payments = await laterPaymentsOf(shop, asked, period)
      return payments.flatMap(({ payment_type, payment_amount: amount }): Share[] => [
        [payment_type, { quantity: 1, amount }],
        [saleOnCredit, { quantity: 0, amount: -amount }],
      ])
    },
  },
  days: {
    title: 'Sales Summary Report',
    rowName: 'date',
    prepare: (_shop, { settings }) => byBill(({ time }) => printedDay(time, settings)),
  },
  taxes: {
    title: 'Taxes Summary Report',
    rowName: 'percent',
    totalsOf: ({ lines }) => lines().map(ofLine),
    prepare: () => (bill) =>
      bill
        .lines()
        .flatMap(({ quantity, subtotal, rates }) =>
          rates.map(([name, tax]): Share => [name, { quantity, subtotal, tax, total: subtotal + tax }]),
        ),
  },
} satisfies Record<string, Kind>

export type SummaryName = keyof typeof summaryKinds

export function addTo(sums: Sums, more: Sums, sign: number): void {
  for (const [name, amount] of Object.entries(more)) sums[name] = (sums[name] ?? 0) + amount * sign
}

/** Once all is added up. */
export const rounded = (sums: Sums): Sums =>
  Object.fromEntries(
    Object.entries(sums).map(([name, sum]) => [name, name === 'quantity' ? withoutNoise(sum) : money(sum)]),
  )

export async function summaryOf(shop: Shop, name: SummaryName, asked: Asked): Promise<Summary> {
  const { title, rowName, isPurchase, totalsOf, prepare, older }: Kind = summaryKinds[name]
  const period = await periodOf(shop, asked)
  const bills = await (isPurchase ? purchasesOf : salesOf)(shop, asked, period)
  const counted = bills.filter(({ sign }) => sign)
  const sharesOf = await prepare(shop, period, counted)
  const rows = new Map<string, Summary['rows'][number]>()
  const addToRows = (shares: Share[], sign: number) => {
    for (const [name, sums, id] of shares) {
      const row = rows.get(id || name) ?? { name, sums: {} }
      rows.set(id || name, row)
      addTo(row.sums, sums, sign)
    }
  }
  const totals: Sums = { subtotal: 0, tax: 0, total: 0, cost: 0, profit: 0 }
  for await (const bill of withPauses(counted)) {
    const shares = sharesOf(bill)
    const ownSums = totalsOf?.(bill) ?? shares.map(([, sums]) => sums)
    for (const { quantity: _, ...amounts } of ownSums) addTo(totals, amounts, bill.sign)
    addToRows(shares, bill.sign)
  }
  addToRows((await older?.(shop, asked, period)) ?? [], 1)
  const report: Summary = { ...period, title, rowName, totals: rounded(totals), rows: [] }
  for await (const { name, sums } of withPauses([...rows.values()]))
    report.rows.push({ name, sums: rounded(sums) })
  return report
}
