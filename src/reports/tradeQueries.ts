import { kassaroPouchSvc } from '@/connection/kassaroPouchSvc'
import { pouchQuerySvc } from '@/databases/pouchQuerySvc'
import type { Employee } from '@/documents/person'
import type {
  PurchaseHeader,
  Purchase,
  PurchaseReturn,
  Sale,
  SaleHeader,
  SaleReturn,
  StoredPurchaseLine,
  StoredSaleLine,
} from '@/documents/trade'
import { getFormattedDateForQuery, type DateValue } from '@/frame/shopDates'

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
  /** Rejected sales and purchases are listed, too. */
  isDetailRep?: boolean
  /** The items report by HSN code. */
  groupBy?: string
  export_excel?: string
}

/** A sale or purchase, or a return of one, read alike. */
interface Traded<Doc, Header, Line> {
  doc: Doc
  header: Header
  lines: Line[]
  time?: number
  isReturn: boolean
}

export type TradedSale = Traded<Sale | SaleReturn, SaleHeader, StoredSaleLine> & { isPurchase: false }
export type TradedPurchase = Traded<Purchase | PurchaseReturn, PurchaseHeader, StoredPurchaseLine> & {
  isPurchase: true
}

const mainDb = () => kassaroPouchSvc.getThisLocalPouchDB('maindb')!

/** Both ends are whole days; without one the range is open there. */
function keyRange({ start_date, end_date }: ReportParams, people: (string | undefined)[]) {
  const before = people.filter(Boolean).map((person) => `${person}-`)
  const from = getFormattedDateForQuery(start_date, -1)
  const to = getFormattedDateForQuery(end_date, 1) || 'z'
  if (!before.length) return { startkey: from || 1, endkey: to }
  // Keys are texts here: a number with fewer digits than every time would stand behind them.
  const isEarly = !from || from < 1e12
  return { startkey: `${before.join('')}${isEarly ? 1 : from}`, endkey: `${before.join('')}${to}` }
}

const kindOf = (saleType: string, forward: string, name: string): string => {
  if (saleType === forward) return `_${name}`
  return saleType.toLowerCase().includes('returns') ? `_${name}_return` : ''
}

const isKept = ({ isDetailRep }: ReportParams, { bRejected }: { bRejected?: boolean }) =>
  isDetailRep || !bRejected

/** Completed sales and returns of a period, in the order of their times. */
export async function salesOf(params: ReportParams): Promise<TradedSale[]> {
  const { sale_type, employee, selectedCustomer } = params
  const view = [
    'all',
    kindOf(sale_type, 'sales', 'sale'),
    employee?.name ? '_employee' : '',
    selectedCustomer ? '_customer' : '',
    '_time',
  ].join('')
  const range = keyRange(params, [selectedCustomer, employee?.name])
  try {
    const rows = await pouchQuerySvc.queryDocsByViewName<Sale | SaleReturn>(
      'all_sales_info',
      view,
      range,
      mainDb(),
    )
    return rows.flatMap(({ doc }): TradedSale[] => {
      if (!isKept(params, doc)) return []
      if (!('sale_items' in doc)) {
        const { info, items } = doc
        return [{ doc, header: info, lines: items, time: info.time, isReturn: true, isPurchase: false }]
      }
      const { sales_info: header, sale_items: lines } = doc
      return [{ doc, header, lines, time: header.sale_time, isReturn: false, isPurchase: false }]
    })
  } catch (error) {
    throw new Error('Please check input From/To/Type', { cause: error })
  }
}

/** Purchases and purchase returns of a period, in the order of their times. */
export async function purchasesOf(params: ReportParams): Promise<TradedPurchase[]> {
  const { sale_type, selectedSupplier } = params
  const view = `all${kindOf(sale_type, 'purchases', 'recv')}${selectedSupplier ? '_supplier' : ''}_time`
  const rows = await pouchQuerySvc.queryDocsByViewName<Purchase | PurchaseReturn>(
    'all_receivings_info',
    view,
    keyRange(params, [selectedSupplier]),
    mainDb(),
  )
  return rows.flatMap(({ doc }): TradedPurchase[] => {
    if (!isKept(params, doc)) return []
    if (!('receiving_items' in doc)) {
      const { info, items } = doc
      return [{ doc, header: info, lines: items, time: info.time, isReturn: true, isPurchase: true }]
    }
    const { receivings_info: header, receiving_items: lines } = doc
    return [{ doc, header, lines, time: header.receiving_time, isReturn: false, isPurchase: true }]
  })
}
