/*
 * Holds the rules for the fields of an item and works out which of them a form shows. A rule names
 * the kinds of goods it applies to and may question the form, so fields appear, lock or become
 * required as others are filled in. `ruleOf` is the way in, because it lays the `later` part over
 * a rule once the form has an `item_id`; reading `itemFields` directly misses that.
 * `fieldGroupsOf` serves the form being typed and `detailGroupsOf` the details, both in the
 * sequence that `order` lays down.
 */
import { goodsKinds, goodsWithMrp, type GoodsKind } from '@/sharedRules/goodsKinds'
import type { ItemForm } from './itemForm'

type Kinds = readonly GoodsKind[]

const all: Kinds = goodsKinds
const shops: Kinds = ['retail', 'pharmacy']
const restaurants: Kinds = ['prepared', 'ingredient', 'served']
const bought: Kinds = ['retail', 'pharmacy', 'ingredient', 'served']
const sold: Kinds = ['retail', 'pharmacy', 'prepared', 'served', 'other']
const boughtAndSold = goodsWithMrp
/**
 * Gives a new list and leaves the shared one alone: `without(sold, 'pharmacy', 'other')` is
 * retail, prepared and served.
 */
const without = (some: Kinds, ...others: GoodsKind[]) => some.filter((kind) => !others.includes(kind))
/** Fuel is sold by the litre, a room by the night. */
const measured: Kinds = [...bought, 'other']
/**
 * Leaves retail, pharmacy, served and other, since an ingredient is measured but not sold.
 */
const soldMeasured = without(measured, 'ingredient')

/** How a value is typed, or the list that it is chosen from. */
export type FieldInput =
  | 'text'
  | 'price'
  | 'number'
  | 'check'
  | 'date'
  | 'taxes'
  | 'itemTypes'
  | 'categories'
  | 'suppliers'
  | 'units'
  | 'slabs'
  | 'discounts'
  | 'racks'
  | 'subCategories'
  | 'manufacturers'

/**
 * The kinds in `of` are asked first, and the functions then see the whole form, not just their own
 * field. They run again whenever the rule is consulted, so they should depend on nothing but the
 * form.
 */
export interface FieldRule {
  label: string
  /**
   * Goes before `label` for the kinds it names; the others fall back to `label`.
   */
  labels?: Partial<Record<GoodsKind, string>>
  input: FieldInput
  /** The goods that have it. */
  of: Kinds
  /** Those whose details show it besides. */
  shownOf?: Kinds
  /**
   * Enough by itself: `isRequired` can add a demand but cannot lift this one. Only a lock does
   * that.
   */
  required?: Kinds
  /** What an empty choice is called. */
  none?: string
  /**
   * A rule without this shows its field to all kinds in `of`.
   */
  isShown?(form: ItemForm): boolean
  /**
   * A locked field is still shown, but it no longer counts as missing.
   */
  isLocked?(form: ItemForm): boolean
  isRequired?(form: ItemForm): boolean
  /** What is different once the item exists. */
  later?: Partial<FieldRule>
}

const hasPackage = (form: ItemForm) => !!form.hasMeasurementUnit
const hasSlab = (form: ItemForm) => !!form.salesSlab
/**
 * Either sort of number makes each piece count by itself, which is why this locks both the
 * quantity and the conversion factor.
 */
const hasUnits = (form: ItemForm) => !!form.is_serialized || !!form.imei
/** The form tells its stock; otherwise each batch or variant has its own. */
const hasOneLine = ({ item_id, hasVariants, hasBatchNumber }: ItemForm) =>
  !hasVariants && (!item_id || !hasBatchNumber)
const always = () => true
/**
 * For what is settled when the item is created. It is the whole of `later` or is spread into it
 * beside other changes.
 */
const fixed = { isLocked: always } satisfies Partial<FieldRule>
/** A unit with numbers of its own is sold as it was bought, and is no variant of another. */
const isPlural = (form: ItemForm) =>
  !!form.hasVariants || (!!form.hasMeasurementUnit && form.conversionFactor !== 1)

