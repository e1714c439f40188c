import type { Payment, StoredSaleLine } from './trade'

/** When a service is given, and by whom. */
export interface AppointmentData {
  /** Date-times. */
  start: string
  end: string
  /** Login names. */
  employees: string[]
  title?: string
  status?: string
}

/** What the line of a sale has besides when its goods are a service with an appointment. */
export interface ServiceLine {
  ItemType?: 'Service'
  appointmentData?: AppointmentData
  /** Percent of the line's value, shared by those who serve. */
  employeeCommission?: number
}

/** Those that the calendar knows; with any other, or none, an appointment is booked. */
export type AppointmentStatus = 'arrived' | 'cancelled' | 'deleted'

export const isDead = (status?: string): boolean => status === 'cancelled' || status === 'deleted'

/** An appointment is a sale that waits, with a time in its lines. */
export interface SavedAppointment {
  _id: string
  status?: string
  sales_info: { customer_id?: string; customer?: string; payments?: Payment[] }
  sales_items: StoredSaleLine[]
}
