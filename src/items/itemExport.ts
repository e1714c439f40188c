/*
 * Flattens item records and their stock lines into two lists of rows, one for the items and one
 * for their stock. `exportDataFormat` first pairs each item with its batches, and both row
 * builders then work from these pairs. Ids are looked up as names in the settings, while suppliers
 * come from the caller's list. The rows are new objects, so the live records stay as they are.
 */
import type { Batch } from '@/documents/item'
import type { Supplier } from '@/documents/person'
import { AppSettingDataSvc, masterOf } from '@/settings/AppSettingDataSvc'
import { itemDataSvc } from './itemDataSvc'
import type { ItemRecord } from './itemRecords'
import { hasUniqueNumbers } from '@/sharedRules/uniqueUnits'

type Row = Record<string, unknown>

/**
 * Unset fields leave no key in the row, but null, 0 and empty texts stay.
 */
const without = (row: object, ...fields: string[]): Row =>
  Object.fromEntries(
    Object.entries(row).filter(([name, value]) => value !== undefined && !fields.includes(name)),
  )

/** "GST-5" */
const taxTexts = (ids: number[]): string[] =>
  itemDataSvc.getTaxesById(ids).map(({ name, percent }) => `${name}-${percent}`)

function discountText({ discountId }: Batch): string | undefined {
  const master = masterOf('discount', discountId)
  return master && `${master.name}-${master.discount}`
}

/** That of its first stock line; 0 where a plain item has none. */
function discountOf({ hasBatchNumber }: ItemRecord, [first]: Batch[]): string | number | null | undefined {
  // Without a stock line this is undefined. A line whose discount has no master gives null under
  // batch numbers, otherwise 0.
  return first && (discountText(first) ?? (hasBatchNumber ? null : 0))
}

const ids = [
  'purchaseUnitId',
  'sellingUnitId',
  'categoryId',
  'supplier_id',
  '_id',
  'item_id',
  '$index',
  'brandId',
]
const ofTheServer = ['timeStamp', 'location_id', 'locationId']

function itemRow(item: ItemRecord, batches: Batch[], suppliers: readonly Supplier[]): Row {
  // These are getters of the class, which `without` misses because it copies own fields only.
  const { quantity, category, rack, subCategory, manufacturer } = item
  // The spread stands first so that the tax texts replace the lists of tax ids under the same
  // names.
  return {
    ...without(item, ...ids),
    purchaseUnit: AppSettingDataSvc.getUnitName(item.purchaseUnitId),
    saleUnit: AppSettingDataSvc.getUnitName(item.sellingUnitId),
    quantity,
    category,
    rack,
    subCategory,
    manufacturer,
    discount: discountOf(item, batches),
    purchaseTaxes: taxTexts(item.purchaseTaxes),
    salesTaxes: taxTexts(item.salesTaxes),
    supplier: suppliers.find(({ person_id }) => person_id === item.supplier_id)?.company_name ?? '',
  }
}

/**
 * Object keys arrive as texts, so `+id` makes them numbers for the lookup.
 */
const valueTexts = ({ attributeInfo = {} }: Batch): string[] =>
  Object.entries(attributeInfo).map(
    ([id, value]) =>
      `${AppSettingDataSvc.getAttributeName(+id)}-${AppSettingDataSvc.getAttributeValueName(+id, value)}`,
  )

/** A row for each batch or variant, or for each unit in them. The item's own row tells of a single stock line. */
function stockRows(item: ItemRecord, batches: Batch[]): Row[] {
  const { category, item_number, name, hasBatchNumber, hasVariants } = item
  if (!hasBatchNumber && !hasVariants) return []
  const rowOf = (batch: Batch, ...left: string[]) => ({
    ...without(batch, 'item_id', ...ofTheServer, ...left),
    category,
    item_number,
    name,
  })
  // Checked before variants, so an item with both gets a row for each unit: a batch with 3
  // `uniqueDetails` gives 3 rows of quantity 1, and one without any gives none.
  if (hasUniqueNumbers(item))
    return batches.flatMap((batch) =>
      (batch.uniqueDetails ?? []).map(({ serialnumber, imeiNumbers }) => ({
        ...rowOf(batch, 'uniqueDetails', 'stockKey'),
        serialNumber: serialnumber,
        imeiNumbers,
        quantity: 1,
        attributeInfo: [],
      })),
    )
  if (hasVariants)
    return batches.map((batch) => ({
      ...rowOf(batch, 'skuName', 'uniqueDetails', 'stockKey'),
      serialNumber: '',
      imeiNumbers: [],
      attributeInfo: valueTexts(batch),
    }))
  // `map` also passes index and array, which would land in `left` if `rowOf` were handed over
  // directly.
  return batches.map((batch) => rowOf(batch))
}

/** Items and what is in stock of them as flat rows, with names in place of ids. */
export function exportDataFormat(items: readonly ItemRecord[], suppliers: readonly Supplier[]) {
  const withBatches = items.map(
    (item) => [item, itemDataSvc.getBatchesByItemId(item.item_id)?.batches ?? []] as const,
  )
  return {
    itemsArray: withBatches.map(([item, batches]) => itemRow(item, batches, suppliers)),
    batchesArray: withBatches.flatMap(([item, batches]) => stockRows(item, batches)),
  }
}
