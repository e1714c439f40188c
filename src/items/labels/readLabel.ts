import type { Batch } from '@/documents/item'
import { itemDataSvc } from '../itemDataSvc'
import type { ItemRecord } from '../itemRecords'
import { internalCode } from './labelCodes'

/**
 * A number that no item has may be a label of the shop: five digits are the item's id, then come two for the value of
 * each attribute. Places that no attribute uses hold zeros: anything else is somebody else's barcode. One more digit is
 * a check digit, which is not read.
 */
export function labelledItem(text: string): ItemRecord | undefined {
  if (!/^\d{13,14}$/.test(text)) return undefined
  const item = itemDataSvc.getItemByItemId(Number(text.slice(0, 5)))
  const unused = text.slice(5 + 2 * (item?.attributes?.length ?? 0), 13)
  return Number(unused) ? undefined : item
}

/** Of the labelled item, the stock lines that have this label. Those of one variant share it, whatever their batch. */
export const labelledLines = (text: string, { item_id }: ItemRecord): Batch[] =>
  itemDataSvc
    .getBatchesByItemId(item_id)
    ?.batches.filter(({ attributeInfo }) => internalCode(item_id, attributeInfo) === text.slice(0, 13)) ?? []

export const itemWithBarcode = (text: string): ItemRecord | undefined =>
  itemDataSvc.getItemByScannedNumber(text) ?? labelledItem(text)

/** The one item that a whole code stands for. A code that is only part of an item's number means another article. */
export const itemWithCode = (code: string): ItemRecord | undefined =>
  itemWithBarcode(code) ?? itemDataSvc.getItemByItemCode(code)
