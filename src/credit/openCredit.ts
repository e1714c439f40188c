/*
 * Turns open bills into what the screens show of a person's credit: sums, due dates and bills with
 * readable times. creditByPerson groups the bills and hands each group to creditOf, which takes
 * name and term from debtorOf and sorts open amounts into near and overdue. The bills must come
 * oldest first, since the last of a group sets the shown due date.
 */
import dayjs from 'dayjs'
import type { Person } from '@/documents/person'
import type { Purchase, Sale } from '@/documents/trade'
import {
  getFormattedDateForReportDisplay,
  getFormattedDateTimeForReportDisplay,
  onShopClock,
} from '@/frame/writing/shopDates'
import { momentInShop, shopNow } from '@/frame/writing/shopZone'
import { money } from '@/sharedRules/roundOff'
import { rootState } from '@/state/rootState'
import { headerOf, type BillSide } from './openBills'
import { byNames } from '@/sharedRules/named'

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

/**
 * Days a bill may stay open. Two weeks give 14 and one month gives 30, whatever the calendar says.
 * A chosen unit without a count gives 0 days; the shop's default applies when the person or a
 * known unit is missing.
 */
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

/** Adds up one person's bills, and writes their times as the screens show them. */
function creditOf<Bill extends Sale | Purchase>(side: BillSide<Bill>, personId: string, bills: Bill[]) {
  const debtor = debtorOf(side.find(personId))
  const { dueDate } = debtor
  const warningDays = rootState.mergedConfigurationsData?.creditPaymentDefaultValue.pymentsWarningDays ?? 10
  /** Bills from before this moment are due in fewer days. */
  const dueBefore = (days: number) =>
    momentInShop(
      dayjs(shopNow())
        .startOf('day')
        .add(days - dueDate.periodValue, 'day')
        .toDate(),
    ).getTime()
  // With a term of 30 and a warning of 10 days, `near` is the start of the day 20 days ago and
  // `crossed` that of the day 29 days ago. A bill of 21 to 29 days is near its due date; from 30
  // days on, so on the due day itself, it is overdue.
  const [near, crossed] = [dueBefore(warningDays), dueBefore(1)]

  const sums = { total: 0, pendingAmount: 0, nearDueDateAmt: 0, overDueDateAmt: 0 }
  const pendingTransactions = bills.map((bill) => {
    const header = headerOf(bill, side)
    const time = header[side.time] as number
    const open = header.pending_amount
    sums.total += header.total
    sums.pendingAmount += open
    if (time < near) sums[time < crossed ? 'overDueDateAmt' : 'nearDueDateAmt'] += open
    const shownTime = getFormattedDateTimeForReportDisplay(time)
    // openBillsOf hands out the same bills again on the next call. A text written into their own
    // header would break the comparison of times then, so bill and header are both copied.
    return { ...bill, [side.header]: { ...header, [side.time]: shownTime, pending_amount: money(open) } }
  })
  const last = headerOf(bills.at(-1)!, side)[side.time] as number
  dueDate.date = getFormattedDateForReportDisplay(
    onShopClock(last)!.add(dueDate.periodValue, 'day').format('YYYY-MM-DDTHH:mm:ss'),
  )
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
export function creditByPerson<Bill extends Sale | Purchase>(
  side: BillSide<Bill>,
  bills: Bill[],
): Record<string, OpenCredit<unknown>> {
  const billsOf = byNames<Bill[]>()
  for (const bill of bills) {
    const personId = headerOf(bill, side)[side.person] as string
    // A bill without a person id belongs to no group and is left out. A group comes into being
    // with its first bill, so creditOf can count on there being a last one.
    if (personId) (billsOf[personId] ??= []).push(bill)
  }
  return Object.fromEntries(Object.entries(billsOf).map(([id, own]) => [id, creditOf(side, id, own)]))
}
