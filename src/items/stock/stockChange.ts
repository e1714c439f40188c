/*
 * Books typed stock changes of one item, one stock line at a time. Quantities, comments and units
 * gather in a map by stockKey, from which the texts, the change flag and the requests are drawn.
 * The unit dialog fills the same added and removed arrays, so updateBatchIMEIItemQty sends what
 * was entered there without its being handed back. Stock lines are read from itemDataSvc at each
 * access and never changed here.
 */
import { reactive, shallowReactive } from 'vue'
import { itemsServerApis } from '@/api/itemsServerApis'
import type { Batch } from '@/documents/item'
import type { UniqueUnit } from '@/documents/stock'
import { stillInFront } from '@/frame/dialogs/modals'
import { showPassingNotice } from '@/frame/dialogs/passingNotice'
import { showPopup } from '@/frame/dialogs/popups'
import { createScope, install } from '@/state/scope'
import { itemDataSvc } from '../itemDataSvc'
import type { ItemRecord } from '../itemRecords'
import type { ItemScreen } from '../itemScreen'
import { createUnitEntry } from '../units/unitEntry'
import { withoutNoise } from '@/sharedRules/roundOff'
import { hasUniqueNumbers, isSameUnit } from '@/sharedRules/uniqueUnits'
import { quantityText } from './stockFacts'
import { stockRequests, type LineChange } from './stockRequests'

const belowZero = 'Stock Is Less Than Zero. Do you want to proceed?'
const unitDialog = () => import('@/screens/Common/stockUpdateUniqueForm.vue')

/** Stock below zero may be a slip of the finger. */
async function isMeant({ quantity }: Batch, { NewQuantity = 0 }: LineChange): Promise<boolean> {
  // Asks only when stock is taken off and the result is below zero: 5 in stock with -7 typed gives
  // -2 and asks, while +2 on a line at -5 goes through unasked.
  const isShort = Number(NewQuantity) < 0 && quantity + Number(NewQuantity) < 0
  return !isShort || !!(await showPopup({ title: 'Warning', text: belowZero }))
}

const isLeft = ({ NewQuantity, added, removed }: LineChange): boolean =>
  !!Number(NewQuantity) || added.length + removed.length > 0

/** Changes the stock of an item, line by line. The item's own form around it may be changed, too. */
export function createStockChange(screen: ItemScreen, item: ItemRecord, isFormChanged = () => false) {
  // The map tracks only which lines have an entry. Each entry is made reactive in changeOf, so
  // typing in one still updates isChanged.
  const changes = shallowReactive(new Map<string, LineChange>())

  const scope = install(createScope(screen), {
    /** As it is stored now: its own form may have been saved since. */
    get item(): ItemRecord {
      return itemDataSvc.getItemByItemId(item.item_id) ?? item
    },
    hasUnits: hasUniqueNumbers(item),
    isSending: false,

    get isChanged(): boolean {
      return [...changes.values()].some(isLeft)
    },
    get lines(): readonly Batch[] {
      return itemDataSvc.getBatchesByItemId(item.item_id)?.batches ?? []
    },

    changeOf({ stockKey }: Batch): LineChange {
      // The first call for a line stores a blank change, and later calls return that same object.
      // Form, stockText and unit dialog must share it, or typed input would be lost.
      const change = changes.get(stockKey) ?? reactive<LineChange>({ comment: '', added: [], removed: [] })
      changes.set(stockKey, change)
      return change
    },

    /** "49 pcs", and with a typed change what it will be: "49 pcs → 97 pcs". */
    stockText(line: Batch): string {
      // The new stock may be here before the answer.
      const added = scope.isSending ? 0 : Number(scope.changeOf(line).NewQuantity)
      const quantities = added ? [line.quantity, withoutNoise(line.quantity + added)] : [line.quantity]
      return quantities.map((quantity) => quantityText(item, quantity)).join(' → ')
    },

    /** The dialogs stay open while anything that was typed is left to be sent, on whichever line. */
    async updateBatchIMEIItemQty(line: Batch): Promise<void> {
      if (scope.isSending) return
      // Set before the first await, so a second call is turned away even while the popup is open.
      // That is why a refusal has to reset it.
      scope.isSending = true
      const change = scope.changeOf(line)
      if (!(await isMeant(line, change))) {
        scope.isSending = false
        return
      }
      const isInFront = stillInFront()
      // An item with numbered units gives up to two requests, removals first, with an empty list
      // left out. Other items give exactly one.
      const requests = stockRequests(item, line, change)
      const replies: string[] = []
      for (const request of requests) {
        try {
          replies.push((await itemsServerApis.saveInventoryApi(request)).message)
          // Emptied after each success, so a retry does not send these units again: if 2 go out
          // and the 3 coming in fail, only the 3 are left. Setting the length keeps the array that
          // the unit dialog holds.
          if (request.uniqueDetails) change[request.newQuantity! < 0 ? 'removed' : 'added'].length = 0
        } catch (error) {
          screen.handleError(error)
        }
      }
      scope.isSending = false
      // After a failure the quantity and comment stay as typed, and the dialogs stay open.
      if (!requests.length || replies.length < requests.length) return
      Object.assign(change, { NewQuantity: undefined, comment: '' })
      // Must follow the reset above, or this line's own quantity would still count as a change.
      const isDone = !isFormChanged() && !scope.isChanged
      if (isDone && isInFront()) screen.closeModals(replies.at(-1))
      else showPassingNotice(replies.at(-1)!)
    },

    openStockUpdateIMEINumberModal(line: Batch): Promise<void> {
      const entry = createUnitChange(screen, item, line.stockKey, scope.changeOf(line))
      return screen.openDialog(unitDialog, entry)
    },
  })
  return scope
}

export type UnitChange = ReturnType<typeof createUnitChange>

/** Which units of a stock line come in and which go out. */
function createUnitChange(
  screen: ItemScreen,
  item: ItemRecord,
  stockKey: string,
  { added, removed }: LineChange,
) {
  const batches = () => itemDataSvc.getBatchesByItemId(item.item_id)?.batches ?? []
  const held = batches().flatMap(({ uniqueDetails = [] }) => uniqueDetails)
  // Entered units land directly in the line's added list. Held covers all stock lines of the item,
  // so a number found on another line is refused, too.
  const entry = createUnitEntry(screen, { item, units: added, held }, () => screen.closeDialog(unitDialog))
  return install(entry, {
    removed,
    get kept(): UniqueUnit[] {
      const units = batches().find((batch) => batch.stockKey === stockKey)?.uniqueDetails ?? []
      return units.filter((unit) => !removed.some((gone) => isSameUnit(gone, unit)))
    },
    updateStockRemoveIMEI: (unit: UniqueUnit) => void removed.push(unit),
    removeIMEINumberFromRemovedList: (unit: UniqueUnit) => void removed.splice(removed.indexOf(unit), 1),
  })
}
