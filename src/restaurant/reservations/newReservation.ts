/*
 * Holds the form in which a table is booked, together with its dialogs. The start is entered first
 * and proposes an end; the server then names the tables that are taken in that time, one of the
 * others is chosen, and the booking is sent. All steps share `newReservation` on the scope, which
 * is emptied when the form closes. Errors of the server go to the common handler and leave the
 * form as it was.
 */
import { reservationServerApis, type NewReservation } from '@/api/reservationServerApis'
import { shopClock } from '@/frame/writing/shopClock'
import type { Reservation } from '@/documents/table'
import { stillInFront } from '@/frame/dialogs/modals'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import { rootState } from '@/state/rootState'
import { restaurantDataSvc } from '../tables/restaurantDataSvc'
import { reservationDSvc } from './reservationDSvc'
import type { ReservationScreen } from './reservationScreen'

/**
 * Merges these members into the type of the shared scope, so that the other parts of the screen
 * can use them.
 */
declare module './reservationScreen' {
  interface ReservationScreen extends NewReservations {}
}

/** A table is booked for a time in which it is free. */
export interface NewReservations {
  readonly reservationsAhead: Reservation[]
  reserveTable(): void
  closeReservationTableDetails(): void

  newReservation: NewReservation
  /** What is wrong with a time that was entered. */
  readonly pastTime: boolean
  readonly endTimeComplaint?: string
  makeNewReservationOpen(): void
  makeNewReservationclose(): void
  /** The end follows the start, by the shortest time that the shop reserves a table for. */
  setEndTime(start: Date | undefined): void

  tablesAvailable4Reservation: number[]
  selectTable4reservation(): Promise<void>
  tablesAvailable4reservatioclose(): void
  tableChoosen4Reservation(table_no: number): void

  isReserving: boolean
  makeNewReservation(): Promise<void>
}

const minute = 60_000

/**
 * A setting that is missing or not a number counts as 0, which means no shortest time.
 */
const shortest = () =>
  Number(rootState.mergedConfigurationsData?.tableReservations.MinReservationDuration) || 0

/** Fields hold whole minutes: the present one has not passed. */
const thisMinute = () => new Date(Math.floor(shopClock.now() / minute) * minute)

export function newReservations(scope: ReservationScreen): NewReservations {
  const list = screenDialog(() => import('@/screens/Reservations/reservationDetails.vue'), scope)
  const form = screenDialog(() => import('@/screens/Reservations/makeNewReservation.vue'), scope)
  const freeTables = screenDialog(
    () => import('@/screens/Reservations/tablesAvailable4reservation.vue'),
    scope,
  )

  return {
    get reservationsAhead() {
      return reservationDSvc.reservationsAhead()
    },
    reserveTable: () => void list.open(),
    closeReservationTableDetails: () => void list.close(),

    newReservation: {},
    get pastTime() {
      const { bookingTime } = scope.newReservation
      // A start within the present minute is still allowed, and an empty one is not past.
      return !!bookingTime && bookingTime < thisMinute()
    },
    get endTimeComplaint() {
      const { bookingTime, bookingEndTime } = scope.newReservation
      // An unfinished entry is no complaint.
      if (!bookingTime || !bookingEndTime) return undefined
      if (bookingEndTime <= bookingTime) return 'The end must be after the start'
      // With a shortest time of 30 minutes, 10:00 to 10:15 is too short and 10:00 to 10:30 is just
      // long enough.
      const isShort = bookingEndTime.valueOf() - bookingTime.valueOf() < shortest() * minute
      return isShort ? `A table is reserved for at least ${shortest()} minutes` : undefined
    },
    makeNewReservationOpen() {
      // Fills in both fields: the start with the present minute, the end through the rule for the
      // shortest time.
      scope.setEndTime(thisMinute())
      void form.open()
    },
    makeNewReservationclose() {
      scope.newReservation = {}
      void form.close()
    },
    setEndTime(bookingTime) {
      // Must come before the check below, because `pastTime` reads the start from the scope. A
      // start that is empty or past is stored too, but the end then stays as it was.
      scope.newReservation.bookingTime = bookingTime
      if (!bookingTime || scope.pastTime) return
      scope.newReservation.bookingEndTime = new Date(bookingTime.valueOf() + shortest() * minute)
    },

    tablesAvailable4Reservation: [],
    async selectTable4reservation() {
      // Taken before the request, so that the check after it can tell whether this dialog is still
      // the one in front.
      const isInFront = stillInFront()
      try {
        const { data } = await reservationServerApis.selectTable4reservationApi(scope.newReservation)
        // If the user has moved on meanwhile, no list of tables pops up over something else.
        if (!isInFront()) return
        // The server answers with the reservations in the way; the free tables are all those that
        // they do not name.
        const taken = new Set(data.map(({ table_no }) => table_no))
        const numbers = restaurantDataSvc.gettablesData().map(({ table_no }) => table_no)
        scope.tablesAvailable4Reservation = numbers.filter((table_no) => !taken.has(table_no))
        void freeTables.open()
      } catch (error) {
        scope.handleError(error)
      }
    },
    tablesAvailable4reservatioclose: () => void freeTables.close(),
    tableChoosen4Reservation(table_no) {
      scope.newReservation.table_no = table_no
      scope.tablesAvailable4reservatioclose()
    },

    isReserving: false,
    async makeNewReservation() {
      // A second tap while the first request is under way would send the booking twice.
      if (scope.isReserving) return
      scope.isReserving = true
      const isInFront = stillInFront()
      try {
        await reservationServerApis.makeNewReservationApi(scope.newReservation)
        // Reached only if the server accepted the booking. After a refusal the entries stay, so
        // that another table or time can be tried.
        if (isInFront()) scope.makeNewReservationclose()
      } catch (error) {
        scope.handleError(error)
      } finally {
        // Also after a failure, or the form could not be sent again.
        scope.isReserving = false
      }
    },
  }
}
