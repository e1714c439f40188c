import { itemsServerApis, type StockEntryLine } from '@/api/itemsServerApis'
import { installCommonToolkit } from '@/frame/commonControllerValidationSvc'
import { go } from '@/frame/navigation/navigation'
import { showPassingNotice } from '@/frame/dialogs/passingNotice'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { createGoodsPicker } from '../goodsPicker'
import { itemDataSvc } from '../itemDataSvc'
import type { ItemRecord } from '../itemRecords'
import { unitsById } from '../itemUnits'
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

const itemFields = ['baseUnitId', 'item_id'] as const
const batchFields = ['batchId', 'stockKey', 'item_location', 'skuName', 'unitsInfo'] as const

/** The stock lines on which a quantity is booked: waste uses up the oldest first, the rest goes to the newest. */
export function allocationOf(item: ItemRecord, quantity: number, isWaste: boolean): StockEntryLine[] {
  const { batches = [] } = itemDataSvc.getBatchesByItemId(item.item_id) ?? {}
  if (isWaste) return stockUtils.getBatchesList(item, { batches }, quantity, true, itemFields, batchFields)
  const last = batches.at(-1)
  return last ? [stockUtils.fillBatchData(item, last, quantity, true, itemFields, batchFields)] : []
}

export type StockUpdateScope = ReturnType<typeof updateStockCntrlr>

/** Changes the stock of several items at once. */
export function updateStockCntrlr(screen: RootState) {
  rootState.goBack = () => go('app.items')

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
      const isTyped = ({ newStockQuantity = -1 }: StockCartLine) => Number(newStockQuantity) >= 0
      return lines.every(isTyped) ? undefined : 'Enter a quantity'
    },

    /** Stock is counted in one unit only. */
    unitsOf: ({ baseUnitId }: StockCartLine) => unitsById([baseUnitId]),

    addItemToUpdtStockList(item: ItemRecord): void {
      const { item_id, name, baseUnitId } = item
      const line = scope.selectedUpdtStockItemList.find((other) => other.item_id === item_id)
      if (line) line.newStockQuantity = (Number(line.newStockQuantity) || 0) + 1
      else if (hasUniqueNumbers(item))
        scope.showAlertPopup(
          'Warning',
          `${name} has serial numbers. Change its stock with "Update Inventory".`,
        )
      else if (!itemDataSvc.getBatchesByItemId(item_id)?.batches.length)
        scope.showAlertPopup('Warning', `${name} does't have any stock`)
      else scope.selectedUpdtStockItemList.push({ item_id, name, baseUnitId, newStockQuantity: 1 })
    },
    deleteStockItemList: (index: number) => void scope.selectedUpdtStockItemList.splice(index, 1),
    clearStockListCart: () => void (scope.selectedUpdtStockItemList = []),

    async submitUpdatedStock(): Promise<void> {
      if (scope.isSending || scope.missing) return
      const isWaste = scope.selectTypeStock === 'Wastage'
      const items = scope.selectedUpdtStockItemList.flatMap(({ item_id, newStockQuantity }) => {
        const item = itemDataSvc.getItemByItemId(item_id)
        return item ? allocationOf(item, Number(newStockQuantity), isWaste) : []
      })
      scope.isSending = true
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
        scope.clearStockListCart()
      } catch (error) {
        scope.handleError(error)
      } finally {
        scope.isSending = false
      }
    },
  })
  return scope
}
