/*
 * Gathers the documents that a change to a cart needs into one Books. The items are read first,
 * because their units, taxes and batch discounts name the documents of the last read. A profile,
 * if one is given, is read in between for the same reason.
 */
import type { Item } from '@/documents/item'
import type { Profile } from '@/documents/masters'
import { Books } from '../books/books'
import { taxMasters } from '../books/taxes'
import type { Shop } from '../data'

/**
 * An id of 0 means no profile and costs no read. A profile with slab 3 and normal tax 7 yields its
 * own id, slab_3 and tax_7.
 */
async function profileMasters(shop: Shop, id: number): Promise<string[]> {
  const profiles = id ? await shop.maindb.getMany<Profile>([`profile_${id}`]) : []
  return profiles.flatMap(({ _id, normalTaxes, preparedTaxes, liquorTaxes, charges, slab }) => [
    _id,
    `slab_${slab}`,
    ...[...normalTaxes, ...preparedTaxes, ...liquorTaxes].map((tax) => `tax_${tax}`),
    ...charges.map((charge) => `charge_${charge}`),
  ])
}

/** The items with their stock and the masters that they name, and whatever else a change needs. */
export async function readBooks(
  shop: Shop,
  itemIds: number[],
  { others = [], profileId = 0 }: { others?: string[]; profileId?: number } = {},
): Promise<Books> {
  const items = await shop.maindb.getMany<Item>(itemIds.map((id) => `item_${id}`))
  const infos = items.map(({ info }) => info)
  const units = infos.flatMap((info) => [`unit_${info.sellingUnitId}`, `unit_${info.purchaseUnitId}`])
  // A batch without a discount adds an empty list, which flatMap drops.
  const discounts = items
    .flatMap(({ batches }) => Object.values(batches))
    .flatMap(({ discountId }) => (discountId ? `discount_${discountId}` : []))
  const rest = await shop.maindb.getMany([
    ...items.map(({ item_id }) => `inventory_${item_id}`),
    ...taxMasters(infos),
    ...units,
    ...discounts,
    ...(await profileMasters(shop, profileId)),
    ...others,
  ])
  return new Books([...items, ...rest])
}
