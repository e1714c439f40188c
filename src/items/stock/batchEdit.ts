import { itemsServerApis } from '@/api/itemsServerApis'
import type { Batch } from '@/documents/item'
import { stillInFront } from '@/frame/dialogs/modals'
import { showPassingNotice } from '@/frame/dialogs/passingNotice'
import { rootState } from '@/state/rootState'
import { createScope, install } from '@/state/scope'
import { kindOfGoods } from '@/sharedRules/goodsKinds'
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
      // What it cost may have changed since: this form does not.
      const { expiry, uniqueDetails, discountId = null, purchasePrice: _, ...fields } = scope.batchData
      const record = {
        ...fields,
        item_id,
        hasBatchNumber,
        bOTG,
        discountId,
        expiry: expiry ? new Date(expiry).toISOString() : undefined,
        uniqueDetails: hasUniqueNumbers(item) ? [] : uniqueDetails,
      }
      const isInFront = stillInFront()
      try {
        const { message } = await itemsServerApis.updateBatch({ item: record })
        // The item's form below may hold what was just typed there.
        if (isInFront()) screen.closeBatchViewModel()
        showPassingNotice(message)
      } catch (error) {
        screen.handleError(error)
      } finally {
        scope.isSending = false
      }
    },
  })
  return scope
}
