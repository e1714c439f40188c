import type { StoredDocument } from '@/documents/storedDocument'
import type { DocumentChange } from '@/databases/documentFeed'
import { applyChange, createLiveCollection, documentOf, emptyCollection } from '@/databases/liveCollection'
import { pouchChangesEventHelper } from '@/databases/pouchChangesEventHelper'
import { allCategories, countItem } from '@/settings/categoryCounters'

interface ItemDocument extends StoredDocument {
  item_id: number
  /** Absent from the stub of a deleted item. */
  info?: { name: string; categoryId: number; ItemType: string }
}

/** What the screens read of an item. Only that is kept: there are thousands. */
export interface ItemRecord extends StoredDocument {
  item_id: number
  name: string
  categoryId: number
  ItemType: string
}

const items = createLiveCollection<ItemRecord>()

const itemRecord = ({ _id, item_id, deleted, info }: ItemDocument): ItemRecord => ({
  _id,
  item_id,
  deleted,
  name: info?.name ?? '',
  categoryId: info?.categoryId ?? 0,
  ItemType: info?.ItemType ?? '',
})

const heldItem = (id: string): ItemRecord | undefined => documentOf(items, id)

function itemChanged({ doc, ...change }: DocumentChange<ItemDocument>): void {
  const before = heldItem(change.id)
  applyChange({ ...change, doc: itemRecord(doc) }, items)
  const after = heldItem(change.id)
  if (before?.categoryId === after?.categoryId && before?.ItemType === after?.ItemType) return
  if (before) countItem(before, -1)
  if (after) countItem(after, 1)
}

function forgetItems(): void {
  for (const item of items.collection) countItem(item, -1)
  emptyCollection(items)
}

/** The items of the shop, and how many of them each category holds. */
export const itemDataSvc = {
  getAllItems: () => items.collection,
  /** By document id: "item_" and the item's id. */
  getItemCollectionItemById: heldItem,
  getAllCategories: () => allCategories,
}

export function startItemDataSvc(): void {
  pouchChangesEventHelper.listenToPouchDbChangesEvents<ItemDocument>({
    dbSufix: 'maindb',
    view: 'all_items_data/all_items_data',
    handlePouchChangesEvent: itemChanged,
    forgetDocuments: forgetItems,
  })
}
