import { shopClock } from '@/frame/writing/shopClock'
import { applyChange, createLiveCollection, emptyCollection } from '@/databases/liveCollection'
import { pouchChangesEventHelper } from '@/databases/pouchChangesEventHelper'
import type { StoredDocument } from '@/documents/storedDocument'
import type { Reservation } from '@/documents/table'
import { getEndOfDayDateFormat, momentOfShop } from '@/frame/writing/shopDates'
import { startOfToday } from '@/frame/writing/today'

type ReservationDoc = Reservation & StoredDocument

const reservations = createLiveCollection<ReservationDoc>()

/** A time that nobody can read has passed. */
export const isOver = ({ booking_end_time }: Reservation): boolean =>
  !(momentOfShop(booking_end_time) > shopClock.now())

/** First and last moment of the day that the shop's clock shows. */
function today(): [start: number, end: number] {
  const start = startOfToday()
  return [start, getEndOfDayDateFormat(start)!]
}

const day = 24 * 60 * 60 * 1000

const byTime = (one: Reservation, other: Reservation) =>
  momentOfShop(one.book_time) - momentOfShop(other.book_time)

export const reservationDSvc = {
  /** For callers to come: every reservation that the device knows. */
  getallReservationData: () => reservations.collection,

  /** From this morning on, the earliest first. */
  reservationsAhead(): Reservation[] {
    const [start] = today()
    // Years of them: the shop's time is looked up only for those that come near.
    return reservations.collection
      .filter(({ booking_end_time }) => Date.parse(booking_end_time) > start - day)
      .filter(({ booking_end_time }) => momentOfShop(booking_end_time) > start)
      .sort(byTime)
  },

  todaysReservations(): Reservation[] {
    const [, end] = today()
    return reservationDSvc.reservationsAhead().filter(({ book_time }) => momentOfShop(book_time) <= end)
  },
}

export function startReservationDSvc(): void {
  pouchChangesEventHelper.listenToPouchDbChangesEvents<ReservationDoc>({
    dbSufix: 'maindb',
    view: 'all_reservations_data/all_reservations_data',
    handlePouchChangesEvent: (change) => applyChange(change, reservations),
    forgetDocuments: () => emptyCollection(reservations),
  })
}
