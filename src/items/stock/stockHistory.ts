import { shallowRef, watch } from 'vue'
import type { Movement } from '@/documents/stock'
import { getFormattedDateForReportDisplay } from '@/frame/writing/shopDates'
import type { Column } from '@/frame/widgets/tableColumns'
import { itemDataSvc } from '../itemDataSvc'
import type { ItemRecord } from '../itemRecords'
import { batchIdText, quantityText } from './stockFacts'

/** The movements of an item's stock, the oldest first, as they come; for the setup of a component. */
export function useMovements(item: ItemRecord) {
  const movements = shallowRef<readonly Movement[]>([])
  const read = async () => (movements.value = await itemDataSvc.getMovements(item.item_id))
  watch(() => item.quantity, read, { immediate: true })
  return movements
}

/** Of one moment, the one written last comes first. */
export const newestFirst = (movements: readonly Movement[]): Movement[] =>
  movements.toReversed().sort((one, other) => Date.parse(other.trans_date) - Date.parse(one.trans_date))

const user: Column<Movement> = { key: 'user', title: 'User', value: ({ trans_user }) => trans_user }

const batch = (title: string): Column<Movement> => ({
  key: 'batch',
  title,
  value: ({ trans_batchId }) => batchIdText(trans_batchId),
})

const change = (item: ItemRecord): Column<Movement> => ({
  key: 'change',
  title: 'Inv',
  kind: 'number',
  value: ({ trans_inventory }) => quantityText(item, trans_inventory),
})

/** For looking at a stock shortly. */
export const checkColumns = (item: ItemRecord): Column<Movement>[] => [
  { key: 'date', title: 'Date', value: ({ trans_date }) => getFormattedDateForReportDisplay(trans_date) },
  user,
  batch('B. Id'),
  change(item),
]

/** For finding out how it came about. */
export const trackingColumns = (item: ItemRecord): Column<Movement>[] => [
  { key: 'date', title: 'Date', value: ({ trans_date }) => getFormattedDateForReportDisplay(trans_date) },
  ...(item.hasVariants
    ? [{ key: 'variant', title: 'Variant name', value: ({ trans_skuName }: Movement) => trans_skuName }]
    : []),
  // A column of dashes would push the comment off a phone.
  { ...batch('Batch Id'), page: item.hasBatchNumber ? undefined : 1 },
  user,
  change(item),
  { key: 'comment', title: 'Comment', value: ({ trans_comment }) => trans_comment },
]
