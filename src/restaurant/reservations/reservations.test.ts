/*
 * Plays through the reservation screen against a practice restaurant: booking a table, finding a
 * guest and taking the order, and listing a period. The screen is driven through its scope, as its
 * templates would do it, while the requests and the local data work together behind it. What the
 * server stores comes back to the device a little later, so checks on stored reservations wait for
 * it. Open popups and settings are shared by the tests and are reset before each one.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { defaultSettings } from '@/documents/defaultSettings'
import { openPopups } from '@/frame/dialogs/popups'
import { calendarText } from '@/frame/widgets/calendarText'
import { startAppSettingDataSvc } from '@/settings/AppSettingDataSvc'
import { startSettingsDataSvc } from '@/settings/settingsDataSvc'
import { rootState } from '@/state/rootState'
import { createScope } from '@/state/scope'
import { eventually } from '@/testing/localDatabases'
import { usePracticeShop } from '@/testing/practiceShop'
import { restaurantDataSvc, startRestaurantDataSvc } from '../tables/restaurantDataSvc'
import { serveTable } from '../takeorder/servedOrder'
import { ReservationCntrlr } from './ReservationCntrlr'
import { startReservationDSvc } from './reservationDSvc'
import { periodOf } from './reservationPeriod'

// The rest of the module stays real; only `serveTable` is replaced, so that a test can see what it
// is handed without opening the order screen.
vi.mock('../takeorder/servedOrder', async (original) => ({
  ...(await original<object>()),
  serveTable: vi.fn(),
}))

usePracticeShop(() => {
  startSettingsDataSvc()
  startAppSettingDataSvc()
  startRestaurantDataSvc()
  startReservationDSvc()
}, 'restaurant')

/**
 * The computed values of the controller are created outside a component here, so they get an
 * effect scope to belong to.
 */
const open = () => effectScope().run(() => ReservationCntrlr(createScope(rootState)))!

beforeEach(() => {
  openPopups.length = 0
  rootState.mergedConfigurationsData = defaultSettings()
})

/** Whatever the device's own clock says. */
const half = 30 * 60_000
const inHalfHours = (count: number, start: Date) => new Date(start.valueOf() + count * half)

it('reserves a free table by the clock of the shop, and shows it on every device', async () => {
  const scope = open()
  scope.makeNewReservationOpen()
  const { bookingTime: now, bookingEndTime: proposed } = scope.newReservation
  // The default settings reserve for at least 30 minutes, which is one half hour.
  expect(proposed).toEqual(inHalfHours(1, now!))
  // A start in the past is stored and reported, but the proposed end does not move.
  scope.setEndTime(inHalfHours(-1, now!))
  expect([scope.pastTime, scope.newReservation.bookingEndTime]).toEqual([true, proposed])

  // 500 hours ahead, almost three weeks: no table is taken then, as the full list of free tables
  // below shows.
  const start = inHalfHours(1000, now!)
  scope.setEndTime(start)
  expect(scope.newReservation.bookingEndTime).toEqual(inHalfHours(1, start))
  scope.newReservation.bookingEndTime = start
  expect(scope.endTimeComplaint).toBe('The end must be after the start')
  // Half of a half hour, so 15 minutes where 30 are needed.
  scope.newReservation.bookingEndTime = inHalfHours(0.5, start)
  expect(scope.endTimeComplaint).toContain('at least 30 minutes')
  // Brings back a valid end before the booking is sent.
  scope.setEndTime(start)

  await scope.selectTable4reservation()
  expect(scope.tablesAvailable4Reservation).toHaveLength(restaurantDataSvc.gettablesData().length)
  scope.tableChoosen4Reservation(7)
  scope.newReservation.contactInfo = '9812345678'
  await scope.makeNewReservation()
  expect(scope.newReservation).toEqual({})
  // The list is sorted by start, so the new reservation, far ahead, is the last one.
  await eventually(() =>
    expect(scope.reservationsAhead.at(-1)).toMatchObject({
      table_no: 7,
      // As its field showed it.
      book_time: `${calendarText(start, 'datetime-local').replace('T', ' ')}:00`,
      customer_contact_info: '9812345678',
    }),
  )

  // Somebody else was quicker: the form stays as it is.
  scope.newReservation = { bookingTime: start, bookingEndTime: inHalfHours(2, start), contactInfo: '98' }
  await scope.selectTable4reservation()
  expect(scope.tablesAvailable4Reservation).not.toContain(7)
  // Table 7 is chosen although it is not on offer, to make the server refuse.
  scope.tableChoosen4Reservation(7)
  await scope.makeNewReservation()
  expect(openPopups[0]!.text).toContain('Table 7 is reserved from')
  expect(scope.newReservation.table_no).toBe(7)
})