/** Every field of an item, said once for the new item, its details and its changes. */
export const itemFields = {
  ItemType: { label: 'ItemType', input: 'itemTypes', of: restaurants, required: restaurants, later: fixed },
  item_number: {
    label: '#Barcode',
    labels: { prepared: '#Item Code', ingredient: '#Item Code', served: '#Item Code' },
    input: 'text',
    of: all,
  },
  hsn: { label: 'HSN', input: 'text', of: all },
  name: { label: 'Item Name', input: 'text', of: all, required: all },
  description: { label: 'Description', input: 'text', of: all },
  categoryId: { label: 'Category', input: 'categories', of: all, required: all, none: 'Select Category' },
  supplier_id: {
    label: 'Supplier',
    input: 'suppliers',
    of: bought,
    none: 'Select Supplier',
    later: { none: 'None' },
  },
  purchasePrice: {
    label: 'Purchase Price',
    labels: { prepared: 'Estimated Cost' },
    input: 'price',
    of: all,
    required: all,
  },
  bPPTaxInclusive: { label: 'Purchase Price Includes Tax', input: 'check', of: bought, isLocked: hasSlab },
  mrp: {
    label: 'MRP',
    input: 'price',
    of: boughtAndSold,
    required: without(boughtAndSold, 'pharmacy'),
    later: { required: boughtAndSold },
  },
  bOTG: { label: 'OTG Price', input: 'check', of: shops },
  sellingPrice: {
    label: 'Selling Price',
    input: 'price',
    of: sold,
    required: without(sold, 'pharmacy', 'other'),
    // While this is ticked the price is not missing either, even for goods that otherwise require
    // one.
    isLocked: ({ bOTG }) => !!bOTG,
  },
  bSPTaxInclusive: { label: 'Selling Price Includes Tax', input: 'check', of: sold, isLocked: hasSlab },

  hasMeasurementUnit: { label: 'Package Details', input: 'check', of: measured },
  purchaseUnitId: {
    label: 'Purchase Unit',
    input: 'units',
    of: measured,
    later: { required: measured },
    isShown: hasPackage,
  },
  sellingUnitId: {
    label: 'Selling Unit',
    input: 'units',
    of: soldMeasured,
    later: { of: without(soldMeasured, 'pharmacy'), shownOf: ['pharmacy'], required: soldMeasured },
    isShown: hasPackage,
  },
  conversionFactor: {
    label: 'Conversion Factor',
    input: 'number',
    of: measured,
    required: without(measured, 'pharmacy'),
    isShown: hasPackage,
    isLocked: hasUnits,
  },

  purchaseTaxes: { label: 'Purchase Tax', input: 'taxes', of: bought },
  salesTaxes: { label: 'Sales Tax', input: 'taxes', of: sold },
  salesSlab: { label: 'Slab', input: 'slabs', of: ['retail', 'other'], none: 'None' },
  hasExpiryDate: { label: 'Has Expiry Date', input: 'check', of: bought, later: fixed },
  reorderLevel: {
    label: 'Reorder Level',
    input: 'number',
    of: bought,
    later: { of: without(all, 'prepared') },
  },
  reorderQuantity: { label: 'Reorder Quantity', input: 'number', of: bought },

  rackId: { label: 'Rack No.', input: 'racks', of: ['pharmacy'], none: 'None' },
  subCategoryId: { label: 'Sub Category', input: 'subCategories', of: ['pharmacy'], none: 'None' },
  manufacturerId: { label: 'Manufacturer', input: 'manufacturers', of: ['pharmacy'], none: 'select' },
  manufactureDate: {
    label: 'Manufacture Date',
    input: 'date',
    of: ['pharmacy'],
    later: { isShown: hasOneLine },
  },
  isPrescriptionMandatory: { label: 'Is Prescription mandatory', input: 'check', of: ['pharmacy'] },

  is_serialized: { label: 'Serial No.', input: 'check', of: shops, isLocked: isPlural, later: fixed },
  imei: { label: 'IMEI No.', input: 'check', of: ['retail'], isLocked: isPlural, later: fixed },
  imeiCount: {
    label: 'IMEI Count',
    input: 'number',
    of: ['retail'],
    // A hidden field is not among those asked, so `isRequired: always` demands nothing until
    // `imei` is ticked.
    isShown: ({ imei }) => !!imei,
    isRequired: always,
    later: { ...fixed, of: shops },
  },

  hasBatchNumber: {
    label: 'Item has Batches?',
    input: 'check',
    of: without(bought, 'pharmacy'),
    later: { ...fixed, of: bought, isShown: ({ hasBatchNumber }) => !!hasBatchNumber },
  },
  batchId: {
    label: 'Batch ID',
    input: 'text',
    of: without(all, 'prepared'),
    later: { of: [] },
    isShown: hasOneLine,
    // Lock and demand are exact opposites here: without batches there is nothing to type, and with
    // them the ID has to be given.
    isLocked: ({ hasBatchNumber }) => !hasBatchNumber,
    isRequired: ({ hasBatchNumber }) => !!hasBatchNumber,
  },
  quantity: {
    label: 'Quantity',
    input: 'price',
    of: all,
    isShown: hasOneLine,
    // Apart from a new batch the quantity may stay empty; a new item is then sent with 0.
    isRequired: ({ isNewBatch }) => !!isNewBatch,
    isLocked: hasUnits,
    later: fixed,
  },
  discountId: {
    label: 'Select Discount',
    input: 'discounts',
    of: sold,
    isShown: hasOneLine,
    later: { label: 'Discount', none: 'None' },
  },
  expiry: {
    label: 'Expiry Date',
    input: 'date',
    of: bought,
    isShown: hasOneLine,
    isLocked: ({ hasExpiryDate }) => !hasExpiryDate,
    // The flag alone demands no date; it takes a new batch as well. Without the flag the field is
    // locked anyway.
    isRequired: ({ hasExpiryDate, isNewBatch }) => !!hasExpiryDate && !!isNewBatch,
    later: { ...fixed, label: 'Expiry' },
  },
} satisfies Partial<Record<keyof ItemForm, FieldRule>>

