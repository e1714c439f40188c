import { fullName, type Customer } from '@/documents/person'
import { isDead } from '@/documents/appointment'
import type { Shop } from '../data'
import { Refusal } from '../failures'
import { readSettings } from '../settings'
import { checkUnchanged, isAppointment, loadedFrom, parked } from './appointments'
import type { OpenSale, SuspendedSale } from './openSale'
import { currentTerms, saleState } from './saleState'

const orderInHand = 'An order is being billed: please finish or cancel that first'

type Binding = Pick<OpenSale, 'edited' | 'order' | 'tickets'>

/** Stored sales and orders that were loaded stay where they are kept: they are not kept a second time. */
export function checkUnbound({ edited, order, tickets }: Binding): void {
  if (edited) throw new Refusal('A stored sale is being edited: please finish or cancel that first')
  if (order || tickets?.isBill) throw new Refusal(orderInHand)
  if (tickets) throw new Refusal('A kitchen ticket is being changed: please save or cancel that first')
}

/** Keeps everything of a sale that waits, in the place of what it was `before`; whoever continues it has it all again. */
export async function putAside(
  { maindb, registers }: Shop,
  sale: OpenSale,
  kind: string,
  before?: SuspendedSale,
): Promise<SuspendedSale> {
  checkUnbound(sale)
  if (!sale.lines.length) throw new Refusal('The sale is empty')
  const customer = await maindb.get<Customer>(`customer_${sale.customer_id}`)
  const suspended = waitingSale(sale, {
    sale_id: before?.sale_id ?? registers.nextNumber('suspendedSale'),
    status: kind,
    customer,
    sale_time: Date.now(),
  })
  if (before) suspended.edits = (before.edits ?? 0) + 1
  maindb.save(suspended)
  return suspended
}

interface Waiting {
  sale_id: number
  status: string
  customer?: Customer
  sale_time: number
}

export function waitingSale(
  sale: OpenSale,
  { sale_id, status, customer, sale_time }: Waiting,
): SuspendedSale {
  const { lines, ...rest } = sale
  return {
    _id: `suspendedSale_${sale_id}`,
    sale_id,
    status,
    sales_items: lines,
    sales_info: { ...rest, customer: customer ? fullName(customer) : '', sale_time },
  }
}

/** An appointment that was taken up keeps its place in the calendar, with what was changed. */
export async function suspend(shop: Shop, sale: OpenSale): Promise<SuspendedSale> {
  const { order, ...changed } = sale
  if (!order) return putAside(shop, sale, parked)
  const appointment = await shop.maindb.get<SuspendedSale>(order._id)
  if (!appointment || isDead(appointment.status)) throw new Refusal('This appointment is no longer open')
  if (!isAppointment(appointment)) throw new Refusal(orderInHand)
  checkUnchanged(appointment, order)
  const isStillOne = changed.lines.some(({ appointmentData }) => appointmentData)
  changed.payments = appointment.sales_info.payments
  return putAside(shop, changed, isStillOne ? appointment.status : parked, appointment)
}

/** Before another sale takes the place of this one. Edits and orders are given up: they are stored as they were. */
export async function parkIfNeeded(shop: Shop, sale: OpenSale | undefined): Promise<void> {
  if (sale?.lines.length && !sale.edited && !sale.order && !sale.tickets) await suspend(shop, sale)
}

export function openedAgain({ sales_info, sales_items }: SuspendedSale): OpenSale {
  const { customer: _, sale_time: __, ...rest } = sales_info
  return { ...rest, lines: sales_items }
}

export async function allSuspended(shop: Shop) {
  const all = await shop.maindb.all<SuspendedSale>('suspendedSale_')
  const terms = currentTerms(shop.appType, await readSettings(shop))
  return all
    .filter((sale) => sale.status === parked && !isAppointment(sale))
    .map((sale) => ({
      sale_id: sale.sale_id,
      sale_time: new Date(sale.sales_info.sale_time).toISOString(),
      customer_id: sale.sales_info.customer_id,
      customer: sale.sales_info.customer,
      employee: sale.sales_info.employee.displayName,
      total: saleState(openedAgain(sale), terms).total,
      goods: sale.sales_items.map(({ name }) => name),
    }))
}

export async function findSuspended({ maindb }: Shop, sale_id: number): Promise<SuspendedSale> {
  const suspended = await maindb.get<SuspendedSale>(`suspendedSale_${sale_id}`)
  const waits = suspended && (suspended.status === parked || isAppointment(suspended))
  if (!waits || isDead(suspended.status)) throw new Refusal('This sale is no longer suspended')
  return suspended
}

/** Takes a suspended sale off the list. An appointment stays in the calendar until it is billed. */
export async function takeUp(shop: Shop, sale_id: number): Promise<OpenSale> {
  const suspended = await findSuspended(shop, sale_id)
  if (isAppointment(suspended)) return { ...openedAgain(suspended), order: loadedFrom(suspended) }
  shop.maindb.remove(suspended._id)
  return openedAgain(suspended)
}
