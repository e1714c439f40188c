/*
 * Opens and closes the dialogs for an item's stock, for a single stock line and for numbered
 * units. Each opening builds a fresh scope on top of the screen, so a dialog has the screen's
 * members beside its own item. The inventory check of the list is a mere flag on the screen.
 */
import { createScope, install } from '@/state/scope'
import type { Batch } from '@/documents/item'
import type { UniqueUnit } from '@/documents/stock'
import type { ItemRecord } from '../itemRecords'
import type { ItemScreen } from '../itemScreen'
import { createBatchEdit } from './batchEdit'

/** Looking at the stock of an item from the list, and at one of its stock lines from the item. */
export interface StockDialogs {
  /** The list's cards open the stock in place of the item. */
  inventoryItemCheck: boolean
  inventoryCheck(): void
  inventoryCheckClose(): void
  showinventoryDetails(item: ItemRecord): Promise<void>
  closeinventoryDetails(): void

  viewBatch(batch: Batch, item: ItemRecord): Promise<void>
  editBatch(batch: Batch, item: ItemRecord): Promise<void>
  closeBatchViewModel(): void

  viewUnits(units: readonly UniqueUnit[], item: ItemRecord): Promise<void>
}

/**
 * Adds to the type only: the members exist at run time once the result of stockDialogs is put on
 * the screen.
 */
declare module '../itemScreen' {
  interface ItemScreen extends StockDialogs {}
}

/**
 * One constant per dialog, because opening and closing must pass the same function. The component
 * is loaded when it is called.
 */
const checkDialog = () => import('@/screens/Items/inventoryCheck.vue')
const batchDialog = () => import('@/screens/Items/BatchView.vue')
const unitsDialog = () => import('@/screens/Items/UnitsView.vue')

/** What the dialogs show, besides all that the screen has. */
export type StockCheck = ItemScreen & { item: ItemRecord }
export type UnitsView = ItemScreen & { item: ItemRecord; units: readonly UniqueUnit[]; close(): void }

export const stockDialogs = (screen: ItemScreen): StockDialogs => ({
  inventoryItemCheck: false,
  inventoryCheck() {
    screen.inventoryItemCheck = true
    screen.showAllItems()
  },
  inventoryCheckClose() {
    screen.inventoryItemCheck = false
  },

  showinventoryDetails: (item) => screen.openDialog(checkDialog, install(createScope(screen), { item })),
  closeinventoryDetails: () => screen.closeDialog(checkDialog),

  viewBatch: (batch, item) => screen.openDialog(batchDialog, createBatchEdit(screen, item, batch, false)),
  editBatch: (batch, item) => screen.openDialog(batchDialog, createBatchEdit(screen, item, batch, true)),
  closeBatchViewModel: () => screen.closeDialog(batchDialog),

  viewUnits(units, item) {
    // Goes into the scope because StockDialogs has no member that closes this dialog.
    const close = () => screen.closeDialog(unitsDialog)
    return screen.openDialog(unitsDialog, install(createScope(screen), { item, units, close }))
  },
})
