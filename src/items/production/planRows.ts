import type { PlannedBatch, PlannedItem } from '@/documents/item'
import { money } from '@/sharedRules/roundOff'
import { itemDataSvc } from '../itemDataSvc'
import type { ItemRecord } from '../itemRecords'
import { stockUtils } from '../stock/stockUtils'
import { basePriceOf, getTotalCostIngredientItem, getTotalTaxPercent } from './costs'
import { RecipeProblem, type Need } from './recipes'

/** What a plan needs of one ingredient. */
export interface IngredientRow {
  item: ItemRecord
  unitId: number
  /** Can be changed; absent while it is typed anew. */
  orderQuantity?: number
}

export interface CostedRow {
  row: IngredientRow
  stockQuantity: number
  /** The stock lines that are used up. */
  batchList: PlannedBatch[]
  /** As it is shown, so that the plan's total is the sum of what people see. */
  totalCost: number
  /** What the stock does not cover, and what it costs to buy. */
  deficiencyStock: number
  deficiencyCost: number
}

export const rowOfNeed = ({ item, quantity }: Need): IngredientRow => ({
  item,
  unitId: item.baseUnitId,
  orderQuantity: quantity,
})

export function rowOfStored({ item_id, unitId, quantity }: PlannedItem): IngredientRow {
  const item = itemDataSvc.getItemCollectionItemById(item_id)
  if (!item) throw new RecipeProblem('An ingredient of this plan is no longer there')
  return { item, unitId, orderQuantity: quantity }
}

const itemFields = ['bPPTaxInclusive', 'purchaseTaxes'] as const
const batchFields = ['stockKey', 'batchId', 'unitsInfo', 'purchasePrice'] as const

/** What is not in stock is priced like the last stock line. */
export function costed(row: IngredientRow): CostedRow {
  const { item, unitId, orderQuantity = 0 } = row
  const { batches = [] } = itemDataSvc.getBatchesByItemId(item.item_id) ?? {}
  const taken = stockUtils.getBatchesList(item, { batches }, orderQuantity, true, itemFields, batchFields)
  const withTax = 1 + 0.01 * getTotalTaxPercent(item.purchaseTaxes, !!item.bPPTaxInclusive)
  const stockQuantity = Math.max(item.quantity ?? 0, 0)
  const deficiencyStock = Math.max(orderQuantity - stockQuantity, 0)
  return {
    row,
    stockQuantity,
    batchList: taken.map(({ purchasePrice: _, ...line }) => ({
      ...line,
      unitsInfo: line.unitsInfo ?? item.unitsInfo,
    })),
    totalCost: money(taken.reduce((sum, line) => sum + line.quantity * basePriceOf(item, line) * withTax, 0)),
    deficiencyStock,
    deficiencyCost: getTotalCostIngredientItem(item, unitId, deficiencyStock),
  }
}
