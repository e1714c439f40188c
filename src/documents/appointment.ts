import type { Payment, StoredSaleLine } from './trade'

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
