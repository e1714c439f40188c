import type { Batch, CostShare, ItemInfo, PriceChange, Prices } from '@/documents/item'
import { sumOf } from './books'
import { withUnits } from './itemInfo'

/*
 * A price or a cost follows the purchases that made it: with one of them changed or gone, it becomes what the others
 * make of it. Changed by hand since, it stays as it is.
 */

/** Older ones are added up, or forgotten: items are copied to every till. */
const mostRemembered = 10

/** The expiry date of a stock line is remembered with its prices. */
type Remembered = Omit<PriceChange, 'receiving_id'>

const names = ['purchasePrice', 'sellingPrice', 'mrp', 'expiry'] as const

const latest = (changes: PriceChange[], name: keyof Remembered) =>
  changes.findLast((change) => change[name] !== undefined)?.[name]

function followPrices(prices: Remembered, before: PriceChange[], after: PriceChange[]): PriceChange[] {
  for (const name of names) {
    const value = latest(after, name)
    if (value !== undefined && prices[name] === latest(before, name)) Object.assign(prices, { [name]: value })
  }
  return after.slice(-mostRemembered)
}

/** Sets those prices that are given. */
export function changePrices(
  prices: Remembered,
  changes: PriceChange[] | undefined,
  change: PriceChange,
): PriceChange[] | undefined {
  const given = names.filter((name) => change[name] !== undefined)
  if (!given.length) return changes
  const known = changes ?? []
  const unknown = given.filter((name) => prices[name] !== latest(known, name))
  const found = Object.fromEntries(unknown.map((name) => [name, prices[name]]))
  const before = unknown.length ? [...known, { receiving_id: 0, ...found }] : known
  return followPrices(prices, before, [...before, change])
}

/** The prices of a purchase go with it, but those at which other goods of it are sold. */
export function takePricesBack(
  prices: Remembered,
  changes: PriceChange[] | undefined,
  id: number,
  others: Prices[] = [],
): PriceChange[] | undefined {
  const stays = ({ receiving_id, sellingPrice, mrp }: PriceChange) =>
    receiving_id !== id ||
    others.some(
      (goods) =>
        (sellingPrice ?? goods.sellingPrice) === goods.sellingPrice && (mrp ?? goods.mrp) === goods.mrp,
    )
  const rest = changes?.filter(stays)
  return rest && followPrices(prices, changes!, rest)
}

/** An edited purchase keeps its place: it may not be the latest any more. */
export function correctPaidPrice(
  prices: Remembered,
  // Of purchases from before this was kept, the price alone tells whether it was the latest.
  changes: PriceChange[] | undefined,
  id: number,
  [old, price]: [number, number],
): PriceChange[] {
  const before = changes ?? [{ receiving_id: id, purchasePrice: old }]
  const isOwn = ({ receiving_id, purchasePrice }: PriceChange) =>
    receiving_id === id && purchasePrice !== undefined
  const after = before.map((change) => (isOwn(change) ? { ...change, purchasePrice: price } : change))
  return followPrices(prices, before, after)
}

export type Costed = Pick<Batch, 'purchasePrice' | 'includedTax' | 'conversionFactor'>
type Packed = Pick<ItemInfo, 'conversionFactor'>

/** What one selling unit of a stock line cost. */
export const pieceCost = ({ purchasePrice, conversionFactor }: Costed, info: Packed): number =>
  purchasePrice / (conversionFactor || info.conversionFactor || 1)

/** The tax in that, as far as it is known. */
export const pieceTax = ({ includedTax, conversionFactor }: Costed, info: Packed): number | undefined =>
  includedTax === undefined ? undefined : pieceCost({ purchasePrice: includedTax, conversionFactor }, info)

/** The cost of a purchase unit, on a stock line. */
export function setLineCost(
  line: Batch,
  info: ItemInfo,
  { purchasePrice, includedTax, conversionFactor = info.conversionFactor || 1 }: Costed,
): void {
  const { unitsInfo } = withUnits({ ...info, purchasePrice, conversionFactor })
  Object.assign(line, { purchasePrice, includedTax, conversionFactor, unitsInfo })
}

const weightOf = ({ quantity, left }: CostShare) => quantity * left

/** By quantity; of goods that are all sold, the latest cost. */
export function averageOf(shares: CostShare[]): Partial<Pick<CostShare, 'cost' | 'tax'>> {
  const weight = sumOf(shares, weightOf)
  const { cost, tax } = shares.at(-1) ?? {}
  if (!(weight > 0)) return { cost, tax }
  const average = (amountOf: (share: CostShare) => number) =>
    sumOf(shares, (share) => weightOf(share) * amountOf(share)) / weight
  const isTaxKnown = shares.every((share) => share.tax !== undefined)
  return {
    cost: average((share) => share.cost),
    tax: isTaxKnown ? average((share) => share.tax!) : undefined,
  }
}

