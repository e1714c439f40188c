import type { StockChange } from '@/api/itemsServerApis'
import type { Batch, ItemInfo } from '@/documents/item'
import type { UniqueUnit } from '@/documents/stock'
import { hasUniqueNumbers } from '@/sharedRules/uniqueUnits'

/** What was typed for one stock line. */
export interface LineChange {
  /** Negative to take off. */
  NewQuantity?: number
  comment: string
  /** Units with numbers of their own that come in, and those that go out. */
  added: UniqueUnit[]
  removed: UniqueUnit[]
}

type StockedItem = Pick<ItemInfo, 'hasVariants' | 'is_serialized' | 'imeiCount'> & { item_id: number }
type StockLine = Pick<Batch, 'stockKey' | 'batchId' | 'skuName'>

/** The changes to send, one after the other: units that go out first. */
export function stockRequests(
  item: StockedItem,
  { stockKey, batchId, skuName }: StockLine,
  { NewQuantity, comment, added, removed }: LineChange,
): StockChange[] {
  const request = {
    item_id: item.item_id,
    stockKey,
    batchId,
    comment: comment || 'Stock update',
    skuName: item.hasVariants ? skuName : undefined,
  }
  if (!hasUniqueNumbers(item)) return [{ ...request, newQuantity: NewQuantity }]
  return [
    { ...request, newQuantity: -removed.length, uniqueDetails: [...removed] },
    { ...request, newQuantity: added.length, uniqueDetails: [...added] },
  ].filter(({ newQuantity }) => newQuantity)
}
