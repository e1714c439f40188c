import type { Batch } from '@/documents/item'
import { withoutNoise } from '@/sharedRules/roundOff'
import { loggerSvc } from '@/logging/loggerSvc'
import type { ItemRecord } from '../itemRecords'

/** How much of a stock line is meant, in base units, with the named fields of the item and of the line. */
export type Allocation<I extends keyof ItemRecord, B extends keyof Batch> = Pick<ItemRecord, I> &
  Pick<Batch, B> & { unitId: number; quantity: number }

const pick = <T extends object>(record: T, fields: readonly (keyof T)[]) =>
  Object.fromEntries(fields.map((field) => [field, record[field]]))

/** Spreads quantities over the stock lines of an item when nobody says which ones. */
export const stockUtils = {
  /** At most what the line holds, unless `overdraws`. */
  fillBatchData<I extends keyof ItemRecord, B extends keyof Batch>(
    item: ItemRecord,
    batch: Batch,
    quantity: number,
    overdraws: boolean,
    itemFields: readonly I[],
    batchFields: readonly B[],
  ): Allocation<I, B> {
    return {
      ...pick(item, itemFields),
      ...pick(batch, batchFields),
      unitId: item.baseUnitId,
      quantity: overdraws ? quantity : Math.min(quantity, batch.quantity),
    } as Allocation<I, B>
  },

  /** The first lines in stock are used up first. What they do not hold is taken from the last one, or fails. */
  getBatchesList<I extends keyof ItemRecord, B extends keyof Batch>(
    item: ItemRecord,
    { batches }: { batches: readonly Batch[] },
    quantity: number,
    overdraws: boolean,
    itemFields: readonly I[],
    batchFields: readonly B[],
  ): Allocation<I, B>[] {
    const fill = (batch: Batch, wanted: number, beyondStock: boolean) =>
      stockUtils.fillBatchData(item, batch, wanted, beyondStock, itemFields, batchFields)
    const taken: { batch: Batch; allocation: Allocation<I, B> }[] = []
    let left = quantity
    for (const batch of batches) {
      if (left === 0) break
      if (batch.quantity <= 0) continue
      const allocation = fill(batch, left, false)
      left = withoutNoise(left - allocation.quantity)
      taken.push({ batch, allocation })
    }
    const last = batches.at(-1)
    if (left && !overdraws) {
      const message = `updateStockAfterWastage: Not expected to come here. <${item._id}>`
      loggerSvc.error(message)
      throw new Error(message)
    }
    if (left && last) {
      const before = taken.at(-1)
      if (before?.batch === last) before.allocation.quantity = withoutNoise(before.allocation.quantity + left)
      else taken.push({ batch: last, allocation: fill(last, left, true) })
    }
    return taken.map(({ allocation }) => allocation)
  },
}
