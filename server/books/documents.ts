/*
 * Holds types alone, so nothing here checks a stored document when it is read. What an item is and
 * what stock there is of it are separate documents, `Item` and `Inventory`. The field `stockKey`
 * appears in batches and bill lines, and as `trans_stockKey` in movements, so a change to its form
 * touches them all.
 */
import type { PercentEntry } from '@/sales/computeUtils'
import type { Doc } from '../store'

/** The documents that trade reads and writes, with the fields that the server works with. */

export interface Unit {
  serialnumber: string
  /**
   * A list, because one piece can have several of these numbers.
   */
  imeiNumbers: string[]
}

/** One stock line of an item: a batch, a variant, or all there is. */
export interface Batch {
  stockKey: string
  batchId: string
  quantity: number
  purchasePrice: number
  sellingPrice: number
  mrp: number
  expiry?: string
  manufactureDate?: string
  discountId: number
  skuName: string
  attributeInfo?: Record<string, number>
  uniqueDetails?: Unit[]
}

export interface ItemInfo {
  name: string
  description: string
  item_number: string
  uniqueItemCode: string
  hsn: string
  ItemType: 'Normal' | 'Prepared' | 'Ingredient' | 'Liquor'
  isprepared: boolean
  issellable: boolean
  isbought: boolean
  categoryId: number
  category: string
  subCategoryId: number
  rackId: number
  manufacturerId: number
  supplier_id: string
  discountId: number
  purchasePrice: number
  sellingPrice: number
  mrp: number
  bPPTaxInclusive: boolean
  bSPTaxInclusive: boolean
  bOTG: boolean
  /**
   * Plain numbers, whereas a stored bill line holds whole `PercentEntry` records.
   */
  purchaseTaxes: number[]
  salesTaxes: number[]
  purchaseSlab: number
  salesSlab: number
  purchaseUnitId: number
  sellingUnitId: number
  conversionFactor: number
  baseUnitId: number
  defaultPurchaseUnitId: number
  defaultSellingUnitId: number
  unitsInfo: Record<string, { factor: number; purchasePrice: number }>
  reorderLevel: number
  reorderQuantity: number
  hasBatchNumber: boolean
  hasExpiryDate: boolean
  hasVariants: boolean
  attributes: number[]
  is_serialized: boolean
  imeiCount: number
  isPrescriptionMandatory: boolean
  isWarranty: boolean
  /**
   * May be blank text, so check it before reckoning: `'' + 1` gives the text "1".
   */
  warranty: number | ''
  warrantyTerms: string
}

export interface Item extends Doc {
  item_id: number
  info: ItemInfo
  batches: Record<string, Batch>
  deleted?: string
}

export interface Movement {
  trans_date: string
  trans_user: string
  trans_comment: string
  trans_inventory: number
  trans_batchId: string
  trans_skuName: string
  trans_stockKey: string
}

export interface Inventory extends Doc {
  quantity: number
  info: { reorderLevel: number }
  stock: Record<
    string,
    {
      quantity: number
      /**
       * Two separate flags: the type does not tie one to the other, so code that changes one has
       * to think of the other.
       */
      uniqueDetails?: Record<string, { itemAvailable: boolean; sold: boolean; info: Unit }>
    }
  >
  transactions: Record<string, Movement>
  deleted?: string
}

/** A customer, doctor or supplier. */
export interface Person extends Doc {
  person_id: string
  first_name: string
  last_name: string
  company_name: string
  phone_number: string
  gstin_number?: string
  /**
   * Text, not a boolean: `checkCredit` accepts the word "Allow" and nothing else.
   */
  allow_credit?: string
  credit_balance: number
  /**
   * Where it is missing, `checkCredit` reckons with 0, not with credit without limit.
   */
  credit_limit?: number
  lastTS?: string
  deleted?: string
  /**
   * Lets a person carry further fields. They are read as `unknown` and must be narrowed first, and
   * a misspelt field name is therefore not reported as missing.
   */
  [field: string]: unknown
}

export interface Payment {
  payment_type: string
  payment_amount: number
  ref_no?: string
}

/**
 * The line has its own name, unit, prices and taxes, so a bill can be read without looking at the
 * item, which may have changed since.
 */
export interface StoredSaleLine {
  line: number
  item_id: number
  name: string
  description: string
  unit: string
  stockKey: string
  serialnumber: string
  imeiNumbers: string[]
  quantity_purchased: number
  sellingPrice: number
  bSPTaxInclusive: boolean
  purchasePrice: number
  itemTaxList: PercentEntry[]
  chargesList: PercentEntry[]
  chargesTaxList: PercentEntry[]
  discount_percent: number
  gDiscountPercent: number
}

/**
 * Not interchangeable with a sale line: the discount is called `discount` here, and there are no
 * lists of charges.
 */
export interface StoredPurchaseLine {
  line: number
  item_id: number
  name: string
  unit: string
  stockKey: string
  quantity_purchased: number
  purchasePrice: number
  bPPTaxInclusive: boolean
  discount: number
  itemTaxList: PercentEntry[]
  /**
   * A purchase line has a selling price as well, next to what was paid.
   */
  sellingPrice: number
}
