/*
 * Plays the salon's calendar and till against the server of a practice shop, from booking to
 * billing, return and cancellation. Each screen is a controller in an effect scope, and opening
 * one stops the one before, so `calendar` is opened anew before it is used again after the till.
 * The cart, the loaded appointments and the calendar's page live outside the controllers and pass
 * from screen to screen.
 */
import { effectScope, type EffectScope } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { commonServerApis } from '@/api/commonServerApis'
import { salesServerApis } from '@/api/salesServerApis'
import type { ItemInfo } from '@/documents/item'
import type { SaleState } from '@/documents/openSale'
import { defaultSettings } from '@/documents/defaultSettings'
import { hotKeyCommonFunc } from '@/frame/keys/hotKeyCommonFunc'
import { router } from '@/frame/navigation/navigation'
import { modals, topModal } from '@/frame/dialogs/modals'
import { passingNotice } from '@/frame/dialogs/passingNotice'
import { openPopups } from '@/frame/dialogs/popups'
import { itemDataSvc, startItemDataSvc } from '@/items/itemDataSvc'
import { whatIsLost } from '@/sales/givenUp'
import { startOpenCart } from '@/sales/rememberedCart'
import { SalesCntrlr } from '@/sales/SalesCntrlr'
import { salesDataSvc, startSalesDataSvc } from '@/sales/salesDataSvc'
import { raise } from '@/state/events'
import { rootState } from '@/state/rootState'
import { createScope } from '@/state/scope'
import { eventually } from '@/testing/localDatabases'
import { usePracticeShop } from '@/testing/practiceShop'
import { visitor } from '../../../server/testing'
import { AppointmentCntrl, type AppointmentScope } from './AppointmentCntrl'
import { appointmentDataSvc, startAppointmentDataSvc } from './appointmentDataSvc'
import { appointmentBooking, type BookingScope } from './booking'

const { shop, logIn } = usePracticeShop(() => {
  startItemDataSvc()
  startAppointmentDataSvc()
}, 'retail')

/**
 * No screen is mounted. The spy only writes the wanted route into the root state, and its calls
 * tell a test where the calendar went.
 */
const opened = vi.spyOn(router, 'push').mockImplementation(async (to) => {
  rootState.currentState = (to as { name: 'app.sales' }).name
})

let screen: EffectScope | undefined
/**
 * Without the stop, the watchers of the screen before would go on reacting to the shared state
 * beside the new one.
 */
function enter<Scope>(controller: () => Scope): Scope {
  screen?.stop()
  screen = effectScope()
  return screen.run(controller)!
}
const openCalendar = () => enter(() => AppointmentCntrl(createScope(rootState)))
const openTill = () => enter(() => appointmentBooking(SalesCntrlr(createScope(rootState))))

/**
 * Start the action that asks without awaiting it: it goes on only after this answer, so awaiting
 * it first would hang the test.
 */
async function answer(yes: boolean) {
  await vi.waitUntil(() => openPopups.length)
  const { text } = openPopups[0]!
  openPopups[0]!.close(yes)
  return text
}

let calendar: AppointmentScope
// The order counts: the service keeps its list between tests, so it is loaded again only after the
// reset and the login. A popup left open would be taken by `answer` for the next question.
beforeEach(async () => {
  // No appointment of another test is left.
  const admin = visitor(shop())
  await admin.logIn('admin')
  await admin.call('POST', 'demoApp/resetKassaroDbs')
  await logIn()
  await appointmentDataSvc.loadAppointments()
  openPopups.length = modals.length = 0
  rootState.currentState = 'app.appointments'
  calendar = openCalendar()
})
afterEach(() => screen?.stop())

const answered = (till: BookingScope) => till.changeSale(() => salesServerApis.getSalesApi())
const isPlain = ({ is_serialized, imeiCount, hasVariants }: ItemInfo) =>
  !is_serialized && !imeiCount && !hasVariants
const someItem = () => itemDataSvc.getAllItems().find(isPlain)!

/**
 * Leaves one saved appointment from 10:00 to 11:00 with two employees, and `calendar` as a new
 * controller that already shows it.
 */
