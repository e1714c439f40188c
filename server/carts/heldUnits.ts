import { isDead } from '@/documents/appointment'
import type { Inventory, UniqueUnit } from '@/documents/stock'
import { isHeldIn, numbersOf, unitName } from '@/sharedRules/uniqueUnits'
import type { Books } from '../books/books'
import type { Shop } from '../data'
import { Refusal } from '../failures'
import type { Lookup } from '../lookup'
import type { OpenSale, SuspendedSale } from './openSale'

const byUnit: Lookup<SuspendedSale> = {
  type: 'suspendedSale_',
  keysOf: ({ status, sales_items }) => (isDead(status) ? [] : sales_items.flatMap(numbersOf)),
}

/** A unit is held by whoever has it in a cart or in a suspended sale. */
export async function checkNotHeld(
  { maindb, sessions }: Shop,
  unit: UniqueUnit,
  { order, tickets }: OpenSale,
): Promise<void> {
  for (const { sale, user } of sessions.all) {
    if (sale && isHeldIn(unit, sale.lines)) {
      throw new Refusal(`${unitName(unit)} is in the cart of ${user?.displayName}`)
    }
  }
  const own = [order?._id, ...Object.keys(tickets?.versions ?? {})]
  for (const number of numbersOf(unit)) {
    const [suspended] = await maindb.find(byUnit, number)
    if (!suspended || own.includes(suspended._id)) continue
    const { sale_id, sales_info } = suspended
    throw new Refusal(
      `${unitName(unit)} is in the suspended sale ${sale_id} of ${sales_info.employee.displayName}`,
    )
  }
}

export function checkNotSold(books: Books, item_id: number, unit: UniqueUnit): void {
  const lines = Object.values(books.get<Inventory>(`inventory_${item_id}`).stock)
  const units = lines.flatMap(({ uniqueDetails = {} }) => Object.values(uniqueDetails))
  const sold = units.filter(({ sold }) => sold).map(({ info }) => info)
  if (isHeldIn(unit, sold)) throw new Refusal(`${unitName(unit)} is sold already`)
}
