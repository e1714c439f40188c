import type { Batch } from '@/documents/item'
import { noBatch } from '@/documents/stock'
import { shopClock } from '@/frame/writing/shopClock'
import {
  getEndOfDayDateFormat,
  getFormattedDateForReportDisplay,
  getStartOfDayDateFormat,
} from '@/frame/writing/shopDates'
import { itemDataSvc } from '@/items/itemDataSvc'
import type { ItemRecord } from '@/items/itemRecords'

export const known = <Value>(value: Value): Value | 'N/A' => value || 'N/A'

/** Stock without a batch number stands under a name of its own, which says nothing to people. */
export const batchText = (batchId?: string): string => (batchId === noBatch ? 'N/A' : known(batchId ?? ''))

export const dayText = (expiry: Batch['expiry']) => getFormattedDateForReportDisplay(expiry)

/** Every stock line, in the order of the items. */
export const stockLines = (): { item?: ItemRecord; batch: Batch }[] =>
  itemDataSvc.getItemQuantities().flatMap(({ item_id, batches }) => {
    const item = itemDataSvc.getItemByItemId(item_id)
    return batches.map((batch) => ({ item, batch }))
  })

export const stockExpiryRep = {
  /**
   * Batches in stock that expire on these days, both included; without days, those that expired until today. In the order
   * in which they expire.
   */
  getExpiredStock(days?: { start_date: Date; end_date: Date }) {
    const from = getStartOfDayDateFormat(days?.start_date) ?? -Infinity
    const to = getEndOfDayDateFormat(days?.end_date ?? shopClock.now())!
    return stockLines()
      .filter(({ batch: { quantity, expiry } }) => {
        const time = expiry ? Date.parse(expiry) : NaN
        return quantity > 0 && from <= time && time <= to
      })
      .sort((a, b) => Date.parse(a.batch.expiry!) - Date.parse(b.batch.expiry!))
      .map(({ item, batch }) => ({
        item_name: known(item?.name),
        stockKey: known(batch.stockKey),
        batch_id: batchText(batch.batchId),
        quantity: batch.quantity,
        expiry_date: dayText(batch.expiry),
      }))
  },
}