async function book(): Promise<void> {
  await calendar.goToCreateAppointment()
  const till = openTill()
  await answered(till)
  await salesServerApis.addCustomer2SaleApi({ customer_id: '9' })
  await till.addItem2Cart(someItem())
  await vi.waitUntil(topModal)
  // The form comes up by itself once the line is added, and `appointmentDataParam` is undefined
  // while none is open, hence the wait before.
  Object.assign(till.appointmentDataParam!, { start: '10:00', end: '11:00', employees: ['ravi', 'admin'] })
  await till.submitBooking(till.appointmentDataParam!)
  const goods = { ...till.sale.cart![0]!, appointmentData: undefined }
  expect([till.sale.cart![0]!, goods].map(till.takesTime)).toEqual([true, false])
  await till.saveAppointment()
  expect(passingNotice.value?.text).toMatch(/^Appointment saved for [\d-]+$/)
  calendar = openCalendar()
  await vi.waitUntil(() => calendar.events.length)
}

it('books in the till, keeps what stood there, and bills; nobody earns by what is given back', async () => {
  await salesServerApis.addItem2CartApi({ item: someItem().item_id })
  await book()
  expect(await salesServerApis.allSuspendedSalesApi()).toHaveLength(1)
  const [event] = calendar.events
  expect(event).toMatchObject({ employees: ['ravi', 'admin'], look: '' })
  expect(event!.end.getTime() - event!.start.getTime()).toBe(3_600_000)

  await calendar.alertOnEventClick(event!)
  expect(calendar.serverSalesDataClone.salesData.total).toBeGreaterThan(0)
  void calendar.updateStatusOfAppointment('arrived', calendar.appointment!)
  expect(await answer(true)).toBe('Are you sure to update the Appointment status as arrived ?')
  // The update loads the list again, and `lookOf` makes the look from the new status; `suspended`
  // had given an empty one.
  await vi.waitUntil(() => calendar.events[0]?.look === 'arrived')

  // Without `isEdit` no day is handed over, so the till opens to bill the appointment and not to
  // book.
  await calendar.goToSalesScreen(calendar.appointment!)
  expect(opened.mock.lastCall?.[0]).toMatchObject({ name: 'app.sales' })
  const till = openTill()
  await answered(till)
  expect(till).toMatchObject({ isAppointment: true, isBooking: false })
  await till.saveTyped(till.sale.cart![0]!, { quantity: 2 })
  const total = till.sale.total!
  const sale = await salesServerApis.quickSaleApi({
    payment_type: 'Cash',
    amount_tendered: total,
    bQuickOrder: false,
  })
  await vi.waitUntil(() => !appointmentDataSvc.getAllOpenAppointment().length)

  const served = async () => {
    calendar = openCalendar()
    calendar.filter.kind = 'completed'
    await vi.waitUntil(() => calendar.events.length, 1000)
    return calendar.events[0]!.subTotal
  }
  // A calendar shows what has been sold by the time it opens.
  const before = await vi.waitFor(served)
  // The reply names the sale like `POS 12`, while the return takes the number 12.
  const parentId = Number(String((sale as SaleState).sale_id).replace('POS ', ''))
  const payments = [{ payment_type: 'Cash', payment_amount: total / 2 }]
  const items = [{ line: 1, quantity: 1 }]
  await salesServerApis.completeReturn({ parentId, items, payments, total: total / 2 })
  // Sold were 2, so at 100 each the calendar showed 200; with 1 given back it must come down to
  // 100.
  await eventually(async () => expect(await served()).toBe(before / 2))
})

it('knows the bill of an appointment after a new login, and opens it again when somebody has changed it', async () => {
  startSalesDataSvc()
  startOpenCart()
  await book()
  const [appointment] = appointmentDataSvc.getAllOpenAppointment()
  await calendar.goToSalesScreen(appointment!)
  await openTill().addItem2Cart(someItem())
  // The till's controller is gone before the login is raised, so what was added to the bill must
  // be known from outside it.
  screen?.stop()
  raise('employeeLogginSuccess')
  const till = openTill()
  await answered(till)
  expect(whatIsLost()).toContain(someItem().name)

  // A second session takes the same appointment out, adds a line and puts it back, so the bill in
  // the till is outdated when it is to be paid.
  const { logIn, call } = visitor(shop())
  await logIn('ravi')
  const sale_id = appointment!._id.split('_')[1]
  await call('POST', 'sales/unsuspendSaleRestApi', { suspended_sale_id: sale_id })
  const other = itemDataSvc.getAllItems().findLast(isPlain)!
  await call('POST', 'sales/additemRestApi', { item: other.item_id })
  await call('PUT', 'sales/suspendSaleRestApi')

  // The first attempt to pay ends with the changed appointment opened again: the line added in
  // this till is given up, that of the other session has come in, and a popup names it. The second
  // attempt closes the appointment.
  const paying = till.quickPayConfirmed(till.sale.total!)
  expect(await answer(true)).toContain(`This stands on the bill alone`)
  await paying
  expect(openPopups.map(({ text }) => text)).toEqual([expect.stringContaining(`: 1 ${other.name} for`)])
  expect(till.sale.cart!.map(({ name }) => name)).toEqual([someItem().name, other.name])
  openPopups.length = 0
  await till.quickPayConfirmed(till.sale.total!)
  await vi.waitUntil(() => !appointmentDataSvc.getAllOpenAppointment().length)
})

