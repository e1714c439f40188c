import type { Batch, Item as ItemDocument } from '@/documents/item'
import { LiveRecord } from '@/databases/liveCollection'
import { masterOf } from '@/settings/AppSettingDataSvc'
import { allCategories } from '@/settings/categoryCounters'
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
  /** Thousands are made when a shop opens: a copy that gets its class afterwards takes a fifth of the time. */
  static of = (doc: ItemDocument): ItemRecord =>
    Object.setPrototypeOf(itemsFormateDataSvc.formatItemData(doc), ItemRecord.prototype)

  /** All that is in stock, in base units. */
  get quantity() {
    return stockOf(this.item_id)?.quantity
  }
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
export interface BatchRecord extends Omit<BatchFields, 'batches'> {
  $index: number
}
export class BatchRecord extends LiveRecord {
  private readonly stored: Batch[]
  private filled?: { from: InventoryRecord; batches: Batch[] }

  constructor(doc: ItemDocument) {
    super()
    const { batches, ...fields } = itemsFormateDataSvc.getFormattedBatchDataFromItem(doc)
    Object.assign(this, fields)
    this.stored = batches
  }

  get batches(): Batch[] {
    const stock = stockOf(this.item_id)
    if (!stock) return this.stored
    if (this.filled?.from !== stock)
      this.filled = {
        from: stock,
        batches: itemsFormateDataSvc.fillDetailsFromInventory(this.stored, stock),
      }
    return this.filled.batches
  }
}
