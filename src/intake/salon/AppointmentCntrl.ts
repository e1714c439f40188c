/*
 * Builds what the calendar screen works with: page, filters, search, the details of one
 * appointment and the ways to the till. Events are derived from the shared page and the
 * appointments, and a click leads to the details or to a receipt. Booking, changing and billing
 * share one function that claims the cart first and navigates only if that succeeds.
 */
import { computed, reactive, watch } from 'vue'
import { salesServerApis, type SaleReply } from '@/api/salesServerApis'
import { saloonServerApis } from '@/api/saloonServerApis'
import { isDead, type AppointmentStatus, type SavedAppointment } from '@/documents/appointment'
import { installCommonToolkit } from '@/frame/commonToolkit'
import { go } from '@/frame/navigation/navigation'
import { stillInFront } from '@/frame/dialogs/modals'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import { searchFilter } from '@/frame/finding/searchFilter'
import { shopNow } from '@/frame/writing/shopZone'
import { startOfToday } from '@/frame/writing/today'
import { showingErrors } from '@/frame/dialogs/showingErrors'
import { installStoredReceipts } from '@/receipts/storedReceipts'
import { bookedDay, type CartUse } from '@/sales/cartUse'
import { askToGiveUp } from '@/sales/givenUp'
import { useCartFor } from '@/sales/openCart'
import type { RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { appointmentDataSvc } from './appointmentDataSvc'
import { splitId } from './appointmentEvents'
import { installAppointmentSms } from './appointmentSms'
import { forgetAskedTimes } from './booking'
import { focusSearch, listenToCalendarKeys } from './calendarKeys'
import type { CalendarView } from './calendarPages'
import { installResourceForm } from './resourceForm'
import { shownEvents, type CalendarPage } from './shownEvents'

export type AppointmentScope = ReturnType<typeof AppointmentCntrl>

/** Whoever comes back from the till finds the page that was left, but for that of another day. */
const page: CalendarPage = reactive({ view: 'month', date: shopNow() })
/**
 * Start of the day on which the page was last set to today. It outlives the controllers: 0 makes
 * the first one show today, and a later one on the same day keeps the page.
 */
let dayOfPage = 0

/** The salon's calendar. An appointment is a sale that waits, with a time in its lines: the till books and bills it. */
export function AppointmentCntrl(screen: RootState) {
  const host = installAppointmentSms(installResourceForm(installStoredReceipts(installCommonToolkit(screen))))
  const orError = showingErrors(() => host)
  const view = screenDialog(() => import('@/screens/Saloon/appointmentView.vue'), host)
  const earnings = screenDialog(() => import('@/screens/Saloon/appointmentCompleted.vue'), host)
  const { filter, employees, events } = shownEvents(page, host.handleError)

  const search = reactive({ key: '' })
  const found = computed(() => searchFilter(appointmentDataSvc.getAllOpenAppointment(), search.key.trim()))

  // `load` fetches a bill that waits on the server; a new booking has none. If the cart is
  // refused, the calendar stays as it is. The asked times are forgotten only afterwards, as they
  // belong to the lines of the former cart.
  async function openTill(use: CartUse, load?: () => Promise<SaleReply>): Promise<void> {
    if (!(await useCartFor(use, load))) return
    forgetAskedTimes()
    void view.close()
    // What is changed is in the bill already.
    await go(load && bookedDay() ? 'app.cart' : 'app.sales')
  }

  const scope = install(host, {
    calendar: page,
    filter,
    search,
    /** The one that is open; `serverSalesDataClone` has its bill. */
    appointment: undefined as SavedAppointment | undefined,

    get events() {
      return events.value
    },
    get EventEmployees() {
      return employees.value
    },
    // Undefined means that nothing is searched, an empty list that nothing was found.
    get searchResult() {
      return search.key.trim() ? found.value : undefined
    },

    changeCalendarView(view: CalendarView = 'day', date = page.date): void {
      Object.assign(page, { view, date })
    },
    // Negative `pages` turn back. A month after 31 January, `Date` would carry 31 February into
    // March and skip a month; days and weeks rely on the same carrying at the end of a month.
    turnPage(pages: number): void {
      const { view, date } = page
      const [year, month, day] = [date.getFullYear(), date.getMonth(), date.getDate()]
      // The same day of the next month may not exist.
      if (view === 'month') page.date = new Date(year, month + pages, 1)
      else page.date = new Date(year, month, day + pages * (view === 'week' ? 7 : 1))
    },
    showToday(): void {
      page.date = shopNow()
    },

    alertOnEventClick: ({ _id }: { _id: string }): Promise<void> =>
      _id.startsWith('suspendedSale_') ? scope.showAppointmentDetail(_id) : host.rePrintThisSaleReceipt(_id),

    showAppointmentDetail: orError(async (id: string) => {
      const appointment = appointmentDataSvc.getOpenAppointmentById(id)
      if (!appointment) return
      const salesData = await saloonServerApis.getAppointmentById({ sale_id: splitId(id) })
      // Set together after the reply, so a failed request leaves the former appointment with its
      // own bill.
      Object.assign(scope, { appointment, serverSalesDataClone: { salesData }, msg: '' })
      search.key = ''
      await view.open()
    }),
    async closeViewModel(): Promise<void> {
      await view.close()
      focusSearch()
    },

    updateStatusOfAppointment: orError(async (status: AppointmentStatus, appointment: SavedAppointment) => {
      const question = `Are you sure to update the Appointment status as ${status} ?`
      // Payments already made are put before the user only when the new status ends the
      // appointment.
      const given = isDead(status) ? appointment.sales_info.payments : []
      if (!(await askToGiveUp({ title: 'Confirm,', text: question }, given))) return
      // Taken before the request, so that the details are closed only if they are still in front
      // when the server has answered.
      const isInFront = stillInFront()
      await saloonServerApis.updateStatus({ ...appointment, status })
      if (isInFront()) void scope.closeViewModel()
      await appointmentDataSvc.loadAppointments()
    }),

    /** The services are chosen in the till, and get their times there. */
    goToCreateAppointment(): Promise<void> {
      // Only the day view names a day. In other views 0 loses against now, as does a day in the
      // past, while tomorrow's page gives tomorrow.
      const shown = page.view === 'day' ? page.date.getTime() : 0
      return openTill({ is: 'booking', day: Math.max(shown, shopNow().getTime()) })
    },

    /** To be billed there, or changed. It stays in the calendar until it is paid. */
    goToSalesScreen({ _id }: SavedAppointment, isEdit = false): Promise<void> {
      const sale_id = splitId(_id)
      const day = isEdit ? shopNow().getTime() : undefined
      return openTill({ is: 'orderBill', kind: 'appointment', sale_id, day }, () =>
        salesServerApis.unSuspendSalesApi({ suspended_sale_id: sale_id }),
      )
    },

    /** What each employee served and earned, of the completed appointments that are shown. */
    showCompletedAppointmentViewModal: () => void earnings.open(),
    closeCompletedAppointmentViewModal: () => void earnings.close(),
  })

  // Runs at once and again when the day changes, so a calendar left open overnight moves on to the
  // new day.
  watch(
    startOfToday,
    (day) => {
      if (day !== dayOfPage) scope.showToday()
      dayOfPage = day
    },
    { immediate: true },
  )
  listenToCalendarKeys(scope)
  // Not awaited: until the reply comes, the list of the last load is shown. The service logs a
  // failure itself.
  void appointmentDataSvc.loadAppointments()
  return scope
}
