import type { Batch, Item, Prices } from '@/documents/item'
import { fullName, type Supplier } from '@/documents/person'
import { noBatch, type Inventory, type UniqueUnit } from '@/documents/stock'
import {
  purchaseOnCredit,
  type Payment,
  type Purchase,
  type PurchaseDiscount,
  type StoredPurchaseLine,
} from '@/documents/trade'
import { isHeldIn, isInStock, unitName } from '@/sharedRules/uniqueUnits'
import { computeUtils, type RateTable } from '@/sharedRules/computeUtils'
import { money } from '@/sharedRules/roundOff'
import { paymentText } from '@/sharedRules/paymentText'
import { Refusal } from '../failures'
import { headerSums, paidBy, sumOf, totalOf, type Books, type Rounding, type Seller } from './books'
import { bookPrices, forgetPrices, inSellingUnits, linesWithFactor } from './purchasedPrices'
import { addBatch, moveStock } from './stock'
import { purchaseTaxes } from './taxes'

/** What a purchase tells of the stock line that its goods go to: prices only where somebody typed them. */
export type BoughtBatch = Partial<
  Pick<Batch, 'batchId' | 'expiry' | 'manufactureDate' | 'sellingPrice' | 'mrp' | 'skuName' | 'attributeInfo'>
>

export interface BoughtLine {
  item_id: number
  /** In purchase units. */
  quantity: number
  /** Percent. */
  discount?: number
  purchasePrice: number
  batch?: BoughtBatch
}

export function purchaseSums(
  lines: StoredPurchaseLine[],
  rounding: Rounding,
  discount?: Partial<PurchaseDiscount>,
) {
  const rates: RateTable = {}
  // The computation marks the line it is given, and the stored ones stay as they are.
  const figures = lines.map((line) => computeUtils.computePurItem({ ...line }, discount, rates))
  const { quantity, subtotal, ...taxes } = headerSums(figures, rates)
  return {
    quantity,
    cost: 0 as const,
    subtotal,
    profit: 0 as const,
    total: totalOf(figures, rounding),
    ...taxes,
  }
}

/** What a discount on the whole purchase is taken from. */
export const purchaseDiscountBase = (lines: StoredPurchaseLine[], method: string) =>
  sumOf(lines, (line) => {
    const { priceWithoutDiscount, total } = computeUtils.computePurItem({ ...line })
    return method === 'onTotal' ? total : priceWithoutDiscount
  })

/** A line as purchases keep it; its stock line is found when the goods are booked. */
export function purchaseLine(
  books: Books,
  { item_id, quantity, purchasePrice, discount = 0, batch }: BoughtLine,
  line: number,
  interState = false,
): StoredPurchaseLine {
  const { info } = books.get<Item>(`item_${item_id}`)
  return {
    line,
    item_id,
    name: info.name,
    unit: books.unitName(info.purchaseUnitId),
    stockKey: '',
    quantity_purchased: quantity,
    purchasePrice,
    bPPTaxInclusive: info.bPPTaxInclusive,
    discount,
    itemTaxList: purchaseTaxes(books, info, purchasePrice, { interState }),
    sellingPrice: batch?.sellingPrice ?? info.sellingPrice,
    conversionFactor: info.conversionFactor || 1,
  }
}

type PurchaseInfo = Purchase['receivings_info']

export interface FinishedPurchase {
  receiving_id: number
  time: number
  employee: Seller
  /** `person_id`; "" for none. */
  supplier_id: string
  lines: { line: StoredPurchaseLine; batch: BoughtBatch }[]
  rounding: Rounding
  discount?: PurchaseDiscount
  /** Old and new goods of a stock line cost their average; the latest price without. */
  averages?: boolean
  pay(total: number): Payment[]
  header?: Partial<PurchaseInfo>
  /** What is undone in the same breath: its units are in the shop, or sold since. */
  replaced?: Purchase
}

