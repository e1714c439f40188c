import type { Batch, Item, Prices } from '@/documents/item'
import type { Inventory } from '@/documents/stock'
import type { Purchase, PurchaseDiscount, StoredPurchaseLine } from '@/documents/trade'
import { computeUtils } from '@/sharedRules/computeUtils'
import { sumOf, type Books } from './books'
import { withUnits } from './itemInfo'
import {
  addCost,
  averageOf,
  changeCost,
  changePrices,
  correctCost,
  correctPaidPrice,
  takeCost,
  takePricesBack,
  type Received,
} from './priceMemory'
import { rememberTax, taxWithin } from './unitCost'

/** Selling units in one purchase unit, as the line was booked. */
const factorOf = ({ conversionFactor }: StoredPurchaseLine, { info }: Item): number =>
  conversionFactor || info.conversionFactor || 1

/** Stock is counted in selling units. */
export const inSellingUnits = (books: Books, line: StoredPurchaseLine): number =>
  line.quantity_purchased * factorOf(line, books.get<Item>(`item_${line.item_id}`))

/** Purchases from before they kept their factor: the movements tell how much came in. */
export function linesWithFactor(
  books: Books,
  { receiving_id, receiving_items }: Pick<Purchase, 'receiving_id' | 'receiving_items'>,
): StoredPurchaseLine[] {
  return receiving_items.map((line) => {
    if (line.conversionFactor) return line
    const isSameStock = ({ item_id, stockKey }: StoredPurchaseLine) =>
      item_id === line.item_id && stockKey === line.stockKey
    const movements = Object.values(books.get<Inventory>(`inventory_${line.item_id}`).transactions)
    const moved = sumOf(
      movements.filter(
        ({ trans_comment, trans_stockKey }) =>
          trans_comment === `REC ${receiving_id}` && trans_stockKey === line.stockKey,
      ),
      ({ trans_inventory }) => trans_inventory,
    )
    const bought = sumOf(receiving_items.filter(isSameStock), ({ quantity_purchased }) => quantity_purchased)
    const conversionFactor = moved > 0 ? moved / bought : factorOf(line, books.get(`item_${line.item_id}`))
    return { ...line, conversionFactor }
  })
}

/** What was paid for one selling unit, all discounts taken off, and the tax in it where the price includes it. */
function paidForPiece(line: StoredPurchaseLine, item: Item, discount?: PurchaseDiscount) {
  const figures = computeUtils.computePurItem({ ...line }, discount)
  const { priceWithoutDiscount, subTotal, totalTaxPercent } = figures
  const paid = priceWithoutDiscount ? subTotal / priceWithoutDiscount : 1
  const cost = (line.purchasePrice * paid) / factorOf(line, item)
  return { cost, tax: line.bPPTaxInclusive ? taxWithin(cost, totalTaxPercent) : undefined }
}

/** Of a stock line. */
const placeOf = ({ item_id, stockKey }: StoredPurchaseLine) => `${item_id} ${stockKey}`

interface Goods extends Received {
  item: Item
  stockKey: string
}

/** What a purchase brought to each stock line. */
function goodsOf(
  books: Books,
  receiving_id: number,
  lines: StoredPurchaseLine[],
  discount?: PurchaseDiscount,
): Map<string, Goods> {
  const goods = new Map<string, Goods>()
  for (const line of lines) {
    const { stockKey } = line
    const item = books.edit<Item>(`item_${line.item_id}`)
    const quantity = inSellingUnits(books, line)
    const share = { receiving_id, quantity, ...paidForPiece(line, item, discount), left: 1 }
    const conversionFactor = factorOf(line, item)
    const known = goods.get(placeOf(line))
    if (known) {
      Object.assign(known, averageOf([{ ...known, left: 1 }, share]))
      known.quantity += quantity
    } else {
      goods.set(placeOf(line), { item, stockKey, ...share, conversionFactor })
    }
  }
  return goods
}

/** By item: the last one paid. Free goods tell no price. */
const paidPrices = (lines: StoredPurchaseLine[]): Map<number, number> =>
  new Map(
    lines
      .filter(({ purchasePrice }) => purchasePrice > 0)
      .map(({ item_id, purchasePrice }) => [item_id, purchasePrice]),
  )

/** Prices that were typed in a purchase, for one of its lines. */
export type TypedPrices = Pick<Prices, 'sellingPrice' | 'mrp'>
/** With the date as the line has it, typed or not. */
type TypedGoods = TypedPrices & Pick<Batch, 'expiry'>

interface Booked {
  receiving_id: number
  lines: StoredPurchaseLine[]
  /** By the place of the line. */
  typed: TypedGoods[]
  /** Selling units that are sold already, by the place of the line. */
  sold: number[]
  discount?: PurchaseDiscount
  /** Otherwise old stock costs what the latest goods did. */
  averages: boolean
  /** The same purchase before it was edited, with the factors of its day. */
  replaced?: Purchase
}

