import { ref, toRaw, watch } from 'vue'
import type { StoredDocument } from '@/documents/storedDocument'
import { itemsServerApis, type ChangedItem, type NewItem } from '@/api/itemsServerApis'
import type { Item } from '@/documents/item'
import type { Inventory, Movement } from '@/documents/stock'
import type { DocumentChange } from '@/databases/documentFeed'
import { applyChange, createLiveCollection, documentOf, emptyCollection } from '@/databases/liveCollection'
import { pouchChangesEventHelper } from '@/databases/pouchChangesEventHelper'
import { kassaroPouchSvc } from '@/connection/kassaroPouchSvc'
import { nameScansBy } from '@/frame/keys/scans'
import { rootState } from '@/state/rootState'
import { AppSettingDataSvc, masterOf } from '@/settings/AppSettingDataSvc'
import { allCategories, countItem } from '@/settings/categoryCounters'
import { inventories, startInventories } from './inventories'
import { ItemFinder, type SearchedField } from './itemFinder'
import { ItemRecord, type BatchRecord } from './itemRecords'

const items = createLiveCollection<ItemRecord>()
const finder = new ItemFinder<ItemRecord>()
/** For those who show what was found: it may be different now. */
const changes = ref(0)

const heldItem = (id: string): ItemRecord | undefined => documentOf(items, id)
const batchesOf = (itemId: number | string): BatchRecord | undefined => heldItem(`item_${itemId}`)?.stockLines

/** The lists of items, read without following their changes. */
const plainItems = { collection: toRaw(items.collection), indexes: toRaw(items.indexes) }

function itemChanged({ id, deleted, doc }: DocumentChange<Item>): void {
  const before = documentOf(plainItems, id)
  const isGone = deleted || doc.deleted === '1'
  applyChange({ id, deleted: isGone, doc: new ItemRecord(doc) }, items)
  const after = documentOf(plainItems, id)
  changes.value++
  if (before) finder.remove(before)
  if (after) finder.add(after)
  if (before?.categoryId === after?.categoryId && before?.ItemType === after?.ItemType) return
  if (before) countItem(before, -1)
  if (after) countItem(after, 1)
}

function forgetItems(): void {
  changes.value++
  for (const item of items.collection) {
    countItem(item, -1)
    finder.remove(item)
  }
  emptyCollection(items)
}

/** The names of these masters count as words of an item. */
const namingMasters = () => ({
  categoryId: AppSettingDataSvc.getAllCategory(),
  subCategoryId: AppSettingDataSvc.getAllSubCategory(),
  rackId: AppSettingDataSvc.getAllRacks(),
  manufacturerId: AppSettingDataSvc.getAllManufacturer(),
})

/**
 * The items of the shop with their stock lines and live stock. The lists are handed out once and change in place;
 * whoever wants to change a record changes a copy.
 */
export const itemDataSvc = {
  getAllItems: () => items.collection,
  /** The stock lines: one record for each item, in the order of the items. */
  getItemQuantities: () => items.collection.map(({ stockLines }) => stockLines),
  /** For callers to come: the live stock of all items. */
  getItemInventory: () => inventories.collection,
  /** For callers to come: by document id, where each stands in it. */
  getItemInventoryIndexes: () => inventories.indexes,

  /** What the server has just stored comes back within moments; this waits for it, but not for ever. */
  arrivalOf: (itemId: number, patience = 5000): Promise<void> =>
    new Promise((resolve) => {
      const arrived = () => {
        if (!itemDataSvc.getItemByItemId(itemId)) return
        stop()
        resolve()
      }
      const stop = watch(changes, arrived)
      setTimeout(() => (stop(), resolve()), patience)
      arrived()
    }),

  /** By document id: "item_" and the item's id. */
  getItemCollectionItemById: heldItem,
  getItemByItemId: (itemId: number) => heldItem(`item_${itemId}`),
  /** For callers to come: the live records of given documents. */
  getItemsById: (records: readonly StoredDocument[]) => records.map(({ _id }) => heldItem(_id)),
  /** For callers to come: by document id: "itemBatch_" and the item's id. */
  getItemQuantityItemById: (id: string) => batchesOf(id.replace('itemBatch_', '')),
  getBatchesByItemId: batchesOf,
  /** By document id: "inventory_" and the item's id. */
  getItemInventoryById: (id: string) => documentOf(inventories, id),
  /** Every movement of the item's stock, the oldest first. A new device gets them last: until then the server tells. */
  async getMovements(itemId: number): Promise<Movement[]> {
    const id = `inventory_${itemId}`
    const held = await kassaroPouchSvc.getThisLocalPouchDB('maindb')?.get<Inventory>(id)
    const inventory =
      held && !held.transactions && rootState.areSalesArriving
        ? await kassaroPouchSvc.getThisRemotePouchDB('maindb')?.get<Inventory>(id)
        : held
    return Object.values(inventory?.transactions ?? {})
  },

  /** The first item that has it. */
  getItemByBarcodeNumber: (barcode: string | number) => finder.withBarcode(barcode),
  /**
   * Scanners add a check digit to the numbers of 7 and 13 digits that the shop gives, and to the 13 digits of a magazine
   * those of its issue.
   */
  getItemByScannedNumber: (text: string) =>
    finder.withBarcode(text) ??
    (/^(\d{8}|\d{14,})$/.test(text)
      ? finder.withBarcode(text.slice(0, text.length === 8 ? 7 : 13))
      : undefined),
  getItemByItemCode: (code: string) => finder.withCode(code),
  getCategoryByItemId: (itemId: number) => heldItem(`item_${itemId}`)?.categoryId,
  /** For callers to come: without prepared items, which have no stock. */
  getAllItemIds: () =>
    items.collection.filter(({ ItemType }) => ItemType !== 'Prepared').map(({ item_id }) => item_id),

  /** By name; without a text, all. In one field, or in all that people know of an item. */
  searchItems(text: string, field?: SearchedField): ItemRecord[] {
    void changes.value
    return finder.search(text, namingMasters(), field)
  },

  createItem: (item: NewItem) => itemsServerApis.createItemApi({ item }),
  updateItem: (item: ChangedItem) => itemsServerApis.updateItemApi({ item }),

  getAllCategories: () => allCategories,
  getCategoryById: (id: number) => masterOf('category', id),
  getDiscountById: (id: number) => masterOf('discount', id),
  /** For callers to come: a unit of measure. */
  getUnitById: (id: number) => masterOf('unit', id),
  getTaxesById: (ids?: readonly number[]) => (ids ?? []).flatMap((id) => masterOf('tax', id) ?? []),
}

export function startItemDataSvc(): void {
  const { getItemByScannedNumber, getItemByItemCode } = itemDataSvc
  nameScansBy((code) => (getItemByScannedNumber(code) ?? getItemByItemCode(code))?.name)
  pouchChangesEventHelper.listenToPouchDbChangesEvents<Item>({
    dbSufix: 'maindb',
    view: 'all_items_data/all_items_data',
    handlePouchChangesEvent: itemChanged,
    forgetDocuments: forgetItems,
  })
  startInventories()
}