/** Writes a purchase into the books: its document, the new stock with its prices, and what the supplier is owed. */
export function bookPurchase(books: Books, entry: FinishedPurchase): Purchase {
  const { receiving_id, time, employee, supplier_id, rounding, discount, averages = true, replaced } = entry
  const supplier = supplier_id ? books.edit<Supplier>(`supplier_${supplier_id}`) : undefined
  const known = replaced?.receiving_items.flatMap(({ uniqueDetails = [] }) => uniqueDetails) ?? []
  const received = entry.lines.map(({ line, batch }) => receive(books, entry, line, batch, known))
  const lines = entry.lines.map(({ line }, place) => ({ ...line, stockKey: received[place]!.stockKey }))
  const sold = received.map((goods) => goods.sold)
  const typed = entry.lines.map(({ batch: { sellingPrice, mrp, expiry } }) => ({ sellingPrice, mrp, expiry }))
  bookPrices(books, { receiving_id, lines, typed, sold, discount, averages, replaced })
  const figures = purchaseSums(lines, rounding, discount)
  const payments = entry.pay(figures.total)
  const onCredit = money(paidBy(payments, purchaseOnCredit))
  const purchase: Purchase = {
    _id: `receiving_${receiving_id}`,
    receiving_id,
    status: supplier ? { suppliers: { [supplier._id]: {} } } : {},
    bRejected: false,
    bReturned: false,
    mods: [],
    payments,
    receivings_info: {
      receiving_time: time,
      num: receiving_id,
      invoicePrefix: 'REC ',
      invoiceCheckpoint: 1,
      invoice_number: '',
      employee_id: employee.name,
      employee: employee.displayName,
      supplier_id,
      supplier: supplier ? fullName(supplier) : '',
      payment_type: paymentText(payments),
      discount,
      percent: discount?.percent ?? 0,
      GSTIN: supplier?.gstin_number ?? '',
      comment: '',
      interState: false,
      state_name: '',
      round_off_method: rounding.method,
      ...entry.header,
      ...figures,
      pending_amount: onCredit,
    },
    receiving_items: lines,
  }
  books.add(purchase)
  if (supplier) supplier.credit_balance = money(supplier.credit_balance + onCredit)
  return purchase
}

const isSameVariant = (one: Batch['attributeInfo'] = {}, other: Batch['attributeInfo'] = {}) =>
  JSON.stringify(Object.entries(one).map(String)) === JSON.stringify(Object.entries(other).map(String))

/** Of these stock lines the one of the same batch and variant. Without batch numbers the expiry keeps goods apart. */
export const sameBatch = (batches: Batch[], { batchId = noBatch, expiry, attributeInfo }: BoughtBatch) =>
  batches.find(
    (batch) =>
      batch.batchId === batchId &&
      isSameVariant(batch.attributeInfo, attributeInfo) &&
      (batchId !== noBatch || batch.expiry?.slice(0, 10) === expiry?.slice(0, 10)),
  )

/** At which new stock is sold until others are typed: those of the last one of its variant, or of the item. */
export const pricesOfNew = ({ info, batches }: Item, { attributeInfo }: BoughtBatch): Prices =>
  (info.hasVariants &&
    Object.values(batches).findLast((batch) => isSameVariant(batch.attributeInfo, attributeInfo))) ||
  info

/** A variant's key tells its values, because tills find a scanned one by it. What any object has by itself is taken, too. */
function newStockKey({ batches }: Item, { attributeInfo = {} }: BoughtBatch, time: number): string {
  const variant = Object.entries(attributeInfo).flat().join('_')
  if (variant && !(variant in batches)) return variant
  let free = time
  const key = () => (variant ? `${variant}_${free}` : String(free))
  while (key() in batches) free++
  return key()
}

/** Whether all that ever came to a stock line came with this purchase, customers' returns aside. */
const isOnlySource = ({ transactions }: Inventory, stockKey: string, receiving_id: number) =>
  Object.values(transactions).every(
    ({ trans_stockKey, trans_inventory, trans_comment }) =>
      trans_stockKey !== stockKey ||
      trans_inventory <= 0 ||
      trans_comment === `REC ${receiving_id}` ||
      trans_comment.startsWith('POS'),
  )

interface ReceivedLine {
  stockKey: string
  /** In selling units: sold under another batch, before an edit put them here. */
  sold: number
}

