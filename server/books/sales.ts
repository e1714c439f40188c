import { computeUtils, type RateTable } from '@/sharedRules/computeUtils'
import { headerSums, paidBy, sumOf, totalOf, type Books, type Rounding, type Seller } from './books'
import type { Item } from '@/documents/item'
import { fullName, type Customer } from '@/documents/person'
import type { Inventory, UniqueUnit } from '@/documents/stock'
import {
  saleOnCredit,
  type Payment,
  type Sale,
  type SpotDiscount,
  type StoredSaleLine,
} from '@/documents/trade'
import { hasUniqueNumbers } from '@/sharedRules/uniqueUnits'
import { money, withoutNoise } from '@/sharedRules/roundOff'
import { taxesOfSale } from '@/sharedRules/taxSums'
import { pieceCost, regainCost } from './priceMemory'
import { moveStock } from './stock'
import { salesTaxes, type TaxTerms } from './taxes'
import { rememberTax, unitCost } from './unitCost'

export interface SoldLine {
  item_id: number
  stockKey: string
  quantity: number
  /** Percent. */
  discount?: number
  unit?: UniqueUnit
}

/** A line as sales keep it, at the price of its stock line. */
export function saleLine(books: Books, sold: SoldLine, line: number, terms?: TaxTerms): StoredSaleLine {
  const { item_id, stockKey, quantity, discount = 0, unit } = sold
  const { info, batches } = books.get<Item>(`item_${item_id}`)
  const batch = batches[stockKey]!
  const { sellingPrice } = batch
  return {
    line,
    item_id,
    name: info.name,
    description: info.description,
    unit: books.unitName(info.sellingUnitId),
    stockKey,
    serialnumber: unit?.serialnumber ?? '',
    imeiNumbers: unit?.imeiNumbers ?? [],
    quantity_purchased: quantity,
    sellingPrice,
    bSPTaxInclusive: info.bSPTaxInclusive,
    purchasePrice: unitCost(books, info, batch).cost,
    ...salesTaxes(books, info, sellingPrice, terms),
    discount_percent: discount,
    gDiscountPercent: 0,
  }
}

const restOf = (line: StoredSaleLine) => 100 - line.discount_percent

/** Gives every line its share of a discount on the whole bill, so that the bill falls by exactly that discount. */
export function shareSpotDiscount(lines: StoredSaleLine[], percent: number, method: string): void {
  for (const line of lines) {
    const rest = restOf(line)
    line.gDiscountPercent = method === 'onTotal' ? (percent * rest) / 100 : Math.min(percent, rest)
  }
}

/** An amount off the base, as the percent that it is of it; it is never more than there is. */
export const percentOfAmount = (amount: number, base: number): number =>
  base ? Math.min(100, (amount * 100) / Math.abs(base)) : 0

/** The percent at which the shares of all lines come to this amount: what one that is nearly free cannot take, others do. */
export function spotPercentOf(amount: number, lines: StoredSaleLine[], method: string): number {
  if (method === 'onTotal') return percentOfAmount(amount, spotDiscountBase(lines, method))
  const byRest = [...lines].sort((one, other) => restOf(one) - restOf(other))
  let left = amount
  while (byRest.length) {
    const percent = percentOfAmount(left, spotDiscountBase(byRest, method))
    const [first] = byRest
    if (percent <= restOf(first!)) return percent
    left -= (Math.abs(spotDiscountBase([first!], method)) * restOf(first!)) / 100
    byRest.shift()
  }
  return lines.length ? 100 : 0
}

/** What the discount on the whole bill is taken from. */
export const spotDiscountBase = (lines: StoredSaleLine[], method: string) =>
  sumOf(lines, (line) => {
    const { total, priceWithoutDiscount } = computeUtils.computeItem(line, 0)
    return method === 'onTotal' ? total : priceWithoutDiscount
  })

export function saleSums(lines: StoredSaleLine[], rounding: Rounding) {
  const rates: RateTable = {}
  const figures = lines.map((line) => computeUtils.computeItem(line, 1, rates))
  const { quantity, subtotal, taxes, taxDetailed } = headerSums(figures, rates)
  return {
    quantity,
    cost: money(sumOf(figures, (line) => line.cost)),
    subtotal,
    discount: money(sumOf(figures, (line) => line.discountAmt)),
    profit: money(sumOf(figures, (line) => line.profit)),
    total: totalOf(figures, rounding),
    taxes: { ...taxes, ...taxesOfSale(lines) },
    taxDetailed,
  }
}

type SaleInfo = Sale['sales_info']

export interface FinishedSale {
  sale_id: number
  time: number
  employee: Seller
  /** `person_id`; "" for a walk-in customer. */
  customer_id: string
  lines: StoredSaleLine[]
  rounding: Rounding
  globalDiscountInfo: SpotDiscount
  pay(total: number): Payment[]
  /** What differs from an ordinary sale over the counter. */
  header?: Partial<SaleInfo>
}

