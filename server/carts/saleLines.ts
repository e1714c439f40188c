import type { Item, ItemKit } from '@/documents/item'
import type { Discount } from '@/documents/masters'
import { inSellingOrder } from '@/sharedRules/batchOrder'
import { asUnit, hasUniqueNumbers, isHeldIn, isSameUnit, numbersOf } from '@/sharedRules/uniqueUnits'
import { noBatch, type Inventory, type UniqueUnit } from '@/documents/stock'
import type { StoredSaleLine } from '@/documents/trade'
import { withoutNoise } from '@/sharedRules/roundOff'
import { sumOf, type Books } from '../books/books'
import { saleLine } from '../books/sales'
import { isTaxedOtherwise, salesTaxes, type TaxTerms } from '../books/taxes'
import { unitCost } from '../books/unitCost'
import { Refusal } from '../failures'
import { checkNotSold } from './heldUnits'
import type { OpenLine, OpenSale } from './openSale'
import { ownOf } from '@/sharedRules/named'

/** What a till shows of a line besides what is stored. */
export function withItemData(books: Books, line: StoredSaleLine): OpenLine {
  const { info, batches } = books.get<Item>(`item_${line.item_id}`)
  const batch = batches[line.stockKey]
  return {
    ...line,
    skuName: batch?.skuName ?? '',
    mrp: batch?.mrp ?? info.mrp,
    expiry: batch?.expiry,
    item_number: info.item_number,
    hsn: info.hsn,
    batchId: batch && batch.batchId !== noBatch ? batch.batchId : '',
    imeiCount: info.imeiCount,
    is_serialized: info.is_serialized,
    isPrescriptionMandatory: info.isPrescriptionMandatory,
    bOTG: info.bOTG,
    purchaseTax: unitCost(books, info, batch ?? info).tax,
  }
}

const renumber = (lines: OpenLine[]) => lines.forEach((line, index) => (line.line = index + 1))

/** A unit as requests name it: IMEI numbers may come as numbers, the unit alone or in a list. */
export function unitFrom(given: unknown): UniqueUnit | undefined {
  const unit = asUnit([given].flat()[0] ?? {})
  return numbersOf(unit).length ? unit : undefined
}

export interface Addition {
  item_id: number
  stockKey?: string
  quantity?: number
  unit?: UniqueUnit
}

const day = 86_400_000
const isDayOver = (expiry?: string) => !!expiry && Date.parse(expiry) + day < Date.now()

/** What the sale leaves of an item, or of one of its stock lines. A stored one took its goods when it was made. */
function leftOf({ lines, edited }: OpenSale, books: Books, item_id: number, stockKey?: string): number {
  const { stock, quantity } = books.get<Inventory>(`inventory_${item_id}`)
  const isOf = (line: StoredSaleLine) =>
    line.item_id === item_id && line.stockKey === (stockKey ?? line.stockKey)
  const countOf = (sold: StoredSaleLine[]) => sumOf(sold.filter(isOf), (line) => line.quantity_purchased)
  const inStock = stockKey === undefined ? quantity : (stock[stockKey]?.quantity ?? 0)
  return withoutNoise(inStock + countOf(edited?.sale_items ?? []) - countOf(lines))
}

/** Where nobody says from which stock line, as with kits. */
function stockKeyFor(sale: OpenSale, books: Books, { item_id, quantity = 1 }: Addition): string | undefined {
  const { batches } = books.get<Item>(`item_${item_id}`)
  const left = Object.values(batches).map(({ stockKey, expiry }) => ({
    stockKey,
    expiry,
    quantity: leftOf(sale, books, item_id, stockKey),
  }))
  return inSellingOrder(left, isDayOver, quantity)[0]?.stockKey
}

/** Puts goods into the sale: on the line that has them already, or on a new last one. */
export function addToSale(sale: OpenSale, books: Books, added: Addition, terms: TaxTerms): void {
  const item = books.get<Item>(`item_${added.item_id}`)
  const { info, batches } = item
  const stockKey = added.stockKey || stockKeyFor(sale, books, added)
  const batch = stockKey && ownOf(batches, stockKey)
  if (item.deleted === '1') throw new Refusal(`${info.name} is no longer in the register`)
  if (!batch || !stockKey) throw new Refusal(`${info.name} has no such stock`)
  const quantity = (added.quantity ?? 1) * (sale.mode === 'return' ? -1 : 1)

  const { unit } = added
  if (hasUniqueNumbers(info) && !unit) throw new Refusal(`Please choose the unit of ${info.name}`)
  const isOwn = !!unit && isHeldIn(unit, sale.edited?.sale_items ?? [])
  if (unit && !isOwn && sale.mode !== 'return') checkNotSold(books, added.item_id, unit)
  // Each appointment has a line of its own: the next one is at another time. So has each portion that is priced at the
  // till.
  const known = sale.lines.find(
    (line) =>
      line.item_id === added.item_id &&
      line.stockKey === stockKey &&
      !line.appointmentData &&
      (!!batch.sellingPrice || !line.sellingPrice),
  )
  if (known && !hasUniqueNumbers(info)) {
    known.quantity_purchased = withoutNoise(known.quantity_purchased + quantity)
    return
  }
  const discount = batch.discountId ? discountOf(books, batch.discountId) : 0
  const sold = { item_id: added.item_id, stockKey, quantity, discount, unit }
  sale.lines.push(withItemData(books, saleLine(books, sold, sale.lines.length + 1, terms)))
}