/** Books the goods of a line, and tells on which stock line they are. */
function receive(
  books: Books,
  { receiving_id, time, employee: user, lines }: FinishedPurchase,
  line: StoredPurchaseLine,
  { sellingPrice: _, mrp: __, ...bought }: BoughtBatch,
  known: UniqueUnit[],
): ReceivedLine {
  const { item_id, uniqueDetails } = line
  const item = books.edit<Item>(`item_${item_id}`)
  const inventory = books.get<Inventory>(`inventory_${item_id}`)
  const quantity = inSellingUnits(books, line)
  const units = uniqueDetails?.filter((unit) => !isHeldIn(unit, known))
  const move = { time, user, comment: `REC ${receiving_id}` }
  const before = line.stockKey ? item.batches[line.stockKey] : undefined
  const joined = sameBatch([...(before ? [before] : []), ...Object.values(item.batches)], bought)
  // Other lines of the purchase whose goods stay in that batch keep its name, and cover what was sold of it.
  const staying = lines
    .filter((other) => other.line.item_id === item_id && before && sameBatch([before], other.batch))
    .map((other) => other.line)
  // What was sold of the batch was sold from it under any name.
  const isRenamed =
    before && !joined && !staying.length && isOnlySource(inventory, before.stockKey, receiving_id)
  const there = isRenamed ? before : joined
  // The date of goods that were there follows with the prices: this purchase may go again.
  if (there) Object.assign(there, bought, joined && { expiry: joined.expiry })
  const stockKey = there?.stockKey ?? newStockKey(item, bought, time)
  if (there) moveStock(books, item_id, { ...move, stockKey, quantity, units })
  else {
    const { discountId } = item.info
    // Corrected goods take along what they are sold at.
    const { sellingPrice, mrp } = before ?? pricesOfNew(item, bought)
    const batch = { ...bought, sellingPrice, mrp, discountId, stockKey, quantity, uniqueDetails: units }
    addBatch(books, item_id, batch, move)
  }
  const left = before && before.stockKey !== stockKey && inventory.stock[before.stockKey]?.quantity
  const toCome = sumOf(staying, (other) => (other.line > line.line ? inSellingUnits(books, other) : 0))
  const sold = Math.max(-(left || 0) - toCome, 0)
  if (before && sold) {
    moveStock(books, item_id, { ...move, stockKey: before.stockKey, quantity: sold })
    moveStock(books, item_id, { ...move, stockKey, quantity: -sold })
  }
  keepUnits(inventory, stockKey, uniqueDetails)
  return { stockKey, sold }
}

/** Units that were in the shop before may have stood on another line. */
function keepUnits({ stock }: Inventory, stockKey: string, units: UniqueUnit[] = []): void {
  for (const [key, { uniqueDetails = {} }] of Object.entries(stock)) {
    if (key === stockKey) continue
    for (const [id, unit] of Object.entries(uniqueDetails)) {
      if (!isHeldIn(unit.info, units)) continue
      delete uniqueDetails[id]
      const line = (stock[stockKey]!.uniqueDetails ??= {})
      line[`u${Object.keys(line).length + 1}`] = unit
    }
  }
}

/**
 * Everything as if there had been no such purchase; the document is left to the caller. Before an edit, some units are
 * kept: then prices follow the purchase that takes its place.
 */
export function undoPurchase(books: Books, purchase: Purchase, user: Seller, kept?: UniqueUnit[]): void {
  const { receiving_id, receivings_info } = purchase
  const { supplier_id, pending_amount, receiving_time: time } = receivings_info
  const lines = linesWithFactor(books, purchase)
  for (const line of lines) {
    const units = line.uniqueDetails?.filter((unit) => !isHeldIn(unit, kept ?? []))
    checkInStock(books, line, units ?? [])
    moveStock(books, line.item_id, {
      stockKey: line.stockKey,
      quantity: -inSellingUnits(books, line),
      time,
      user,
      comment: `REC ${receiving_id}`,
      units,
    })
  }
  if (!kept) forgetPrices(books, receiving_id, lines)
  if (!pending_amount) return
  const supplier = books.edit<Supplier>(`supplier_${supplier_id}`)
  supplier.credit_balance = money(supplier.credit_balance - pending_amount)
}

/** Those units of a stock line that the shop still has. */
export function unitsInStock(books: Books, { item_id, stockKey }: StoredPurchaseLine): UniqueUnit[] {
  const { stock } = books.get<Inventory>(`inventory_${item_id}`)
  return Object.values(stock[stockKey]?.uniqueDetails ?? {})
    .filter(isInStock)
    .map(({ info }) => info)
}

function checkInStock(books: Books, line: StoredPurchaseLine, units: UniqueUnit[]): void {
  const inStock = unitsInStock(books, line)
  const gone = units.find((unit) => !isHeldIn(unit, inStock))
  if (gone) throw new Refusal(`${unitName(gone)} is no longer in stock: this purchase needs it`)
}

export interface PurchaseEntry {
  receiving_id: number
  time: number
  employee: Seller
  supplier_id: string
  invoice_number: string
  lines: BoughtLine[]
  roundOffMethod: string
  discount?: Pick<PurchaseDiscount, 'method' | 'percent'>
  pay(total: number): Payment[]
}

/** A purchase at the prices that are given. */
export function buy(books: Books, entry: PurchaseEntry): Purchase {
  const { roundOffMethod, discount, invoice_number, lines: bought, ...rest } = entry
  const lines = bought.map((line, index) => ({
    line: purchaseLine(books, line, index + 1),
    batch: line.batch ?? {},
  }))
  const base = purchaseDiscountBase(
    lines.map(({ line }) => line),
    discount?.method ?? '',
  )
  return bookPurchase(books, {
    ...rest,
    lines,
    rounding: { method: roundOffMethod },
    discount: discount && { ...discount, amount: money((base * discount.percent) / 100) },
    header: { invoice_number },
  })
}
