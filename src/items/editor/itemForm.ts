import type { Batch, ItemInfo } from '@/documents/item'
import type { UniqueUnit } from '@/documents/stock'
import type { ItemRecord } from '../itemRecords'
import type { VariantLine } from '../variants'

type Listed = 'purchaseTaxes' | 'salesTaxes' | 'attributes'

/**
 * An item while it is entered or changed. A choice that was not made is absent, where the stored item has 0. The opening
 * stock, or the one stock line of an item without batches and variants, stands among the fields.
 */
export interface ItemForm
  extends Partial<Omit<ItemInfo, Listed | 'manufactureDate'>>, Pick<ItemInfo, Listed> {
  /** Only of an item that exists. */
  item_id?: number
  /** Its units have IMEI numbers. */
  imei?: boolean
  /** "Package Details" are open. */
  hasMeasurementUnit?: boolean
  /** Purchase price of one selling unit; worked out when the price or the factor changes. */
  convPurchasePrice?: number
  /** A server's template may ask for the opening stock. */
  isNewBatch?: boolean

  stockKey?: string
  batchId?: string
  quantity?: number
  expiry?: Date | string
  manufactureDate?: Date | string
  uniqueDetails: UniqueUnit[]
  variants: VariantLine[]
}

/** The record from which new items start, as the shop server gives it. */
export interface ItemTemplate extends Partial<ItemForm> {
  initialStock?: Partial<ItemForm>
}

/** Masters that an item names; 0 is none. */
export const choices = [
  ...(['categoryId', 'purchaseUnitId', 'sellingUnitId', 'salesSlab'] as const),
  ...(['rackId', 'subCategoryId', 'manufacturerId', 'discountId'] as const),
]

export function newItemForm({ initialStock, ...template }: ItemTemplate, start: Partial<ItemForm>): ItemForm {
  const copy = JSON.parse(JSON.stringify({ ...template, ...initialStock })) as Partial<ItemForm>
  return {
    purchaseTaxes: [],
    salesTaxes: [],
    attributes: [],
    uniqueDetails: [],
    variants: [],
    ...copy,
    ...start,
  }
}

/** Bought and sold by the piece, which is unit 1. Whatever else an item is counted in is told as package details. */
export const noPackage = { purchaseUnitId: 1, sellingUnitId: 1, conversionFactor: 1 }

const isPackaged = ({ purchaseUnitId, sellingUnitId, conversionFactor }: ItemRecord): boolean =>
  [purchaseUnitId, sellingUnitId, conversionFactor].some((value = 1) => value !== 1)

export function formOfItem(item: ItemRecord, [first]: readonly Batch[] = []): ItemForm {
  /** With batches or variants, each line has a discount and dates of its own. */
  const line = item.hasBatchNumber || item.hasVariants ? undefined : first
  const { batchId, stockKey, expiry, manufactureDate, discountId = item.discountId } = line ?? {}
  const form = {
    ...(JSON.parse(JSON.stringify(item)) as ItemRecord),
    batchId,
    stockKey,
    expiry,
    manufactureDate,
    discountId,
    quantity: item.quantity,
    imei: !!item.imeiCount,
    hasMeasurementUnit: isPackaged(item),
    purchaseTaxes: [...(item.purchaseTaxes ?? [])],
    salesTaxes: [...(item.salesTaxes ?? [])],
    attributes: [...(item.attributes ?? [])],
    uniqueDetails: line?.uniqueDetails ?? [],
    variants: [],
  } as ItemForm
  for (const field of choices) form[field] ||= undefined
  form.supplier_id ||= undefined
  return form
}

/** Sets a field and what depends on it. */
export function changeField<Field extends keyof ItemForm>(
  form: ItemForm,
  field: Field,
  value: ItemForm[Field],
): void {
  form[field] = value
  const { purchasePrice = 0, conversionFactor } = form
  switch (field) {
    case 'purchasePrice':
    case 'conversionFactor':
      form.convPurchasePrice = conversionFactor ? purchasePrice / conversionFactor : purchasePrice
      break
    case 'bOTG':
      if (value && !form.item_id) form.sellingPrice = 0
      break
    case 'is_serialized':
    case 'imei':
    case 'imeiCount':
      Object.assign(form, { quantity: 0, uniqueDetails: [] })
      break
    case 'hasVariants':
      Object.assign(form, { attributes: [], variants: [] })
  }
}