/**
 * A field added to the table becomes a valid name by itself, and `satisfies` sees to it that its
 * key belongs to `ItemForm`.
 */
export type FieldName = keyof typeof itemFields

/**
 * The same object under a wider type. The table's own type knows only what each entry spells out,
 * so `later` or `isShown` could not be read there for just any name.
 */
const rules: Record<FieldName, FieldRule> = itemFields

/**
 * `later` replaces whole properties and merges nothing inside them: `of: []` takes `batchId` away
 * from stored items altogether, and a `later` with only `isLocked` leaves the kinds as they were.
 * A form whose `item_id` is missing or 0 counts as new.
 */
export const ruleOf = (name: FieldName, { item_id }: ItemForm): FieldRule =>
  item_id ? { ...rules[name], ...rules[name].later } : rules[name]

export interface FieldGroup {
  heading?: string
  fields: FieldName[]
}

/**
 * A field shows up only if it is listed here. A rule added to the table alone gets into no group,
 * and the types do not point that out.
 */
const order: FieldGroup[] = [
  {
    fields: [
      ...(['ItemType', 'item_number', 'hsn', 'name', 'description', 'categoryId', 'supplier_id'] as const),
      ...(['purchasePrice', 'mrp', 'sellingPrice', 'bPPTaxInclusive', 'bOTG', 'bSPTaxInclusive'] as const),
      ...(['hasMeasurementUnit', 'purchaseUnitId', 'sellingUnitId', 'conversionFactor'] as const),
      ...(['purchaseTaxes', 'salesTaxes'] as const),
    ],
  },
  { heading: 'TAX SLAB', fields: ['salesSlab'] },
  { fields: ['hasExpiryDate', 'reorderLevel', 'reorderQuantity'] },
  {
    heading: 'Pharma settings',
    fields: ['rackId', 'subCategoryId', 'manufacturerId', 'manufactureDate', 'isPrescriptionMandatory'],
  },
  { heading: 'UNIQUE IDENTIFICATION DETAILS', fields: ['is_serialized', 'imei', 'imeiCount'] },
  { heading: 'STOCK DETAILS', fields: ['hasBatchNumber', 'batchId', 'quantity', 'discountId', 'expiry'] },
]

/**
 * Each group is copied before its fields are filtered, so `order` stays whole for the next form. A
 * heading goes together with its last field.
 */
const groupsWith = (isShown: (name: FieldName) => boolean): FieldGroup[] =>
  order
    .map((group) => ({ ...group, fields: group.fields.filter(isShown) }))
    .filter(({ fields }) => fields.length)

/** The fields that are asked about these goods, in their order, without empty groups. */
export const fieldGroupsOf = (form: ItemForm, kind: GoodsKind): FieldGroup[] =>
  groupsWith((name) => {
    // The kind comes first, then the form: for retail goods with `hasVariants` set, `batchId`
    // passes by its kind, but `hasOneLine` turns it down.
    const { of, isShown } = ruleOf(name, form)
    return of.includes(kind) && (!isShown || isShown(form))
  })

/** What the details tell of an item: its units always, also of one that is bought and sold by the piece. */
export function detailGroupsOf(item: ItemForm, kind: GoodsKind): FieldGroup[] {
  // Only the `isShown` tests get this copy, so the unit fields pass `hasPackage` though the item
  // itself may say no. `ruleOf` gets the real item.
  const shown = { ...item, hasMeasurementUnit: true }
  return groupsWith((name) => {
    // `shownOf` adds kinds for the details alone: a stored pharmacy item tells its selling unit,
    // which its form does not ask for.
    const { of, shownOf = [], isShown } = ruleOf(name, item)
    // That only opens them where they are typed.
    if (name === 'hasMeasurementUnit') return false
    return [...of, ...shownOf].includes(kind) && (!isShown || isShown(shown))
  })
}
