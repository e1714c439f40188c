import type { StoredDocument } from './storedDocument'
import type { UniqueUnit } from './stock'

export type ItemType = 'Normal' | 'Prepared' | 'Ingredient' | 'Liquor'

/** By unit id: what one of that unit costs, and how many base units it holds. */
export type UnitsInfo = Record<string, { purchasePrice: number; factor: number }>

/**
 * What one purchase has put into the mixture that lies on a stock line; 0 is whatever lay there before. Sales take of
 * everything alike, so they change no share.
 */
export interface CostShare {
  receiving_id: number
  /** In selling units, and what one of them cost. */
  quantity: number
  cost: number
  /** The tax in that cost, where prices include it. */
  tax?: number
  /** The part of the quantity that was still there when the latest purchase came. */
  left: number
}

export interface Prices {
  purchasePrice?: number
  sellingPrice?: number
  mrp?: number
}

/** Prices that a purchase brought, and the date of a stock line; those that it found stand before it, under 0. */
export interface PriceChange extends Prices {
  receiving_id: number
  expiry?: string
}

/** One stock line of an item: a batch, a variant, or all there is. The inventory document knows its live stock. */
export interface Batch {
  stockKey: string
  batchId: string
  quantity: number
  /** The average of what lies there, for one purchase unit of the day when it came. */
  purchasePrice: number
  /** The tax in that price when the goods came, where prices include it; without this it follows today's rate. */
  includedTax?: number
  /** Selling units in that purchase unit; the item's own where it is missing. */
  conversionFactor?: number
  sellingPrice: number
  mrp: number
  /** Where `purchasePrice` comes from, the oldest first. */
  costShares?: CostShare[]
  /** What purchases did to the other prices, the oldest first. */
  priceChanges?: PriceChange[]
  expiry?: string
  manufactureDate?: string
  discountId: number
  /** Of a variant: the names of its values, such as "L/Blue". */
  skuName: string
  /** Of a variant: attribute id to value id. */
  attributeInfo?: Record<string, number | string>
  uniqueDetails?: UniqueUnit[]
  unitsInfo?: UnitsInfo
  /** Where it lies, in shops with several places. */
  item_location?: number | string
}

/** File names on the device or server, file ids on the Drive. */
export interface ItemImage {
  localImage?: string
  localThumbnail?: string
  driveImage?: string
  driveThumbnail?: string
  timestamp?: number
}

export interface Ingredient {
  /** Document id of the item. */
  ingredientsId: string
  /** In `unitId`. */
  orderQuantity: number
  unitId: number
}

/** What goes into a prepared item. */
export interface BillOfMaterials {
  bom_id: number
  _id: string
  /** Document id of the item that is made. */
  prepared_item_id: string
  unitId: number
  /** How much, in `unitId`, the listed quantities make. */
  factor: number
  ingredient_info: Ingredient[]
  recipe: string | null
  avgTime: string | null
  selectedDifficultyLevel: number
  nutrition: unknown[]
  created_date: string
  created_by: string | null
  updated_date: string | null
  updated_by: string | null
  status: string
  dirty: boolean
}