it('shows the wanted kind and employee, and finds a customer', async () => {
  await book()
  calendar.filter.employee = 'ravi'
  expect(calendar.events).toHaveLength(1)
  calendar.filter.kind = 'dead'
  expect(calendar.events).toEqual([])
  // A name that serves nowhere is expected to filter nothing, rather than to empty the calendar.
  Object.assign(calendar.filter, { kind: 'all', employee: 'nobody' })
  expect(calendar.events).toHaveLength(1)

  const { customer } = appointmentDataSvc.getAllOpenAppointment()[0]!.sales_info
  calendar.search.key = customer!.toUpperCase()
  expect(calendar.searchResult).toHaveLength(1)
  calendar.search.key = 'nobody of this name'
  expect(calendar.searchResult).toEqual([])

  void calendar.updateStatusOfAppointment('cancelled', appointmentDataSvc.getAllOpenAppointment()[0]!)
  await answer(true)
  // The kind is still `all`, and yet the cancelled appointment has to go; it takes the kind `dead`
  // to show it again.
  await vi.waitUntil(() => !calendar.events.length)
  calendar.filter.kind = 'dead'
  expect(calendar.events).toHaveLength(1)
})

it('puts the hints about its keys away by any of the keys that do', () => {
  const press = (key: string, ctrlKey = false) =>
    document.body.dispatchEvent(new KeyboardEvent('keydown', { key, ctrlKey, bubbles: true }))
  // The entries for Enter and Escape have no second element, so `press` falls back to its default
  // and sends them without Ctrl.
  for (const [key, withControl] of [['?', true], ['Enter'], ['Escape']] as const) {
    press('?', true)
    expect(hotKeyCommonFunc.cheatsheetVisible()).toBe(true)
    press(key, withControl)
    expect(hotKeyCommonFunc.cheatsheetVisible(), key).toBe(false)
  }
})

/** All others are services. */
const withGoods = ({ item_id }: { item_id: number }) =>
  vi
    .spyOn(itemDataSvc, 'getItemByItemId')
    .mockImplementation((id) => ({ hsn: id === item_id ? '330510' : '999721' }) as never)

it('asks for the time of each service that was chosen before the bill was opened', async () => {
  await calendar.goToCreateAppointment()
  await salesDataSvc.inTurn(async () => {})
  const items = itemDataSvc.getAllItems().filter(isPlain)
  const taxCode = withGoods(items[0]!)
  for (const { item_id } of items.slice(0, 3)) await salesServerApis.addItem2CartApi({ item: item_id })
  await enter(() => SalesCntrlr(createScope(rootState))).initSalesCntlr()
  const cart = openTill()
  for (const line of [2, 3]) {
    // An open modal alone could still be the form of the line before, so the line is checked too.
    await vi.waitUntil(() => topModal() && cart.appointmentDataParam?.line === line)
    await cart.submitBooking({ ...cart.appointmentDataParam!, start: '10:00', end: '11:00' })
  }
  expect(cart.sale.cart!.map(({ appointmentData }) => !!appointmentData)).toEqual([false, true, true])
  await cart.cancelSale()
  taxCode.mockRestore()
})

it.each<[string, (till: BookingScope) => Promise<void>]>([
  [
    'submitted',
    (till) => till.submitBooking({ ...till.appointmentDataParam!, start: '10:00', end: '11:00' }),
  ],
  ['closed', (till) => till.closeBookingModel()],
])('asks for the time of a service that came meanwhile when the open form is %s', async (_, end) => {
  await calendar.goToCreateAppointment()
  const till = openTill()
  await answered(till)
  const taxCode = vi.spyOn(itemDataSvc, 'getItemByItemId').mockReturnValue({ hsn: '999721' } as never)
  const choose = (place: number) => till.addItem2Cart(itemDataSvc.getAllItems().filter(isPlain)[place]!)
  await choose(0)
  await vi.waitUntil(topModal)
  await choose(1)
  expect(till.appointmentDataParam?.line).toBe(1)
  await end(till)
  expect(till.appointmentDataParam?.line).toBe(2)
  await end(till)
  expect(till.appointmentDataParam).toBeUndefined()
  await choose(2)
  expect(till.appointmentDataParam?.line).toBe(3)
  await till.cancelSale()
  taxCode.mockRestore()
})

