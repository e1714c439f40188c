import { computeUtils, type RateTable } from '@/sharedRules/computeUtils'
import { rounded } from './tally'
import { totalOf, type Traded, type TradedPurchase, type TradedSale } from './tradeQueries'

type SaleLine = TradedSale['lines'][number]
type PurchaseLine = TradedPurchase['lines'][number]
export type Line = SaleLine | PurchaseLine

export interface LineFigures {
  quantity: number
  subTotal: number
  tax: number
  taxes: Record<string, number>
  /** Of what was sold. */
  cost?: number
}

/** Unrounded. They are also added to the `rates`. */
export const figuresOf = (line: Line, { isPurchase, header }: Traded, rates?: RateTable): LineFigures =>
  isPurchase
    ? computeUtils.computePurItem(line as PurchaseLine, header.discount, rates)
    : computeUtils.computeItem(line as SaleLine, 1, rates)

/** A bill counts as it was paid: rounded as a whole, by its own method. */
export function billOf(traded: Traded, lines = traded.lines.map((line) => figuresOf(line, traded))) {
  let [quantity, subtotal, tax, cost] = [0, 0, 0, 0]
  for (const line of lines) {
    quantity += line.quantity
    subtotal += line.subTotal
    tax += line.tax
    cost += line.cost ?? 0
  }
  return {
    quantity,
    subtotal: rounded(subtotal),
    tax: rounded(tax),
    cost: rounded(cost),
    total: totalOf(traded, subtotal + tax),
  }
}
