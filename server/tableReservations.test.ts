// @vitest-environment node
import { expect, it } from 'vitest'
import type { Reservation, Table } from '@/documents/table'
import { storedDocument } from './testing'
import { useTestShop } from './useTestShop'

/**
 * Books tables through the server's HTTP calls and checks which periods collide, what the queries
 * report and what the table document stores. A reservation is made for a span of time, found again
 * by period or table, and finally removed or named by an order when its guests sit down. The last
 * test uses the same shop setup for hotel rooms and bookings, which are stored under prefixed
 * keys.
 */
const { shop, admin: host } = useTestShop({ appType: 'restaurant' })

const minute = 60_000
const iso = (time: number) => new Date(time).toISOString()
const message = (text: string) => ({ status: 400, body: { message: expect.stringContaining(text) } })

/**
 * Hands back the body alone, without looking at the status; the default type fits the queries that
 * wrap their list in `data`.
 */
const get = async <T = { data: Reservation[] }>(key: string, query?: object) =>
  (await host.call<T>('GET', `tableReservations/${key}`, query)).body

/** Minutes from the given moment on. */
const reserve = (table_no: number, from: number, until: number, now: number) =>
  host.call('POST', 'tableReservations/saveReservationRestApi', {
    table_no,
    bookingTime: iso(now + from * minute),
    bookingEndTime: iso(now + until * minute),
    contactInfo: '9800000003',
    Reservation_desc: 'Birthday',
  })

it('reserves a table for one party at a time; the next may come when it leaves', async () => {
  // A fixed moment with its offset. Requests carry it in UTC, as 14:30, while messages and stored
  // times must show the local 20:00.
  const eight = Date.parse('2031-05-14T20:00:00+05:30')
  // An empty table number asks about all tables. The result is the numbers of those reserved at
  // some time within the period.
  const numbers = async (from: number, until: number) => {
    const query = {
      table_no: '',
      bookingTime: iso(eight + from * minute),
      bookingEndTime: iso(eight + until * minute),
    }
    return (await get('selectTable', query)).data.map(({ table_no }) => table_no)
  }
  expect(await reserve(3, 0, 60, eight)).toMatchObject({ status: 200 })
  // Against the stored 20:00 to 21:00, the first three overlap its end, enclose it and lie inside
  // it. The other two start when it ends, so only their length is wrong: 0 minutes, and 29 where
  // 30 are needed.
  for (const [from, until, answer] of [
    [30, 90, 'is reserved from 2031-05-14 20:00:00 to 2031-05-14 21:00:00'],
    [-60, 120, 'is reserved'],
    [10, 50, 'is reserved'],
    [60, 60, 'ends after it begins'],
    [60, 89, 'at least 30 minutes'],
  ] as const) {
    expect(await reserve(3, from, until, eight)).toMatchObject(message(answer))
  }
  expect(await reserve(999, 0, 60, eight)).toMatchObject(message('no table 999'))
  expect(await reserve(4, 30, 90, eight)).toMatchObject({ status: 200 })
  // Starts exactly when the first party leaves, and with 30 minutes is as short as allowed. The
  // next call tests the other edge, ending at the moment the first begins.
  expect(await reserve(3, 60, 90, eight)).toMatchObject({ status: 200 })
  expect(await reserve(3, -30, 0, eight)).toMatchObject({ status: 200 })
  // Touching is not overlapping here either: the party leaving at 20:00 and table 4 from 20:30 are
  // not counted. Half an hour later table 4 joins in.
  expect(await numbers(0, 30)).toEqual([3])
  expect(await numbers(30, 60)).toEqual([3, 4])

  const period = { starttime: iso(eight), endtime: iso(eight + 30 * minute) }
  const { data } = await get('reservationWindowRestApi', period)
  expect(data).toMatchObject([
    {
      reservation_id: expect.stringMatching(/^\d+$/),
      table_no: 3,
      book_time: '2031-05-14 20:00:00',
      booking_end_time: '2031-05-14 21:00:00',
      customer_contact_info: '9800000003',
      Description: 'Birthday',
    },
  ])
  expect(await host.call('POST', 'tables/deleteTableApiRestApi', { table_no: 3 })).toMatchObject(
    message('reservations ahead'),
  )
  const { reservation_id } = data[0]!
  const remove = () => host.call('DELETE', 'tableReservations/deleteReservationRestApi', { reservation_id })
  expect(await remove()).toMatchObject({ status: 200 })
  // The id is used up, so removing it again is an error and not a silent success.
  expect(await remove()).toMatchObject({ status: 400 })
  expect(await numbers(0, 30)).toEqual([])
})

