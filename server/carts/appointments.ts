import type { SuspendedSale } from './openSale'

/** Of a sale that waits for no list but the till's own, or the calendar. */
export const parked = 'suspended'

/** Those of the other sales that wait. An appointment may have any besides, of the salon's own choice. */
const orderStatuses = ['counterOrder', 'homeDelivery', 'kitchenTicket']
export const isOrder = (status: string): boolean => orderStatuses.includes(status)

/** Its place is the calendar, until it is billed. */
export const isAppointment = ({ status, sales_items }: SuspendedSale): boolean =>
  !isOrder(status) && sales_items.some(({ appointmentData }) => appointmentData)
