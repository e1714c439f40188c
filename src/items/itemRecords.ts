import type { Batch, Item as ItemDocument, ItemInfo } from '@/documents/item'
import { LiveRecord } from '@/databases/liveCollection'
import { masterOf } from '@/settings/AppSettingDataSvc'
import { allCategories } from '@/settings/categoryCounters'
import { linesInStock } from '@/sharedRules/batchOrder'
import { stockOf } from './inventories'
import {
  itemsFormateDataSvc,
  type BatchFields,
  type InventoryRecord,
  type ItemFields,
} from './itemsFormateDataSvc'

/**
 * An item as all screens read it. What other documents say about it is looked up when it is read: the order in which
 * they arrive does not matter, and whoever shows it follows their changes. A spread copy holds the item's own fields.
 */
export interface ItemRecord extends ItemFields {
  $index: number
}
export class ItemRecord extends LiveRecord {
  readonly #batches: ItemDocument['batches']
  #stockLines?: BatchRecord

  /** Thousands are made when a shop opens: named one by one, fields are taken ten times faster than in a loop. */
  constructor({ _id, item_id, info = {} as ItemInfo, batches }: ItemDocument) {
    super()
    this.#batches = batches
    this._id = _id
    this.item_id = item_id
    this.name = info.name
    this.description = info.description
    this.item_number = info.item_number
    this.uniqueItemCode = info.uniqueItemCode
    this.hsn = info.hsn
    this.ItemType = info.ItemType
    this.isprepared = info.isprepared
    this.issellable = info.issellable
    this.isbought = info.isbought
    this.categoryId = info.categoryId
    this.subCategoryId = info.subCategoryId
    this.rackId = info.rackId
    this.manufacturerId = info.manufacturerId
    this.supplier_id = info.supplier_id
    this.discountId = info.discountId
    this.purchasePrice = info.purchasePrice
    this.sellingPrice = info.sellingPrice
    this.mrp = info.mrp
    this.bPPTaxInclusive = info.bPPTaxInclusive
    this.bSPTaxInclusive = info.bSPTaxInclusive
    this.bOTG = info.bOTG
    this.purchaseTaxes = info.purchaseTaxes
    this.salesTaxes = info.salesTaxes
    this.purchaseSlab = info.purchaseSlab
    this.salesSlab = info.salesSlab
    this.purchaseUnitId = info.purchaseUnitId
    this.sellingUnitId = info.sellingUnitId
    this.conversionFactor = info.conversionFactor
    this.baseUnitId = info.baseUnitId
    this.defaultPurchaseUnitId = info.defaultPurchaseUnitId
    this.defaultSellingUnitId = info.defaultSellingUnitId
    this.unitsInfo = info.unitsInfo
    this.reorderLevel = info.reorderLevel
    this.reorderQuantity = info.reorderQuantity
    this.hasBatchNumber = info.hasBatchNumber
    this.hasExpiryDate = info.hasExpiryDate
    this.hasVariants = info.hasVariants
    this.attributes = info.attributes
    this.is_serialized = info.is_serialized
    this.imeiCount = info.imeiCount
    this.isPrescriptionMandatory = info.isPrescriptionMandatory
    this.isWarranty = info.isWarranty
    this.warranty = info.warranty
    this.warrantyTerms = info.warrantyTerms
    this.manufactureDate = info.manufactureDate
    this.images = info.images
    this.bomData = info.bomData
    this.brandId = info.brandId
    this.density = info.density
  }

  /** Put in order when somebody asks: most goods lie untouched all day. */
  get stockLines(): BatchRecord {
    return (this.#stockLines ??= new BatchRecord(this, this.#batches))
  }
  /** All that is in stock, in base units. */
  get quantity() {
    return stockOf(this.item_id)?.quantity
  }
  /** That of its stock, which keeps it when the item gets another one; the item's own where stock has several. */
  get priceInStock(): number {
    const prices = new Set(linesInStock(this.stockLines.batches).map(({ sellingPrice }) => sellingPrice))
    const [price = this.sellingPrice, ...others] = prices
    return others.length ? this.sellingPrice : price
  }
  /** For callers to come: its category, with the counts of items. */
  get categoryInfo() {
    return allCategories.categoryList[this.categoryId]
  }
  get category() {
    return masterOf('category', this.categoryId)?.name ?? ''
  }
  get rack() {
    return masterOf('rack', this.rackId)?.name ?? ''
  }
  get subCategory() {
    return masterOf('subCategory', this.subCategoryId)?.name ?? ''
  }
  get manufacturer() {
    return masterOf('manufacturer', this.manufacturerId)?.name ?? ''
  }
}

/** The stock lines of one item, with their live stock. */
export interface BatchRecord extends Omit<BatchFields, 'batches'> {}
export class BatchRecord extends LiveRecord {
  readonly #item: ItemRecord
  readonly #stored: Batch[]
  #filled?: { from: InventoryRecord; batches: Batch[] }

  constructor(item: ItemRecord, stored: ItemDocument['batches']) {
    super()
    const doc = { item_id: item.item_id, info: item, batches: stored }
    const { batches, ...fields } = itemsFormateDataSvc.getFormattedBatchDataFromItem(doc)
    Object.assign(this, fields)
    this.#item = item
    this.#stored = batches
  }

  get $index(): number {
    return this.#item.$index
  }

  get batches(): Batch[] {
    const stock = stockOf(this.item_id)
    if (!stock) return this.#stored
    if (this.#filled?.from !== stock)
      this.#filled = {
        from: stock,
        batches: itemsFormateDataSvc.fillDetailsFromInventory(this.#stored, stock),
      }
    return this.#filled.batches
  }
}
