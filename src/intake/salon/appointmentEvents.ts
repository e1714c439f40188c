import dayjs from 'dayjs'
import { isDead, type SavedAppointment } from '@/documents/appointment'
import type { Sale, StoredSaleLine } from '@/documents/trade'
import { money } from '@/sharedRules/roundOff'
import { computeUtils } from '@/sharedRules/computeUtils'
import { salonTime } from './salonTime'

/** One service of an appointment, as the calendar shows it. */
export interface EventData extends ServiceFigures {
  /** Of the sale, which may have several services. */
  _id: string
  /** What people call the sale. */
  num: string
  start: Date
  end: Date
  title: string
  /** How it is drawn. */
  look: '' | 'arrived' | 'dead' | 'done'
  /** Login names. */
  employees: string[]
}

export interface ServiceFigures {
  subTotal: number
  total: number
  perEmployeeSubTotal: number
  /** What each of the employees earns; 0 without a commission. */
  employeeCommissionAmt: number
}

/** All who serve earn the same; their commissions add up to that of the line. */
export function serviceFigures(line: StoredSaleLine): ServiceFigures {
  const { quantity_purchased: quantity, employeeCommission = 0, appointmentData } = line
  const served = appointmentData?.employees?.length || 1
  const one = { ...line, quantity_purchased: 1, chargesList: [], chargesTaxList: [] }
  const { subTotal: price, total: priceWithTax } = computeUtils.computeItem(one)
  return {
    subTotal: money(money(price) * quantity),
    total: money(priceWithTax * quantity),
    perEmployeeSubTotal: (money(price) / served) * quantity,
    employeeCommissionAmt: money((price * 0.01 * quantity * employeeCommission) / served),
  }
}

type Head = Pick<EventData, '_id' | 'num' | 'look'> & { customer_id?: string; customer?: string }

/** Lines without a time are goods that were sold along. */
const eventsOf = ({ customer_id, customer, ...head }: Head, lines: StoredSaleLine[]): EventData[] =>
  lines.flatMap((line) => {
    const { start, end, employees = [] } = line.appointmentData ?? {}
    if (!head._id || !start || !end) return []
    return {
      ...head,
      ...serviceFigures(line),
      start: salonTime(start),
      end: salonTime(end),
      title: customer_id ? `${customer}: ${line.name}` : line.name,
      employees,
    }
  })

/** "42" of "suspendedSale_42". */
export const splitId = (id: string): string => id.slice(id.indexOf('_') + 1)

const lookOf = (status?: string) => {
  if (isDead(status)) return 'dead'
  return status === 'arrived' ? status : ''
}

export const eventsOfSaved = ({ _id, status, sales_info, sales_items }: SavedAppointment): EventData[] =>
  eventsOf({ ...pick(sales_info), _id, num: splitId(_id ?? ''), look: lookOf(status) }, sales_items)

export const eventsOfCompleted = ({ _id, sales_info, sale_items }: Sale): EventData[] =>
  eventsOf(
    { ...pick(sales_info), _id, num: splitId(String(sales_info.num || _id)), look: 'done' },
    sale_items.filter(({ ItemType, quantity_purchased }) => ItemType === 'Service' && quantity_purchased),
  )

const pick = ({ customer_id, customer }: SavedAppointment['sales_info']) => ({ customer_id, customer })

const minutesOf = ({ start, end }: Pick<EventData, 'start' | 'end'>) => dayjs(end).diff(start, 'minute')

/** "1 h 30 min" */
export function durationText(events: readonly Pick<EventData, 'start' | 'end'>[]): string {
  const minutes = events.reduce((sum, event) => sum + minutesOf(event), 0)
  const parts = [minutes >= 60 && `${Math.floor(minutes / 60)} h`, minutes % 60 && `${minutes % 60} min`]
  return parts.filter(Boolean).join(' ')
}

export const timeText = ({ start, end }: Pick<EventData, 'start' | 'end'>): string =>
  `${dayjs(start).format('HH:mm')} - ${dayjs(end).format('HH:mm')}`
