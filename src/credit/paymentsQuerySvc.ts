import dayjs from 'dayjs'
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
import { roundOff } from '@/sharedRules/roundOff'
import {
  getEndOfDayDateFormat,
  getFormattedDateForReportDisplay,
  getFormattedDateTimeForReportDisplay,
  getStartOfDayDateFormat,
  type DateValue,
} from '@/frame/shopDates'
import { asInShop } from '@/frame/shopZone'
import { loggerSvc } from '@/logging/loggerSvc'
import { customerDataSvc } from '@/people/customerDataSvc'
import { supplierDataSvc } from '@/people/supplierDataSvc'
import { rootState } from '@/state/rootState'

/** Whose bill it is, and how long the bills may stay open. */
export interface Debtor {
  first_name: string
  last_name: string
  email: string
  phone: string
  /** `date`: of the last open bill. */
  dueDate: { periodValue: number; periodType: 'day'; date: string }
}

/** What is open between the shop and one person. The bills are copies: their times are texts for the screen. */
export interface OpenCredit<Bill> {
  customer?: Debtor
  supplier?: Debtor
  total: number
  pendingAmount: number
  nearDueDateAmt: number
  overDueDateAmt: number
  pendingTransactions: Bill[]
}

type WithTimeText<Header, Time extends string> = Omit<Header, Time> & Record<Time, string>
export type UnpaidSale = Omit<Sale, 'sales_info'> & {
  sales_info: WithTimeText<Sale['sales_info'], 'sale_time'>
}
export type UnpaidPurchase = Omit<Purchase, 'receivings_info'> & {
  receivings_info: WithTimeText<Purchase['receivings_info'], 'receiving_time'>
}

/** Of everybody, by `person_id`. */
export interface AllOpenCredit<Bill> {
  start_date: string
  end_date: string
  people: Record<string, OpenCredit<Bill>>
}

interface Period {
  start_date?: DateValue
  end_date?: DateValue
}

type Header = Record<string, unknown> & { total: number; pending_amount: number }

/** What sales on credit and purchases on credit differ in. */
interface Side<Bill extends Sale | Purchase> {
  person: 'customer_id' | 'supplier_id'
  time: string
  who: 'customer' | 'supplier'
  onCredit: string
  numberOf(bill: Bill): number
  header: string
  find(id: string): Person | undefined
}

const sales: Side<Sale> = {
  person: 'customer_id',
  time: 'sale_time',
  who: 'customer',
  onCredit: saleOnCredit,
  numberOf: ({ sale_id }) => sale_id,
  header: 'sales_info',
  find: customerDataSvc.getCustomerById,
}

const purchases: Side<Purchase> = {
  person: 'supplier_id',
  time: 'receiving_time',
  who: 'supplier',
  onCredit: purchaseOnCredit,
  numberOf: ({ receiving_id }) => receiving_id,
  header: 'receivings_info',
  find: supplierDataSvc.getSupplierById,
}

const headerOf = (bill: Sale | Purchase, { header }: Side<never>): Header =>
  (bill as unknown as Record<string, Header>)[header]!

/** Less than this is noise of binary fractions. */
const nothing = 0.000000001

const paidBack = (payments: Payment[], type: string) =>
  payments
    .filter(({ payment_type }) => payment_type === type)
    .reduce((sum, { payment_amount }) => sum + payment_amount, 0)

type Return = SaleReturn | PurchaseReturn

/** What the returns of each bill took off its credit, by the bill's number and whoever it was sold to. */
function returnedCredit(returns: Return[], { person, onCredit }: Side<never>): Map<string, number> {
  const sums = new Map<string, number>()
  for (const { info, payments } of returns) {
    const key = `${info.parentId} ${(info as unknown as Header)[person]}`
    sums.set(key, (sums.get(key) ?? 0) + paidBack(payments, onCredit))
  }
  return sums
}

