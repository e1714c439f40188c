import { shopClock } from '@/frame/writing/shopClock'
import { shopClockText } from '@/frame/writing/shopDates'
import { writtenAmount } from '@/sharedRules/writtenAmount'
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

export const summaryCommand: Command = { cmd: 'reports', path: 'todaysSalesummary', prms: '' }

/** Owners read rupees, whatever the shop's settings say. */
export const rupees = (amount: number | undefined) => `₹${writtenAmount(Number(amount))}`

/** The tiles in their order; the last one is what owners look for. */
export const salesTiles = (summary: SalesSummary = {}): Record<string, string> => ({
  Date: summary.sale_date || shopClockText(shopClock.now(), 'DD/MM/YYYY'),
  'Sold Quantity': String(summary.quantity_purchased || 0),
  Subtotal: rupees(summary.subtotal),
  Total: rupees(summary.total),
  Tax: rupees(summary.tax),
  'Cost of Sold Products': rupees(summary.cost),
  'Todays Profit': rupees(summary.profit),
})
