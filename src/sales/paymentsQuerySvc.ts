/*
 * Works out what is still open on credit sales and credit purchases, person by person, from the
 * local database. The same functions serve both kinds of bill, since a `Side` tells them which
 * fields, id prefixes and lookups to use. `openBills` picks the bills and takes off returns, then
 * `creditByPerson` groups them, finds due dates and adds up. Questions about one person go through
 * a cache of bills that `localCopy` empties when a sale, purchase or return changes; the overviews
 * of everybody read afresh. A failed reading is logged and ends as an empty record or undefined.
 */
import dayjs from 'dayjs'
import { kassaroPouchSvc } from '@/connection/kassaroPouchSvc'
import type { LocalCopy } from '@/databases/localCopy'
import { pouchQuerySvc } from '@/databases/pouchQuerySvc'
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
import { roundOff } from '@/frame/roundOff'
import {
  getEndOfDayDateFormat,
  getFormattedDateForReportDisplay,
  getFormattedDateTimeForReportDisplay,
  getStartOfDayDateFormat,
  type DateValue,
} from '@/frame/shopDates'
import { utilsSvc } from '@/frame/utilsSvc'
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
  /**
   * Filled for sales, while `supplier` is filled for purchases; one record has just one of them.
   */
  customer?: Debtor
  supplier?: Debtor
  /**
   * Sum of the full bill totals, including what has been paid already; `pendingAmount` holds what
   * is left of them.
   */
  total: number
  pendingAmount: number
  /**
   * Part of `pendingAmount`, as is `overDueDateAmt`. Bills that are due later are in neither, so
   * the two need not add up to it.
   */
  nearDueDateAmt: number
  overDueDateAmt: number
  pendingTransactions: Bill[]
}

type WithTimeText<Header, Time extends string> = Omit<Header, Time> & Record<Time, string>
export type OpenSale = Omit<Sale, 'sales_info'> & {
  sales_info: WithTimeText<Sale['sales_info'], 'sale_time'>
}
export type OpenPurchase = Omit<Purchase, 'receivings_info'> & {
  receivings_info: WithTimeText<Purchase['receivings_info'], 'receiving_time'>
}

/** Of everybody, by `person_id`. */
export interface AllOpenCredit<Bill> {
  /**
   * Formatted for display; both dates are empty texts unless the period had both ends.
   */
  start_date: string
  end_date: string
  people: Record<string, OpenCredit<Bill>>
}

interface Period {
  start_date?: DateValue
  end_date?: DateValue
}

/**
 * Lets shared code reach a bill's person and time by the field names that its `Side` gives.
 */
type Header = Record<string, unknown> & { total: number; pending_amount: number }

/** What sales on credit and purchases on credit differ in. */
interface Side<Bill extends Sale | Purchase, Return extends SaleReturn | PurchaseReturn> {
  type: 'sale_' | 'receiving_'
  person: string
  time: string
  who: 'customer' | 'supplier'
  returnType: string
  onCredit: string
  /**
   * Must hand out the bill's own header, not a copy: amounts and times written to it have to show
   * up in the bill.
   */
  headerOf(bill: Bill): Header
  /**
   * The parent id and the person must both match before a return may lower the bill.
   */
  isReturnOf(bill: Bill, back: Return): boolean
  find(id: string): Person | undefined
}

const sales: Side<Sale, SaleReturn> = {
  type: 'sale_',
  person: 'customer_id',
  time: 'sale_time',
  who: 'customer',
  returnType: 'saleReturn_',
  onCredit: saleOnCredit,
  headerOf: ({ sales_info }) => sales_info as unknown as Header,
  isReturnOf: ({ sale_id, sales_info }, { info }) =>
    info.parentId === sale_id && info.customer_id === sales_info.customer_id,
  find: customerDataSvc.getCustomerById,
}

const purchases: Side<Purchase, PurchaseReturn> = {
  type: 'receiving_',
  person: 'supplier_id',
  time: 'receiving_time',
  who: 'supplier',
  returnType: 'receivingReturn_',
  onCredit: purchaseOnCredit,
  headerOf: ({ receivings_info }) => receivings_info as unknown as Header,
  isReturnOf: ({ receiving_id, receivings_info }, { info }) =>
    info.parentId === receiving_id && info.supplier_id === receivings_info.supplier_id,
  find: supplierDataSvc.getSupplierById,
}

/** Less than this is noise of binary fractions. */
const nothing = 0.000000001

