import { kassaroPouchSvc } from '@/connection/kassaroPouchSvc'
import { allOfType, keyRangeOf } from '@/databases/documentFeed'
import { pouchQuerySvc } from '@/databases/pouchQuerySvc'
import type { Employee } from '@/documents/person'
import type {
  Payment,
  PurchaseHeader,
  Purchase,
  PurchaseReturn,
  Sale,
  SaleHeader,
  SaleReturn,
  StoredPurchaseLine,
  StoredSaleLine,
} from '@/documents/trade'
import { getFormattedDateForQuery, type DateValue } from '@/frame/writing/shopDates'
import { roundOff } from '@/sharedRules/roundOff'

/** What a report is about. Every kind reads what concerns it. */
export interface ReportParams {
  start_date?: DateValue
  end_date?: DateValue
  /** "sales" or "purchases", "returns", or anything else for both. */
  sale_type: string
  employee?: Partial<Pick<Employee, 'name' | 'first_name' | 'last_name'>>
  /** `person_id` */
  selectedCustomer?: string
  selectedSupplier?: string
  /** Percent. */
  dis?: string
  /** Rejected sales and purchases are listed, too. */
  isDetailRep?: boolean
  /** The items report by HSN code. */
  groupBy?: string
}

/** A sale or purchase, or a return of one, read alike. */
interface TradedDocument<Doc, Header, Line> {
  doc: Doc
  header: Header
  lines: Line[]
  time?: number
  /** Of the document. */
  number: number
  /** Of the bill, in its series. */
  num?: number
  isReturn: boolean
}

export type TradedSale = TradedDocument<Sale | SaleReturn, SaleHeader, StoredSaleLine> & { isPurchase: false }
export type TradedPurchase = TradedDocument<Purchase | PurchaseReturn, PurchaseHeader, StoredPurchaseLine> & {
  isPurchase: true
}
export type Traded = TradedSale | TradedPurchase

/**
 * What was paid is what counts: the total that stands on the bill, which has two decimals at most, however many the shop
 * shows by now. Returns are not rounded again: all those of one bill together are worth no more than it.
 */
export function totalOf({ isReturn, header }: Traded, sum = 0): number {
  return roundOff(Number(header.total ?? sum), isReturn ? 'none' : header.round_off_method)
}

/** A part of a period's documents, in the order of their times, and how much of the period is read with it. */
export interface TradePart<Document extends Traded> {
  documents: Document[]
  done: number
}

const mainDb = () => kassaroPouchSvc.getThisLocalPouchDB('maindb')!

interface Period {
  from: number
  to: number
}

/** Both ends are whole days; without one the range is open there. */
const periodOf = ({ start_date, end_date }: ReportParams): Period => ({
  from: getFormattedDateForQuery(start_date, -1) || 0,
  to: getFormattedDateForQuery(end_date, 1) || Number.MAX_SAFE_INTEGER,
})

const lists = ['sale_items', 'receiving_items', 'items', 'payments']

/** Older servers may have left a list out or empty: what else is known of the sale still counts. */
function withLists<Doc extends object>(doc: Doc): Doc {
  const broken = lists.filter((name) => name in doc && !Array.isArray(doc[name as keyof Doc]))
  return broken.length ? { ...doc, ...Object.fromEntries(broken.map((name) => [name, []])) } : doc
}

async function read<Doc extends { bRejected?: boolean }>(
  design: 'all_sales_info' | 'all_receivings_info',
  view: string,
  people: (string | undefined)[],
  { from, to }: Period,
  { isDetailRep }: ReportParams,
): Promise<Doc[]> {
  const before = people.filter(Boolean).map((person) => `${person}-`)
  // With a person in front keys are texts: a number with fewer digits than every time would stand behind them.
  const keyOf = (time: number) => (before.length ? `${before.join('')}${time < 1e12 ? 1 : time}` : time)
  const range = { startkey: keyOf(from), endkey: keyOf(to) }
  const rows = await pouchQuerySvc.queryDocsByViewName<Doc>(design, view, range, mainDb())
  return rows.map(({ doc }) => withLists(doc)).filter(({ bRejected }) => isDetailRep || !bRejected)
}

const wantsReturnsOnly = ({ sale_type }: ReportParams) => sale_type.toLowerCase().includes('returns')

/** Years of sales would not fit into a phone's memory, and a progress bar needs steps. */
async function partsOf(params: ReportParams): Promise<Period[]> {
  const { from, to } = periodOf(params)
  const isShort = params.selectedCustomer || wantsReturnsOnly(params)
  const borders = isShort ? [] : await mainDb().bordersOf('sales_info.sale_time', from, to)
  return [...borders, to].map((end, part) => ({ from: part ? borders[part - 1]! + 1 : from, to: end }))
}

