import { itemsServerApis } from '@/api/itemsServerApis'
import type { Batch } from '@/documents/item'
import { rootState } from '@/state/rootState'
import { createScope, install } from '@/state/scope'
import { kindOfGoods } from '../itemFields'
import type { ItemRecord } from '../itemRecords'
import type { ItemScreen } from '../itemScreen'
import { hasUniqueNumbers } from '@/sharedRules/uniqueUnits'

export type BatchEdit = ReturnType<typeof createBatchEdit>

/** One stock line of an item: its selling price and discount can be changed. */
export function createBatchEdit(screen: ItemScreen, item: ItemRecord, batch: Batch, isBatchEdit: boolean) {
  const scope = install(createScope(screen), {
    item,
    isBatchEdit,
    /** What is only bought has no selling price. */
    isSold: !['ingredient', 'other'].includes(kindOfGoods(rootState.appType, item.ItemType)),
    batchData: { ...batch, discountId: batch.discountId || undefined },
    isSending: false,

    async updateBatchUNIQUEItemCheck(): Promise<void> {
      if (scope.isSending) return
      scope.isSending = true
      const { item_id, hasBatchNumber, bOTG } = item
      const { expiry, uniqueDetails, discountId = null, ...fields } = scope.batchData
      const record = {
        ...fields,
        ...{ item_id, hasBatchNumber, bOTG, discountId },
        ...(expiry && { expiry: new Date(expiry).toISOString() }),
        uniqueDetails: hasUniqueNumbers(item) ? [] : uniqueDetails,
      }
      try {
        screen.closeModals((await itemsServerApis.updateBatch({ item: record })).message)
      } catch (error) {
        screen.handleError(error)
      } finally {
        scope.isSending = false
      }
    },
  })
  return scope
}