it('says what stands against guests who sit down now, other than their own reservation', async () => {
  // The real clock, because the check for guests sitting down now takes no time from the caller.
  // The reservation began five minutes ago, so it is running.
  const now = Date.now()
  expect(await reserve(6, -5, 40, now)).toMatchObject({ status: 200 })
  const ahead = { table_no: '6', order_no: '', guests: '', order_desc: '' }
  const { data } = await get('checkAlreadyReservedRestApi', { ...ahead, reservation_id: '' })
  expect(data).toHaveLength(1)
  const { reservation_id } = data[0]!
  // Naming their own reservation takes it out of the answer, so the guests it was made for are not
  // held up by it.
  expect(await get('checkAlreadyReservedRestApi', { ...ahead, reservation_id })).toEqual({ data: [] })
  expect(await get('checkAlreadyReservedRestApi', { ...ahead, table_no: '7', reservation_id: '' })).toEqual({
    data: [],
  })

  // This query answers with the bare list, without `data` around it.
  expect(await get<Reservation[]>('checkReservation4tableRestApi', { tableNo: '6' })).toMatchObject([
    { reservation_id },
  ])
  const today = await get('getReservationDetails4TableColorChange')
  // Looks only for this reservation among those returned, without fixing how many there are.
  expect(today.data.map((reservation) => reservation.reservation_id)).toContain(reservation_id)
  const table = await storedDocument<Table>(shop, 'maindb', 'table_6')
  expect(table).toMatchObject({ noOfreservations: 1, reservations: [{ reservation_id }] })

  const order = { table_no: 6, isNewOrder: true, isItEditKot: false, reservation_id, guests: 4 }
  await host.call('POST', 'sales/additemRestApi', { item: 2 })
  expect(await host.call('POST', 'sales/saveTableOrderRestApi', order)).toMatchObject({ status: 200 })
  // Sitting down does not use up the reservation: it stays counted on the table, and the order
  // notes its id and the number of guests.
  expect(await storedDocument<Table>(shop, 'maindb', 'table_6')).toMatchObject({
    noOfreservations: 1,
    orders: [{ reservation_id, guests: 4 }],
  })
})

it('keeps hotel records as they come, under the keys by which they name each other', async () => {
  const hotel = (key: string, record: object) => host.call<{ _id: string }>('POST', `hotel/${key}`, record)
  await hotel('createRooms', [{ id: '301', floor: 3 }, { id: '302' }])
  expect(await hotel('createRoom', { id: '301' })).toMatchObject({ status: 400 })
  const booking = { status: 0, roomsInfo: [{ roomId: '301' }] }
  const { _id } = (await hotel('createReservation', booking)).body
  // The booking refers to itself by the bare key, so the prefix has to come off before it is sent
  // back.
  const key = _id.replace('roomTrans_', '')
  // `status` stands after the spread, so 1 replaces the 0 from `booking`.
  await hotel('updateReservation', { refBookingId: key, ...booking, status: 1 })
  expect(await storedDocument(shop, 'maindb', _id)).toMatchObject({
    ...booking,
    status: 1,
    refBookingId: key,
  })
  await hotel('deleteRoom', { id: '302' })
  // A deleted room keeps its document and is only marked, yet it can no longer be updated.
  expect(await storedDocument(shop, 'maindb', 'room_302')).toMatchObject({ id: '302', deleted: '1' })
  expect(await hotel('updateRoom', { id: '302' })).toMatchObject({ status: 400 })
})
