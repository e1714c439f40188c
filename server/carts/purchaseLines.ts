import type { Item } from '@/documents/item'
import type { Discount } from '@/documents/masters'
import { noBatch, type UniqueUnit } from '@/documents/stock'
import type { StoredPurchaseLine } from '@/documents/trade'
import { withoutNoise } from '@/sharedRules/roundOff'
import { hasUniqueNumbers, isHeldIn } from '@/sharedRules/uniqueUnits'
import type { Books } from '../books/books'
import { pricesOfNew, purchaseLine, sameBatch, type BoughtBatch } from '../books/purchases'
import type { TypedPrices } from '../books/purchasedPrices'
import { isTaxedOtherwise, purchaseTaxes } from '../books/taxes'
import { Refusal } from '../failures'
import type { OpenPurchase, OpenPurchaseLine } from './openPurchase'

function percentOf(books: Books, discountId: number | ''): number {
  if (!discountId) return 0
  const master = `discount_${discountId}`
  if (!books.has(master)) throw new Refusal('This discount is no longer there')
  return books.get<Discount>(master).discount
}

/** A stored or new line with what the purchase screens need of its item and batch. */
export function withBatchData(books: Books, line: StoredPurchaseLine, batch: BoughtBatch): OpenPurchaseLine {
  const { info } = books.get<Item>(`item_${line.item_id}`)
  const { hasBatchNumber, hasExpiryDate, hasVariants, is_serialized, bOTG, imeiCount, ItemType } = info
  return {
    ...line,
    skuName: batch.skuName ?? '',
    attributeInfo: batch.attributeInfo,
    mrp: batch.mrp ?? info.mrp,
    batchId: batch.batchId ?? (hasBatchNumber ? '' : noBatch),
    expiry: batch.expiry,
    manufactureDate: batch.manufactureDate,
    discountId: line.discountId ?? '',
    hasBatchNumber,
    hasExpiryDate,
    hasVariants,
    is_serialized,
    bOTG,
    imeiCount,
    ItemType,
  }
}

export interface PurchaseAddition {
  item_id: number
  quantity: number
  units: UniqueUnit[]
  purchasePrice?: number
  batch: BoughtBatch
}

/** Until others are typed: those of the stock that the goods join, or of that in which a stored purchase has them. */
function ownPrices(books: Books, line: BoughtBatch & { item_id: number; stockKey?: string }): TypedPrices {
  const item = books.get<Item>(`item_${line.item_id}`)
  const { batches } = item
  return sameBatch(Object.values(batches), line) ?? batches[line.stockKey ?? ''] ?? pricesOfNew(item, line)
}

/** Of the prices that came with a line, those that differ from the ones it was offered with. */
function typedPrices(given: BoughtBatch, offered: TypedPrices): TypedPrices {
  const names = (['sellingPrice', 'mrp'] as const).filter(
    (name) => given[name] !== undefined && given[name] !== offered[name],
  )
  return Object.fromEntries(names.map((name) => [name, given[name]]))
}

const variantOf = ({ attributeInfo = {} }: Pick<BoughtBatch, 'attributeInfo'>) =>
  Object.entries(attributeInfo).join()

/** Without batch numbers the expiry keeps goods apart. What is added without one still gets its own. */
const expireTogether = ({ batchId, expiry }: OpenPurchaseLine, added: BoughtBatch) =>
  batchId !== noBatch || !expiry || expiry.slice(0, 10) === added.expiry?.slice(0, 10)

