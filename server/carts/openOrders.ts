import type { OpenOrder } from '@/documents/openOrder'
import { isDead } from '@/documents/appointment'
import { sumOf } from '../books/books'
import type { Shop } from '../data'
import { Refusal } from '../failures'
import { readSettings } from '../settings'
import { localTime } from '../shopTime'
import { checkUnchanged, isAppointment } from './appointments'
import type { LoadedOrder, OpenSale, SuspendedSale } from './openSale'
import { putAside } from './suspendedSales'

/** Both wait for their bill, each on a list of its own. */
export type OrderKind = 'counterOrder' | 'homeDelivery'

export async function keepOrder(shop: Shop, sale: OpenSale, kind: OrderKind): Promise<SuspendedSale> {
  const order = await putAside(shop, sale, kind)
  const { sale_id, sales_info, sales_items } = order
  const time = localTime(sales_info.sale_time, await readSettings(shop))
  const listed: OpenOrder = {
    _id: `${kind}_${sale_id}`,
    sale_id,
    customer_name: sales_info.customer,
    totalItems: sumOf(sales_items, (line) => line.quantity_purchased),
    sale_time: time,
    name: time,
  }
  shop.maindb.save(listed)
  return order
}

async function findOrder({ maindb }: Shop, id: string): Promise<SuspendedSale> {
  const order = await maindb.get<SuspendedSale>(id)
  if (!order || isDead(order.status)) throw new Refusal('This order is no longer open')
  return order
}

/** The order goes on waiting, and on its list, until its bill is paid. */
export async function waitingOrder(shop: Shop, sale_id: number, kind: OrderKind): Promise<SuspendedSale> {
  const order = await findOrder(shop, `suspendedSale_${sale_id}`)
  if (order.status !== kind) throw new Refusal('This order is no longer open')
  return order
}

/** When it is billed, whichever way, or deleted. Whoever comes second is refused. */
export async function takeOrderAway(shop: Shop, loaded: LoadedOrder): Promise<OrderKind> {
  const order = await findOrder(shop, loaded._id)
  checkUnchanged(order, loaded)
  const { sale_id, status } = order
  shop.maindb.remove(order._id)
  if (!isAppointment(order)) shop.maindb.remove(`${status}_${sale_id}`)
  return status as OrderKind
}
