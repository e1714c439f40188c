import type { Item, ItemInfo } from '@/documents/item'
import { Books } from '../books/books'
import { taxMasters } from '../books/taxes'
import type { Shop } from '../data'
import { Refusal } from '../failures'
import type { Doc } from '../storage/store'

/** The books of these items: each with its inventory. Deleted ones are refused. */
export async function openItemBooks(shop: Shop, itemIds: number[]): Promise<Books> {
  const ids = [...new Set(itemIds)].flatMap((id) => [`item_${id}`, `inventory_${id}`])
  const docs = await Promise.all(ids.map((id) => shop.maindb.get<Doc & { deleted?: string }>(id)))
  return new Books(docs.map((doc) => (doc && doc.deleted !== '1' ? doc : gone())))
}

/** The taxes that an item names, which may be others than those it had. */
export const readTaxes = async ({ maindb }: Shop, info: ItemInfo): Promise<Books> =>
  new Books(await maindb.getMany(taxMasters([info])))

/** By the id of its document. */
export async function findItem(shop: Shop, id: unknown): Promise<Item> {
  const item = String(id).startsWith('item_') ? await shop.maindb.get<Item>(String(id)) : undefined
  return item && item.deleted !== '1' ? item : gone()
}

function gone(): never {
  throw new Refusal('This item is no longer there')
}