/** Puts goods on the line of the same item, batch and variant, or on a new one. */
export function addToPurchase(purchase: OpenPurchase, books: Books, added: PurchaseAddition): void {
  const { item_id, units, batch } = added
  const { info, deleted } = books.get<Item>(`item_${item_id}`)
  if (deleted === '1') throw new Refusal(`${info.name} is no longer in the register`)
  const isTracked = hasUniqueNumbers(info)
  if (isTracked && !units.length) throw new Refusal(`Please enter the units of ${info.name}`)
  const quantity = (isTracked ? units.length : added.quantity) * (purchase.mode === 'return' ? -1 : 1)

  const batchId = batch.batchId ?? (info.hasBatchNumber ? '' : noBatch)
  const { sellingPrice, mrp } = batch
  const prices = Object.entries({ purchasePrice: added.purchasePrice, sellingPrice, mrp })
  const known = purchase.lines.find(
    (line) =>
      line.item_id === item_id &&
      line.batchId === batchId &&
      variantOf(line) === variantOf(batch) &&
      expireTogether(line, batch) &&
      // What is tapped after free goods is paid, unless the register has no price either.
      !(line.isFree && added.purchasePrice === undefined && info.purchasePrice) &&
      prices.every(([name, price]) => price === undefined || price === line[name as 'mrp']),
  )
  if (known) {
    known.quantity_purchased = withoutNoise(known.quantity_purchased + quantity)
    if (isTracked) known.uniqueDetails = [...(known.uniqueDetails ?? []), ...units]
    return
  }
  const line = 1 + Math.max(0, ...purchase.lines.map((other) => other.line))
  const { purchasePrice = info.purchasePrice } = added
  const bought = { item_id, quantity, purchasePrice, batch }
  const stored = purchaseLine(books, bought, line, !purchase.bLocalTax)
  purchase.lines.push({
    ...withBatchData(books, stored, { ...batch, batchId }),
    typed: typedPrices(batch, ownPrices(books, { ...batch, item_id, batchId })),
    isFree: added.purchasePrice === 0,
    uniqueDetails: isTracked ? units : undefined,
  })
}

const lineOf = ({ lines }: OpenPurchase, number: number): OpenPurchaseLine => {
  const line = lines.find(({ line }) => line === number)
  if (!line) throw new Refusal('This line is no longer in the purchase')
  return line
}

export function removeFromPurchase(purchase: OpenPurchase, number: number): void {
  purchase.lines = purchase.lines.filter(({ line }) => line !== number)
}

/** Takes off the named units, or one of goods without numbers. */
export function takeFromPurchase(purchase: OpenPurchase, number: number, units: UniqueUnit[]): void {
  const line = lineOf(purchase, number)
  const sign = Math.sign(line.quantity_purchased)
  if (hasUniqueNumbers(line)) {
    line.uniqueDetails = line.uniqueDetails?.filter((unit) => !isHeldIn(unit, units)) ?? []
    line.quantity_purchased = sign * line.uniqueDetails.length
  } else {
    line.quantity_purchased = sign * Math.max(0, withoutNoise(Math.abs(line.quantity_purchased) - 1))
  }
  if (!line.quantity_purchased) removeFromPurchase(purchase, number)
}

export interface PurchaseLineEdit {
  line: number
  quantity: number
  purchasePrice: number
  discountId: number | ''
  batch: BoughtBatch
}

/** What may be changed of a line. The units of tracked goods decide their quantity. */
export function editPurchaseLine(purchase: OpenPurchase, books: Books, edit: PurchaseLineEdit): void {
  const line = lineOf(purchase, edit.line)
  const { quantity, purchasePrice, discountId, batch } = edit
  const { info } = books.get<Item>(`item_${line.item_id}`)
  const amounts = [purchasePrice, batch.sellingPrice ?? 0, batch.mrp ?? 0]
  if (amounts.some((amount) => !(amount >= 0))) throw new Refusal('Please enter positive prices')
  if (!(purchase.mode === 'return' ? quantity < 0 : quantity > 0))
    throw new Refusal('Please enter a quantity')
  if (!hasUniqueNumbers(info)) line.quantity_purchased = quantity
  const own = ownPrices(books, { ...line, ...batch })
  const isMoved = own !== ownPrices(books, line)
  // What is as it was shown was not typed, even if the register says something else by now.
  line.typed = typedPrices(isMoved ? batch : { ...line.typed, ...typedPrices(batch, line) }, own)
  line.isFree = purchasePrice === 0
  const taxesAt = (price: number) => purchaseTaxes(books, info, price, { interState: !purchase.bLocalTax })
  if (!purchase.edited || isTaxedOtherwise(taxesAt, line.purchasePrice, purchasePrice))
    line.itemTaxList = taxesAt(purchasePrice)
  Object.assign(line, batch, { purchasePrice, discountId, discount: percentOf(books, discountId) })
}
