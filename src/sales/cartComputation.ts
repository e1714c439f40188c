/*
 * Prices the lines of a sale or a purchase and adds them up to the figures of the whole cart. Each
 * line goes through `computeUtils`, its unrounded figures are written onto the line object itself,
 * and the full results are then summed and rounded together. Callers therefore get the totals back
 * and find the details on the lines they passed in.
 */
import { rootState } from '@/state/rootState'
import { roundOff } from '@/sharedRules/roundOff'
import {
  computeUtils,
  type PurchaseDiscountInput,
  type PurchaseLineInput,
  type SaleLineInput,
  type SaleLineFigures,
} from '@/sharedRules/computeUtils'

const summed = [
  'cost',
  'priceWithoutDiscount',
  'discountAmt',
  'chargesAmt',
  'totalWithoutCharges',
  'subTotal',
  'tax',
  'total',
  'profit',
] as const

type Sums = Record<(typeof summed)[number], number>
type Figures = Partial<Sums> & { quantity: number }

/** Rounds each sum once; only the total by the method of its sale or purchase. */
function totalsOf(figures: Figures[], roundOfMethod?: string): Sums & { totalItems: number } {
  const digits = rootState.mergedConfigurationsData?.numberFormat?.decimalDigits
  const sums = summed.map((name) => {
    // Purchase figures lack cost, profit and charges; counting what is missing as 0 keeps NaN out
    // of the sums.
    const sum = figures.reduce((total, line) => total + (line[name] ?? 0), 0)
    // Rounding comes after adding: two lines of 10.004 make 20.01 at two decimals, not 20.00. With
    // a method such as "upward" the total can differ from subTotal plus tax.
    return [name, roundOff(sum, name === 'total' ? roundOfMethod : 'none', digits)]
  })
  const totalItems = figures.reduce((total, { quantity }) => total + quantity, 0)
  return { ...(Object.fromEntries(sums) as Sums), totalItems }
}

type Computations = Pick<
  SaleLineFigures,
  | 'total'
  | 'discountPercent'
  | 'priceWithoutDiscount'
  | 'discountAmt'
  | 'tax'
  | 'subTotal'
  | 'totalTaxPercent'
> &
  Partial<Pick<SaleLineFigures, 'chargesAmt' | 'totalWithoutCharges'>> & {
    totalWithTax: number
    discount?: number | string
  }

/** A line with the figures that the computation of its cart leaves on it. */
export type Computed<Line> = Line & {
  computations?: Computations
  globalDiscountInfo?: PurchaseDiscountInput
}

const withTax = ({ subTotal, totalTaxPercent }: Pick<SaleLineFigures, 'subTotal' | 'totalTaxPercent'>) =>
  subTotal * (1 + 0.01 * totalTaxPercent)

/** Prices lines of a sale. Factor 0 leaves out their shares of the discount on the whole bill. */
export function computeCart(
  lines: Computed<SaleLineInput>[],
  roundOfMethod?: string,
  iAddGlobalDiscount: 0 | 1 = 1,
) {
  const figures = lines.map((line) => {
    const computed = computeUtils.computeItem(line, iAddGlobalDiscount)
    const { total, discountPercent, priceWithoutDiscount, discountAmt, chargesAmt } = computed
    const { totalWithoutCharges, tax, subTotal, totalTaxPercent } = computed
    // Replaced as a whole on every call, so pricing the same lines with factor 0 leaves figures
    // without the bill's discount on them until they are priced again.
    line.computations = {
      total,
      discountPercent,
      priceWithoutDiscount,
      discountAmt,
      chargesAmt,
      totalWithoutCharges,
      tax,
      subTotal,
      totalTaxPercent,
      totalWithTax: withTax(computed),
    }
    // The sums also need cost, profit and quantity, which `computations` does not keep.
    return computed
  })
  return { ...totalsOf(figures, roundOfMethod), globalDiscountInfo: { amt: 0, percent: 0 } }
}

/** Prices lines of a purchase; the discount on the whole purchase is noted on each. */
export function computePurchaseCart(
  lines: Computed<PurchaseLineInput>[],
  roundOfMethod?: string,
  globalDiscountInfo?: PurchaseDiscountInput,
) {
  const figures = lines.map((line) => {
    const computed = computeUtils.computePurItem(line, globalDiscountInfo)
    const { total, discount, discountPercent, priceWithoutDiscount, discountAmt } = computed
    const { tax, subTotal, totalTaxPercent } = computed
    line.computations = {
      total,
      discount,
      discountPercent,
      priceWithoutDiscount,
      discountAmt,
      tax,
      subTotal,
      totalTaxPercent,
      totalWithTax: withTax(computed),
    }
    // Called without a discount, this clears the one noted by an earlier call.
    line.globalDiscountInfo = globalDiscountInfo
    return computed
  })
  return { ...totalsOf(figures, roundOfMethod), discount: 0 }
}
