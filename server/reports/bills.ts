import dayjs from 'dayjs'
import { setImmediate } from 'node:timers/promises'
import type { ReportRequest } from '@/api/reportsServerApis'
import type { SettingsDocument } from '@/documents/settingsDocument'
import type {
  Payment,
  Purchase,
  PurchaseHeader,
  PurchaseReturn,
  Sale,
  SaleHeader,
  SaleReturn,
  StoredPurchaseLine,
  StoredSaleLine,
} from '@/documents/trade'
import { computeUtils } from '@/sharedRules/computeUtils'
import { taxesOfSaleLine } from '@/sharedRules/taxSums'
import type { Shop } from '../data'
import type { Lookup } from '../storage/lookup'
import { readSettings } from '../settings'
import { timeFrom } from '../shopTime'

/** As requests bring them: from a query, or from an owner's phone. */
export type Asked = ReportRequest & { customer?: string; emp?: unknown }

export interface Line {
  item_id: number
  name: string
  unit: string
  quantity: number
  subtotal: number
  tax: number
  total: number
  cost: number
  discount: number
  taxes: Record<string, number>
  /** "CGST-9%", and what it took. */
  rates: [string, number][]
}

/** A sale, a purchase, or a return of one. */
export interface Bill {
  isPurchase: boolean
  isReturn: boolean
  /** What stands on it: "INV12". */
  id: string
  time: number
  /** 1, or -1 for a return among others; 0 for what was rejected. */
  sign: number
  header: SaleHeader | PurchaseHeader
  /** The customer, or the supplier. */
  personId: string
  person: string
  /** Of the supplier's bill. */
  invoiceNumber: string
  payments: Payment[]
  lines(): Line[]
}

export interface ReportPeriod {
  settings: SettingsDocument
  from: number
  to: number
}

/** Whole days of the shop's clock; without dates, today. */
export async function periodOf(shop: Shop, { Range, start_date, end_date }: Asked): Promise<ReportPeriod> {
  const settings = await readSettings(shop)
  const { timezone } = settings.dateTime
  const [start, end] = Range?.split('/') ?? [start_date, end_date]
  // A named period is the days that stand in it, wherever in the world they were chosen.
  const dayOf = (date: unknown) => {
    const [day] = Range?.includes('/') ? (String(date).match(/^\d{4}-\d\d-\d\d/) ?? []) : []
    return day ? dayjs.tz(day, timezone) : dayjs(timeFrom(date)).tz(timezone)
  }
  return { settings, from: dayOf(start).startOf('day').valueOf(), to: dayOf(end).endOf('day').valueOf() }
}

const ratesOf = ({ itemTaxList = [] }: StoredSaleLine | StoredPurchaseLine, subtotal: number) =>
  itemTaxList.map(({ name, percent }): [string, number] => [
    `${name}-${percent}%`,
    computeUtils.computepxax0dot01(percent, subtotal),
  ])

function saleLine(line: StoredSaleLine): Line {
  const { item_id, name, unit, discount_percent: discount } = line
  const { quantity, subTotal: subtotal, tax, cost } = computeUtils.computeItem(line)
  const amounts = { quantity, subtotal, tax, cost, total: subtotal + tax }
  const texts = { item_id, name, unit, discount }
  return { ...texts, ...amounts, taxes: taxesOfSaleLine(line), rates: ratesOf(line, subtotal) }
}

function purchaseLine(line: StoredPurchaseLine, { discount: whole }: PurchaseHeader): Line {
  const { item_id, name, unit, discount } = line
  const { quantity, subTotal: subtotal, tax, total, taxes } = computeUtils.computePurItem(line, whole)
  const amounts = { quantity, subtotal, tax, cost: 0, total }
  return { item_id, name, unit, discount, ...amounts, taxes, rates: ratesOf(line, subtotal) }
}

type Trade = Sale | SaleReturn | Purchase | PurchaseReturn
type Own = Pick<Bill, 'isReturn' | 'time' | 'lines' | 'personId' | 'person'> & { number: number }

function billOf({ bRejected, payments }: Trade, header: Bill['header'], own: Own): Bill {
  const { number, lines, ...rest } = own
  let counted: Line[] | undefined
  const id = `${header.invoicePrefix}${number}`
  const sign = bRejected ? 0 : own.isReturn ? -1 : 1
  return {
    ...rest,
    id,
    sign,
    header,
    payments,
    isPurchase: 'supplier_id' in header,
    invoiceNumber: '',
    lines: () => (counted ??= lines()),
  }
}

