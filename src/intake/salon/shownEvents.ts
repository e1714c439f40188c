import dayjs from 'dayjs'
import { computed, reactive, shallowRef, watch } from 'vue'
import { kassaroPouchSvc } from '@/connection/kassaroPouchSvc'
import { pouchQuerySvc } from '@/databases/pouchQuerySvc'
import type { Sale } from '@/documents/trade'
import { lastOnly } from '@/frame/inTurn'
import { employeeName } from '@/people/employeeDataSvc'
import { salesReturnsHelperSvc } from '@/returns/salesReturnsHelperSvc'
import { appointmentDataSvc } from './appointmentDataSvc'
import { eventsOfCompleted, eventsOfSaved, type EventData } from './appointmentEvents'
import { daysOf, type CalendarView } from './calendarPages'

/** Which appointments are shown: those to come, those who are here, those who will not come, and those who paid. */
export type AppointmentKind = 'all' | 'active' | 'dead' | 'completed'

export interface CalendarPage {
  view: CalendarView
  date: Date
}

const week = 7 * 86_400_000

/** Without what was given back: nobody earns by it. */
const whatIsLeft = async (sale: Sale): Promise<Sale[]> =>
  // A return that has not arrived here yet is not known.
  sale.mods?.length ? salesReturnsHelperSvc.getSalesDetails(sale).catch(() => [sale]) : [sale]

/** A bill may be paid some days before the appointment, or after it. */
async function getAllCompletedAppointments({ view, date }: CalendarPage): Promise<Sale[]> {
  const days = daysOf(view, date)
  const range = { startkey: days[0]!.valueOf() - week, endkey: days.at(-1)!.valueOf() + week }
  const db = kassaroPouchSvc.getThisLocalPouchDB('maindb')
  if (!db) return []
  const rows = await pouchQuerySvc.queryDocsByViewName<Sale>('all_sales_info', 'all_sale_time', range, db)
  const sales = rows.map(({ doc }) => doc).filter(({ bRejected }) => !bRejected)
  return (await Promise.all(sales.map(whatIsLeft))).flat()
}

/** The events of the chosen kind and employee; those of completed sales are read page by page. */
export function shownEvents(page: CalendarPage, handleError: (error: unknown) => void) {
  const filter = reactive({
    kind: 'all' as AppointmentKind,
    /** Login name; "" for all. */
    employee: '',
  })
  const saved = computed(() => appointmentDataSvc.getAllOpenAppointment().flatMap(eventsOfSaved))
  const completed = shallowRef<EventData[]>([])

  const employees = computed(() => {
    const known = filter.kind === 'completed' ? completed.value : saved.value
    const names = [...new Set(known.flatMap((event) => event.employees))]
    return names
      .map((name) => ({ name, label: employeeName(name) }))
      .sort((one, other) => one.label.localeCompare(other.label))
  })

  const ofKind = computed(() => {
    if (filter.kind === 'completed') return completed.value
    if (filter.kind === 'active') return saved.value.filter(({ look }) => look === 'arrived')
    return saved.value.filter(({ look }) => (look === 'dead') === (filter.kind === 'dead'))
  })

  /** Who has no appointments at all is no longer offered: then all are shown. */
  const events = computed(() => {
    const { employee } = filter
    const isOffered = employees.value.some(({ name }) => name === employee)
    return isOffered ? ofKind.value.filter((event) => event.employees.includes(employee)) : ofKind.value
  })

  /** Their sums are told: the days that a month borrows from others do not count. */
  const isOnPage = ({ start }: EventData) => dayjs(start).isSame(page.date, page.view)

  const asked = lastOnly()
  async function loadCompleted(): Promise<void> {
    const isLast = asked()
    completed.value = []
    if (filter.kind !== 'completed') return
    try {
      const sales = await getAllCompletedAppointments(page)
      if (isLast()) completed.value = sales.flatMap(eventsOfCompleted).filter(isOnPage)
    } catch (error) {
      handleError(error)
    }
  }
  watch(() => [filter.kind, page.view, page.date], loadCompleted)

  return { filter, employees, events }
}
