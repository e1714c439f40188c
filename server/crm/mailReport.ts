/*
 * Decides whether a report is due on a given day and puts that day's sales totals, one to a line,
 * into the outbox for its mail addresses. The caller asks isReportDay first and saves its mark
 * before it calls mailReport, which checks neither the day nor whether it has run before.
 */
import type { AutoReport } from '@/documents/campaigns'
import type { SettingsDocument } from '@/documents/settingsDocument'
import { writtenMoney } from '@/sharedRules/writtenAmount'
import type { Shop } from '../data'
import { isAddress, putSeriesIntoOutbox } from '../outbox'
import { summaryOf } from '../reports/summaries'
import { onShopClock, printedDay } from '../shopTime'
import type { Doc } from '../storage/store'

/** When the day's trade is over. */
export const reportTime = '21:00'

/** The 31st is the last day of any month. */
export function isReportDay(
  { dayOfWeekArr, dayOfMonth }: AutoReport,
  now: number,
  settings: SettingsDocument,
): boolean {
  const today = onShopClock(now, settings)
  // A date beyond the month's end falls on its last day: 31 in a month of 30 days gives min(31,
  // 30) = 30. Without a dayOfMonth, or with 0, only the weekdays decide.
  const isItsDate = !!dayOfMonth && Math.min(dayOfMonth, today.daysInMonth()) === today.date()
  return isItsDate || dayOfWeekArr.includes(today.day())
}

/** The figures of the day. */
export async function mailReport(shop: Shop, report: AutoReport & Doc, time: number): Promise<void> {
  const today = new Date(time)
  const { settings, totals } = await summaryOf(shop, 'days', { start_date: today, end_date: today })
  const day = printedDay(time, settings)
  const figures = Object.entries(totals).map(([name, amount]) => `${name}: ${writtenMoney(amount, settings)}`)
  const text = [`Sales of ${day}`, ...figures].join('\n')
  const messages = report.emailArr.filter(isAddress).map((to) => ({ to, text }))
  putSeriesIntoOutbox(shop, { kind: 'mail', time, name: report._id, messages })
}
