import dayjs from 'dayjs'
import { computed, watch } from 'vue'
import { salesServerApis } from '@/api/salesServerApis'
import { saloonServerApis } from '@/api/saloonServerApis'
import type { CartLine } from '@/documents/openSale'
import { whileUnanswered } from '@/frame/dialogs/whileUnanswered'
import { goFromHere } from '@/frame/navigation/navigation'
import { oneAtATime } from '@/frame/inTurn'
import { showPassingNotice } from '@/frame/dialogs/passingNotice'
import { showPopup, type PopupButton } from '@/frame/dialogs/popups'
import { stillInFront } from '@/frame/dialogs/modals'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import { getFormattedDateForReportDisplay, shopClockText } from '@/frame/writing/shopDates'
import { momentInShop, shopNow } from '@/frame/writing/shopZone'
import { itemDataSvc } from '@/items/itemDataSvc'
import { bookedDay, cartUse } from '@/sales/cartUse'
import type { SaleScreen } from '@/sales/saleScreen'
import { install } from '@/state/scope'
import { appointmentDataSvc } from './appointmentDataSvc'
import { eventsOfSaved, timeText, type EventData } from './appointmentEvents'
import { openingHours } from './calendarPages'
import { salonTime } from './salonTime'

const underWay = 'The appointment is still on its way to the server. It is saved as soon as that answers.'

/** The items for which the till has asked a time. */
const askedFor = new Set<number>()
export const forgetAskedTimes = (): void => askedFor.clear()

/** A new appointment is booked, or a saved one changed. */
export const isBooking = (): boolean => bookedDay() !== undefined

/** One line's appointment. Times are as clocks show them, "10:30". */
export interface AppointmentForm {
  line: number
  date?: Date
  start: string
  end: string
  /** Login names. */
  employees: string[]
  employeeCommission?: number
}

/** What the till's bill has besides for appointments: a time for each service, and the way back to the calendar. */
export interface AppointmentBooking {
  /** While its form is open. */
  appointmentDataParam?: AppointmentForm
  /** A new appointment is booked, or a saved one changed. */
  readonly isBooking: boolean
  readonly isAppointment: boolean
  /** Goods that are sold along with a service need none. */
  takesTime(line: CartLine): boolean
  readonly bookingComplaint?: string
  /** Who is with somebody else at that time. */
  readonly bookingAdvice?: string
  openBookingModel(line: CartLine): void
  submitBooking(form: AppointmentForm): Promise<void>
  closeBookingModel(): Promise<void>
  saveAppointment(): Promise<void>
}

export type BookingScope = SaleScreen & AppointmentBooking

const clockText = (date: Date) => dayjs(date).format('HH:mm')
const onClock = (time: string) => dayjs(`2000-01-01T${time}`)

/** The times on the chosen day, whatever day they came from. */
function setappointmentData({ date, start, end }: AppointmentForm) {
  const at = (time: string) => dayjs(`${shopClockText(date, 'YYYY-MM-DD')}T${time}`).toDate()
  return { start: at(start), end: at(end) }
}

/** How long a service takes, and what is paid for it, as it was booked last. */
function lastBookingOf(item_id: number) {
  const lines = appointmentDataSvc.getAllOpenAppointment().flatMap(({ sales_items }) => sales_items)
  const { appointmentData, employeeCommission } = lines.findLast((line) => line.item_id === item_id) ?? {}
  const { start, end } = appointmentData ?? {}
  return { minutes: start && end ? dayjs(end).diff(start, 'minute') : 60, employeeCommission }
}

/** The next full hour, or another day's first. */
function firstChance() {
  const now = dayjs(shopNow())
  const day = dayjs(bookedDay() ?? now.toDate())
  return day.isSame(now, 'day')
    ? now.startOf('hour').add(1, 'hour')
    : day.startOf('day').hour(openingHours[0])
}

/** The tax codes of services begin with 99. What has none may be one. */
const isService = ({ item_id }: CartLine): boolean =>
  (itemDataSvc.getItemByItemId(item_id)?.hsn || '99').startsWith('99')

function eventInTheWay(form: AppointmentForm): EventData | undefined {
  const { start, end } = setappointmentData(form)
  const use = cartUse()
  const own = use.is === 'orderBill' && `suspendedSale_${use.sale_id}`
  const isAtOnce = (event: EventData) => event.start < end && event.end > start
  return appointmentDataSvc
    .getAllOpenAppointment()
    .filter(({ _id }) => _id !== own)
    .flatMap(eventsOfSaved)
    .find(
      (event) =>
        event.look !== 'dead' &&
        isAtOnce(event) &&
        form.employees.some((name) => event.employees.includes(name)),
    )
}

const withoutTime = (lines: CartLine[]): string =>
  `No time has been chosen for ${lines.map(({ name }) => name).join(', ')}.`
const saveOrChoose: PopupButton[] = [
  { text: 'Save Without', answer: true },
  { text: 'Choose the Time', answer: false, isMain: true },
]

