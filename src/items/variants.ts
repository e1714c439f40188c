import type { OpeningStock } from '@/api/itemsServerApis'
import type { Discount } from '@/documents/masters'
import { AppSettingDataSvc, masterOf } from '@/settings/AppSettingDataSvc'

/** One variant of a new item with its opening stock. */
export type VariantLine = OpeningStock & {
  skuName: string
  attributeInfo: Record<string, string>
  discount?: string
}

/** A variant while it is typed. */
export interface VariantEntry {
  /** Attribute id to the value chosen for it; values of attributes that were removed don't count. */
  values: Record<number, string | undefined>
  batchId?: string
  purchasePrice?: number
  mrp?: number
  sellingPrice?: number
  quantity?: number
  discountId?: number
  expiry?: Date | string
}

/** "Festive 10%" */
export const discountText = ({ name, discount }: Discount): string => `${name} ${discount}%`

/** Named after its values in the order of their attributes: "L/Blue". */
export function variantLineOf(
  { values, ...entry }: VariantEntry,
  attributes: readonly number[],
): VariantLine {
  const chosen = attributes.toSorted((a, b) => a - b).map((id) => [id, String(values[id])] as const)
  const discount = masterOf('discount', entry.discountId ?? 0)
  return {
    batchId: entry.batchId ?? '',
    purchasePrice: entry.purchasePrice ?? 0,
    mrp: entry.mrp ?? 0,
    sellingPrice: entry.sellingPrice ?? 0,
    quantity: entry.quantity ?? 0,
    discountId: discount?.id ?? 0,
    discount: discount && discountText(discount),
    expiry: entry.expiry ? new Date(entry.expiry).toISOString() : null,
    attributeInfo: Object.fromEntries(chosen),
    skuName: chosen.map(([id, value]) => AppSettingDataSvc.getAttributeValueName(id, value)).join('/'),
  }
}

export interface VariantFields {
  hasBatchNumber?: boolean
  hasExpiryDate?: boolean
}

const isTyped = (value: unknown): boolean => value !== undefined && value !== ''

export const isWholeVariant = (
  { values, batchId, purchasePrice, mrp, sellingPrice, expiry }: VariantEntry,
  attributes: readonly number[],
  { hasBatchNumber, hasExpiryDate }: VariantFields,
): boolean =>
  attributes.every((id) => values[id]) &&
  [purchasePrice, mrp, sellingPrice].every(isTyped) &&
  (!hasBatchNumber || isTyped(batchId)) &&
  (!hasExpiryDate || isTyped(expiry))
