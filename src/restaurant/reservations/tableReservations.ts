/*
 * Shows today's reservations of one table, the details of one of them with its orders, and the
 * start of an order for it. Opening the list puts the table number on the scope, and opening the
 * details puts the reservation there; the getters work from these two and read the data services
 * anew each time. The members that serve an order take the table from the clicked reservation, so
 * goForReservationOrder has to run before processThisOrder and NewOrder.
 */
import { reservationServerApis } from '@/api/reservationServerApis'
import type { Reservation } from '@/documents/table'
import { go } from '@/frame/navigation/navigation'
import { showPopup } from '@/frame/dialogs/popups'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import { restaurantDataSvc } from '../tables/restaurantDataSvc'
import { askToCancelOrder } from '../tables/tableOrders'
import type { OrderRecord, TableRecord } from '../tables/tableRecord'
import { serveTable } from '../takeorder/servedOrder'
import { isOver, reservationDSvc } from './reservationDSvc'
import type { ReservationScreen } from './reservationScreen'

declare module './reservationScreen' {
  interface ReservationScreen extends TableReservations {}
}

/** What a table's guests have booked for today, and the orders that they are served with. */
export interface TableReservations {
  /** The table whose reservations are open. */
  tableNo?: number
  readonly reservationsOfTable: Reservation[]
  checkReservation4table(table: Pick<TableRecord, 'table_no'>): void
  checkReservation4tableclose(): void
  deleteReservationFrmTimeLine(reservation_id: string): Promise<void>

  reservation_detailsOfClicked?: Reservation
  /** The guests may still come. */
  showReserveOrderButton: boolean
  readonly ordersOfReservation: OrderRecord[]
  goForReservationOrder(reservation: Reservation): void
  detailsOfThisreservationclose(): void
  deleteOrdersOfTable(table_no: number, order_no: number): Promise<void>
  processThisOrder(order: OrderRecord): void

  /** Of the order that begins for the reservation. */
  TableStruct1: { guests?: number; order_desc: string }
  reservations4thisReservId(): void
  takeReservationOrderClose(): void
  NewOrder(): void
}

export function tableReservations(scope: ReservationScreen): TableReservations {
  const ofTable = screenDialog(() => import('@/screens/Reservations/checkReservation4table.vue'), scope)
  const details = screenDialog(() => import('@/screens/Reservations/detailsOfThisreservation.vue'), scope)
  const newOrder = screenDialog(
    () => import('@/screens/Reservations/takeReservationOrderFrmTimeline.vue'),
    scope,
  )

  return {
    get reservationsOfTable() {
      return reservationDSvc.todaysReservations().filter(({ table_no }) => table_no === scope.tableNo)
    },
    checkReservation4table({ table_no }) {
      // Set before the dialog opens, because reservationsOfTable filters by it.
      scope.tableNo = table_no
      void ofTable.open()
    },
    checkReservation4tableclose: () => void ofTable.close(),

    async deleteReservationFrmTimeLine(reservation_id) {
      const question = 'Do yo want to Proceed?'
      if (!(await showPopup({ title: 'Deleting reservation', text: question }))) return
      // The list is not edited here, as reservationsOfTable reads whatever reservationDSvc holds.
      // A failure goes to handleError, so the caller's promise resolves either way.
      await reservationServerApis.deleteReservationApi({ reservation_id }).catch(scope.handleError)
    },

    showReserveOrderButton: false,
    /** "0" stands for none. */
    get ordersOfReservation() {
      const reservation = scope.reservation_detailsOfClicked
      if (!reservation || reservation.reservation_id === '0') return []
      // A table that is not in the list, or one without orders, gives an empty list.
      const { orders = [] } = restaurantDataSvc.getTable(reservation.table_no) ?? {}
      // The reservation's id is text and the order's may be a number, so 12 has to become "12"
      // before they are compared.
      return orders.filter(({ reservation_id }) => String(reservation_id) === reservation.reservation_id)
    },
    goForReservationOrder(reservation) {
      scope.reservation_detailsOfClicked = reservation
      // Settled at the moment of the click; it is not worked out again while the details stay
      // open.
      scope.showReserveOrderButton = !isOver(reservation)
      scope.checkReservation4tableclose()
      void details.open()
    },
    detailsOfThisreservationclose: () => void details.close(),

    /** An order with all its kitchen tickets is asked about, as it is on the floor. */
    async deleteOrdersOfTable(table_no, order_no) {
      // A refusal ends it before the server is asked.
      if (!(await askToCancelOrder(table_no, order_no))) return
      await restaurantDataSvc.deleteOrdersOfTable(table_no, order_no).catch(scope.handleError)
    },
    // Unlike the member of this name in tableOrders, it takes the order alone. Without a clicked
    // reservation, reading its table throws.
    processThisOrder: (currentTableOrder) =>
      void serveTable({
        currentTableNo: scope.reservation_detailsOfClicked!.table_no,
        currentTableOrder,
      }),

    TableStruct1: { order_desc: '' },
    reservations4thisReservId: () => void newOrder.open(),
    takeReservationOrderClose: () => void go('app.restaurant'),
    NewOrder() {
      const { table_no, reservation_id } = scope.reservation_detailsOfClicked!
      // The reservation's id goes into the order because ordersOfReservation finds orders by it.
      // With 4 guests and reservation "12", the order begins as { order_desc: '', guests: 4,
      // reservation_id: '12' }.
      void serveTable({
        currentTableNo: table_no,
        currentTableOrder: { ...scope.TableStruct1, reservation_id },
        newOrder4table: true,
        goBacktoreservationmain: true,
      })
    },
  }
}
