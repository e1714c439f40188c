import type { Batch } from '@/documents/item'
import type { UniqueUnit } from '@/documents/stock'
import { itemDataSvc } from '../itemDataSvc'
import type { ItemRecord } from '../itemRecords'
import { hasUniqueNumbers, numbersOf } from '@/sharedRules/uniqueUnits'

export interface UnitInStock {
  item: ItemRecord
  batch: Batch
  unit: UniqueUnit
}

/** The piece that has exactly this serial or IMEI number. */
export function unitInStock(number: string): UnitInStock | undefined {
  const wanted = number.toLowerCase()
  const hasIt = (unit: UniqueUnit) => numbersOf(unit).some((own) => own.toLowerCase() === wanted)
  for (const item of itemDataSvc.getAllItems()) {
    if (!hasUniqueNumbers(item)) continue
    for (const batch of itemDataSvc.getBatchesByItemId(item.item_id)?.batches ?? []) {
      const unit = batch.uniqueDetails?.find(hasIt)
      if (unit) return { item, batch, unit }
    }
  }
  return undefined
}
