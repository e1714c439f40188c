/*
 * Books waste or returned goods of several items in one request. Picked items gather in a cart
 * with a quantity each, and missing names the first thing that keeps it from being sent. On
 * submit, allocationOf turns each quantity into entries for the item's stock lines, and the cart
 * is emptied before the server answers. If the request fails, the lines go back into the cart.
 */
import { itemsServerApis, type StockEntryLine } from '@/api/itemsServerApis'
import type { Batch } from '@/documents/item'
import { installCommonToolkit } from '@/frame/commonToolkit'
import { go } from '@/frame/navigation/navigation'
import { showPassingNotice } from '@/frame/dialogs/passingNotice'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { createGoodsPicker } from '../goodsPicker'
import { itemDataSvc } from '../itemDataSvc'
import type { ItemRecord } from '../itemRecords'
import { unitsById } from '../itemUnits'
import { withoutNoise } from '@/sharedRules/roundOff'
import { hasUniqueNumbers } from '@/sharedRules/uniqueUnits'
import { stockUtils } from './stockUtils'

/** Stock that leaves as waste, or comes back. */
export const stockTypes = ['Wastage', 'Add Back'] as const

export interface StockCartLine {
  item_id: number
  name: string
  baseUnitId: number
  /** Absent while it is typed anew. */
  newStockQuantity?: number
}

/**
 * These fields are copied into each entry that is sent; stockUtils adds unitId and quantity.
 */
const itemFields = ['baseUnitId', 'item_id'] as const
const batchFields = ['batchId', 'stockKey', 'item_location', 'skuName', 'unitsInfo'] as const

const batchesOf = (item_id: number): Batch[] => itemDataSvc.getBatchesByItemId(item_id)?.batches ?? []

/** A line below zero lends nothing to the others. */
const inStock = (item_id: number): number =>
  withoutNoise(batchesOf(item_id).reduce((sum, { quantity }) => sum + Math.max(quantity, 0), 0))

/** Goods without a date come last. */
const expiryOf = ({ expiry }: Batch): number => (expiry ? Date.parse(expiry) : Number.MAX_SAFE_INTEGER)
/**
 * Sorts a copy, so the order kept by itemDataSvc is untouched. Lines with equal dates stay in
 * their order.
 */
const soonestFirst = (batches: Batch[]): Batch[] =>
  batches.toSorted((one, other) => expiryOf(one) - expiryOf(other))

/** The stock lines on which a quantity is booked: waste is what expires first, what comes back goes to the newest. */
export function allocationOf(item: ItemRecord, quantity: number, isWaste: boolean): StockEntryLine[] {
  const batches = batchesOf(item.item_id)
  // Wasting 6 from lines of 3 and 5 takes 3 from the one that expires first and 3 from the other.
  // With false for overdraws, a shortage throws instead of pushing a line below zero; missing
  // compares with the same positive quantities beforehand.
  if (isWaste)
    return stockUtils.getBatchesList(
      item,
      { batches: soonestFirst(batches) },
      quantity,
      false,
      itemFields,
      batchFields,
    )
  // The last line in stored order takes the whole quantity. Overdraws is true so that it is not
  // capped at what the line holds: 10 coming back to a line of 2 are booked as 10.
  const last = batches.at(-1)
  return last ? [stockUtils.fillBatchData(item, last, quantity, true, itemFields, batchFields)] : []
}

export type StockUpdateScope = ReturnType<typeof updateStockCntrlr>

/** Changes the stock of several items at once. */
export function updateStockCntrlr(screen: RootState) {
  rootState.goBack = () => go('app.items')
  // Reads scope only when called, which must be after the declaration below has run.
  rootState.wouldLose = () => scope.selectedUpdtStockItemList.length > 0

  const scope = install(installCommonToolkit(screen), {
    picker: createGoodsPicker(({ ItemType }) => ItemType !== 'Prepared'),
    selectedUpdtStockItemList: [] as StockCartLine[],
    selectTypeStock: undefined as (typeof stockTypes)[number] | undefined,
    isSending: false,

    /** What is still to be done before it can be sent. */
    get missing(): string | undefined {
      const lines = scope.selectedUpdtStockItemList
      if (!lines.length) return 'Choose items'
      if (!scope.selectTypeStock) return 'Wastage or Add Back?'
      // An absent quantity counts as -1 and fails, while a typed 0 passes.
      const isTyped = ({ newStockQuantity = -1 }: StockCartLine) => Number(newStockQuantity) >= 0
      if (!lines.every(isTyped)) return 'Enter a quantity'
      // Only waste is limited by the stock; what is added back has no upper bound.
      const isMore = ({ item_id, newStockQuantity }: StockCartLine) =>
        scope.selectTypeStock === 'Wastage' && Number(newStockQuantity) > inStock(item_id)
      const short = lines.find(isMore)
      return short && `Only ${inStock(short.item_id)} of ${short.name} in stock`
    },

    /** Stock is counted in one unit only. */
    unitsOf: ({ baseUnitId }: StockCartLine) => unitsById([baseUnitId]),

    addItemToUpdtStockList(item: ItemRecord): void {
      const { item_id, name, baseUnitId } = item
      // Looked up first, so picking an item again raises its quantity by one instead of adding a
      // second line. A quantity that was cleared starts again at 1.
      const line = scope.selectedUpdtStockItemList.find((other) => other.item_id === item_id)
      // A bare quantity cannot say which serial number or variant is meant, so such items are
      // turned away.
      const ownStocks = hasUniqueNumbers(item) ? 'serial numbers' : item.hasVariants && 'variants'
      if (line) line.newStockQuantity = (Number(line.newStockQuantity) || 0) + 1
      else if (ownStocks)
        scope.showAlert({
          title: 'Warning',
          text: `${name} has ${ownStocks}. Change its stock with "Update Inventory".`,
        })
      else if (!itemDataSvc.getBatchesByItemId(item_id)?.batches.length)
        scope.showAlert({ title: 'Warning', text: `${name} does't have any stock` })
      else scope.selectedUpdtStockItemList.push({ item_id, name, baseUnitId, newStockQuantity: 1 })
    },
    deleteStockItemList: (index: number) => void scope.selectedUpdtStockItemList.splice(index, 1),
    // Puts a new array in place rather than emptying the old one, because submitUpdatedStock still
    // holds the old one for a failed request.
    clearStockListCart: () => void (scope.selectedUpdtStockItemList = []),

    async submitUpdatedStock(): Promise<void> {
      if (scope.isSending || scope.missing) return
      const isWaste = scope.selectTypeStock === 'Wastage'
      const sent = scope.selectedUpdtStockItemList
      // Worked out before anything is changed: if allocationOf throws, the cart is still whole and
      // isSending still false.
      const items = sent.flatMap(({ item_id, newStockQuantity }) => {
        const item = itemDataSvc.getItemByItemId(item_id)
        return item ? allocationOf(item, Number(newStockQuantity), isWaste) : []
      })
      // No await comes before this, so a second call cannot slip in between the check and the
      // flag.
      scope.isSending = true
      // What is added from now on is the next change.
      scope.clearStockListCart()
      try {
        const employee_id = rootState.loggedInEmployeeId ?? ''
        await itemsServerApis.stockEntry({
          _id: null,
          timeStamp: null,
          employee_id,
          bDecrement: isWaste,
          items,
        })
        showPassingNotice('Stock Updated Successfully!')
      } catch (error) {
        // Put back in front of whatever was added while the request was under way.
        scope.selectedUpdtStockItemList.unshift(...sent)
        scope.handleError(error)
      } finally {
        scope.isSending = false
      }
    },
  })
  return scope
}
