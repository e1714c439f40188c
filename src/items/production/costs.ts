import type { Batch, UnitsInfo } from '@/documents/item'
import { getFactor } from './unitFactors'
import { itemDataSvc } from '../itemDataSvc'
import type { ItemRecord } from '../itemRecords'

type Priced = Pick<ItemRecord, 'baseUnitId' | 'defaultPurchaseUnitId' | 'unitsInfo'>

/** What one of the unit costs; purchase prices are for one purchase unit. */
export function priceIn(
  unitId: number,
  { baseUnitId, defaultPurchaseUnitId, unitsInfo = {} }: Priced,
  purchasePrice: number,
  known?: UnitsInfo,
): number {
  const factorOf = (unit: number) => getFactor(unit, baseUnitId, unitsInfo)
  const price = (purchasePrice * factorOf(unitId)) / factorOf(defaultPurchaseUnitId)
  return known?.[unitId]?.purchasePrice ?? price
}

/** The purchase cost of that much of an item. */
export const getTotalCostIngredientItem = (item: ItemRecord, unitId: number, quantity: number): number =>
  quantity * priceIn(unitId, item, item.purchasePrice, item.unitsInfo)

/** What one base unit of a stock line costs. */
export const basePriceOf = (
  item: ItemRecord,
  { purchasePrice, unitsInfo }: Pick<Batch, 'purchasePrice' | 'unitsInfo'>,
) => priceIn(item.baseUnitId, item, purchasePrice, unitsInfo)

/** Percent by which tax raises a purchase price. */
export const getTotalTaxPercent = (
  purchaseTaxes: readonly number[] | undefined,
  isIncluded: boolean,
): number =>
  isIncluded
    ? 0
    : itemDataSvc.getTaxesById(purchaseTaxes).reduce((sum, { percent }) => sum + Number(percent), 0)
