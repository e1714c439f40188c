import { Refusal } from '../failures'
import type { LoadedOrder, SuspendedSale } from './openSale'

/** Of a sale that waits for no list but the till's own, or the calendar. */
export const parked = 'suspended'

/** Those of the other sales that wait. An appointment may have any besides, of the salon's own choice. */
const orderStatuses = ['counterOrder', 'homeDelivery', 'kitchenTicket']
export const isOrder = (status: string): boolean => orderStatuses.includes(status)

/** Its place is the calendar, until it is billed. */
export const isAppointment = ({ status, sales_items }: SuspendedSale): boolean =>
  !isOrder(status) && sales_items.some(({ appointmentData }) => appointmentData)

export const loadedFrom = ({ _id, edits = 0 }: SuspendedSale): LoadedOrder => ({ _id, edits })

/** What somebody else has added since is neither left out of the bill nor written over. */
export function checkUnchanged({ edits = 0 }: SuspendedSale, loaded: LoadedOrder): void {
  if (edits !== loaded.edits) {
    throw new Refusal('Somebody else has changed this appointment meanwhile: please open it again')
  }
}
