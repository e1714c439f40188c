import { isDeepStrictEqual } from 'node:util'
import type { ChangedItem, NewItem, OpeningStock, SavedItem } from '@/api/itemsServerApis'
import type { Item, ItemInfo } from '@/documents/item'
import type { Inventory, UniqueUnit } from '@/documents/stock'
import { asUnit, hasUniqueNumbers } from '@/sharedRules/uniqueUnits'
import { Books } from '../books/books'
import { itemInfo } from '../books/itemInfo'
import { addOpeningStock } from '../books/openingStock'
import { setLineCost } from '../books/priceMemory'
import { addItem } from '../books/stock'
import { rememberTax } from '../books/unitCost'
import type { Shop } from '../data'
import { Refusal } from '../failures'
import type { Lookup } from '../storage/lookup'
import { openItemBooks, readTaxes } from './itemBooks'
import type { Handlers, RestRequest } from './request'
import { checkNewUnits } from './units'

export const nameAndBarcode = ({ name, item_number }: ItemInfo): string => `${item_number}\n${name}`

/** Two items may share a name or a barcode, but not both. */
const byNameAndBarcode: Lookup<Item> = { type: 'item_', keysOf: ({ info }) => [nameAndBarcode(info)] }
const byCode: Lookup<Item> = {
  type: 'item_',
  keysOf: ({ info: { uniqueItemCode } }) => (uniqueItemCode ? [uniqueItemCode] : []),
}

type Master = { name: string; deleted?: string }

async function masterOf(shop: Shop, type: string, id: number): Promise<Master | undefined> {
  const master = await shop.maindb.get<Master>(`${type}_${id}`)
  return master?.deleted === '1' ? undefined : master
}

const amounts = ['purchasePrice', 'sellingPrice', 'mrp', 'conversionFactor', 'reorderLevel'] as const

/** The item as it is stored, if this shop can have it. */
async function checked(shop: Shop, info: ItemInfo, item_id?: number): Promise<ItemInfo> {
  if (!info.name) throw new Refusal('Please enter the name of the item')
  const category = await masterOf(shop, 'category', info.categoryId)
  if (!category) throw new Refusal('Please choose a category')
  if (amounts.some((field) => info[field] < 0)) throw new Refusal('Please enter positive numbers')
  const others = info.uniqueItemCode ? await shop.maindb.find(byCode, info.uniqueItemCode) : []
  if (others.some((other) => other.item_id !== item_id)) throw new Refusal('Item code is already used')

  const known = async (ids: number[]) => {
    const taxes = await Promise.all(ids.map((id) => masterOf(shop, 'tax', id)))
    return ids.filter((_, place) => taxes[place])
  }
  const [purchaseTaxes, salesTaxes] = await Promise.all([known(info.purchaseTaxes), known(info.salesTaxes)])
  return { ...info, category: category.name, purchaseTaxes, salesTaxes }
}

/** The client looks for the word "itemExists" in the reply. */
async function twinOf(shop: Shop, info: ItemInfo, item_id?: number): Promise<SavedItem | undefined> {
  const twins = await shop.maindb.find(byNameAndBarcode, nameAndBarcode(info))
  const twin = twins.find((other) => other.item_id !== item_id)
  return twin && { success: 'Item not saved', itemExists: true, item_id: twin.item_id }
}

const unitsOf = ({ uniqueDetails = [] }: OpeningStock): UniqueUnit[] => uniqueDetails.map(asUnit)

/** Enters a new item into the books, unless the shop has it already. */
export async function enterItem(
  { shop, user }: RestRequest,
  books: Books,
  { initialStock, ...form }: NewItem,
): Promise<SavedItem> {
  const info = await checked(shop, itemInfo(form))
  const taxes = await readTaxes(shop, info)
  const twin = await twinOf(shop, info)
  if (twin) return twin
  const lines: OpeningStock[] = initialStock ?? []
  if (hasUniqueNumbers(info)) await checkNewUnits(shop, lines.flatMap(unitsOf))

  const item_id = shop.registers.nextNumber('item')
  addItem(books, item_id, info)
  addOpeningStock(books, item_id, lines, user)
  const { batches } = books.get<Item>(`item_${item_id}`)
  for (const line of Object.values(batches)) rememberTax(taxes, info, line)
  return { success: 'Item saved', item_id }
}

