/*
 * Checks serial and IMEI numbers before units come into stock. The same complaint serves two uses:
 * the validation requests return it as their answer, and checkNewUnits throws it as a refusal. The
 * checks run from the cheap to the costly: the form of the numbers, repeats among the sent units,
 * then a lookup in stock for each number.
 */
import type { Item } from '@/documents/item'
import type { Inventory, UniqueUnit } from '@/documents/stock'
import {
  asUnit,
  complaintsOf,
  imeiLength,
  isImei,
  isInStock,
  numbersOf,
  repeatedNumbers,
  type UnitNumbers,
} from '@/sharedRules/uniqueUnits'
import type { Shop } from '../data'
import { Refusal } from '../failures'
import type { Lookup } from '../storage/lookup'
import type { Handlers } from './request'

/** The inventories by the serial and IMEI numbers that are in stock. */
const byNumber: Lookup<Inventory> = {
  type: 'inventory_',
  // Stock entries without uniqueDetails add no keys, and units no longer in stock drop out, so
  // their numbers can come in again.
  keysOf: ({ stock }) =>
    Object.values(stock)
      .flatMap(({ uniqueDetails = {} }) => Object.values(uniqueDetails))
      .filter(isInStock)
      .flatMap(({ info }) => numbersOf(asUnit(info))),
}

/** Why these units cannot come into stock; none when they can. */
export async function complaintAbout(shop: Shop, units: UniqueUnit[]): Promise<string | undefined> {
  // Empty IMEI fields are passed over here.
  const wrong = units.flatMap(({ imeiNumbers }) => imeiNumbers).find((imei) => imei && !isImei(imei))
  if (wrong) return `IMEI number should be of length ${imeiLength}: ${wrong}`
  const { serials, imeis } = repeatedNumbers(units)
  if (serials.length + imeis.length) return `Entered more than once: ${[...serials, ...imeis].join(', ')}`
  for (const number of units.flatMap(numbersOf)) {
    const [holder] = await shop.maindb.find(byNumber, number)
    // The two documents share the end of their ids: inventory_3 belongs to item_3. A holder whose
    // item is gone raises no complaint.
    const item = holder && (await shop.maindb.get<Item>(holder._id.replace('inventory', 'item')))
    if (item) return `${number} is in stock already: ${item.info.name}`
  }
  return undefined
}

/** For whoever books units that come in; the item says which numbers each has. */
export async function checkNewUnits(shop: Shop, units: UniqueUnit[], item: UnitNumbers = {}): Promise<void> {
  // Numbers that the item demands are checked first; the stock is not searched while one is
  // missing.
  const [missing] = units.flatMap((unit) => complaintsOf(unit, item))
  const complaint = missing ?? (await complaintAbout(shop, units))
  if (complaint) throw new Refusal(complaint)
}

export const units: Handlers = {
  async 'items/validateUniqueDetails'({ shop, params }) {
    // The order matters: the serial number stands first and every further entry is an IMEI number.
    const [serialnumber, ...imeiNumbers] = (params as { uids: (string | number)[] }).uids
    // The answer is true when all is well, and otherwise the text of the complaint.
    return (await complaintAbout(shop, [asUnit({ serialnumber, imeiNumbers })])) ?? true
  },

  async 'items/validateBulkUniqueDetails'({ shop, params }) {
    return (await complaintAbout(shop, (params as { uids: UniqueUnit[] }).uids.map(asUnit))) ?? true
  },
}
