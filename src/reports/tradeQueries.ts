import { kassaroPouchSvc } from '@/connection/kassaroPouchSvc'
import { allOfType, keyRangeOf } from '@/databases/documentFeed'
import { pouchQuerySvc } from '@/databases/pouchQuerySvc'
import type { Employee } from '@/documents/person'
import type { Payment, Purchase, PurchaseReturn, Sale, SaleReturn } from '@/documents/trade'
import {
  getFormattedDateForQuery,
  getFormattedDateForReportDisplay,
  type DateValue,
} from '@/frame/writing/shopDates'
import { billOf, laterPayments, roundedBy, type Bill, type ReportSource } from '@/sharedRules/reports/bills'
import { rootState } from '@/state/rootState'
import { find } from './names'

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

/** Told how much of a report's documents are counted. */
export type ShowDone = (done: number) => void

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
  return rows.map(({ doc }) => doc).filter(({ bRejected }) => isDetailRep || !bRejected)
}

const wantsReturnsOnly = ({ sale_type }: ReportParams) => sale_type.toLowerCase().includes('returns')

/** Years of sales would not fit into a phone's memory, and a progress bar needs steps. */
async function partsOf(params: ReportParams): Promise<Period[]> {
  const { from, to } = periodOf(params)
  const isShort = params.selectedCustomer || wantsReturnsOnly(params)
  const borders = isShort ? [] : await mainDb().bordersOf('sales_info.sale_time', from, to)
  return [...borders, to].map((end, part) => ({ from: part ? borders[part - 1]! + 1 : from, to: end }))
}

/** Completed sales and returns of a period, by their times. */
export async function* salesOf(params: ReportParams, showDone?: ShowDone): AsyncGenerator<Bill[]> {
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
      const bills = [...sales, ...returned].map((doc) => billOf(doc, sale_type === 'returns'))
      if (returned.length) bills.sort((one, other) => one.time! - other.time!)
      yield bills
      showDone?.((part + 1) / parts.length)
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
  return laterPayments(await mainDb().select<Sale>({ _id: { $gte, $lte }, 'payments.date': dates }), from, to)
}

/** Purchases and purchase returns of a period: so few that they are one part. */
export async function* purchasesOf(params: ReportParams): AsyncGenerator<Bill[]> {
  const { sale_type, selectedSupplier } = params
  // Nobody is paid for them, and none is stored.
  if (sale_type === 'requisitions') return
  const kind = sale_type === 'purchases' ? '_recv' : wantsReturnsOnly(params) ? '_recv_return' : ''
  const view = `all${kind}${selectedSupplier ? '_supplier' : ''}_time`
  const docs = await read<Purchase | PurchaseReturn>(
    'all_receivings_info',
    view,
    [selectedSupplier],
    periodOf(params),
    params,
  )
  yield docs.map((doc) => billOf(doc, sale_type === 'returns'))
}

/** What a report of the till is counted from. */
export const sourceOf = (params: ReportParams, isPurchase = false, showDone?: ShowDone): ReportSource => ({
  bills: isPurchase ? purchasesOf(params) : salesOf(params, showDone),
  laterPayments: () => laterPaymentsOf(params),
  find,
  dayOf: getFormattedDateForReportDisplay,
  rounded: roundedBy(rootState.mergedConfigurationsData?.numberFormat?.decimalDigits),
  prefixes: rootState.mergedConfigurationsData?.invoiceDefaultCheckpoint,
  nameGap: '',
})
