import { salesServerApis, type SaleReply } from '@/api/salesServerApis'
import type { SaleState } from '@/documents/openSale'
import { showPassingNotice } from '@/frame/dialogs/passingNotice'
import { cartUse, setCartUse, type CartUse } from './cartUse'
import { differencesTo } from './givenUp'
import { salesDataSvc } from './salesDataSvc'

export function saleOrError(reply: SaleReply): SaleState {
  if (typeof reply === 'string') throw reply
  return reply
}

/** Among the suspended sales, or in the calendar; everything else is given up. */
export const canWait = (use: CartUse): boolean =>
  use.is === 'counterSale' || use.is === 'order' || use.is === 'booking' || use.is === 'finished'

/** Keeps a sale for whoever ordered it, and with what was typed about it. Resolves with the next one. */
export async function putAside(): Promise<SaleState> {
  const use = cartUse()
  const { wcInfo } = salesDataSvc.getAllSaleData().salesData
  const {
    comment,
    invoiceCustomerName: name = wcInfo?.name ?? '',
    invoiceCustomerNumber: phone_number = wcInfo?.phone_number ?? '',
  } = salesDataSvc.custTempInfoObj.typed
  // Somebody who was deleted meanwhile is refused.
  if (use.is === 'order')
    saleOrError(await salesServerApis.addCustomer2SaleApi({ customer_id: use.customer_id }))
  return saleOrError(await salesServerApis.suspendSalesApi({ comment, wcInfo: { name, phone_number } }))
}

const isUntouched = (sale: SaleState): boolean =>
  sale.mode === 'sale' && !sale.payments.length && !sale.comment && !differencesTo(sale, {}).length

async function keepWaiting({ cart }: SaleState): Promise<SaleState> {
  const next = await putAside()
  // The server lists sales with times as appointments.
  const isBooked = cart.some(({ appointmentData }) => appointmentData)
  const place = isBooked ? 'appointment stands in the calendar' : 'sale waits among the suspended sales'
  showPassingNotice(`The last ${place}`)
  return next
}

/** Leaves the server's cart empty, unless people go back to what is in it before anything has happened to that. */
export async function freeCart(isAwaited = salesDataSvc.sameCart()): Promise<void> {
  const [use, isSame] = [cartUse(), salesDataSvc.sameCart()]
  let sale = canWait(use) ? saleOrError(await salesServerApis.getSalesApi()) : undefined
  if (!isAwaited()) return
  if (sale?.cart.length) sale = await keepWaiting(sale)
  else if (!sale || !isUntouched(sale)) sale = saleOrError(await salesServerApis.cancelSalesApi())
  // Whoever has logged in meanwhile has a cart of their own.
  if (!isSame()) return
  // A waiter still stands at the table.
  setCartUse('order' in use ? { is: 'ticket', order: use.order } : undefined)
  salesDataSvc.openWith(sale)
}
