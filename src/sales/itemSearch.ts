import type { Batch } from '@/documents/item'

/** What a scanned number names: an item by its own number, or by a label of the shop also one of its variants. */
export type ScannedCode =
  | { itemNumber: number; itemId?: undefined }
  | { itemId: number; valueCodes: number[]; itemNumber?: undefined }

/**
 * 7 digits are an item's number. 13 digits are a label: five for the item's id, then up to four attribute values of two
 * digits each. One more digit is a check digit, which is not read.
 */
export function readCode(text: string): ScannedCode | undefined {
  if (/^\d{7,8}$/.test(text)) return { itemNumber: Number(text.slice(0, 7)) }
  if (!/^\d{13,14}$/.test(text)) return undefined
  const valueCodes = [5, 7, 9, 11].map((start) => Number(text.slice(start, start + 2)))
  return { itemId: Number(text.slice(0, 5)), valueCodes }
}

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

/** The stock lines that a scanned code can mean. An item's number alone leaves the choice of the variant open. */
export function scannedBatches<B extends Pick<Batch, 'stockKey'>>(
  code: ScannedCode,
  batches: readonly B[],
  attributes: readonly number[] = [],
): readonly B[] {
  if (batches.length === 1) return batches
  if (!attributes.length) return []
  if (!('valueCodes' in code)) return batches.filter(({ stockKey }) => stockKey)
  const wanted = `_${variantKey(attributes, code.valueCodes)}_`
  return batches.filter(({ stockKey }) => `_${stockKey}_`.includes(wanted))
}
