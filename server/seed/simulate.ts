import { appTypeOf, type ShopKind } from '../appTypes'
import { Books } from '../books/books'
import type { ShopData } from '../storage/storage'
import { catalogues } from './catalogues'
import { randomFrom } from './random'
import { Simulation } from './simulation'
import { sellers } from './'

/** What trade needs to know; past transactions are only added to. */
const types = ['unit_', 'tax_', 'customer_', 'supplier_', 'item_', 'inventory_']

/** Lets more happen in a shop that is there already, and writes it. */
export async function simulate(
  { maindb, registers }: ShopData,
  kind: ShopKind,
  happen: (simulation: Simulation) => void,
): Promise<void> {
  const known = await Promise.all(types.map((type) => maindb.all(type)))
  const books = new Books(known.flat())
  const numbers = { ...registers.kept.lastNumbers }
  const nextNumber = (type: string) => (numbers[type] = (numbers[type] ?? 0) + 1)
  // Another seed each time, or the same people would come again.
  const random = randomFrom(Object.values(numbers).reduce((sum, number) => sum + number, 0))
  happen(new Simulation(appTypeOf(kind), books, catalogues[kind], random, nextNumber, sellers))

  registers.countUsed(numbers)
  maindb.saveAll(books.changes())
}