const tradedReturn = <Doc extends SaleReturn | PurchaseReturn>(doc: Doc) => {
  const { info: header, items: lines = [] }: Pick<Doc, 'info' | 'items'> = doc
  return { doc, header, lines, time: header.time, number: header.id, isReturn: true }
}

const tradedSale = (doc: Sale | SaleReturn): TradedSale => {
  if ('sales_info' in doc) {
    const { sales_info: header, sale_items: lines = [], sale_id: number } = doc
    const { sale_time: time, num } = header
    return { doc, header, lines, time, number, num, isReturn: false, isPurchase: false }
  }
  return { ...tradedReturn(doc), isPurchase: false }
}

/** Completed sales and returns of a period. */
export async function* salesOf(params: ReportParams): AsyncGenerator<TradePart<TradedSale>> {
  const { sale_type, employee, selectedCustomer } = params
  const people = [selectedCustomer, employee?.name]
  const filters = `${employee?.name ? '_employee' : ''}${selectedCustomer ? '_customer' : ''}_time`
  const readSales = (period: Period) =>
    read<Sale>('all_sales_info', `all_sale${filters}`, people, period, params)
  try {
    const parts = await partsOf(params)
    const returns =
      sale_type === 'sales'
        ? []
        : await read<SaleReturn>(
            'all_sales_info',
            `all_sale_return${filters}`,
            people,
            periodOf(params),
            params,
          )
    let coming = wantsReturnsOnly(params) ? Promise.resolve([]) : readSales(parts[0]!)
    for (const [part, { from, to }] of parts.entries()) {
      const sales = await coming
      const next = parts[part + 1]
      if (next) coming = readSales(next)
      // Awaited only after this part is counted, which may fail first.
      coming.catch(() => undefined)
      const returned = returns.filter(({ info: { time } }) => from <= time && time <= to)
      const documents = [...sales, ...returned].map(tradedSale)
      if (returned.length) documents.sort((one, other) => one.time! - other.time!)
      yield { documents, done: (part + 1) / parts.length }
    }
  } catch (error) {
    throw new Error('Please check input From/To/Type', { cause: error })
  }
}

const day = 86_400_000

/** What was paid in a period on the credit of any sale, as old as it may be. */
export async function laterPaymentsOf(params: ReportParams): Promise<Payment[]> {
  if (wantsReturnsOnly(params)) return []
  const { from, to } = periodOf(params)
  // Texts are compared, in whatever zone they were written: a day more on both sides holds them all.
  const textOf = (time: number) => new Date(Math.min(Math.max(time, 0), Date.UTC(9999))).toISOString()
  const dates = { $gte: textOf(from - day), $lte: textOf(to + day) }
  const { startkey: $gte, endkey: $lte } = keyRangeOf(allOfType('sale'))
  const sales = await mainDb().select<Sale>({ _id: { $gte, $lte }, 'payments.date': dates })
  return sales
    .filter(({ bRejected }) => !bRejected)
    .flatMap(({ payments }) => payments)
    .filter(({ date }) => date && from <= Date.parse(date) && Date.parse(date) <= to)
}

const tradedPurchase = (doc: Purchase | PurchaseReturn): TradedPurchase => {
  if ('receivings_info' in doc) {
    const { receivings_info: header, receiving_items: lines = [], receiving_id: number } = doc
    const { receiving_time: time, num } = header
    return { doc, header, lines, time, number, num, isReturn: false, isPurchase: true }
  }
  return { ...tradedReturn(doc), isPurchase: true }
}

/** Purchases and purchase returns of a period: so few that they are one part. */
export async function* purchasesOf(params: ReportParams): AsyncGenerator<TradePart<TradedPurchase>> {
  const { sale_type, selectedSupplier } = params
  // Nobody is paid for them, and none is stored.
  if (sale_type === 'requisitions') return yield { documents: [], done: 1 }
  const kind = sale_type === 'purchases' ? '_recv' : wantsReturnsOnly(params) ? '_recv_return' : ''
  const view = `all${kind}${selectedSupplier ? '_supplier' : ''}_time`
  const docs = await read<Purchase | PurchaseReturn>(
    'all_receivings_info',
    view,
    [selectedSupplier],
    periodOf(params),
    params,
  )
  yield { documents: docs.map(tradedPurchase), done: 1 }
}
