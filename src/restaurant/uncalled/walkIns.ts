/*
 * Begins an order for guests who come without a booking. `createNewOrder` notes the table and asks
 * the server for reservations against it, which decides between a warning and the order form. A
 * confirmed warning leads to that same form, and `takeWalkIn` hands what `walkIn` has gathered to
 * `serveTable`.
 */
import { restaurantServerApis } from '@/api/restaurantServerApis'
import type { Reservation } from '@/documents/table'
import { go } from '@/frame/navigation/navigation'
import { showPopup } from '@/frame/dialogs/popups'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import { serveTable } from '../takeorder/servedOrder'
import type { ReservationScreen } from '../reservations/reservationScreen'

/** Guests who just come, to a table that may be reserved. */
export interface WalkIns {
  /** Of the order that begins for them. */
  walkIn: { table_no: number; guests?: number; order_desc: string }
  /** What stands against it. */
  makeNewOrderErrData: Reservation[]

  /** Begins it, or first says until when the table is reserved. */
  createNewOrder(table_no: number): Promise<void>
  makeNewOrderErrMsgModalclose(): void
  confirmAlreadyReserved(): Promise<void>
  closeInfo(): void
  takeWalkIn(): void
}

export function walkIns(scope: ReservationScreen & WalkIns): WalkIns {
  const warning = screenDialog(() => import('@/screens/uncalled/makeNewOrderErrMsg.vue'), scope)
  const form = screenDialog(() => import('@/screens/uncalled/takeNewOrder.vue'), scope)

  return {
    walkIn: { table_no: 0, order_desc: '' },
    makeNewOrderErrData: [],

    async createNewOrder(table_no) {
      // A new object drops the guests and description left from an earlier table.
      scope.walkIn = { table_no, order_desc: '' }
      const header = { table_no, order_no: '', guests: '', reservation_id: '', order_desc: '' } as const
      try {
        const { data } = await restaurantServerApis.checkAlreadyReservedApi(header)
        // Stored before a dialog opens, so the warning finds its reservations in place. An empty
        // list leads to the form, one reservation or more to the warning.
        scope.makeNewOrderErrData = data
        await (data.length ? warning : form).open()
      } catch (error) {
        scope.handleError(error)
      }
    },
    makeNewOrderErrMsgModalclose: () => void warning.close(),

    async confirmAlreadyReserved() {
      const question = 'Do you want Occupy Reserved Table?'
      const isTaken = await showPopup({ title: 'Procede To Order', text: question })
      // The warning closes on either answer; only a yes goes on to the form, with the table number
      // still in `walkIn`.
      scope.makeNewOrderErrMsgModalclose()
      if (isTaken) await form.open()
    },
    closeInfo: () => void go('app.restaurant'),
    takeWalkIn() {
      // With table 7 and 4 guests, `currentTableNo` becomes 7, while `currentTableOrder` gets the
      // guests and the description without the table number.
      const { table_no, ...currentTableOrder } = scope.walkIn
      const opening = { currentTableNo: table_no, currentTableOrder, newOrder4table: true }
      void serveTable({ ...opening, goBacktoreservationmain: true })
    },
  }
}
