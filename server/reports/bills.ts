/*
 * Collects the bills of a period and wraps them, with everything needed to name, round and date
 * them, into the source that reports are counted from. sourceOf turns the request into two
 * moments, chooses the lookups and hands over a generator, so no bill is read until a report
 * starts to iterate, and one source can be gone through only once. Documents are found by spans of
 * 30 days, which is coarser than any request, so their exact time is checked after reading.
 */
import dayjs from 'dayjs'
import { setImmediate } from 'node:timers/promises'
import type { ReportRequest } from '@/api/reportsServerApis'
import type { Item } from '@/documents/item'
import type { NamedMaster } from '@/documents/masters'
import type { SettingsDocument } from '@/documents/settingsDocument'
import type { Purchase, PurchaseReturn, Sale, SaleReturn } from '@/documents/trade'
import {
  billOf,
  laterPayments,
  roundedBy,
  type Bill,
  type Known,
  type ReportSource,
  type Trade,
} from '@/sharedRules/reports/bills'
import type { Shop } from '../data'
import type { Lookup } from '../storage/lookup'
import { readSettings } from '../settings'
import { printedDay, timeFrom } from '../shopTime'

/** As requests bring them: from a query, or from an owner's phone. */
export type Asked = ReportRequest & { customer?: string; emp?: unknown }

export interface ReportPeriod {
  settings: SettingsDocument
  from: number
  to: number
}

/** Whole days of the shop's clock; without dates, today. */
async function periodOf(shop: Shop, { Range, start_date, end_date }: Asked): Promise<ReportPeriod> {
  const settings = await readSettings(shop)
  const { timezone } = settings.dateTime
  // A Range such as 2026-05-01/2026-05-31 takes precedence over the two single dates.
  const [start, end] = Range?.split('/') ?? [start_date, end_date]
  // A named period is the days that stand in it, wherever in the world they were chosen.
  const dayOf = (date: unknown) => {
    // Only a day out of a Range is taken literally. Any other value is a moment, and its day
    // depends on the shop's zone: 20:00 UTC on 1 May is already 2 May at UTC+5:30.
    const [day] = Range?.includes('/') ? (String(date).match(/^\d{4}-\d\d-\d\d/) ?? []) : []
    return day ? dayjs.tz(day, timezone) : dayjs(timeFrom(date)).tz(timezone)
  }
  // Both ends belong to the period: the last one is the final millisecond of its day, and bills
  // are compared with <=.
  return { settings, from: dayOf(start).startOf('day').valueOf(), to: dayOf(end).endOf('day').valueOf() }
}

/** Fifty thousand sales must not be read for those of one day. */
const span = 30 * 86_400_000
/**
 * Numbers the spans from 1970 on: day 29 is in span 0, day 45 in span 1. Lookups and searches must
 * number them alike, or bills are not found.
 */
const spanOf = (time: number) => Math.floor(time / span)

const sales: Lookup<Sale> = {
  type: 'sale_',
  keysOf: ({ sales_info }) => [spanOf(sales_info.sale_time)],
}
const paidLater: Lookup<Sale> = {
  type: 'sale_',
  // A sale has one key for each dated payment, and none if no payment has a date.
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
export const billLookups: Lookup<never>[] = [sales, paidLater, purchases, saleReturns, purchaseReturns]

/**
 * Both ends are included, so a single day that crosses a border between spans yields two keys.
 */
const spansOf = ({ from, to }: ReportPeriod) =>
  Array.from({ length: spanOf(to) - spanOf(from) + 1 }, (_, place) => spanOf(from) + place)

/** A year of bills is counted for a second or two: tills get their answers in between. */
const partSize = 200

async function* billsOf(
  { maindb }: Shop,
  period: ReportPeriod,
  lookups: Lookup<never>[],
  areReturnsAlone: boolean,
  isWanted: (bill: Bill) => boolean,
): AsyncGenerator<Bill[]> {
  for (const key of spansOf(period)) {
    const docs: Trade[] = []
    // Sales and returns of a span are gathered before sorting, so that they mix by time. As the
    // spans themselves come in order, the bills come oldest first throughout.
    for (const lookup of lookups) docs.push(...(await maindb.find<Trade>(lookup, key)))
    const bills = docs
      .map((doc) => billOf(doc, areReturnsAlone))
      .filter((bill) => period.from <= bill.time! && bill.time! <= period.to && isWanted(bill))
      .sort((one, other) => one.time! - other.time!)
    for (let start = 0; start < bills.length; start += partSize) {
      yield bills.slice(start, start + partSize)
      // Waiting for a promise that is already fulfilled would not let the event loop go on to
      // other requests; this does.
      await setImmediate()
    }
  }
}

/** What was paid in a period on the credit of any sale, as old as it may be. */
async function laterPaymentsOf({ maindb }: Shop, period: ReportPeriod) {
  // A sale that was paid off in two spans is found under both. Keyed by its id it is counted once.
  const found = new Map<number, Sale>()
  for (const key of spansOf(period))
    for (const sale of await maindb.find(paidLater, key)) found.set(sale.sale_id, sale)
  return laterPayments([...found.values()], period.from, period.to)
}

const find =
  ({ maindb, users }: Shop): ReportSource['find'] =>
  async (register, ids) => {
    // Employees are kept in the users database under their login name, the others in the main one,
    // as in customer_3.
    const [database, prefix] =
      register === 'employee' ? [users, 'org.couchdb.user:'] : [maindb, `${register}_`]
    const docs = await database.getMany<Known & Partial<Item>>([...ids].map((id) => `${prefix}${id}`))
    const masters = register === 'item' ? await maindb.all<NamedMaster>('category_') : []
    const categories = new Map(masters.map(({ id, name }) => [id, name]))
    // An item is told by its info, with the present name of its category, or the stored one if
    // that category is not found. Other documents are used as they are.
    const known = new Map(
      docs.map(({ _id, info, ...person }): [string, Known] => [
        _id,
        info ? { ...info, category: categories.get(info.categoryId) ?? info.category } : person,
      ]),
    )
    return (id) => known.get(`${prefix}${id}`)
  }

interface Choice {
  isPurchase?: boolean
  isWanted?(bill: Bill): boolean
}

/** What a report of the server is counted from. */
export async function sourceOf(
  shop: Shop,
  asked: Asked,
  { isPurchase, isWanted = () => true }: Choice,
): Promise<ReportPeriod & { source: ReportSource }> {
  const period = await periodOf(shop, asked)
  const { settings } = period
  const kind = (isPurchase ? asked.rec_type : asked.sale_type) ?? 'all'
  const areReturnsAlone = kind === 'returns'
  const [trade, returns]: Lookup<never>[] = isPurchase ? [purchases, purchaseReturns] : [sales, saleReturns]
  // Any kind besides "all" and "returns" reads the trade alone.
  const lookups = kind === 'all' ? [trade!, returns!] : [areReturnsAlone ? returns! : trade!]
  const source: ReportSource = {
    // A shop of this kind writes no requisitions.
    bills: billsOf(shop, period, kind === 'requisitions' ? [] : lookups, areReturnsAlone, isWanted),
    // A function, so that the additional search is made only for a report that asks for it.
    laterPayments: async () => (areReturnsAlone ? [] : laterPaymentsOf(shop, period)),
    find: find(shop),
    dayOf: (time) => (time ? printedDay(time, settings) : ''),
    rounded: roundedBy(settings.numberFormat.decimalDigits),
    prefixes: settings.invoiceDefaultCheckpoint,
    nameGap: ' ',
  }
  return { ...period, source }
}
