import { appointmentStatuses } from '@/documents/appointment'
import type { SuspendedSale } from './suspendedSales'

/** Of a sale that waits for no list but the till's own, or the calendar. */
export const parked = 'suspended'

const statuses: string[] = [parked, ...appointmentStatuses]

/** Its place is the calendar, until it is billed. */
export const isAppointment = ({ status, sales_items }: SuspendedSale): boolean =>
  statuses.includes(status) && sales_items.some(({ appointmentData }) => appointmentData)
