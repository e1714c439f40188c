/*
 * Handles stock changes made by hand: one line up or down, the prices of a batch, and a list of
 * wasted or returned goods. Each handler opens the books of the items concerned, checks the
 * request against them, changes them and then saves the changes together. Refusals here are thrown
 * before that save, so a refused request stores nothing.
 */
import type { Batch, Item } from '@/documents/item'
import type { Inventory, UniqueUnit } from '@/documents/stock'
import { withoutNoise } from '@/sharedRules/roundOff'
import { asUnit, hasUniqueNumbers, isInStock, isSameUnit, unitName } from '@/sharedRules/uniqueUnits'
import { setLineCost } from '../books/priceMemory'
import { moveStock } from '../books/stock'
import { Refusal } from '../failures'
import { amountFrom } from './amountFrom'
import { openItemBooks } from './itemBooks'
import type { Handlers } from './request'
import { checkNewUnits } from './units'
import { ownOf } from '@/sharedRules/named'

/**
 * newQuantity is the signed change, not the resulting stock: 5 adds five and -2 takes two away.
 */
interface StockChange {
  item_id: number
  newQuantity?: number | string
  stockKey?: string
  batchId?: string
  comment?: string
  uniqueDetails?: UniqueUnit[]
}

interface StockEntry {
  items: { item_id: number; stockKey: string; quantity: number | string }[]
  bDecrement: boolean | null
}

/** The stock line that a request means. Older ones name the batch, or nothing where there is one line only. */
function stockKeyOf(
  { batches }: Item,
  { stockKey, batchId }: Pick<Partial<Batch>, 'stockKey' | 'batchId'>,
): string {
  // A stockKey that was sent decides alone, with no fallback. Otherwise the batchId is matched,
  // and failing that a single line is taken; with two lines and no match the request is refused.
  const lines = Object.values(batches)
  const line =
    stockKey !== undefined
      ? ownOf(batches, stockKey)
      : (lines.find((batch) => batch.batchId === batchId) ?? (lines.length === 1 ? lines[0] : undefined))
  if (!line) throw new Refusal('This stock line is no longer there')
  return line.stockKey
}

/**
 * An empty or missing value counts as 0, while one that amountFrom reads as NaN is refused.
 */
function amountOf(value: unknown): number {
  const amount = amountFrom(value || 0)
  if (Number.isNaN(amount)) throw new Refusal('Please enter a quantity')
  return amount
}

/** "POS" begins the movements of the till, which reports count as sold. */
const commentOf = ({ comment }: StockChange): string => {
  // A typed "POS 12" becomes "Stock update: POS 12", so a change by hand is not counted as sold.
  const text = comment?.trim() || 'Stock update'
  return text.startsWith('POS') ? `Stock update: ${text}` : text
}

function checkLeavingUnits({ stock }: Inventory, stockKey: string, leaving: UniqueUnit[]): void {
  // Only units of this very line that are still in stock may leave; a line without unique units
  // holds none, so naming one is refused.
  const held = Object.values(stock[stockKey]?.uniqueDetails ?? {}).filter(isInStock)
  const missing = leaving.find((unit) => !held.some(({ info }) => isSameUnit(asUnit(info), unit)))
  if (missing) throw new Refusal(`${unitName(missing)} is no longer in stock`)
}

function price(value: unknown, before: number): number {
  // A price that was not sent keeps the old one, whereas an empty one becomes 0. The negated test
  // below also catches NaN, which a plain "typed < 0" would let through.
  const typed = value === undefined ? before : amountFrom(value || 0)
  if (!(typed >= 0)) throw new Refusal('Please enter positive prices')
  return typed
}

export const stock: Handlers = {
  async 'items/saveInventoryRestApi'({ shop, user, params }) {
    const change = params as StockChange
    const quantity = amountOf(change.newQuantity ?? 0)
    if (!quantity) return { message: 'Stock not changed' }
    const { item_id } = change
    const books = await openItemBooks(shop, [item_id])
    const item = books.get<Item>(`item_${item_id}`)
    const stockKey = stockKeyOf(item, change)
    const units = (change.uniqueDetails ?? []).map(asUnit)
    // The count must match in both directions: a quantity of -2 needs exactly two named units.
    if (hasUniqueNumbers(item.info) && units.length !== Math.abs(quantity)) {
      throw new Refusal('Please name each unit that comes in or goes out')
    }
    if (quantity > 0) await checkNewUnits(shop, units, item.info)
    else checkLeavingUnits(books.get(`inventory_${item_id}`), stockKey, units)
    const comment = commentOf(change)
    moveStock(books, item_id, { stockKey, quantity, time: Date.now(), user, comment, units })
    shop.maindb.saveAll(books.changes())
    return { message: 'Stock updated' }
  },

  /** Quantities and units stay as they are: the request may bring old ones. */
  async 'items/updateBatch'({ shop, params }) {
    const sent = (params as { item: Partial<Batch> & { item_id: number } }).item
    const books = await openItemBooks(shop, [sent.item_id])
    const { info, batches } = books.edit<Item>(`item_${sent.item_id}`)
    const batch = ownOf(batches, sent.stockKey ?? '')
    if (!batch) throw new Refusal('This stock line is no longer there')
    const purchasePrice = price(sent.purchasePrice, batch.purchasePrice)
    // The included tax belongs to the old purchase price, so it is carried over only while that
    // price is unchanged.
    const includedTax = purchasePrice === batch.purchasePrice ? batch.includedTax : undefined
    Object.assign(batch, {
      sellingPrice: price(sent.sellingPrice, batch.sellingPrice),
      mrp: price(sent.mrp, batch.mrp),
      discountId: Number(sent.discountId) || 0,
      expiry: sent.expiry ?? batch.expiry,
    })
    setLineCost(batch, info, { ...batch, purchasePrice, includedTax })
    shop.maindb.saveAll(books.changes())
    return { message: 'Batch updated' }
  },

  async 'items/stockEntry'({ shop, user, params }) {
    const { items, bDecrement } = params as StockEntry
    const books = await openItemBooks(
      shop,
      items.map(({ item_id }) => item_id),
    )
    const how = bDecrement ? { sign: -1, comment: 'Wastage' } : { sign: 1, comment: 'Add Back' }
    for (const line of items) {
      const item = books.get<Item>(`item_${line.item_id}`)
      if (hasUniqueNumbers(item.info))
        throw new Refusal(`The units of ${item.info.name} are changed one by one`)
      const amount = amountOf(line.quantity)
      // The sign comes from bDecrement alone; a negative amount would turn wastage into an
      // addition.
      if (amount < 0) throw new Refusal('Please enter a quantity')
      const quantity = how.sign * amount
      const stockKey = stockKeyOf(item, line)
      const { stock } = books.get<Inventory>(`inventory_${line.item_id}`)
      // Negative stock counts as 0. With 5 in stock and 7 wasted, 5 + -7 gives -2 and the entry is
      // refused.
      const inStock = Math.max(stock[stockKey]?.quantity ?? 0, 0)
      if (bDecrement && withoutNoise(inStock + quantity) < 0)
        throw new Refusal(`Only ${inStock} of ${item.info.name} can be wasted: there is no more`)
      if (quantity) {
        const { comment } = how
        moveStock(books, line.item_id, { stockKey, quantity, time: Date.now(), user, comment })
      }
    }
    // Saved once after the loop, so a refusal on a later line also discards the movements of
    // earlier ones.
    shop.maindb.saveAll(books.changes())
    return { message: 'Stock updated' }
  },
}