it('proposes the services of a kit one after the other, whatever goods it begins with', async () => {
  await calendar.goToCreateAppointment()
  const till = openTill()
  await answered(till)
  const [goods, ...services] = itemDataSvc.getAllItems().filter(isPlain)
  const taxCode = withGoods(goods!)
  // Only the last reply reaches the till, so it meets all three lines in a single change.
  await till.changeSale(async () => {
    for (const { item_id: item } of [goods!, services[0]!]) await salesServerApis.addItem2CartApi({ item })
    return salesServerApis.addItem2CartApi({ item: services[1]!.item_id })
  })
  await vi.waitUntil(topModal)
  expect(till.appointmentDataParam?.line).toBe(2)
  await till.submitBooking({ ...till.appointmentDataParam!, start: '10:00', end: '11:00' })
  expect(till.appointmentDataParam).toMatchObject({ line: 3, start: '11:00' })
  await till.cancelSale()
  taxCode.mockRestore()
})

it('says who is taken at that time, but not by the appointment that is being changed', async () => {
  await book()
  const openForm = async () => {
    const till = openTill()
    await answered(till)
    till.openBookingModel(till.sale.cart![0]!)
    // This lies inside the saved 10:00 to 11:00 of the same employee, so it clashes unless the
    // saved appointment is the one being changed.
    Object.assign(till.appointmentDataParam!, { start: '10:30', end: '10:45', employees: ['ravi'] })
    return till
  }
  const saved = appointmentDataSvc.getAllOpenAppointment().find(({ status }) => status === 'suspended')!
  await calendar.goToSalesScreen(saved, true)
  expect((await openForm()).bookingAdvice).toBeUndefined()

  calendar = openCalendar()
  // The page is in month view, so this booking is for today like the saved one, and their times
  // can meet.
  await calendar.goToCreateAppointment()
  await salesDataSvc.inTurn(async () => {})
  await salesServerApis.addItem2CartApi({ item: someItem().item_id })
  const till = await openForm()
  expect(till.bookingAdvice).toMatch('10:00 - 11:00')
  // Moving the start keeps the length, so 10:30 to 10:45 becomes 11:00 to 11:15. That touches the
  // end of the saved appointment at 11:00, which is no overlap.
  till.appointmentDataParam!.start = '11:00'
  expect(till.appointmentDataParam).toMatchObject({ end: '11:15' })
  expect(till.bookingAdvice).toBeUndefined()
})

it('sends the SMS that the shop wants, to whoever has a whole number', async () => {
  await book()
  const send = vi.spyOn(commonServerApis, 'sendSMS').mockResolvedValue({ data: { msg: 'Success' } } as never)
  const appointment = appointmentDataSvc.getAllOpenAppointment()[0]!
  // A deep copy keeps the past date out of the loaded appointment, which `sendTo` uses by default.
  const old = structuredClone(appointment)
  old.sales_items[0]!.appointmentData!.start = '2020-01-01T10:00:00'
  const settings = defaultSettings()
  const sms = { value: true, appointment: true, appointmentSMS: 'Dear CUSTOMER, bill SALEID' }
  rootState.ConfigurationsData = { ...settings, enableSMS: { ...settings.enableSMS, ...sms } }
  // Number and name are read from the open bill and not from the appointment, so replacing the
  // clone is enough to vary them.
  const sendTo = async (phone_number: string, to = appointment) => {
    calendar.serverSalesDataClone = { salesData: { phone_number, customer: 'Anu Rao' } }
    const sent = calendar.sendSMSValidation(to)
    const question = await answer(true)
    await sent
    return question
  }
  // With nine digits the question is still asked and answered, but nothing is sent; the ten digits
  // of the next call go out.
  expect(await sendTo('980000000')).toBe('Are you sure to Send SMS')
  expect(send).not.toHaveBeenCalled()
  expect(await sendTo('9800000003', old)).toMatchObject({
    html: expect.stringContaining('This Appointment is Old'),
  })
  // `CUSTOMER` gives way to the name on the bill and `SALEID` to the id behind the underscore, 42
  // for `suspendedSale_42`. The copy shares that id.
  const Msg = `Dear Anu Rao, bill ${appointment._id.split('_')[1]}`
  expect(send).toHaveBeenCalledWith({ To: '9800000003', Msg, Type: 'TRANS', type: 'TRANS' })
  expect(calendar.msg).toBe('SMS sent successfully')
})
