/*
 * Splits a table's bill by moving units between its ticket lines and a second set of lines kept by
 * item. Both sides are changed in place, so a unit is on one side or the other until the two are
 * sent together. `showSplit` comes first: it gets the table's items and empties the moved set.
 */
import { takeOrderServerApis, type SplitLine, type TicketLine } from '@/api/takeOrderServerApis'
import { go } from '@/frame/navigation/navigation'
import { showPopup } from '@/frame/dialogs/popups'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import { orderKey, servedOrder } from '../takeorder/servedOrder'
import type { TakeOrderScreen } from '../takeorder/takeOrderScreen'

/** Some of the guests pay for themselves: their dishes move to an order of their own, unit by unit. */
export interface SplitBillMembers {
  /** What stays, ticket by ticket: the very lines of `kotsData`. */
  readonly orderditems: TicketLine[][]
  /** What moves, by item. */
  item4split: Record<number, SplitLine>

  /** Opens the bill in parts. */
  showSplit(): Promise<void>
  closesplit(): void
  getfrmSplit(line: TicketLine, indx: number, index: number): void
  addBackToMainSplit(item_id: number): void
  CompleteSplitconfirm(): Promise<void>
  splitBill(): Promise<void>
}

/**
 * Serves as the filter of `JSON.stringify`: other fields of a ticket line are left out of the bill
 * that stays.
 */
const lineFields = ['item_id', 'name', 'item_unit_price', 'quantity_purchased']

/** One unit, or what is left of it: half portions move as a whole. */
function moveUnit(from: TicketLine, to: TicketLine): void {
  // From a quantity of 2.5, three calls move 1, 1 and 0.5; a fourth moves 0.
  const unit = Math.min(from.quantity_purchased, 1)
  from.quantity_purchased -= unit
  to.quantity_purchased += unit
}

export function splitBill(scope: TakeOrderScreen & SplitBillMembers): SplitBillMembers {
  const dialog = screenDialog(() => import('@/screens/uncalled/split.vue'), scope)

  return {
    get orderditems() {
      return scope.kotsData.map(({ doc }) => doc.sales_items)
    },
    item4split: {},

    async showSplit() {
      await scope.getItemsForTableOrder()
      scope.item4split = {}
      await dialog.open()
    },
    closesplit: () => void dialog.close(),

    getfrmSplit(line, indx, index) {
      const { item_id, name, item_unit_price } = line
      // An entry that was emptied by `addBackToMainSplit` is begun anew like a missing one, and so
      // records the position of the line now taken from.
      if (!scope.item4split[item_id]?.quantity_purchased)
        scope.item4split[item_id] = { index, indx, item_id, name, item_unit_price, quantity_purchased: 0 }
      moveUnit(line, scope.item4split[item_id])
    },
    addBackToMainSplit(item_id) {
      const moved = scope.item4split[item_id]!
      // `index` finds the ticket and `indx` the line in it, which holds only while `kotsData`
      // keeps its order.
      moveUnit(moved, scope.orderditems[moved.index]![moved.indx]!)
    },

    async CompleteSplitconfirm() {
      if (!(await showPopup({ title: 'split Bill', text: 'split Bill?' }))) return
      // Not awaited, but `splitBill` reads the order's key and guests before its first await, thus
      // before `go` is called, and it handles a failed request itself.
      void scope.splitBill()
      await go('app.restaurant')
    },
    async splitBill() {
      const { table_no, order_no } = orderKey()
      const { guests, reservation_id } = servedOrder()
      try {
        await takeOrderServerApis.splitBillApi({
          tableno4split: table_no,
          order_no4split: order_no,
          guest_no: guests,
          reservation: reservation_id,
          order_desc: 'splitBill',
          mainSplitBill: JSON.stringify(scope.orderditems, lineFields),
          newSplitBill: scope.item4split,
        })
      } catch (error) {
        scope.handleError(error)
      }
    },
  }
}
