/*
 * Shows reservations across all tables, either those of a chosen period or today's in a timeline.
 * For a period, the ranges on offer are fetched first, then the chosen range or the entered times
 * are sent to the server, and its answer opens in a dialog of its own. The timeline needs no
 * request, as it reads the reservations that the device already has.
 */
import { reservationServerApis, type ListedRange, type ReservationPeriod } from '@/api/reservationServerApis'
import type { Reservation } from '@/documents/table'
import { momentOfShop } from '@/frame/writing/shopDates'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import { reservationDSvc } from './reservationDSvc'
import type { ReservationScreen } from './reservationScreen'

declare module './reservationScreen' {
  interface ReservationScreen extends ReservationPeriods {}
}

/** Reservations of all tables: those of a period, and today's one after the other. */
export interface ReservationPeriods {
  reservationBetween: ReservationPeriod
  /** A listed range, not one that is entered. */
  rangeFormat: boolean
  DateRange: ListedRange[]
  openReservationbetween(): Promise<void>
  closeReservationbetween(): void
  reservationsBetweenthisperiod(): Promise<void>

  data4ReservationBetweenTimePeriod: Reservation[]
  closedetails4ReservationBetweenPeriod(): void

  readonly ReservationInfo: Reservation[]
  timelineOpen(): void
  timelineclose(): void
}

/**
 * A colon occurs in a time but not in a date such as 2026-05-14.
 */
const hasTime = (text: string) => text.includes(':')

/** A range may name days alone: the last one belongs to it. */
export function periodOf(Range: string): ReservationPeriod {
  // '2026-05-14/2026-05-14' runs from 00:00 to 23:59 of that day by the shop's clock. A part that
  // names a time is used as it is.
  const [start = '', end = ''] = Range.split('/')
  return {
    Range,
    starttime: new Date(momentOfShop(hasTime(start) ? start : `${start} 00:00:00`)),
    endtime: new Date(momentOfShop(hasTime(end) ? end : `${end} 23:59:00`)),
  }
}

export function reservationPeriods(scope: ReservationScreen): ReservationPeriods {
  const choice = screenDialog(() => import('@/screens/Reservations/reservationbetween.vue'), scope)
  const found = screenDialog(
    () => import('@/screens/Reservations/details4ReservationBetweenPeriod.vue'),
    scope,
  )
  const timeline = screenDialog(() => import('@/screens/Reservations/timeline.vue'), scope)

  return {
    reservationBetween: {},
    rangeFormat: true,
    DateRange: [],
    async openReservationbetween() {
      try {
        const { date_range } = await reservationServerApis.getDateRangeApi()
        scope.DateRange = date_range
        // Selects the first range in advance; if the list is empty, nothing is selected.
        scope.reservationBetween = { Range: date_range[0]?.date }
        scope.rangeFormat = true
        // Opened only once the ranges have arrived, so a failed request shows the error and no
        // empty choice.
        void choice.open()
      } catch (error) {
        scope.handleError(error)
      }
    },
    closeReservationbetween: () => void choice.close(),
    async reservationsBetweenthisperiod() {
      const { Range, starttime, endtime } = scope.reservationBetween
      // Without a selected range the entered times are used, even in range mode.
      const period = scope.rangeFormat && Range ? periodOf(Range) : { starttime, endtime }
      try {
        const { data } = await reservationServerApis.reservationsBetweenApi(period)
        scope.data4ReservationBetweenTimePeriod = data
        // The choice closes after the answer is there. If the request fails it stays open, with
        // its entries, for another attempt.
        scope.closeReservationbetween()
        void found.open()
      } catch (error) {
        scope.handleError(error)
      }
    },

    data4ReservationBetweenTimePeriod: [],
    closedetails4ReservationBetweenPeriod: () => void found.close(),

    // A getter, so that each read gives the present state and not that of the moment when the
    // screen was opened.
    get ReservationInfo() {
      return reservationDSvc.todaysReservations()
    },
    timelineOpen: () => void timeline.open(),
    timelineclose: () => void timeline.close(),
  }
}