function saleBill(doc: Sale | SaleReturn): Bill {
  const isReturn = 'items' in doc
  const header = isReturn ? doc.info : doc.sales_info
  const lines = isReturn ? doc.items : doc.sale_items
  return billOf(doc, header, {
    isReturn,
    number: isReturn ? doc.id : (doc.sales_info.num ?? doc.sale_id),
    time: isReturn ? doc.info.time : doc.sales_info.sale_time,
    personId: header.customer_id,
    person: header.customer || header.wcInfo?.name || '',
    lines: () => lines.map(saleLine),
  })
}

function purchaseBill(doc: Purchase | PurchaseReturn): Bill {
  const isReturn = 'items' in doc
  const header = isReturn ? doc.info : doc.receivings_info
  const lines = isReturn ? doc.items : doc.receiving_items
  const bill = billOf(doc, header, {
    isReturn,
    number: isReturn ? doc.id : (doc.receivings_info.num ?? doc.receiving_id),
    time: isReturn ? doc.info.time : doc.receivings_info.receiving_time,
    personId: header.supplier_id,
    person: header.supplier,
    lines: () => lines.map((line) => purchaseLine(line, header)),
  })
  return isReturn ? bill : { ...bill, invoiceNumber: doc.receivings_info.invoice_number }
}

/** A year of bills is counted for a second or two: tills get their answers in between. */
export async function* withPauses<T>(list: readonly T[]): AsyncGenerator<T> {
  for (const [index, entry] of list.entries()) {
    if (index % 200 === 199) await setImmediate()
    yield entry
  }
}

/** By time. Returns that are asked for alone count as they are. */
const wanted = (bills: Bill[], { from, to }: ReportPeriod, kind = 'all') =>
  bills
    .filter(
      ({ time, isReturn }) =>
        from <= time && time <= to && (kind === 'all' || isReturn === (kind === 'returns')),
    )
    .map((bill) => (kind === 'returns' ? { ...bill, sign: Math.abs(bill.sign) } : bill))
    .sort((one, other) => one.time - other.time)

/** Fifty thousand sales must not be read for those of one day. */
const span = 30 * 86_400_000
const spanOf = (time: number) => Math.floor(time / span)

const sales: Lookup<Sale> = {
  type: 'sale_',
  keysOf: ({ sales_info }) => [spanOf(sales_info.sale_time)],
}
const laterPayments: Lookup<Sale> = {
  type: 'sale_',
  keysOf: ({ payments }) => payments.flatMap(({ date }) => (date ? spanOf(Date.parse(date)) : [])),
}
const purchases: Lookup<Purchase> = {
  type: 'receiving_',
  keysOf: ({ receivings_info }) => [spanOf(receivings_info.receiving_time)],
}
const returnsOf = <Return extends SaleReturn | PurchaseReturn>(type: string): Lookup<Return> => ({
  type,
  keysOf: ({ info }) => [spanOf(info.time)],
})
const saleReturns = returnsOf<SaleReturn>('saleReturn_')
const purchaseReturns = returnsOf<PurchaseReturn>('receivingReturn_')

/** What all reports stand on. */
export const billLookups: Lookup<never>[] = [sales, purchases, saleReturns, purchaseReturns]

async function read<Doc extends object>({ maindb }: Shop, lookup: Lookup<Doc>, { from, to }: ReportPeriod) {
  const docs: Doc[] = []
  for (let key = spanOf(from); key <= spanOf(to); key++) docs.push(...(await maindb.find(lookup, key)))
  return docs
}

export async function salesOf(shop: Shop, { sale_type }: Asked, period: ReportPeriod): Promise<Bill[]> {
  const docs = [...(await read(shop, sales, period)), ...(await read(shop, saleReturns, period))]
  return wanted(docs.map(saleBill), period, sale_type)
}

/** What was paid in a period on the credit of any sale, as old as it may be. */
export async function laterPaymentsOf(
  shop: Shop,
  { sale_type }: Asked,
  period: ReportPeriod,
): Promise<Payment[]> {
  if (sale_type === 'returns') return []
  const found = await read(shop, laterPayments, period)
  return [...new Map(found.map((sale) => [sale.sale_id, sale])).values()]
    .filter(({ bRejected }) => !bRejected)
    .flatMap(({ payments }) => payments)
    .filter(({ date }) => date && period.from <= Date.parse(date) && Date.parse(date) <= period.to)
}

export async function purchasesOf(shop: Shop, { rec_type }: Asked, period: ReportPeriod): Promise<Bill[]> {
  // A shop of this kind writes no requisitions.
  if (rec_type === 'requisitions') return []
  const docs = [...(await read(shop, purchases, period)), ...(await read(shop, purchaseReturns, period))]
  return wanted(docs.map(purchaseBill), period, rec_type)
}