/** An item without its stock lines. Ids name masters; 0 is none. */
export interface ItemInfo {
  name: string
  description: string
  /** Barcode number; "" for none. */
  item_number: string
  uniqueItemCode: string
  hsn: string
  ItemType: ItemType
  isprepared: boolean
  issellable: boolean
  isbought: boolean
  categoryId: number
  /** The category's name, for reports. */
  category: string
  subCategoryId: number
  rackId: number
  manufacturerId: number
  supplier_id: string
  discountId: number
  /** For one purchase unit. */
  purchasePrice: number
  sellingPrice: number
  mrp: number
  bPPTaxInclusive: boolean
  bSPTaxInclusive: boolean
  /** No fixed selling price: the cashier types it. */
  bOTG: boolean
  purchaseTaxes: number[]
  salesTaxes: number[]
  purchaseSlab: number
  salesSlab: number
  purchaseUnitId: number
  sellingUnitId: number
  /** Selling units in one purchase unit. */
  conversionFactor: number
  baseUnitId: number
  defaultPurchaseUnitId: number
  defaultSellingUnitId: number
  unitsInfo: UnitsInfo
  reorderLevel: number
  reorderQuantity: number
  hasBatchNumber: boolean
  hasExpiryDate: boolean
  hasVariants: boolean
  /** Attributes that the item varies by. */
  attributes: number[]
  is_serialized: boolean
  /** IMEI numbers of one unit. */
  imeiCount: number
  isPrescriptionMandatory: boolean
  isWarranty: boolean
  warranty: number | ''
  warrantyTerms: string
  manufactureDate?: string
  images?: ItemImage[]
  bomData?: BillOfMaterials
  /** Kept for servers that know them. */
  brandId?: number
  density?: number
}

/** What a new item is until somebody says otherwise. */
export const plainItemInfo: Omit<ItemInfo, 'name' | 'unitsInfo'> = {
  description: '',
  item_number: '',
  uniqueItemCode: '',
  hsn: '',
  ItemType: 'Normal',
  isprepared: false,
  issellable: false,
  isbought: false,
  categoryId: 0,
  category: '',
  subCategoryId: 0,
  rackId: 0,
  manufacturerId: 0,
  supplier_id: '',
  discountId: 0,
  purchasePrice: 0,
  sellingPrice: 0,
  mrp: 0,
  bPPTaxInclusive: false,
  bSPTaxInclusive: false,
  bOTG: false,
  purchaseTaxes: [],
  salesTaxes: [],
  purchaseSlab: 0,
  salesSlab: 0,
  purchaseUnitId: 1,
  sellingUnitId: 1,
  conversionFactor: 1,
  baseUnitId: 1,
  defaultPurchaseUnitId: 1,
  defaultSellingUnitId: 1,
  reorderLevel: 0,
  reorderQuantity: 0,
  hasBatchNumber: false,
  hasExpiryDate: false,
  hasVariants: false,
  attributes: [],
  is_serialized: false,
  imeiCount: 0,
  isPrescriptionMandatory: false,
  isWarranty: false,
  warranty: '',
  warrantyTerms: '',
}

export interface Item extends StoredDocument {
  item_id: number
  info: ItemInfo
  /** By `stockKey`, in the order in which stock is used up. */
  batches: Record<string, Batch>
  /** What purchases did to the prices in `info`, the oldest first. */
  priceChanges?: PriceChange[]
}

export interface ItemKit extends StoredDocument {
  item_kit_id: number | string
  name: string
  description: string
  cost_price: number
  total_cost_price: number
  item_kit: { item_kit_id: number | string; name: string; description: string; itemKit_price: number }
  itemKitItems: { item_id: number; quantity: number }[]
}

export interface PlannedBatch {
  stockKey: string
  batchId: string
  quantity: number
  unitId: number
  bPPTaxInclusive: boolean
  purchaseTaxes: number[]
  unitsInfo: UnitsInfo
}

/** Quantities are in `unitId`, items are named by document id. */
export interface PlannedItem {
  item_id: string
  quantity: number
  unitId: number
  baseUnitId: number
}

export interface ProductionPlan extends StoredDocument {
  name: string | null
  bomList: PlannedItem[]
  ingredientList: (PlannedItem & { batchList: PlannedBatch[] })[]
  /** Planned for, in milliseconds. */
  ppTimeStamp: number
  createdTs: number
  createdBy: string | null
  /** Both spellings are read. */
  lastUpdatedTs?: number | null
  lastUpdatedTS?: number | null
  updatedBy?: string | null
  lastUpdatedBy?: string | null
  status: 'create' | 'approved'
  /** Cost of the ingredients. */
  total: number
}
