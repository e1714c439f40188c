import {
  computeUtils,
  countedEntries,
  type PercentInput,
  type PurchaseDiscountInput,
  type PurchaseLineInput,
  type SaleLineInput,
  type TaxAmounts,
} from './computeUtils'
import { byNames, mapped } from './named'
import { money } from './roundOff'

/** Each to the sum of its name. They are rounded once all is added up. */
export function addTaxes(sums: TaxAmounts, taxes: PercentInput[] | undefined, amount: number): void {
  for (const { name, percent } of countedEntries(taxes))
    sums[name] = (sums[name] ?? 0) + computeUtils.computepxax0dot01(Number(percent), amount)
}

/** What stands on a bill for each tax, by name: taxes on charges are in the taxes of the same name. */
export function taxesOfSale(lines: SaleLineInput[]): TaxAmounts {
  const sums = byNames<number>()
  for (const line of lines) {
    const { totalWithoutCharges, chargesAmt } = computeUtils.computeItem(line)
    addTaxes(sums, line.itemTaxList, totalWithoutCharges)
    addTaxes(sums, line.chargesTaxList, chargesAmt)
  }
  return mapped(sums, money)
}

export function taxesOfPurchase(lines: PurchaseLineInput[], discount?: PurchaseDiscountInput): TaxAmounts {
  const sums = byNames<number>()
  for (const line of lines)
    addTaxes(sums, line.itemTaxList, computeUtils.computePurItem({ ...line }, discount).subTotal)
  return mapped(sums, money)
}