it('finds the guests of today by their number, and takes the order of a reservation', async () => {
  const scope = open()
  const today = scope.ReservationInfo
  const { customer_contact_info, table_no, reservation_id } = today.at(-1)!
  expect(scope.tablesData.find((table) => table.table_no === table_no)!.noOfreservations).toBe(
    today.filter((reservation) => reservation.table_no === table_no).length,
  )
  // Without its first two characters the contact is still found, since any part of it matches.
  scope.searchReservPhNo = customer_contact_info.slice(2)
  expect(scope.tablesData.map((table) => table.table_no)).toEqual([table_no])
  scope.openFound()
  expect([scope.reservation_detailsOfClicked?.reservation_id, scope.showReserveOrderButton]).toEqual([
    reservation_id,
    true,
  ])
  scope.TableStruct1.guests = 4
  scope.NewOrder()
  expect(serveTable).toHaveBeenLastCalledWith({
    currentTableNo: table_no,
    currentTableOrder: { guests: 4, order_desc: '', reservation_id },
    newOrder4table: true,
    goBacktoreservationmain: true,
  })
  // No guest of today has '12' in the contact, so it is read as the number of a table.
  scope.searchReservPhNo = '12'
  expect(scope.tablesData.map((table) => table.table_no)).toEqual([12])

  // This reservation already has an order, for 6 guests.
  const served = scope.reservationsAhead.find((reservation) => reservation.table_no === 8)!
  scope.goForReservationOrder(served)
  expect(scope.ordersOfReservation).toMatchObject([{ guests: 6 }])
  // The same reservation with an end long past: no order can be taken for it any more.
  scope.goForReservationOrder({ ...served, booking_end_time: '2020-01-01 12:00:00' })
  expect(scope.showReserveOrderButton).toBe(false)

  // Not awaited yet, because the deletion waits for the answer to its question; the next line
  // gives it.
  const deletion = scope.deleteReservationFrmTimeLine(reservation_id)
  openPopups[0]!.close(true)
  await deletion
  await eventually(() => expect(scope.ReservationInfo).toHaveLength(today.length - 1))
})

it('lists the reservations of a range with the whole of its last day', async () => {
  const hours = ({ starttime, endtime }: ReturnType<typeof periodOf>) =>
    (endtime!.valueOf() - starttime!.valueOf()) / 3_600_000
  // The end is 23:59, so the range lasts 23.98 hours; with one decimal, a difference below 0.05
  // passes.
  expect(hours(periodOf('2026-05-14/2026-05-14'))).toBeCloseTo(24, 1)
  expect(hours(periodOf('2026-05-14/2026-05-15'))).toBeCloseTo(48, 1)
  const scope = open()
  await scope.openReservationbetween()
  expect(scope.reservationBetween.Range).toBe(scope.DateRange[0]!.date)
  await scope.reservationsBetweenthisperiod()
  // Sorted, because only the content of the two lists has to agree and not their order.
  const ids = (list: { reservation_id: string }[]) => list.map(({ reservation_id }) => reservation_id).sort()
  // The first range on offer, selected in advance, yields the same reservations as today's list.
  expect(ids(scope.data4ReservationBetweenTimePeriod)).toEqual(ids(scope.ReservationInfo))
})