const paidBack = (payments: Payment[], type: string) =>
  payments
    .filter(({ payment_type }) => payment_type === type)
    .reduce((sum, { payment_amount }) => sum + payment_amount, 0)

/** Open bills with what is left of them after the returns that lowered the credit. */
async function openBills<Bill extends Sale | Purchase, Return extends SaleReturn | PurchaseReturn>(
  side: Side<Bill, Return>,
  personId: string | undefined,
  { start_date, end_date }: Period = {},
): Promise<Bill[]> {
  const db = localCopy()
  const from = start_date && end_date ? getStartOfDayDateFormat(start_date) : undefined
  const to = start_date && end_date ? getEndOfDayDateFormat(end_date) : undefined
  const bills = (await db.openBills<Bill>(side.type)).filter((bill) => {
    // The computed keys read `customer_id` and `sale_time` for a sale, `supplier_id` and
    // `receiving_time` for a purchase.
    const { pending_amount, [side.person]: person, [side.time]: time } = side.headerOf(bill)
    // The start counts as inside, the end does not. Without a period the range is 0 to Infinity,
    // but a bill without a time still drops out, because NaN fails both comparisons.
    const isInside = Number(time) >= (from ?? 0) && Number(time) < (to ?? Infinity)
    return !bill.bRejected && pending_amount >= nothing && (!personId || person === personId) && isInside
  })
  // Ids are gathered from all the chosen bills first, so that one bulk read fetches every return.
  const returnIds = bills.flatMap(({ mods }) => mods ?? [])
  const returns = await pouchQuerySvc.getBulkData<Return>(side.returnType, returnIds, db)
  return bills.filter((bill) => {
    const header = side.headerOf(bill)
    for (const id of bill.mods ?? []) {
      const back = returns[id]
      // Only the part of a return that was booked on credit counts. With 80 pending and a return
      // of 30 on credit and 20 in cash, 50 stays open. An id without a loaded return is passed
      // over.
      if (back && side.isReturnOf(bill, back)) header.pending_amount -= paidBack(back.payments, side.onCredit)
    }
    // Checked a second time, as returns may have settled a bill that passed the first filter.
    return header.pending_amount >= nothing
  })
}

/**
 * Terms are turned into days: 2 weeks give 14, 1 month gives 30. A chosen unit without its number
 * gives 0, so the bill is due on its own day; the configured default, or 30, steps in only when no
 * known unit is chosen.
 */
function termInDays(person: Person | undefined): number {
  const { payment_terms, by_days = 0, by_weeks = 0, by_months = 0 } = person ?? {}
  const terms = { days: by_days, weeks: by_weeks * 7, months: by_months * 30 }
  return payment_terms && payment_terms in terms
    ? terms[payment_terms]
    : (rootState.mergedConfigurationsData?.creditPaymentDefaultValue.days ?? 30)
}

/**
 * Without a person the texts are empty and the default term applies. `date` stays empty until
 * `creditByPerson` reaches a bill.
 */
function debtorOf(person: Person | undefined): Debtor {
  const { first_name = '', last_name = '', email = '', phone_number: phone = '' } = person ?? {}
  const dueDate = { periodValue: termInDays(person), periodType: 'day' as const, date: '' }
  return { first_name, last_name, email, phone, dueDate }
}

const money = (value: number) => roundOff(value, 'none')

/** Adds up the bills of each person. A bill whose person is gone is listed without a name. */
function creditByPerson<Bill extends Sale | Purchase>(
  side: Side<Bill, never>,
  bills: Bill[],
): Record<string, OpenCredit<unknown>> {
  const people: Record<string, OpenCredit<unknown>> = {}
  const warningDays = rootState.mergedConfigurationsData?.creditPaymentDefaultValue.pymentsWarningDays ?? 10
  const today = dayjs().startOf('day')
  for (const bill of bills) {
    const header = side.headerOf(bill)
    const personId = header[side.person] as string
    // A bill that names nobody cannot be owed by anyone in the result, so it is left out.
    if (!personId) continue
    // The first bill of a person creates the entry, so the lookup and the term are worked out once
    // for each person.
    const credit = (people[personId] ??= {
      [side.who]: debtorOf(side.find(personId)),
      ...{ total: 0, pendingAmount: 0, nearDueDateAmt: 0, overDueDateAmt: 0, pendingTransactions: [] },
    })
    const { dueDate } = credit[side.who]!
    // Has to come before the time is replaced by its display text below, which could no longer be
    // reckoned with.
    const due = dayjs(header[side.time] as number).add(dueDate.periodValue, 'day')
    // Whole calendar days, whatever the hour. A sale of March 1 with 30 days is due on March 31;
    // on March 25 that leaves 6.
    const daysLeft = due.startOf('day').diff(today, 'day')
    // Kept as it was before rounding, for the sums below.
    const open = header.pending_amount
    dueDate.date = due.format('MMMM D, YYYY h:mm A')
    header[side.time] = getFormattedDateTimeForReportDisplay(header[side.time] as number)
    header.pending_amount = money(open)
    credit.pendingTransactions.push(bill)
    credit.total = money(credit.total + header.total)
    credit.pendingAmount = money(credit.pendingAmount + open)
    // With a warning time of 10, 10 days left count as neither, 9 to 1 as near, and 0 or less as
    // overdue, so the due day itself is already overdue.
    if (daysLeft >= warningDays) continue
    if (daysLeft > 0) credit.nearDueDateAmt = money(credit.nearDueDateAmt + open)
    else credit.overDueDateAmt = money(credit.overDueDateAmt + open)
  }
  return people
}

