import type { TaxAmount } from '@/documents/openSale'
import { money } from '@/sharedRules/roundOff'
import type { PrintedSale, PrintedSaleLine } from './records'
import { byNames } from '@/sharedRules/named'

const sum = <T>(entries: T[], valueOf: (entry: T) => number) =>
  entries.reduce((total, entry) => total + valueOf(entry), 0)

/**
 * What a line of a finished sale comes to, its share of the discount on the whole bill taken off: these figures add up
 * to the bill. A sale does not say that share.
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
  // Where a server does not say it, the tax amounts tell: rightly, unless they are so small that rounding hides it.
  const includesTax =
    line.bSPTaxInclusive ?? Math.abs(tax - taxFor(charged * untaxed)) < Math.abs(tax - taxFor(charged))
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

interface Rate {
  percent: number
  taxable: number
  taxes: Record<string, number>
}

/** What each of these parts has of a sum that is rounded already: rounded too, they add up to it. */
function shares(parts: number[], whole: number): number[] {
  const all = sum(parts, (part) => part)
  const rounded = parts.map((part) => (all ? money((part * whole) / all) : 0))
  const largest = parts.indexOf(Math.max(...parts))
  if (all) rounded[largest] = money(rounded[largest]! + whole - sum(rounded, (part) => part))
  return rounded
}

/**
 * The amounts that a tax office asks for, by rate and by tax, which add up to those of the bill. It has charges in its
 * sums, too: these are the same percent of every line, and taxed as it is.
 */
export function taxBreakUp(
  lines: TaxedLine[],
  { discounted_subtotal, taxes }: Pick<PrintedSale, 'discounted_subtotal' | 'taxes'>,
): Rate[] {
  const byPercent = new Map<number, Rate>()
  for (const line of lines) {
    const percent = sum(line.taxes, (tax) => tax.percent)
    const rate = byPercent.get(percent) ?? { percent, taxable: 0, taxes: byNames<number>() }
    rate.taxable += line.taxable
    for (const { name, percent } of line.taxes)
      rate.taxes[name] = (rate.taxes[name] ?? 0) + (line.taxable * percent) / 100
    byPercent.set(percent, rate)
  }
  const rates = [...byPercent.values()].sort((a, b) => a.percent - b.percent)
  const taxable = shares(
    rates.map((rate) => rate.taxable),
    discounted_subtotal,
  )
  const amounts = Object.entries(taxes).map(([name, amount]) => {
    const parts = rates.map((rate) => rate.taxes[name] ?? 0)
    return [name, shares(parts, amount)] as const
  })
  return rates.map(({ percent }, place) => ({
    percent,
    taxable: taxable[place]!,
    taxes: Object.fromEntries(amounts.map(([name, parts]) => [name, parts[place]!])),
  }))
}