function discountOf(books: Books, id: number): number {
  const master = `discount_${id}`
  const { discount, deleted } = books.has(master) ? books.get<Discount>(master) : { discount: 0 }
  return deleted === '1' ? 0 : discount
}

/** One of each member, as ordinary lines. */
export function addKitToSale(sale: OpenSale, books: Books, kit: ItemKit, terms: TaxTerms): void {
  for (const { item_id, quantity } of kit.itemKitItems) {
    const { info, deleted } = books.get<Item>(`item_${item_id}`)
    if (deleted === '1')
      throw new Refusal(
        `${info.name} in ${kit.name} is no longer in the register. To sell the rest, edit ${kit.name} and submit it`,
      )
    if (hasUniqueNumbers(info))
      throw new Refusal(`Please add ${info.name} by itself: its unit must be chosen`)
    addToSale(sale, books, { item_id, quantity: Number(quantity) }, terms)
  }
}

/** Takes one off; a line with nothing left goes. */
export function takeOne(sale: OpenSale, item_id: number, stockKey?: string, unit?: UniqueUnit): void {
  const line = sale.lines.findLast(
    (line) =>
      line.item_id === item_id &&
      (!stockKey || line.stockKey === stockKey) &&
      (!unit || isSameUnit(line, unit)),
  )
  if (!line) return
  const left = withoutNoise(Math.abs(line.quantity_purchased) - 1)
  // Half a kilogram is less than one step, too.
  if (left <= 0) removeLine(sale, line.line)
  else line.quantity_purchased = Math.sign(line.quantity_purchased) * left
}

export function removeLine(sale: OpenSale, number: number): void {
  sale.lines = sale.lines.filter(({ line }) => line !== number)
  renumber(sale.lines)
}

export interface LineEdit {
  line: number
  price: number
  quantity: number
  discount: number
  serialnumber?: string
}

const isAmount = (value: number) => Number.isFinite(value) && value >= 0

/** What a cashier may change of a line. Taxes may hang on the price. */
export function editLine(sale: OpenSale, books: Books, edit: LineEdit, terms: TaxTerms): void {
  const line = sale.lines.find(({ line }) => line === edit.line)
  if (!line) throw new Refusal('This line is no longer in the sale')
  const { info } = books.get<Item>(`item_${line.item_id}`)
  const quantity = sale.mode === 'return' ? -edit.quantity : edit.quantity
  if (!isAmount(edit.price)) throw new Refusal('Please enter a price')
  if (!(quantity > 0 && quantity < Infinity)) throw new Refusal('Please enter a quantity')
  if (!(edit.discount >= 0 && edit.discount <= 100)) throw new Refusal('A discount goes up to 100 percent')
  if (hasUniqueNumbers(info) && quantity !== 1)
    throw new Refusal('Each unit with numbers has a line of its own')

  if (line.sellingPrice !== edit.price) {
    const taxesAt = (price: number) => salesTaxes(books, info, price, terms)
    if (isTaxedOtherwise(taxesAt, line.sellingPrice, edit.price)) Object.assign(line, taxesAt(edit.price))
    line.sellingPrice = edit.price
    if (info.bOTG) line.otg_price = edit.price
  }
  line.quantity_purchased = edit.quantity
  line.discount_percent = edit.discount
  if (edit.serialnumber !== undefined && !hasUniqueNumbers(info)) line.serialnumber = edit.serialnumber
}

/** Told when goods run low; the sale is allowed all the same. */
export function stockWarning(sale: OpenSale, books: Books, itemIds: number[]): string | undefined {
  const warnings = itemIds.map((item_id) => {
    const { info } = books.get<Item>(`item_${item_id}`)
    if (info.ItemType === 'Prepared' || sale.mode === 'return') return undefined
    const left = leftOf(sale, books, item_id)
    if (left < 0) return 'Stock Is Less Than Zero. Do you want to proceed?'
    if (info.reorderLevel && left <= info.reorderLevel) {
      return 'Stock Is Less Than Reorder Level. Do you want to proceed?'
    }
    return undefined
  })
  return warnings.find(Boolean)
}