/** The bills of a single person, kept until a sale or purchase changes: the till asks again at every payment. */
const known = new Map<string, Promise<unknown[]>>()
/**
 * The copy that `known` belongs to and that is being listened to.
 */
let watched: LocalCopy | undefined

function localCopy(): LocalCopy {
  const db = kassaroPouchSvc.getThisLocalPouchDB('maindb')!
  // Another database object makes the kept bills worthless. Comparing first also keeps repeated
  // calls from adding a listener each time.
  if (db !== watched) {
    watched = db
    known.clear()
    db.listen((news) => {
      // Matches ids that start with `sale_`, `saleReturn_`, `receiving_` or `receivingReturn_`;
      // returns matter because they lower what is open.
      if ('changes' in news && news.changes.some(({ id }) => /^(sale|receiving)(Return)?_/.test(id))) {
        known.clear()
      }
    })
  }
  return db
}

async function openCreditOf<Bill extends Sale | Purchase, Return extends SaleReturn | PurchaseReturn>(
  side: Side<Bill, Return>,
  personId: string,
): Promise<OpenCredit<unknown> | undefined> {
  // Called before the lookup, so that bills of a previous database are dropped first.
  localCopy()
  const key = `${side.who}_${personId}`
  // The promise is kept, not its result: calls that come while the reading runs share it. Due
  // dates and sums are worked out anew on each call, so they follow the current day and terms.
  const reading = (known.get(key) as Promise<Bill[]> | undefined) ?? openBills(side, personId)
  known.set(key, reading)
  try {
    // Screens change the bills that they are given.
    return creditByPerson(side, utilsSvc.clone(await reading))[personId]
  } catch (error) {
    // A failed reading must not be kept, or later calls would fail with it. The comparison spares
    // a newer reading that took its place meanwhile.
    if (known.get(key) === reading) known.delete(key)
    loggerSvc.error(error)
    return undefined
  }
}

async function allOpenCredit<Bill extends Sale | Purchase, Return extends SaleReturn | PurchaseReturn>(
  side: Side<Bill, Return>,
  personId: string | undefined,
  period: Period = {},
): Promise<AllOpenCredit<never> | undefined> {
  try {
    // Bypasses `known`, whose entries hold all open bills of one person and know no period.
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
  getPendingPaymentsByCustomer: async (customerId: string): Promise<Partial<OpenCredit<OpenSale>>> =>
    ((await openCreditOf(sales, customerId)) as OpenCredit<OpenSale> | undefined) ?? {},

  // The record is also empty when the reading failed, which is only logged.
  getPendingPaymentsForSupplier: async (supplierId: string): Promise<Partial<OpenCredit<OpenPurchase>>> =>
    ((await openCreditOf(purchases, supplierId)) as OpenCredit<OpenPurchase> | undefined) ?? {},

  /** None when the copy cannot be read. A period holds only with both of its ends. */
  getAllPendingPayments: ({ customerId, ...period }: Period & { customerId?: string } = {}): Promise<
    AllOpenCredit<OpenSale> | undefined
  > => allOpenCredit(sales, customerId, period),

  getAllSupplierPendingPayments: ({ supplierId, ...period }: Period & { supplierId?: string } = {}): Promise<
    AllOpenCredit<OpenPurchase> | undefined
  > => allOpenCredit(purchases, supplierId, period),
}
