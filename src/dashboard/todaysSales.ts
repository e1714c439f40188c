/*
 * Holds the command that asks the shop for today's sales and turns the summary into labelled
 * tiles. The tiles come out even without a summary, with the date of the shop's clock and a
 * quantity of 0.
 */
import { shopClock } from '@/frame/writing/shopClock'
import { moneyText } from '@/frame/writing/moneyText'
import { getFormattedDateForReportDisplay } from '@/frame/writing/shopDates'
import type { Command } from './shopQuestion'

export interface SalesSummary {
  /** As the shop writes it. */
  sale_date?: string
  quantity_purchased?: number
  subtotal?: number
  total?: number
  tax?: number
  cost?: number
  profit?: number
}

/**
 * `shopQuestion` builds the topic of the answer from this:
 * `fromKassaro/reports/todaysSalesummary`.
 */
export const summaryCommand: Command = { cmd: 'reports', path: 'todaysSalesummary', prms: '' }

/**
 * A missing amount reaches `moneyText` as NaN, not as 0.
 */
const money = (amount: number | undefined) => moneyText(Number(amount))

/** The tiles in their order; the last one is what owners look for. */
export const salesTiles = (summary: SalesSummary = {}): Record<string, string> => ({
  Date: summary.sale_date || getFormattedDateForReportDisplay(shopClock.now()),
  'Sold Quantity': String(summary.quantity_purchased || 0),
  Subtotal: money(summary.subtotal),
  Total: money(summary.total),
  Tax: money(summary.tax),
  'Cost of Sold Products': money(summary.cost),
  'Todays Profit': money(summary.profit),
})
