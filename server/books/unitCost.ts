import type { Batch, ItemInfo } from '@/documents/item'
import { computeUtils } from '@/sharedRules/computeUtils'
import { money } from '@/sharedRules/roundOff'
import { sumOf, type Books } from './books'
import { pieceCost, pieceTax, type Costed } from './priceMemory'
import { purchaseTaxes } from './taxes'

/** Taxes may hang on the price, which is that of the whole pack, before any discount or average. */
const costTaxPercent = (books: Books, info: ItemInfo) =>
  sumOf(purchaseTaxes(books, info, info.purchasePrice), (tax) => tax.percent)

export const taxWithin = (price: number, percent: number) =>
  price - computeUtils.calculatePriceExcludingTax(price, percent)

/** What one selling unit of a stock line cost, without tax, and the tax on that. */
export function unitCost(books: Books, info: ItemInfo, stockLine: Costed) {
  const price = pieceCost(stockLine, info)
  const known = info.bPPTaxInclusive ? pieceTax(stockLine, info) : undefined
  if (known !== undefined) return { cost: price - known, tax: money(known) }
  const percent = costTaxPercent(books, info)
  const cost = computeUtils.getPriceTaxEx(price, info.bPPTaxInclusive, percent)
  return { cost, tax: money(computeUtils.computepxax0dot01(percent, cost)) }
}

/** From now on the line's cost holds the tax that it holds today, whatever the rate will be. */
export function rememberTax(books: Books, info: ItemInfo, line: Batch): void {
  if (!info.bPPTaxInclusive) return
  const percent = costTaxPercent(books, info)
  line.includedTax ??= taxWithin(line.purchasePrice, percent)
  for (const share of line.costShares ?? []) share.tax ??= taxWithin(share.cost, percent)
}
