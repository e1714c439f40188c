import type { Batch } from '@/documents/item'
import { isLabelOf, type ScannedLabel } from '@/items/labels/readLabel'

/** The text that barcode numbers are looked through for: without check digit and leading zeros. */
export function numberKey(text: string): string {
  const code = /^(\d{7}|\d{13})\d?$/.exec(text)?.[1]
  return code ? String(Number(code)) : text
}

/** A label names the values of a variant in the order of the attributes' ids, as its stock key does. */
const variantKey = (attributes: readonly number[], valueCodes: readonly number[]): string =>
  [...attributes]
    .sort((a, b) => a - b)
    .slice(0, valueCodes.length)
    .map((attribute, position) => `${attribute}_${valueCodes[position]}`)
    .join('_')

/** The stock lines that a label can mean: without attributes it names none of them, all have the same label. */
export function labelledBatches<B extends Pick<Batch, 'stockKey'>>(
  label: ScannedLabel,
  batches: readonly B[],
  attributes: readonly number[] = [],
): readonly B[] {
  if (!isLabelOf(label, attributes)) return []
  if (batches.length === 1 || !attributes.length) return batches
  const wanted = `_${variantKey(attributes, label.valueCodes)}_`
  return batches.filter(({ stockKey }) => `_${stockKey}_`.includes(wanted))
}
