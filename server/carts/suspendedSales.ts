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

/** Puts a sale aside; whoever continues it has everything again. */
export async function suspend({ maindb, registers }: Shop, sale: OpenSale): Promise<void> {
  if (sale.edited) throw new Refusal('A stored sale is being edited: please finish or cancel that first')
  const { lines, ...rest } = sale
  const customer = sale.customer_id && (await maindb.get<Customer>(`customer_${sale.customer_id}`))
  const sale_id = registers.nextNumber('suspendedSale')
  const suspended: SuspendedSale = {
    _id: `suspendedSale_${sale_id}`,
    sale_id,
    status,
    sales_items: lines,
    sales_info: { ...rest, customer: customer ? fullName(customer) : '', sale_time: Date.now() },
  }
  maindb.save(suspended)
}

/** Before another sale takes the place of this one. An edit is given up: the stored sale stays as it was. */
export async function parkIfNeeded(shop: Shop, sale: OpenSale | undefined): Promise<void> {
  if (sale?.lines.length && !sale.edited) await suspend(shop, sale)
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
  const { customer: _, sale_time: __, ...rest } = suspended.sales_info
  return { ...rest, lines: suspended.sales_items }
}
