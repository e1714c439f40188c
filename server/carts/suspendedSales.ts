import { fullName, type Customer } from '@/documents/person'
import type { StoredDocument } from '@/documents/storedDocument'
import type { Shop } from '../data'
import { Refusal } from '../failures'
import type { OpenLine, OpenSale } from './openSale'

/** A parked sale. Orders that wait for their bill are of the same type, with another `status`. */
export interface SuspendedSale extends StoredDocument {
  sale_id: number
  status: string
  sales_items: OpenLine[]
  sales_info: Omit<OpenSale, 'lines'> & { customer: string; sale_time: number }
}

const status = 'suspended'

/** Keeps everything of a sale that waits; whoever continues it has it all again. */
export async function putAside(
  { maindb, registers }: Shop,
  sale: OpenSale,
  kind: string,
): Promise<SuspendedSale> {
  if (sale.edited) throw new Refusal('A stored sale is being edited: please finish or cancel that first')
  if (sale.order) throw new Refusal('An order is being billed: please finish or cancel that first')
  if (!sale.lines.length) throw new Refusal('The sale is empty')
  const { lines, ...rest } = sale
  const customer = sale.customer_id && (await maindb.get<Customer>(`customer_${sale.customer_id}`))
  const sale_id = registers.nextNumber('suspendedSale')
  const suspended: SuspendedSale = {
    _id: `suspendedSale_${sale_id}`,
    sale_id,
    status: kind,
    sales_items: lines,
    sales_info: { ...rest, customer: customer ? fullName(customer) : '', sale_time: Date.now() },
  }
  maindb.save(suspended)
  return suspended
}

export const suspend = (shop: Shop, sale: OpenSale) => putAside(shop, sale, status)

/** Before another sale takes the place of this one. Edits and orders are given up: they are stored as they were. */
export async function parkIfNeeded(shop: Shop, sale: OpenSale | undefined): Promise<void> {
  if (sale?.lines.length && !sale.edited && !sale.order) await suspend(shop, sale)
}

export function openedAgain({ sales_info, sales_items }: SuspendedSale): OpenSale {
  const { customer: _, sale_time: __, ...rest } = sales_info
  return { ...rest, lines: sales_items }
}

export async function allSuspended({ maindb }: Shop) {
  const all = await maindb.all<SuspendedSale>('suspendedSale_')
  return all
    .filter((sale) => sale.status === status)
    .map(({ sale_id, sales_info }) => ({
      sale_id,
      sale_time: new Date(sales_info.sale_time).toISOString(),
      customer_id: sales_info.customer_id,
      customer: sales_info.customer,
      employee: sales_info.employee.displayName,
    }))
}

/** Takes a suspended sale off the list. */
export async function takeUp({ maindb }: Shop, sale_id: number): Promise<OpenSale> {
  const suspended = await maindb.get<SuspendedSale>(`suspendedSale_${sale_id}`)
  if (suspended?.status !== status) throw new Refusal('This sale is no longer suspended')
  maindb.remove(suspended._id)
  return openedAgain(suspended)
}