const isSame = (one: number, other = NaN) => Math.abs(one - other) < 1e-6

/** Old shares, and those that came with no purchase, as one. */
function shorten(shares: CostShare[]): CostShare[] {
  const kept = shares.filter(({ receiving_id }) => receiving_id).slice(-mostRemembered)
  const others = shares.filter((share) => !kept.includes(share))
  if (!others.length) return kept
  const { cost = 0, tax } = averageOf(others)
  const rest = { receiving_id: 0, quantity: sumOf(others, weightOf), cost, tax, left: 1 }
  return [rest, ...kept]
}

function followCosts(
  line: Batch,
  info: ItemInfo,
  before: CostShare[],
  after: CostShare[],
  conversionFactor = line.conversionFactor || info.conversionFactor || 1,
): void {
  const { cost, tax } = averageOf(after)
  if (cost !== undefined && isSame(pieceCost(line, info), averageOf(before).cost)) {
    const includedTax = tax === undefined ? undefined : tax * conversionFactor
    setLineCost(line, info, { purchasePrice: cost * conversionFactor, includedTax, conversionFactor })
  }
  line.costShares = shorten(after)
}

export interface Received extends Omit<CostShare, 'left'>, Partial<Pick<CostShare, 'left'>> {
  conversionFactor: number
}

/** Goods come to a stock line that holds so many, which count for the average. */
export function addCost(
  line: Batch,
  info: ItemInfo,
  { receiving_id, quantity, cost, tax, conversionFactor, left = 1 }: Received,
  held: number,
): void {
  const { costShares = [] } = line
  const share = { receiving_id, quantity, cost, tax, left }
  const old = pieceCost(line, info)
  const weight = sumOf(costShares, weightOf)
  const before =
    weight && isSame(old, averageOf(costShares).cost)
      ? costShares.map((other) => ({ ...other, left: (other.left * held) / weight }))
      : [{ receiving_id: 0, quantity: held, cost: old, tax: pieceTax(line, info), left: 1 }]
  // Whatever was there before, by hand or bought: the line's cost is now the average with the new goods.
  followCosts(line, info, [{ ...share, cost: old }], [...before, share], conversionFactor)
}

/** The share of a purchase becomes another one: none when the purchase is rejected. */
export function changeCost(
  line: Batch,
  info: ItemInfo,
  id: number,
  change: (share: CostShare) => CostShare[],
): void {
  const { costShares } = line
  if (!costShares) return
  const after = costShares.flatMap((share) => (share.receiving_id === id ? change(share) : [share]))
  followCosts(line, info, costShares, after)
}

/** A purchase is corrected on a line that held so many before: what is added or missing was never sold. */
export function correctCost(
  line: Batch,
  info: ItemInfo,
  { receiving_id: id, quantity, cost, tax }: Omit<CostShare, 'left'>,
  before: number,
  held: number,
): void {
  const { costShares = [] } = line
  const weight = sumOf(costShares, weightOf)
  const part = before === quantity || !weight ? 1 : held / weight
  const after = costShares.map((share) => {
    const left = share.left * part
    if (share.receiving_id !== id) return { ...share, left }
    const there = Math.max(share.quantity * left + quantity - before, 0)
    return { ...share, quantity, cost, tax, left: before === quantity ? left : there / quantity }
  })
  followCosts(line, info, costShares, after)
}

/** So many come back to a line that holds others by now: together they cost their average. */
export function regainCost(
  line: Batch,
  info: ItemInfo,
  goods: Pick<CostShare, 'quantity' | 'cost' | 'tax'>,
  held: number,
): void {
  const conversionFactor = line.conversionFactor || info.conversionFactor || 1
  addCost(line, info, { ...goods, receiving_id: 0, conversionFactor }, held)
}

/** So many of a purchase leave a line that held more, at what they cost. */
export function takeCost(line: Batch, info: ItemInfo, id: number, quantity: number, held: number): void {
  const weight = sumOf(line.costShares ?? [], weightOf)
  changeCost(line, info, id, (share) => {
    // Shares are as large as they were when the latest goods came; sales have taken of all alike since.
    const part = share.left && held > 0 ? (quantity * weight) / (held * share.left) : quantity
    return [{ ...share, quantity: Math.max(share.quantity - part, 0) }]
  })
}
