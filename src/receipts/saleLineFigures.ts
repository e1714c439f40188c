import type { TaxAmount } from '@/documents/openSale'
import type { PrintedSale, PrintedSaleLine } from './records'
import { byNames } from '@/sharedRules/named'

const sum = <T>(entries: T[], valueOf: (entry: T) => number) =>
  entries.reduce((total, entry) => total + valueOf(entry), 0)

/**
 * What a line of a finished sale comes to, its share of the discount on the whole bill taken off: these figures add up
 * to the bill. A sale says neither that share nor whether a price includes tax; the tax amounts tell the latter.
 */
export function saleLineFigures(line: PrintedSaleLine, sale: PrintedSale, discountMethod: string) {
  const taxPercent = sum(line.taxes, ({ percent }) => percent)
  const tax = sum(line.taxes, ({ Amt }) => Amt)
  const billPercent = sale.globalDiscountInfo?.percent ?? 0
  const ownPercent = line.discount || 0
  const discountPercent =
    ownPercent +
    (discountMethod === 'onTotal'
      ? (billPercent * (100 - ownPercent)) / 100
      : Math.min(billPercent, 100 - ownPercent))

  const untaxed = 1 / (1 + taxPercent / 100)
  const charged = line.total * (1 - discountPercent / 100)
  const taxFor = (taxable: number) => (taxable * taxPercent) / 100
  const includesTax = Math.abs(tax - taxFor(charged * untaxed)) < Math.abs(tax - taxFor(charged))
  const factor = includesTax ? untaxed : 1
  const taxable = charged * factor
  return {
    taxPercent,
    tax,
    discountPercent,
    taxable,
    // From the price, because the tax amounts are rounded.
    total: includesTax ? charged : charged + taxFor(charged),
    priceWithoutTax: line.price * factor,
    discountedPrice: line.price * (1 - discountPercent / 100),
    discountAmount: line.total - charged,
  }
}

interface TaxedLine {
  taxes: TaxAmount[]
  taxable: number
}

/** The amounts that a tax office asks for: by rate, then by tax. */
export function taxBreakUp(lines: TaxedLine[]) {
  const rates = new Map<number, { percent: number; taxable: number; taxes: Record<string, number> }>()
  for (const { taxes, taxable } of lines) {
    const percent = sum(taxes, (tax) => tax.percent)
    const rate = rates.get(percent) ?? { percent, taxable: 0, taxes: byNames<number>() }
    rate.taxable += taxable
    for (const { name, Amt } of taxes) rate.taxes[name] = (rate.taxes[name] ?? 0) + Amt
    rates.set(percent, rate)
  }
  return [...rates.values()].sort((a, b) => a.percent - b.percent)
}
