import {
  computeUtils,
  type PercentInput,
  type PurchaseDiscountInput,
  type PurchaseLineInput,
  type SaleLineInput,
  type TaxAmounts,
} from './computeUtils'
import { money } from './roundOff'

type Taxed = [taxes: PercentInput[] | undefined, amount: number]

function taxSums(taxed: Taxed[]): TaxAmounts {
  const sums: TaxAmounts = {}
  for (const [taxes = [], amount] of taxed)
    for (const { name, percent, item_id } of taxes)
      if (!item_id) sums[name] = (sums[name] ?? 0) + computeUtils.computepxax0dot01(Number(percent), amount)
  return Object.fromEntries(Object.entries(sums).map(([name, sum]) => [name, money(sum)]))
}

/** What stands on a bill for each tax, by name: taxes on charges are in the taxes of the same name. */
export const taxesOfSale = (lines: SaleLineInput[]): TaxAmounts =>
  taxSums(
    lines.flatMap((line): Taxed[] => {
      const { totalWithoutCharges, chargesAmt } = computeUtils.computeItem(line)
      return [
        [line.itemTaxList, totalWithoutCharges],
        [line.chargesTaxList, chargesAmt],
      ]
    }),
  )

export const taxesOfPurchase = (lines: PurchaseLineInput[], discount?: PurchaseDiscountInput): TaxAmounts =>
  taxSums(
    lines.map((line) => [line.itemTaxList, computeUtils.computePurItem({ ...line }, discount).subTotal]),
  )
