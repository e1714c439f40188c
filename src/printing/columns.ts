import { noBatch } from '@/documents/stock'
import { shopClockText } from '@/frame/writing/shopDates'

export interface PrintedColumn<Line> {
  head: string
  /**
   * A code is never broken. On a till roll the figures share the total's line, and the taxes are left out: they stand
   * in the break-up too.
   */
  kind?: 'name' | 'code' | 'number' | 'figure' | 'tax' | 'total'
  /** Stands in front of the value on a till roll, which has no heads. */
  label?: string
  value: (line: Line) => string | number | undefined
  /** Small lines under the value. */
  below?: (line: Line) => (string | undefined)[]
}

/** In ems, rather too much than too little. */
const widthOf = (text: string) =>
  [...text].reduce(
    (width, sign) => width + (/[A-Z%]/.test(sign) ? 0.75 : /[ .,/-]/.test(sign) ? 0.3 : 0.56),
    0,
  )

/** What all columns take in ems whose texts are never broken: all but the names. */
export function unbrokenWidth<Line>(columns: PrintedColumn<Line>[], lines: Line[]): number {
  const widths = columns
    .filter(({ kind }) => kind && kind !== 'name')
    .map(({ head, value }) => {
      const texts = [...head.split(' '), ...lines.map((line) => String(value(line) ?? ''))]
      return texts.reduce((most, text) => Math.max(most, widthOf(text)), 0)
    })
  return widths.reduce((sum, width) => sum + width, 1)
}

/** Up to three decimals, and none that say nothing. */
export const quantityText = (quantity: number) => String(Number(quantity.toFixed(3)))

export const percentText = (percent: number) => (percent ? `${Number(percent.toFixed(2))}%` : '')

/** Goods without batches have a stock line all the same. */
export const batchText = ({ batchId }: { batchId?: string }) => (batchId === noBatch ? '' : batchId)

/** Medicines carry month and year. */
export const expiryText = (expiry?: string) => shopClockText(expiry, 'MM/YYYY')