/** Writes a sale into the books: its document, the stock that leaves and the customer's credit. */
export function bookSale(books: Books, entry: FinishedSale): Sale {
  const { sale_id, time, employee, customer_id, lines, rounding, globalDiscountInfo } = entry
  const customer = customer_id ? books.edit<Customer>(`customer_${customer_id}`) : undefined
  const figures = saleSums(lines, rounding)
  const payments = entry.pay(figures.total)
  const onCredit = money(paidBy(payments, saleOnCredit))
  const sale: Sale = {
    _id: `sale_${sale_id}`,
    sale_id,
    status: '',
    bRejected: false,
    bReturned: false,
    mods: [],
    payments,
    sales_info: {
      sale_id,
      type: 1,
      sale_time: time,
      num: sale_id,
      invoicePrefix: 'INV',
      invoiceCheckpoint: 1,
      employee_id: employee.name,
      employee: employee.displayName,
      customer_id,
      customer: customer ? fullName(customer) : '',
      wcInfo: { name: '', phone_number: '' },
      GSTIN: customer?.gstin_number ?? '',
      comment: '',
      checkNo: '',
      interState: false,
      state_name: '',
      round_off_method: rounding.method,
      globalDiscountInfo,
      bHomeDelivery: false,
      deliveryCharge: 0,
      ...entry.header,
      ...figures,
      pending_amount: onCredit,
    },
    sale_items: lines,
  }
  books.add(sale)
  moveSoldStock(books, sale, employee, -1)
  if (customer) {
    customer.credit_balance = money(customer.credit_balance + onCredit)
    customer.lastTS = String(Math.max(time, Number(customer.lastTS ?? 0)))
  }
  return sale
}

/** Stock of a sale's lines goes out (-1) or comes back (1), under the sale's own time and name. */
function moveSoldStock(books: Books, { sale_id, sales_info, sale_items }: Sale, user: Seller, sign: 1 | -1) {
  for (const { item_id, stockKey, quantity_purchased, serialnumber, imeiNumbers } of sale_items) {
    const { info } = books.get<Item>(`item_${item_id}`)
    moveStock(books, item_id, {
      stockKey,
      quantity: sign * quantity_purchased,
      time: sales_info.sale_time,
      user,
      comment: `POS ${sale_id}`,
      units: hasUniqueNumbers(info) ? [{ serialnumber, imeiNumbers }] : [],
    })
  }
}

/** Everything as if there had been no such sale; its document is left to the caller. */
export function undoSale(books: Books, sale: Sale, user: Seller): void {
  const { customer_id, pending_amount } = sale.sales_info
  moveSoldStock(books, sale, user, 1)
  if (!pending_amount) return
  const customer = books.edit<Customer>(`customer_${customer_id}`)
  customer.credit_balance = money(customer.credit_balance - pending_amount)
}

/**
 * Goods that come back bring what they cost when they were sold, whatever the others there cost by now. Those of an
 * edited sale that are still in it have never come back.
 */
export function regainCosts(books: Books, lines: StoredSaleLine[], staying: StoredSaleLine[] = []): void {
  const goodsOf = ({ item_id, stockKey }: StoredSaleLine) => `${item_id} ${stockKey}`
  const quantities = new Map<string, number>()
  for (const line of staying)
    quantities.set(goodsOf(line), (quantities.get(goodsOf(line)) ?? 0) + line.quantity_purchased)
  const back = lines.map((line) => {
    const kept = Math.min(quantities.get(goodsOf(line)) ?? 0, line.quantity_purchased)
    quantities.set(goodsOf(line), (quantities.get(goodsOf(line)) ?? 0) - kept)
    return { ...line, quantity: withoutNoise(line.quantity_purchased - kept) }
  })
  back.forEach((line, place) => {
    const { item_id, stockKey, quantity, purchasePrice } = line
    const { info, batches } = books.get<Item>(`item_${item_id}`)
    const stockLine = batches[stockKey]
    if (!stockLine || !quantity) return
    const { cost } = unitCost(books, info, stockLine)
    if (Math.abs(cost - purchasePrice) < 1e-6) return
    const coming = back.slice(place).filter((other) => goodsOf(other) === goodsOf(line))
    const inStock = books.get<Inventory>(`inventory_${item_id}`).stock[stockKey]?.quantity ?? 0
    const held = inStock - sumOf(coming, (other) => other.quantity)
    books.edit(`item_${item_id}`)
    rememberTax(books, info, stockLine)
    // Taxed like the others there: the cost without tax is what counts.
    const withTax = cost ? (purchasePrice * pieceCost(stockLine, info)) / cost : purchasePrice
    const tax = info.bPPTaxInclusive ? withTax - purchasePrice : undefined
    regainCost(stockLine, info, { quantity, cost: withTax, tax }, Math.max(held, 0))
  })
}

export interface SaleEntry {
  sale_id: number
  time: number
  employee: Seller
  /** `person_id`; none for a walk-in customer. */
  customer_id?: string
  lines: SoldLine[]
  roundOffMethod: string
  /** Percent off the total. */
  spotDiscount?: number
  pay(total: number): Payment[]
}

/** A sale at the prices of the stock lines. */
export function sell(books: Books, entry: SaleEntry): Sale {
  const { customer_id = '', roundOffMethod, spotDiscount: percent = 0, lines: sold, ...rest } = entry
  const lines = sold.map((line, index) => saleLine(books, line, index + 1))
  const amt = money((spotDiscountBase(lines, 'onTotal') * percent) / 100)
  shareSpotDiscount(lines, percent, 'onTotal')
  return bookSale(books, {
    ...rest,
    customer_id,
    lines,
    rounding: { method: roundOffMethod },
    globalDiscountInfo: { percent, amt, discountMethod: 'onTotal' },
  })
}
