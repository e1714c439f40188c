import { isDead } from '@/documents/appointment'
import type { Inventory, UniqueUnit } from '@/documents/stock'
import { isHeldIn, numbersOf, unitName } from '@/sharedRules/uniqueUnits'
import type { Books } from '../books/books'
import type { Shop } from '../data'
import { Refusal } from '../failures'
import type { Lookup } from '../storage/lookup'
import type { User } from '../sessions'
import { isAppointment } from './appointments'
import type { OpenSale, SuspendedSale } from './openSale'

const byUnit: Lookup<SuspendedSale> = {
  type: 'suspendedSale_',
  keysOf: ({ status, sales_items }) => (isDead(status) ? [] : sales_items.flatMap(numbersOf)),
}

const waitingNames: Record<string, string> = {
  counterOrder: 'order',
  homeDelivery: 'delivery',
  kitchenTicket: 'kitchen ticket',
}

/** As people call it who have to look for it: "delivery 8". */
const waitingName = (sale: SuspendedSale): string =>
  `${waitingNames[sale.status] ?? (isAppointment(sale) ? 'appointment' : 'the suspended sale')} ${sale.sale_id}`

/**
 * A unit is held by whoever has it in a cart, or in a sale that waits. Nobody is kept from it by an own cart elsewhere:
 * its browser may have been closed. Of two such carts the first one to be paid sells it.
 */
export async function checkNotHeld(
  shop: Shop,
  unit: UniqueUnit,
  sale: OpenSale,
  seller: User,
): Promise<void> {
  const others = shop.sessions.all.filter(({ user }) => user?.name !== seller.name)
  for (const cart of [{ sale, user: seller }, ...others]) {
    if (cart.sale && isHeldIn(unit, cart.sale.lines)) {
      throw new Refusal(`${unitName(unit)} is in the cart of ${cart.user?.displayName}`)
    }
  }
  await checkNotWaiting(shop, unit, sale)
}

/** In no other sale that waits than the one that was taken up. */
export async function checkNotWaiting(
  { maindb }: Shop,
  unit: UniqueUnit,
  { order, tickets }: Pick<OpenSale, 'order' | 'tickets'>,
): Promise<void> {
  const own = [order?._id, ...Object.keys(tickets?.versions ?? {})]
  for (const number of numbersOf(unit)) {
    const [suspended] = await maindb.find(byUnit, number)
    if (!suspended || own.includes(suspended._id)) continue
    const seller = suspended.sales_info.employee.displayName
    throw new Refusal(`${unitName(unit)} is in ${waitingName(suspended)} of ${seller}`)
  }
}

export function checkNotSold(books: Books, item_id: number, unit: UniqueUnit): void {
  const lines = Object.values(books.get<Inventory>(`inventory_${item_id}`).stock)
  const units = lines.flatMap(({ uniqueDetails = {} }) => Object.values(uniqueDetails))
  const sold = units.filter(({ sold }) => sold).map(({ info }) => info)
  if (isHeldIn(unit, sold)) throw new Refusal(`${unitName(unit)} is sold already`)
}
