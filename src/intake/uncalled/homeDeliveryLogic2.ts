/*
 * Puts goods into the sale of a delivery and keeps quantities and line numbers right. Adding
 * narrows step by step: from an item to its stock, from stock to a line that already holds it, and
 * only then to a new line. Goods with serial or IMEI numbers stay at a quantity of 1 and are kept
 * out of the counting paths. The stock and expiry checks only return a text; nothing here calls
 * them, so the caller must ask before adding.
 */
import type { Batch } from '@/documents/item'
import type { UniqueUnit } from '@/documents/stock'
import { isDayOver } from '@/frame/writing/shopDates'
import { itemDataSvc } from '@/items/itemDataSvc'
import type { ItemRecord } from '@/items/itemRecords'
import { hasUniqueNumbers } from '@/sharedRules/uniqueUnits'
import { AppSettingDataSvc } from '@/settings/AppSettingDataSvc'
import type { SaleDoc, SaleItem } from './deliveryOrder'

/**
 * Spreading this into a line copies the reference to `imeiNumbers`, so lines without a unit share
 * one array. Replace it on a line rather than pushing into it.
 */
const noUnit: UniqueUnit = { serialnumber: '', imeiNumbers: [] }

/**
 * Copies the chosen fields one by one, so nothing else of the item or batch gets into the stored
 * sale. The purchase price is that of the default selling unit where the batch has one, otherwise
 * the batch's own. A discount that is not found counts as 0.
 */
function mapFormItem2SaleItem(item: ItemRecord, stock: Batch, unit: UniqueUnit, line: number): SaleItem {
  const { name, hsn, item_id, ItemType, baseUnitId, description, bSPTaxInclusive, bPPTaxInclusive } = item
  const { hasBatchNumber, bOTG, hasExpiryDate, is_serialized, imeiCount, defaultSellingUnitId } = item
  const { stockKey, batchId, unitsInfo, attributeInfo, skuName, expiry, mrp, sellingPrice } = stock
  return {
    name,
    hsn,
    item_id,
    ItemType,
    baseUnitId,
    description,
    bSPTaxInclusive,
    bPPTaxInclusive,
    hasBatchNumber,
    bOTG,
    hasExpiryDate,
    is_serialized,
    imeiCount,
    stockKey,
    batchId,
    unitsInfo,
    attributeInfo,
    skuName,
    expiry,
    mrp,
    sellingPrice,
    ...unit,
    line,
    quantity_purchased: 1,
    unitId: defaultSellingUnitId,
    unit: AppSettingDataSvc.getUnitName(defaultSellingUnitId),
    purchasePrice: unitsInfo?.[defaultSellingUnitId]?.purchasePrice ?? stock.purchasePrice,
    discount_percent: itemDataSvc.getDiscountById(stock.discountId)?.discount ?? 0,
    gDiscountPercent: 0,
    stock_name: 'India',
    item_location: 1,
    origTaxesList: itemDataSvc.getTaxesById(item.salesTaxes),
    purchaseTaxes: itemDataSvc.getTaxesById(item.purchaseTaxes),
    slab: AppSettingDataSvc.getSlab(item.salesSlab),
    purchaseSlab: AppSettingDataSvc.getSlab(item.purchaseSlab),
    itemTaxList: [],
    chargesList: [],
    chargesTaxList: [],
  }
}

/**
 * The cart of a delivery whose sale is put together on the device. Lines are named by their
 * place.
 */
export const homeDeliveryLogic2 = {
  /** Where a batch, a variant or a unit has to be chosen, that comes first: nothing is added. */
  addItem2Cart(item: ItemRecord, sale: SaleDoc): void {
    // Takes the first batch; an item without stock records yields none and is silently not added.
    const [stock] = itemDataSvc.getBatchesByItemId(item.item_id)?.batches ?? []
    if (stock && !item.hasBatchNumber && !item.hasVariants)
      homeDeliveryLogic2.addItemByStockKey2Cart(item, stock, sale)
  },

  addItemByStockKey2Cart(item: ItemRecord, stock: Batch, sale: SaleDoc): void {
    // A second piece would need its own number, so such goods must come in through
    // `addItemBySockKeyUniqueDetailInfo2Cart` with their unit.
    if (hasUniqueNumbers(item)) return
    // Both must match: the same item from another stock entry may have a different price and gets
    // its own line.
    const index = sale.sale_items.findIndex(
      ({ item_id, stockKey }) => item_id === item.item_id && stockKey === stock.stockKey,
    )
    if (index >= 0) homeDeliveryLogic2.increment(sale.sale_items, index)
    else homeDeliveryLogic2.addItemBySockKeyUniqueDetailInfo2Cart(item, stock, noUnit, sale)
  },

  addItemBySockKeyUniqueDetailInfo2Cart(
    item: ItemRecord,
    stock: Batch,
    unit: UniqueUnit,
    { sale_items, ui }: SaleDoc,
  ): void {
    sale_items.push(mapFormItem2SaleItem(item, stock, unit, ++ui.maxLine))
  },

  increment(lines: SaleItem[], index: number): void {
    const line = lines[index]
    if (line && !hasUniqueNumbers(line)) line.quantity_purchased++
  },
  /** Half a kilogram is less than one step, too. */
  decrement(lines: SaleItem[], index: number): void {
    const line = lines[index]
    if (!line || hasUniqueNumbers(line)) return
    // 1.5 becomes 0.5 and stays; 0.5 becomes -0.5 and the line goes.
    line.quantity_purchased--
    if (line.quantity_purchased <= 0) homeDeliveryLogic2.delete(lines, index)
  },
  // Later lines move down by one place, so an index kept from before no longer fits. A negative
  // index would count from the end, so callers must pass a real place.
  delete: (lines: SaleItem[], index: number) => void lines.splice(index, 1),

  /** After somebody has typed in a line. */
  edit(lines: SaleItem[], index: number): void {
    // The reset to 1 comes first, so a 0 typed for goods with unique numbers does not remove their
    // line.
    const line = lines[index]
    if (line && hasUniqueNumbers(line)) line.quantity_purchased = 1
    if (line?.quantity_purchased === 0) homeDeliveryLogic2.delete(lines, index)
  },

  /** A question, or nothing to ask. */
  checkLowInventory(item_id: number, quantity: number): string {
    // With 10 in stock and a reorder level of 4, selling 6 asks nothing, 7 asks about the reorder
    // level and 11 about going below zero. An unknown item counts as stock 0.
    const { quantity: stock = 0, reorderLevel = 0 } = itemDataSvc.getItemByItemId(item_id) ?? {}
    if (stock - quantity < 0) return 'Stock Is Less Than Zero. Do you want to proceed?'
    return stock - quantity < reorderLevel ? 'Stock Is Less Than Reorder Level. Do you want to proceed?' : ''
  },
  checkExpiryDate: ({ hasExpiryDate }: Pick<ItemRecord, 'hasExpiryDate'>, { expiry }: Batch): string =>
    hasExpiryDate && isDayOver(expiry) ? 'Stock Expired.' : '',

  // Rebuilds both lists from the lines, leaving out empty serial numbers. Adding and deleting do
  // not touch these lists, so call this after the cart has changed.
  getAllUniqueDetailsUsedInSale({ sale_items, ui }: SaleDoc): void {
    ui.allSerialnumbers = sale_items.flatMap(({ serialnumber }) => serialnumber || [])
    ui.allIMEINumbers = sale_items.flatMap(({ imeiNumbers }) => imeiNumbers)
  },
}
