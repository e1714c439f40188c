const place = 'servedOrder'

/** The server keeps a cart over a reload, but only this browser knows which table's dishes lie in it. */
export function rememberOrder(order: string | undefined): void {
  if (order) localStorage.setItem(place, order)
  else localStorage.removeItem(place)
}

export const rememberedOrder = <Order>(): Order | undefined =>
  JSON.parse(localStorage.getItem(place) ?? 'null') ?? undefined
