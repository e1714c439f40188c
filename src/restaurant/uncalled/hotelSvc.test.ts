/*
 * Takes one booking through its states in a practice shop and checks which ids the first two rooms
 * list for it. After each step the test waits, since the lists follow the server calls with a
 * delay.
 */
import { expect, it, vi } from 'vitest'
import { usePracticeShop } from '@/testing/practiceShop'
import { hotelSvc, startHotelSvc } from './hotelSvc'

usePracticeShop(startHotelSvc, 'lodging')

const lists = () => hotelSvc.roomCollections.slice(0, 2).map(({ zero, one }) => [zero, one])
const untilLists = (...expected: [string[], string[]][]) =>
  vi.waitFor(() => expect(lists()).toEqual(expected))

it('lists live bookings at their rooms, the first room included', async () => {
  const [first, second] = hotelSvc.roomCollections
  const before = hotelSvc.reservationCollections.length
  // The first room is named twice, yet the lists expected below hold the booking's id once.
  const roomsInfo = [first!, second!, first!].map(({ id }) => ({ roomId: id }))
  const [[zero, one], other] = lists() as [[string[], string[]], [string[], string[]]]
  const known = (list: string[], id?: string) => (id ? [...list, id] : list)

  await hotelSvc.createReservation({ status: 0, roomsInfo })
  await vi.waitFor(() => expect(hotelSvc.reservationCollections).toHaveLength(before + 1))
  const booking = hotelSvc.reservationCollections.at(-1)!
  const id = booking.refBookingId
  await untilLists([known(zero, id), one], [known(other[0], id), other[1]])

  await hotelSvc.updateReservation({ ...booking, status: 1 })
  await untilLists([zero, known(one, id)], [other[0], known(other[1], id)])

  // State 3 is neither 0 nor 1, so the booking leaves both rooms and the collection.
  await hotelSvc.updateReservation({ ...booking, status: 3 })
  await untilLists([zero, one], other)
  expect(hotelSvc.reservationCollections).toHaveLength(before)
})
