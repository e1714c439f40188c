import { kassaroPouchSvc } from '@/connection/kassaroPouchSvc'
import { isTransaction, type LocalCopy } from '@/databases/localCopy'
import type { Person } from '@/documents/person'
import {
  purchaseOnCredit,
  saleOnCredit,
  type Payment,
  type Purchase,
  type PurchaseReturn,
  type Sale,
  type SaleReturn,
} from '@/documents/trade'
import { getEndOfDayDateFormat, getStartOfDayDateFormat, type DateValue } from '@/frame/writing/shopDates'
import { customerDataSvc } from '@/people/customerDataSvc'
import { supplierDataSvc } from '@/people/supplierDataSvc'

export interface BillPeriod {
  start_date?: DateValue
  end_date?: DateValue
}

type Header = Record<string, unknown> & { total: number; pending_amount: number }

/** What sales on credit and purchases on credit differ in. */
export interface BillSide<Bill extends Sale | Purchase> {
  person: 'customer_id' | 'supplier_id'
  time: string
  who: 'customer' | 'supplier'
  onCredit: string
  numberOf(bill: Bill): number
  header: string
  find(id: string): Person | undefined
}

export const sales: BillSide<Sale> = {
  person: 'customer_id',
  time: 'sale_time',
  who: 'customer',
  onCredit: saleOnCredit,
  numberOf: ({ sale_id }) => sale_id,
  header: 'sales_info',
  find: customerDataSvc.getCustomerById,
}

export const purchases: BillSide<Purchase> = {
  person: 'supplier_id',
  time: 'receiving_time',
  who: 'supplier',
  onCredit: purchaseOnCredit,
  numberOf: ({ receiving_id }) => receiving_id,
  header: 'receivings_info',
  find: supplierDataSvc.getSupplierById,
}

export const headerOf = (bill: Sale | Purchase, { header }: BillSide<never>): Header =>
  (bill as unknown as Record<string, Header>)[header]!

/** Less than this is noise of binary fractions. */
const nothing = 0.000000001

const paidBack = (payments: Payment[], type: string) =>
  payments
    .filter(({ payment_type }) => payment_type === type)
    .reduce((sum, { payment_amount }) => sum + payment_amount, 0)

type Return = SaleReturn | PurchaseReturn

/** What the returns of each bill took off its credit, by the bill's number and whoever it was sold to. */
function returnedCredit(returns: Return[], { person, onCredit }: BillSide<never>): Map<string, number> {
  const sums = new Map<string, number>()
  for (const { info, payments } of returns) {
    const key = `${info.parentId} ${(info as unknown as Header)[person]}`
    sums.set(key, (sums.get(key) ?? 0) + paidBack(payments, onCredit))
  }
  return sums
}

/** Open bills, the oldest first, with what is left of them after the returns that lowered the credit. */
export async function openBills<Bill extends Sale | Purchase>(
  side: BillSide<Bill>,
  personId = '',
  { start_date, end_date }: BillPeriod = {},
): Promise<Bill[]> {
  const isBound = start_date && end_date
  const from = (isBound && getStartOfDayDateFormat(start_date)) || 0
  const to = (isBound && getEndOfDayDateFormat(end_date)) || Infinity
  const docs = await localCopy().credit<Bill | Return>(`${side.who}_${personId}`)
  const isReturn = (doc: Bill | Return): doc is Return => 'info' in doc
  const returned = returnedCredit(docs.filter(isReturn), side)
  const timeOf = (bill: Bill) => headerOf(bill, side)[side.time] as number
  const open = docs.filter((doc): doc is Bill => {
    if (isReturn(doc) || doc.bRejected) return false
    const header = headerOf(doc, side)
    const time = timeOf(doc)
    header.pending_amount -= returned.get(`${side.numberOf(doc)} ${header[side.person] as string}`) ?? 0
    return header.pending_amount >= nothing && from <= time && time < to
  })
  return open.sort((one, other) => timeOf(one) - timeOf(other))
}

/** The bills of a single person, kept until a sale or purchase changes: the till asks again at every payment. */
const known = new Map<string, Promise<unknown[]>>()
let watched: LocalCopy | undefined

function localCopy(): LocalCopy {
  const db = kassaroPouchSvc.getThisLocalPouchDB('maindb')!
  if (db !== watched) {
    watched = db
    known.clear()
    db.listen((news) => {
      if ('changedIds' in news && news.changedIds.some(isTransaction)) known.clear()
    })
  }
  return db
}

/** Calls whenever a sale or purchase has changed; returns the way to stop. */
export const onTrade = (act: () => unknown): (() => void) =>
  localCopy().listen((news) => 'changedIds' in news && news.changedIds.some(isTransaction) && act())

/** All that is open with one person. */
export function openBillsOf<Bill extends Sale | Purchase>(
  side: BillSide<Bill>,
  personId: string,
): Promise<Bill[]> {
  localCopy()
  const key = `${side.who}_${personId}`
  const reading = (known.get(key) as Promise<Bill[]> | undefined) ?? openBills(side, personId)
  known.set(key, reading)
  reading.catch(() => known.get(key) === reading && known.delete(key))
  return reading
}
