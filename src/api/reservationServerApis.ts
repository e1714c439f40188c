import type { Reservation } from '@/documents/table'
import { endpoint, restClient } from './restClient'

/** As its form holds it. */
export interface NewReservation {
  /** Chosen from the free ones. */
  table_no?: number
  bookingTime?: Date
  bookingEndTime?: Date
  contactInfo?: string
  Reservation_desc?: string
}

export interface ReservationPeriod {
  /** A listed range: its start and end, joined by "/". */
  Range?: string
  starttime?: Date
  endtime?: Date
}

export interface ListedRange {
  date: string
  label: string
}

export const reservationServerApis = restClient('errorOrText', {
  makeNewReservationApi: endpoint<NewReservation>('POST', 'tableReservations/saveReservationRestApi', {
    once: 'form',
  }),
  /** The reservations that are in the way. */
  selectTable4reservationApi: endpoint<NewReservation, { data: Reservation[] }>(
    'GET',
    'tableReservations/selectTable',
  ),
  reservationsBetweenApi: endpoint<ReservationPeriod, { data: Reservation[] }>(
    'GET',
    'tableReservations/reservationWindowRestApi',
  ),
  /** The shortest time that a table is reserved for, in minutes. */
  ConfigSettings4MinimumReservationDurationApi: endpoint<
    void,
    { MinReservationDurationData: { MinReservationDuration: number | string } }
  >('GET', 'tableReservations/minimumReservationDuration'),
  /** Today's, of all tables. */
  getReservation4TableColorChangeApi: endpoint<void, { data: Reservation[] }>(
    'GET',
    'tableReservations/getReservationDetails4TableColorChange',
  ),
  /** All that there are. */
  getReservationDetailsApi: endpoint<void, Reservation[]>('GET', 'tableReservations/getReservationDetails'),
  deleteReservationApi: endpoint<Pick<Reservation, 'reservation_id'>>(
    'DELETE',
    'tableReservations/deleteReservationRestApi',
  ),
  getDateRangeApi: endpoint<void, { date_range: ListedRange[] }>('GET', 'reports/getDateRangesRestApi'),
})