export function appointmentBooking(till: SaleScreen): BookingScope {
  const dialog = screenDialog(() => import('@/screens/Saloon/AppointmentBookinModal.vue'), till)
  const inTheWay = computed(() => {
    const form = scope.appointmentDataParam
    return form && !scope.bookingComplaint ? eventInTheWay(form) : undefined
  })
  const saveOnce = oneAtATime()
  const hasTimes = () => !!till.sale.cart?.some(({ appointmentData }) => appointmentData)
  /** A service was added while the form of another one was open: it has its turn after that. */
  let isNextWaiting = false
  async function closeForm(): Promise<void> {
    await dialog.close()
    scope.appointmentDataParam = undefined
  }

  const scope: BookingScope = install<SaleScreen, AppointmentBooking>(till, {
    appointmentDataParam: undefined,

    get isBooking() {
      return isBooking()
    },
    get isAppointment() {
      return scope.isBooking || hasTimes()
    },
    takesTime: (line) => !!line.appointmentData || isService(line) || !hasTimes(),
    get bookingComplaint() {
      const { start = '', end = '' } = scope.appointmentDataParam ?? {}
      return start < end ? undefined : 'An appointment ends after it begins'
    },
    get bookingAdvice() {
      return inTheWay.value && `At that time: ${inTheWay.value.title}, ${timeText(inTheWay.value)}`
    },

    /** One service follows the other, by the same employees, until somebody says otherwise. */
    openBookingModel({ line, item_id, appointmentData, employeeCommission }) {
      const before = scope.sale.cart?.findLast((line) => line.appointmentData)?.appointmentData
      const usual = lastBookingOf(item_id)
      const known = appointmentData?.start ?? before?.end
      const start = known ? salonTime(known) : firstChance().toDate()
      const end = appointmentData
        ? salonTime(appointmentData.end)
        : dayjs(start).add(usual.minutes, 'minute').toDate()
      scope.appointmentDataParam = {
        line,
        date: momentInShop(dayjs(start).startOf('day').toDate()),
        start: clockText(start),
        end: clockText(end),
        employees: [...((appointmentData ?? before)?.employees ?? [])],
        employeeCommission: (appointmentData ? employeeCommission : usual.employeeCommission) || undefined,
      }
      void dialog.open()
    },
    async submitBooking(form) {
      const { line, employees, employeeCommission = 0 } = form
      const { start, end } = setappointmentData(form)
      const block = {
        line,
        start: momentInShop(start),
        end: momentInShop(end),
        employee: employees[0],
        employees,
        employeeCommission,
      }
      const isInFront = stillInFront()
      const isBooked = await scope.changeSale(() => saloonServerApis.setAppointmentData(block))
      if (!isBooked || !isInFront()) return
      await closeForm()
      askForNextTime()
    },
    async closeBookingModel() {
      await closeForm()
      if (isNextWaiting) askForNextTime()
    },

    saveAppointment: () =>
      saveOnce(async () => {
        const { start } = scope.sale.cart?.find((line) => line.appointmentData)?.appointmentData ?? {}
        if (!start) return
        const lines = scope.sale.cart!.filter((line) => !line.appointmentData && scope.takesTime(line))
        if (
          lines.length &&
          !(await showPopup({ title: 'Appointment', text: withoutTime(lines) }, saveOrChoose))
        )
          return scope.openBookingModel(lines[0]!)
        const go = goFromHere()
        const isSaved = await scope.changeSale(() =>
          scope.payIfOpen(() => whileUnanswered(underWay, salesServerApis.suspendSalesApi())),
        )
        if (!isSaved) return
        scope.resetCheckoutDetails()
        await go('app.appointments')
        showPassingNotice(`Appointment saved for ${getFormattedDateForReportDisplay(start)}`)
      }),
  })

  /** Whoever comes at another time stays as long. At once: the end may be typed right after. */
  watch(
    () => [scope.appointmentDataParam, scope.appointmentDataParam?.start] as const,
    ([form, start], [formBefore, before]) => {
      if (!form || form !== formBefore || !start || !before) return
      form.end = clockText(
        onClock(form.end)
          .add(onClock(start).diff(onClock(before)))
          .toDate(),
      )
    },
    { flush: 'sync' },
  )

  /** What was just chosen needs a time. */
  function askForTime(line?: CartLine): void {
    if (!isBooking() || !line || line.appointmentData || !scope.takesTime(line)) return
    askedFor.add(line.item_id)
    scope.openBookingModel(line)
  }
  /** There may be goods among them. */
  const askForFirst = (lines: CartLine[] = []) => askForTime(lines.find(isService) ?? lines[0])
  /** On a phone, any number of services were chosen on the screen before. Whoever gave none is not asked again. */
  const askForNextTime = () =>
    askForFirst(
      scope.sale.cart?.filter(
        (line) => !line.appointmentData && scope.takesTime(line) && !askedFor.has(line.item_id),
      ),
    )

  askForNextTime()
  watch(
    () => scope.sale.cart?.length,
    (now = 0, before = Infinity) => {
      if (now <= before) return
      if (scope.appointmentDataParam) isNextWaiting = true
      else askForFirst(scope.sale.cart?.slice(before))
    },
  )
  return scope
}
