/*
 * Follows the inventory documents of the main database, formats each and keeps it in a live
 * collection that stockOf reads by item id. A deleted inventory goes into a second map, which
 * stockOf asks when the collection has none.
 */
import type { Inventory } from '@/documents/stock'
import type { DocumentChange } from '@/databases/documentFeed'
import { applyChange, createLiveCollection, documentOf, emptyCollection } from '@/databases/liveCollection'
import { pouchChangesEventHelper } from '@/databases/pouchChangesEventHelper'
import { itemsFormateDataSvc, type InventoryRecord } from './itemsFormateDataSvc'

export const inventories = createLiveCollection<InventoryRecord>()

/** An item whose inventory is gone keeps its last stock. */
const gone = new Map<string, InventoryRecord>()

export function stockOf(itemId: number): InventoryRecord | undefined {
  const id = `inventory_${itemId}`
  // The collection goes first, as an entry in gone stays when its inventory returns.
  return documentOf(inventories, id) ?? gone.get(id)
}

const rules = {
  postProcessing: (id: string, inventory: InventoryRecord, bDeleted: boolean) =>
    void (bDeleted && gone.set(id, inventory)),
}

export function startInventories(): void {
  pouchChangesEventHelper.listenToPouchDbChangesEvents<Inventory>({
    dbSufix: 'maindb',
    view: 'all_inventory_data/all_inventory_data',
    handlePouchChangesEvent: ({ doc, ...change }: DocumentChange<Inventory>) =>
      applyChange({ ...change, doc: itemsFormateDataSvc.formatInventoryData(doc) }, inventories, rules),
    // Clears both, or stockOf would still answer from gone.
    forgetDocuments() {
      emptyCollection(inventories)
      gone.clear()
    },
  })
}
