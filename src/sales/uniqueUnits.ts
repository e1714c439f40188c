import type { Batch } from '@/documents/item'
import type { CartLine } from '@/documents/openSale'
import type { UniqueUnit } from '@/documents/stock'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import { isHeldIn, isSameUnit } from '@/sharedRules/uniqueUnits'
import { unitInStock } from '@/items/units/unitsInStock'
import { showNumbersOfUnit } from '@/items/units/unitViewer'
import type { ItemForSale } from './itemEntry'
import type { SaleScreen } from './saleScreen'

declare module './saleScreen' {
  interface SaleScreen extends UniqueUnits {}
}

/** Pieces with serial or IMEI numbers, sold one at a time. */
export interface UniqueUnits {
  /** The batch whose units are offered. */
  itemBatchForSale?: Batch
  /** Chosen, while the server is still asked: they are no longer offered. */
  indexArrayOfCartItems: UniqueUnit[]
  /** What can still be chosen. */
  readonly offeredUnits: readonly UniqueUnit[]

  showUniqueItems(item: ItemForSale, batch: Batch): void
  addUniqueItem(unit: UniqueUnit): Promise<void>
  /** For callers to come: sells a piece that was typed in, because the stock does not list it. */
  addNewUniqueItem(unit: UniqueUnit): Promise<void>
  /** Sells the piece that has this serial or IMEI number; false when there is none. */
  addUnitByNumber(number: string): boolean
  closeUniqueItemsModal(): void
  showIMEINumberDetails: typeof showNumbersOfUnit
}

export const isUniqueLine = ({ serialnumber, imeiNumbers }: CartLine): boolean =>
  !!serialnumber || !!imeiNumbers?.length

export function uniqueUnits(scope: SaleScreen): UniqueUnits {
  const units = screenDialog(() => import('@/screens/Sales/uniqueItemsForSale.vue'), scope)

  const takenUnits = (): UniqueUnit[] => [
    ...scope.indexArrayOfCartItems,
    ...(scope.sale.cart ?? []).filter(isUniqueLine),
  ]

  return {
    indexArrayOfCartItems: [],
    get offeredUnits() {
      const taken = takenUnits()
      const inStock = scope.itemBatchForSale?.uniqueDetails ?? []
      return taken.length
        ? inStock.filter((unit) => !taken.some((other) => isSameUnit(unit, other)))
        : inStock
    },

    showUniqueItems(item, batch) {
      scope.itemForSale = item
      scope.itemBatchForSale = batch
      void units.open()
    },

    async addUniqueItem(unit) {
      const { itemForSale, itemBatchForSale } = scope
      scope.indexArrayOfCartItems = [...scope.indexArrayOfCartItems, unit]
      await scope.addThisItemForSale(itemForSale!, itemBatchForSale!, unit)
      scope.indexArrayOfCartItems = scope.indexArrayOfCartItems.filter((other) => !isSameUnit(unit, other))
    },
    async addNewUniqueItem(unit) {
      if (isHeldIn(unit, [...takenUnits(), ...(scope.itemBatchForSale?.uniqueDetails ?? [])]))
        return scope.showError({ text: 'Item you are trying to add is already added' })
      await scope.addUniqueItem(unit)
    },
    addUnitByNumber(number) {
      const found = unitInStock(number)
      if (!found) return false
      const { item, batch, unit } = found
      scope.addAndClearSearch()
      if (takenUnits().some((taken) => isSameUnit(taken, unit)))
        scope.showAlert({ title: 'Message', text: `Serial Number/IMEI ${number} already added to cart.` })
      else {
        Object.assign(scope, { itemForSale: item, itemBatchForSale: batch })
        void scope.addUniqueItem(unit)
      }
      return true
    },
    closeUniqueItemsModal: () => void units.close(),
    showIMEINumberDetails: showNumbersOfUnit,
  }
}
