import type { ServerSalesDataClone } from '@/sales/salesDataSvc'
import type { Service } from './servedOrder'

/** The order that is being served, and its dishes that the kitchen has not got. */
interface RememberedOrder {
  service: Service
  cart: ServerSalesDataClone
}

const place = 'servedOrder'

/** The server keeps a cart over a reload, but only this browser knows which table's dishes lie in it. */
export function rememberOrder(order: string | undefined): void {
  if (order) localStorage.setItem(place, order)
  else localStorage.removeItem(place)
}

export const rememberedOrder = (): RememberedOrder | undefined =>
  JSON.parse(localStorage.getItem(place) ?? 'null') ?? undefined
