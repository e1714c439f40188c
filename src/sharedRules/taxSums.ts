import {
  computeUtils,
  type PercentInput,
  type PurchaseDiscountInput,
  type PurchaseLineInput,
  type SaleLineInput,
  type TaxAmounts,
} from './computeUtils'
import { byNames } from './named'
import { money } from './roundOff'

type Taxed = [taxes: PercentInput[] | undefined, amount: number]

function taxSums(taxed: Taxed[]): TaxAmounts {
  const sums: TaxAmounts = byNames()
  for (const [taxes = [], amount] of taxed)
    for (const { name, percent, item_id } of taxes)
      if (!item_id) sums[name] = (sums[name] ?? 0) + computeUtils.computepxax0dot01(Number(percent), amount)
  return sums
}

const asMoney = (sums: TaxAmounts): TaxAmounts =>
  Object.fromEntries(Object.entries(sums).map(([name, sum]) => [name, money(sum)]))

const taxedOf = (line: SaleLineInput): Taxed[] => {
  const { totalWithoutCharges, chargesAmt } = computeUtils.computeItem(line)
  return [
    [line.itemTaxList, totalWithoutCharges],
    [line.chargesTaxList, chargesAmt],
  ]
}

/** Of one line, to be added up before they are rounded. */
export const taxesOfSaleLine = (line: SaleLineInput): TaxAmounts => taxSums(taxedOf(line))

/** What stands on a bill for each tax, by name: taxes on charges are in the taxes of the same name. */
export const taxesOfSale = (lines: SaleLineInput[]): TaxAmounts => asMoney(taxSums(lines.flatMap(taxedOf)))

export const taxesOfPurchase = (lines: PurchaseLineInput[], discount?: PurchaseDiscountInput): TaxAmounts =>
  asMoney(
    taxSums(
      lines.map((line) => [line.itemTaxList, computeUtils.computePurItem({ ...line }, discount).subTotal]),
    ),
  )
