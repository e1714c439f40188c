import { computed } from 'vue'
import { byNames } from '@/sharedRules/named'
import { roundOff } from '@/sharedRules/roundOff'
import { rootState } from '@/state/rootState'

export const gstNames = ['CGST', 'SGST', 'IGST', 'CESS'] as const
export type GstSums = Record<(typeof gstNames)[number], number>

export const emptyGst = (): GstSums => ({ CGST: 0, SGST: 0, IGST: 0, CESS: 0 })

export interface TallySums {
  quantity: number
  subtotal: number
  tax: number
  cost: number
  total: number
}

export interface Bucket extends TallySums {
  /** The row's name. */
  label: string
  hsn: string
  /** Discounted lines, or payments. */
  count: number
  /** Paid. */
  amount: number
  taxes: GstSums
}

type Amounts = Partial<Omit<Bucket, 'label' | 'hsn' | 'taxes'>>

export const emptySums = (): TallySums => ({ quantity: 0, subtotal: 0, tax: 0, cost: 0, total: 0 })

/** Kept, because a report asks a hundred thousand times. */
const shownDecimals = computed(() => rootState.mergedConfigurationsData?.numberFormat?.decimalDigits)

/** Fixed to the decimals that the shop shows. */
export const rounded = (value: number, method = 'none'): number =>
  roundOff(value, method, shownDecimals.value)

/**
 * The sums of a report while its documents are read. An object of buckets has its whole-number keys first, rising, and
 * the others in the order in which they were met: the order of the report's rows.
 */
export class Tally {
  readonly buckets = byNames<Bucket>()
  readonly totals = emptySums()

  bucket(key: string | number, label: () => string = () => String(key), hsn = ''): Bucket {
    return (this.buckets[key] ??= {
      ...emptySums(),
      label: label(),
      hsn,
      count: 0,
      amount: 0,
      taxes: emptyGst(),
    })
  }

  /** To a bucket, to the totals, or to both. */
  static add(sums: TallySums | Bucket, amounts: Amounts, sign = 1): void {
    let name: keyof Amounts
    for (name in amounts) (sums as Required<Amounts>)[name] += amounts[name]! * sign
  }
}