/** Pharmacies keep batches, which may come later; all others count one stock from the first day. */
export function firstStock(appType: string, line?: Partial<OpeningStock>): Partial<NewItem> {
  if (appType !== 'pharmacy') return { initialStock: [line ?? { quantity: 0 }] as OpeningStock[] }
  return {
    hasBatchNumber: true,
    hasExpiryDate: !!line?.expiry,
    initialStock: (line ? [line] : []) as OpeningStock[],
  }
}

async function create(request: RestRequest, form: NewItem): Promise<SavedItem> {
  const books = new Books()
  const reply = await enterItem(request, books, form)
  request.shop.maindb.saveAll(books.changes())
  return reply
}

const isTaxedAsBefore = (now: ItemInfo, before: ItemInfo): boolean =>
  isDeepStrictEqual(
    [now.purchaseTaxes, now.purchaseSlab, now.bPPTaxInclusive],
    [before.purchaseTaxes, before.purchaseSlab, before.bPPTaxInclusive],
  )

/**
 * Goods in stock keep what a piece of them cost, whatever the next ones will come in. No other screen changes the one
 * stock line of an item without batches and variants: a new purchase price corrects it, too.
 */
function changeStockLines(item: Item, before: ItemInfo, { batch, expiry }: ChangedItem, taxes: Books): void {
  const { info, batches } = item
  const isTaxChanged = !isTaxedAsBefore(info, before)
  for (const line of Object.values(batches)) {
    line.conversionFactor ||= before.conversionFactor
    // What was bought has the taxes of its purchase; what was entered by hand has those of its item, corrected like them.
    if (line.costShares || !isTaxChanged) continue
    delete line.includedTax
    rememberTax(taxes, info, line)
  }
  const lines = Object.values(batches)
  const [line] = lines
  if (info.hasBatchNumber || info.hasVariants || !line) return
  const isOnly = lines.length === 1
  // Goods that expire at different times have several, which no other screen prices either: all get what was typed.
  const given = (['sellingPrice', 'mrp', 'discountId'] as const).filter(
    (name) => isOnly || info[name] !== before[name],
  )
  for (const each of lines) for (const name of given) each[name] = info[name]
  if (isOnly && info.purchasePrice !== before.purchasePrice) {
    setLineCost(line, info, info)
    rememberTax(taxes, info, line)
  }
  if (expiry) line.expiry = expiry
  if (batch?.manufactureDate !== undefined) line.manufactureDate = batch.manufactureDate ?? undefined
}

export const items: Handlers = {
  'items/create': (request) => create(request, (request.params as { item: NewItem }).item),

  /** The older form: the item's own fields as a query, which can hold no stock. */
  'items/saveItemRestApi'(request) {
    const { initialStock: _, ...fields } = request.params as NewItem
    return create(request, { ...fields, ...firstStock(request.shop.appType) } as NewItem)
  },

  async 'items/update'({ shop, params }): Promise<SavedItem> {
    const form = (params as { item: ChangedItem }).item
    const { item_id } = form
    const books = await openItemBooks(shop, [item_id])
    const item = books.edit<Item>(`item_${item_id}`)
    const info = await checked(shop, itemInfo(form, item.info), item_id)
    const taxes = await readTaxes(shop, info)
    const twin = await twinOf(shop, info, item_id)
    if (twin) return twin
    const before = item.info
    item.info = info
    changeStockLines(item, before, form, taxes)
    const { reorderLevel } = info
    const inventory = books.get<Inventory>(`inventory_${item_id}`)
    if (inventory.info?.reorderLevel !== reorderLevel)
      books.edit<Inventory>(inventory._id).info = { ...inventory.info, reorderLevel }
    shop.maindb.saveAll(books.changes())
    return { success: 'Item updated', item_id }
  },

  /** Stored sales go on naming the item. */
  async 'items/delete'({ shop, params }) {
    const { item_id } = (params as { item: { item_id: number } }).item
    const books = await openItemBooks(shop, [item_id])
    for (const id of [`item_${item_id}`, `inventory_${item_id}`]) books.edit<Item>(id).deleted = '1'
    shop.maindb.saveAll(books.changes())
    return { message: 'Item deleted' }
  },
}