/** Open bills, the oldest first, with what is left of them after the returns that lowered the credit. */
async function openBills<Bill extends Sale | Purchase>(
  side: Side<Bill>,
  personId = '',
  { start_date, end_date }: Period = {},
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

function termInDays(person: Person | undefined): number {
  const { payment_terms, by_days = 0, by_weeks = 0, by_months = 0 } = person ?? {}
  const terms = { days: by_days, weeks: by_weeks * 7, months: by_months * 30 }
  return payment_terms && payment_terms in terms
    ? terms[payment_terms]
    : (rootState.mergedConfigurationsData?.creditPaymentDefaultValue.days ?? 30)
}

function debtorOf(person: Person | undefined): Debtor {
  const { first_name = '', last_name = '', email = '', phone_number: phone = '' } = person ?? {}
  const dueDate = { periodValue: termInDays(person), periodType: 'day' as const, date: '' }
  return { first_name, last_name, email, phone, dueDate }
}

const money = (value: number) => roundOff(value, 'none')

/** Adds up one person's bills, and writes their times as the screens show them. */
function creditOf<Bill extends Sale | Purchase>(side: Side<Bill>, personId: string, bills: Bill[]) {
  const debtor = debtorOf(side.find(personId))
  const { dueDate } = debtor
  const warningDays = rootState.mergedConfigurationsData?.creditPaymentDefaultValue.pymentsWarningDays ?? 10
  /** Bills from before this moment are due in fewer days. */
  const dueBefore = (days: number) =>
    dayjs()
      .startOf('day')
      .add(days - dueDate.periodValue, 'day')
      .valueOf()
  const [near, crossed] = [dueBefore(warningDays), dueBefore(1)]

  const sums = { total: 0, pendingAmount: 0, nearDueDateAmt: 0, overDueDateAmt: 0 }
  const pendingTransactions = bills.map((bill) => {
    const header = headerOf(bill, side)
    const time = header[side.time] as number
    const open = header.pending_amount
    sums.total += header.total
    sums.pendingAmount += open
    if (time < near) sums[time < crossed ? 'overDueDateAmt' : 'nearDueDateAmt'] += open
    const timeText = getFormattedDateTimeForReportDisplay(time)
    return { ...bill, [side.header]: { ...header, [side.time]: timeText, pending_amount: money(open) } }
  })
  const last = headerOf(bills.at(-1)!, side)[side.time] as number
  dueDate.date = dayjs(asInShop(last)).add(dueDate.periodValue, 'day').format('MMMM D, YYYY h:mm A')
  return {
    [side.who]: debtor,
    total: money(sums.total),
    pendingAmount: money(sums.pendingAmount),
    nearDueDateAmt: money(sums.nearDueDateAmt),
    overDueDateAmt: money(sums.overDueDateAmt),
    pendingTransactions,
  }
}

/** A bill whose person is gone is listed without a name. */
function creditByPerson<Bill extends Sale | Purchase>(
  side: Side<Bill>,
  bills: Bill[],
): Record<string, OpenCredit<unknown>> {
  const billsOf: Record<string, Bill[]> = {}
  for (const bill of bills) {
    const personId = headerOf(bill, side)[side.person] as string
    if (personId) (billsOf[personId] ??= []).push(bill)
  }
  return Object.fromEntries(Object.entries(billsOf).map(([id, own]) => [id, creditOf(side, id, own)]))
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

async function openCreditOf<Bill extends Sale | Purchase>(
  side: Side<Bill>,
  personId: string,
): Promise<OpenCredit<unknown> | undefined> {
  localCopy()
  const key = `${side.who}_${personId}`
  const reading = (known.get(key) as Promise<Bill[]> | undefined) ?? openBills(side, personId)
  known.set(key, reading)
  try {
    return creditByPerson(side, await reading)[personId]
  } catch (error) {
    if (known.get(key) === reading) known.delete(key)
    loggerSvc.error(error)
    return undefined
  }
}

async function allOpenCredit<Bill extends Sale | Purchase>(
  side: Side<Bill>,
  personId: string | undefined,
  period: Period = {},
): Promise<AllOpenCredit<never> | undefined> {
  try {
    const people = creditByPerson(side, await openBills(side, personId, period))
    const isBound = !!period.start_date && !!period.end_date
    return {
      start_date: isBound ? getFormattedDateForReportDisplay(period.start_date) : '',
      end_date: isBound ? getFormattedDateForReportDisplay(period.end_date) : '',
      people: people as Record<string, OpenCredit<never>>,
    }
  } catch (error) {
    loggerSvc.error(error)
    return undefined
  }
}

/** What customers still owe for sales on credit, and the shop for purchases, from the device's own copy. */
export const paymentsQuerySvc = {
  /** An empty record when nothing is open. */
  getPendingPaymentsByCustomer: async (customerId: string): Promise<Partial<OpenCredit<UnpaidSale>>> =>
    ((await openCreditOf(sales, customerId)) as OpenCredit<UnpaidSale> | undefined) ?? {},

  getPendingPaymentsForSupplier: async (supplierId: string): Promise<Partial<OpenCredit<UnpaidPurchase>>> =>
    ((await openCreditOf(purchases, supplierId)) as OpenCredit<UnpaidPurchase> | undefined) ?? {},

  /** None when the copy cannot be read. A period holds only with both of its ends. */
  getAllPendingPayments: ({ customerId, ...period }: Period & { customerId?: string } = {}): Promise<
    AllOpenCredit<UnpaidSale> | undefined
  > => allOpenCredit(sales, customerId, period),

  getAllSupplierPendingPayments: ({ supplierId, ...period }: Period & { supplierId?: string } = {}): Promise<
    AllOpenCredit<UnpaidPurchase> | undefined
  > => allOpenCredit(purchases, supplierId, period),
}
