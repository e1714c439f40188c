/*
 * Puts together the screen that shows a card for each table with its number of reservations today.
 * The toolkit and three groups of reservation functions are installed on one shared scope, and the
 * search is added on top. Cards and search results are computed from the data services, so they
 * follow changes there without being reloaded.
 */
import { computed } from 'vue'
import { hasRight } from '@/documents/entitlements'
import type { Reservation } from '@/documents/table'
import { installCommonToolkit } from '@/frame/commonToolkit'
import type { RootState } from '@/state/rootState'
import { install, installAll } from '@/state/scope'
import { restaurantDataSvc } from '../tables/restaurantDataSvc'
import { newReservations } from './newReservation'
import { reservationDSvc } from './reservationDSvc'
import { reservationPeriods } from './reservationPeriod'
import type { ReservationScreen } from './reservationScreen'
import { tableReservations } from './tableReservations'

export type ReservationScope = ReturnType<typeof ReservationCntrlr>

/** A card of the screen. */
export interface ReservableTable {
  table_no: number
  noOfreservations: number
}

/** The tables with today's reservations. */
export function ReservationCntrlr(screen: RootState) {
  const common = installAll<ReservationScreen>(installCommonToolkit(screen), [
    tableReservations,
    newReservations,
    reservationPeriods,
  ])

  const today = computed(() => reservationDSvc.todaysReservations())
  // `map` makes a new array, so sorting leaves the list of the data service in its order.
  const tables = computed((): ReservableTable[] =>
    restaurantDataSvc
      .gettablesData()
      .map(({ table_no }) => ({
        table_no,
        noOfreservations: today.value.filter((reservation) => reservation.table_no === table_no).length,
      }))
      .sort((one, other) => one.table_no - other.table_no),
  )
  // `scope` is assigned further down. That works because a computed value runs only when it is
  // first read.
  const text = computed(() => scope.searchReservPhNo.trim().toLowerCase())
  // An empty search text matches every contact, so whoever reads this has to check `text` first.
  const found = computed((): Reservation[] =>
    today.value.filter(({ customer_contact_info }) =>
      customer_contact_info.toLowerCase().includes(text.value),
    ),
  )

  const scope = install(common, {
    /** A part of the contact that a guest left for today; where nobody did, the number of a table. */
    searchReservPhNo: '',
    get tablesData(): ReservableTable[] {
      if (!text.value) return tables.value
      // The whole number has to match: '1' finds table 1 but not table 12.
      if (!found.value.length) return tables.value.filter(({ table_no }) => String(table_no) === text.value)
      const numbers = new Set(found.value.map(({ table_no }) => table_no))
      return tables.value.filter(({ table_no }) => numbers.has(table_no))
    },
    // Opens a reservation only if it is the single match; with several, the cards stay for the
    // user to choose from.
    openFound() {
      const [reservation, ...others] = found.value
      if (text.value && reservation && !others.length) scope.goForReservationOrder(reservation)
    },
    get mayReserve() {
      return hasRight(scope.userEntitlements, 'tableReservations')
    },
  })
  return scope
}
