/*
 * Handles the requests about table reservations: booking a table, deleting a booking and listing
 * bookings for a period. The lookups end in reservationsIn, with a period that is today,
 * everything, or made from the request and the shop's settings; where one table is meant, its
 * number is compared afterwards. Booking and deletion change maindb first and then call
 * listOnTables, so that call works on the new state. Times are compared and stored as shop-local
 * texts, which is why nearly every handler reads the settings first.
 */
import { findTable } from '../carts/tableOrders'
import { Refusal } from '../failures'
import {
  always,
  askedPeriod,
  listOnTables,
  reservationsIn,
  shortestReservation,
  today,
  type StoredReservation,
} from '../reservations'
import { readSettings } from '../settings'
import type { Handler, Handlers } from './request'
import { localTime } from '../shopTime'

interface ReservationRequest {
  table_no?: number | string
  bookingTime?: string
  bookingEndTime?: string
  contactInfo?: string | number
  Reservation_desc?: string
}

const ofToday: Handler = async ({ shop }) => ({
  data: await reservationsIn(shop, today(await readSettings(shop))),
})

export const tableReservations: Handlers = {
  async 'tableReservations/saveReservationRestApi'({ shop, params }) {
    const { table_no, bookingTime, bookingEndTime, contactInfo, Reservation_desc } =
      params as ReservationRequest
    const settings = await readSettings(shop)
    const table = await findTable(shop, table_no)
    const period = askedPeriod(bookingTime, bookingEndTime, settings)
    // The period is searched across all tables, so the table is picked out here. The number comes
    // from the table that was found, since the request may carry it as text and the comparison is
    // strict.
    const taken = (await reservationsIn(shop, period)).find((other) => other.table_no === table.table_no)
    if (taken) {
      const { book_time, booking_end_time } = taken
      throw new Refusal(`Table ${table.table_no} is reserved from ${book_time} to ${booking_end_time}`)
    }
    // The number is drawn after the clash check, so a refused booking uses none up. Nothing is
    // awaited from here to the save, so no other request of this process gets in between.
    const reservation_id = String(shop.registers.nextNumber('reservation'))
    const reservation: StoredReservation = {
      _id: `reservation_${reservation_id}`,
      reservation_id,
      table_no: table.table_no,
      book_time: period.from,
      booking_end_time: period.until,
      booking_call_time: localTime(Date.now(), settings),
      customer_contact_info: String(contactInfo ?? ''),
      Description: String(Reservation_desc ?? ''),
    }
    shop.maindb.save(reservation)
    await listOnTables(shop, settings)
    return { message: 'Table reserved' }
  },

  /** Those that are in the way. */
  async 'tableReservations/selectTable'({ shop, params }) {
    const { bookingTime, bookingEndTime } = params as ReservationRequest
    return {
      data: await reservationsIn(shop, askedPeriod(bookingTime, bookingEndTime, await readSettings(shop))),
    }
  },

  async 'tableReservations/minimumReservationDuration'({ shop }) {
    const MinReservationDuration = shortestReservation(await readSettings(shop))
    return { MinReservationDurationData: { MinReservationDuration } }
  },

  async 'tableReservations/checkReservation4tableRestApi'({ shop, params }) {
    // A missing or unreadable number becomes NaN, which equals no table, so the answer is an empty
    // list.
    const table_no = Number((params as { tableNo?: string }).tableNo)
    const reservations = await reservationsIn(shop, today(await readSettings(shop)))
    return reservations.filter((reservation) => reservation.table_no === table_no)
  },

  /** Guests who sit down now stay for a while. */
  async 'tableReservations/checkAlreadyReservedRestApi'({ shop, params }) {
    const { table_no, reservation_id } = params as { table_no?: string; reservation_id?: string }
    const settings = await readSettings(shop)
    const now = Date.now()
    // Minutes become milliseconds: 90 gives 5,400,000. A setting that is no number gives NaN,
    // which counts as 0.
    const stay = Number(settings.maxCustomerOnTableTime.value) * 60_000 || 0
    // The extra second keeps the period from being empty when the stay is 0.
    const period = {
      from: localTime(now, settings),
      until: localTime(now + stay + 1000, settings),
    }
    // The guests' own reservation is not in their way. Without a reservation_id nothing is left
    // out.
    const data = (await reservationsIn(shop, period)).filter(
      (other) => other.table_no === Number(table_no) && other.reservation_id !== reservation_id,
    )
    return { data }
  },

  'tableReservations/getReservationDetails4TableColorChange': ofToday,
  'tableReservations/getReservationDetails': ({ shop }) => reservationsIn(shop, always),

  async 'tableReservations/reservationWindowRestApi'({ shop, params }) {
    const settings = await readSettings(shop)
    const { starttime, endtime } = params as { starttime?: string; endtime?: string }
    // An absent or unreadable time leaves that side of the window open.
    const local = (text: string | undefined, otherwise: string) => {
      const time = Date.parse(text ?? '')
      return Number.isFinite(time) ? localTime(time, settings) : otherwise
    }
    return {
      data: await reservationsIn(shop, {
        from: local(starttime, always.from),
        until: local(endtime, always.until),
      }),
    }
  },

  async 'tableReservations/deleteReservationRestApi'({ shop, params }) {
    const id = `reservation_${(params as { reservation_id?: string }).reservation_id}`
    // Looking first lets a second deletion of the same reservation be refused.
    if (!(await shop.maindb.get(id))) throw new Refusal('This reservation is deleted already')
    shop.maindb.remove(id)
    await listOnTables(shop, await readSettings(shop))
    return { message: 'Reservation deleted' }
  },
}
