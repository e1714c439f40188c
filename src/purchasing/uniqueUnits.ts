import type { PurchaseCartLine } from '@/documents/openPurchase'
import type { UniqueUnit } from '@/documents/stock'
import { stillInFront } from '@/frame/dialogs/modals'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import { itemDataSvc } from '@/items/itemDataSvc'
import { createUnitEntry, type UnitEntry } from '@/items/units/unitEntry'
import { isSameUnit, type UnitNumbers } from '@/sharedRules/uniqueUnits'
import { install } from '@/state/scope'
import type { PurchaseScreen } from './purchaseScreen'

declare module './purchaseScreen' {
  interface PurchaseScreen extends PurchaseUnits {}
}

type TrackedItem = UnitNumbers & { item_id: number; name: string }

/** Goods with serial or IMEI numbers: every piece is named as it comes in. */
export interface PurchaseUnits {
  /** While new units are entered. */
  unitEntry?: UnitEntry
  /** Whose units are in the dialog: the line that they are added to, or taken from. */
  unitLine?: PurchaseCartLine
  /** Units are taken off the line; otherwise they are only looked at. */
  removeItem: boolean
  /** Those that were chosen. */
  uniqueDetailsOfRemovedItems: UniqueUnit[]
  /** What stays on it. */
  readonly keptUnits: readonly UniqueUnit[]

  /** For a new line, or for more on the given one. */
  openUniqueDetailsModal(item: TrackedItem, line?: PurchaseCartLine): void
  openUnitRemoval(line: PurchaseCartLine): void
  finishUnitRemoval(): void
  showUniqueCartItemDetals(line: PurchaseCartLine): void
  closeUniqueDetailsModal(): void
}

export function purchaseUnits(scope: PurchaseScreen): PurchaseUnits {
  const dialog = screenDialog(() => import('@/screens/Receivings/UniqueNumbersPurchaseForm.vue'), scope)

  /** The units stay in the dialog until the purchase has them. */
  async function addUnits(item: TrackedItem, units: UniqueUnit[], line?: PurchaseCartLine): Promise<void> {
    const isInFront = stillInFront()
    const isAdded = line?.batchId
      ? await scope.addSameBatchItem2Cart(line, units)
      : await scope.addItem2Cart(item, units)
    if (isAdded && isInFront()) scope.closeUniqueDetailsModal()
  }

  function openLine(line: PurchaseCartLine, removeItem: boolean): void {
    const unitEntry = undefined
    Object.assign(scope, { unitEntry, unitLine: line, removeItem, uniqueDetailsOfRemovedItems: [] })
    void dialog.open()
  }

  return {
    removeItem: false,
    uniqueDetailsOfRemovedItems: [],
    get keptUnits() {
      const removed = scope.uniqueDetailsOfRemovedItems
      const units = scope.unitLine?.uniqueDetails ?? []
      return units.filter((unit) => !removed.some((gone) => isSameUnit(gone, unit)))
    },

    openUniqueDetailsModal(item, line) {
      const units: UniqueUnit[] = []
      const batches = itemDataSvc.getBatchesByItemId(item.item_id)?.batches ?? []
      const inStock = batches.flatMap(({ uniqueDetails = [] }) => uniqueDetails)
      const held = [...inStock, ...(line?.uniqueDetails ?? [])]
      const { item_id, name, is_serialized, imeiCount } = item
      const { item_number } = itemDataSvc.getItemByItemId(item_id) ?? {}
      const target = { item: { name, item_number, is_serialized, imeiCount }, units, held }
      const entry = createUnitEntry(scope, target, () => {
        if (entry.units.length) void addUnits(item, [...entry.units], line)
        else scope.closeUniqueDetailsModal()
      })
      scope.unitLine = line
      scope.unitEntry = install(entry, {
        close: () => entry.confirmClearing(scope.closeUniqueDetailsModal),
      })
      void dialog.open()
    },

    openUnitRemoval: (line) => openLine(line, true),
    showUniqueCartItemDetals: (line) => openLine(line, false),
    finishUnitRemoval() {
      const { unitLine, uniqueDetailsOfRemovedItems: removed } = scope
      if (!unitLine || !removed.length) return
      scope.removeitemsFromCart(unitLine, removed)
      scope.closeUniqueDetailsModal()
    },

    closeUniqueDetailsModal() {
      void dialog.close()
    },
  }
}