/** Makes the costs and prices that a purchase brings those of the item and of its stock lines. */
export function bookPrices(books: Books, booked: Booked): void {
  const { receiving_id, lines, typed, sold, discount, averages, replaced } = booked
  const oldLines = replaced?.receiving_items ?? []
  const goods = goodsOf(books, receiving_id, lines, discount)
  const oldGoods = goodsOf(books, receiving_id, oldLines)
  const gone = oldLines.filter((line) => !goods.has(placeOf(line)))
  forgetPrices(books, receiving_id, gone, lines)

  for (const [place, bought] of goods) {
    const { item, stockKey, quantity, cost, tax } = bought
    const stockLine = item.batches[stockKey]!
    rememberTax(books, item.info, stockLine)
    const old = oldGoods.get(place)
    const inStock = books.get<Inventory>(`inventory_${item.item_id}`).stock[stockKey]!.quantity
    if (old) {
      // Before shares were kept, the latest purchase gave its price to all that was there.
      stockLine.costShares ??= [
        { receiving_id, quantity: old.quantity, cost: old.cost, tax: old.tax, left: 1 },
      ]
      const held = Math.max(inStock - quantity + old.quantity, 0)
      correctCost(stockLine, item.info, { receiving_id, quantity, cost, tax }, old.quantity, held)
    } else {
      const soldHere = lines.reduce((sum, line, at) => (placeOf(line) === place ? sum + sold[at]! : sum), 0)
      const left = Math.max(1 - soldHere / quantity, 0)
      const held = averages ? Math.max(inStock - quantity * left, 0) : 0
      addCost(stockLine, item.info, { ...bought, left }, held)
    }
  }

  const oldPrices = paidPrices(oldLines)
  for (const [item_id, purchasePrice] of paidPrices(lines)) {
    const item = books.edit<Item>(`item_${item_id}`)
    const old = oldPrices.get(item_id)
    item.priceChanges =
      old === undefined
        ? changePrices(item.info, item.priceChanges, { receiving_id, purchasePrice })
        : correctPaidPrice(item.info, item.priceChanges, receiving_id, [old, purchasePrice])
    item.info = withUnits(item.info)
  }
  lines.forEach((line, place) => {
    const item = books.edit<Item>(`item_${line.item_id}`)
    const stockLine = item.batches[line.stockKey]!
    const { expiry, ...prices } = typed[place]!
    const change = { receiving_id, ...prices }
    item.priceChanges = changePrices(item.info, item.priceChanges, change)
    // New goods confirm a date that may be taken back; that of a corrected line was only shown.
    const isConfirmed = stockLine.priceChanges?.some((known) => known.expiry) && !oldGoods.has(placeOf(line))
    const ofStock = expiry === stockLine.expiry && !isConfirmed ? change : { ...change, expiry }
    stockLine.priceChanges = changePrices(stockLine, stockLine.priceChanges, ofStock)
    line.sellingPrice = stockLine.sellingPrice
  })
}

/** Costs and prices as if the purchase had not brought these lines, while others of it may stay. */
export function forgetPrices(
  books: Books,
  receiving_id: number,
  lines: StoredPurchaseLine[],
  staying: StoredPurchaseLine[] = [],
): void {
  for (const { item_id, stockKey } of lines) {
    const item = books.edit<Item>(`item_${item_id}`)
    const others = staying
      .filter((line) => line.item_id === item_id)
      .flatMap((line): Prices[] => {
        const goods = item.batches[line.stockKey]!
        // Priced anew since, they still had what was typed here.
        return [goods, ...(goods.priceChanges ?? []).filter((known) => known.receiving_id === receiving_id)]
      })
    item.priceChanges = takePricesBack(item.info, item.priceChanges, receiving_id, others)
    item.info = withUnits(item.info)
    const stockLine = item.batches[stockKey]
    if (!stockLine) continue
    stockLine.priceChanges = takePricesBack(stockLine, stockLine.priceChanges, receiving_id)
    changeCost(stockLine, item.info, receiving_id, () => [])
  }
}

/** Goods that go back to the supplier take their cost along. */
export function returnCosts(books: Books, receiving_id: number, lines: StoredPurchaseLine[]): void {
  for (const line of lines) {
    const { info, batches } = books.edit<Item>(`item_${line.item_id}`)
    const quantity = inSellingUnits(books, line)
    const stockLine = batches[line.stockKey]
    const { stock } = books.get<Inventory>(`inventory_${line.item_id}`)
    const left = stock[line.stockKey]?.quantity ?? 0
    if (stockLine) takeCost(stockLine, info, receiving_id, quantity, left + quantity)
  }
}
