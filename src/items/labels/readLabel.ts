import { itemDataSvc } from '../itemDataSvc'
import type { ItemRecord } from '../itemRecords'

/** What a label of the shop names: an item, and one of its variants. */
export interface ScannedLabel {
  itemId: number
  valueCodes: number[]
}

/**
 * Of 13 digits, five are the item's id, then come up to four attribute values of two digits each. One more digit is a
 * check digit, which is not read.
 */
export function readLabel(text: string): ScannedLabel | undefined {
  if (!/^\d{13,14}$/.test(text)) return undefined
  const valueCodes = [5, 7, 9, 11].map((start) => Number(text.slice(start, start + 2)))
  return { itemId: Number(text.slice(0, 5)), valueCodes }
}

/** Places that no attribute uses hold zeros: anything else is somebody else's barcode. */
export const isLabelOf = ({ valueCodes }: ScannedLabel, attributes: readonly number[] = []): boolean =>
  !valueCodes.slice(attributes.length).some(Boolean)

/** A number that no item has may be a label of the shop. */
export function itemWithBarcode(text: string): ItemRecord | undefined {
  const registered = itemDataSvc.getItemByScannedNumber(text)
  const label = registered ? undefined : readLabel(text)
  const item = label && itemDataSvc.getItemByItemId(label.itemId)
  return item && isLabelOf(label, item.attributes) ? item : registered
}
