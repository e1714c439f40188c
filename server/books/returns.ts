import type { Item } from '@/documents/item'
import type { Person } from '@/documents/person'
import type { Inventory, UniqueUnit } from '@/documents/stock'
import {
  purchaseOnCredit,
  saleOnCredit,
  type Payment,
  type Purchase,
  type PurchaseReturn,
  type Sale,
  type SaleReturn,
  type StoredPurchaseLine,
  type StoredSaleLine,
} from '@/documents/trade'
import { money, withoutNoise } from '@/sharedRules/roundOff'
import { hasUniqueNumbers, isHeldIn } from '@/sharedRules/uniqueUnits'
import { paymentText } from '@/sharedRules/paymentText'
import { Refusal } from '../failures'
import { paidBy, sumOf, type Books, type Seller } from './books'
import { inSellingUnits, linesWithFactor, returnCosts } from './purchasedPrices'
import { purchaseSums, unitsInStock } from './purchases'
import { regainCosts, saleSums } from './sales'
import { moveStock } from './stock'

export interface ReturnEntry {
  id: number
  time: number
  employee: Seller
  parentId: number
  /** Line number of the parent to the quantity that goes back. */
  quantities: Record<number, number>
  /** Of goods with numbers of their own: which ones. */
  units?: Record<number, UniqueUnit[]>
  comment: string
  prefix?: string
  /** Decimals of amounts that are not rounded. */
  digits?: number
  /** Old and new goods of a stock line cost their average. */
  averages?: boolean
  /** What the goods come to without what the shop keeps as its charge; their worth without this. */
  value?: number
  /** How the value is given back; in cash without this. */
  pay?(worth: number): Payment[]
}

type Line = StoredSaleLine | StoredPurchaseLine
type Header = Sale['sales_info'] | Purchase['receivings_info']
type Parent = Sale | Purchase

/** In what goods that come back differ from goods that are sent back. */
interface Kind<P extends Parent, L extends Line, H extends Header, Sums, Own> {
  parentType: string
  type: string
  credit: string
  /** Of its stock movements. */
  comment: string
  /** In selling units; negative for goods that go out. */
  stockChangeOf(books: Books, line: L): number
  prefix: string
  partsOf(parent: P): { info: H; lines: L[]; person: string }
  sums(lines: L[], info: H, digits?: number): Sums
  ownFields(info: H, payments: Payment[]): Own
  /** Those units of a line that go back. */
  unitsOf(books: Books, line: L): UniqueUnit[]
}

interface Past {
  info: { total: number; creditAmt: number; returnCharge?: number }
  items: Line[]
}

const worthOf = ({ info }: Past) => info.total + (info.returnCharge ?? 0)

/** The parent's lines that go back, in its order, none with more than earlier returns have left. */
function returnedLines<L extends Line>(
  lines: L[],
  past: Past[],
  { quantities, units = {} }: ReturnEntry,
): L[] {
  const goingBack = lines.filter(({ line }) => quantities[line] !== undefined)
  if (!goingBack.length) throw new Refusal('Nothing is chosen to be returned')
  return goingBack.map((traded) => {
    const earlier = past.flatMap(({ items }) => items.filter(({ line }) => line === traded.line))
    const left = withoutNoise(traded.quantity_purchased - sumOf(earlier, (line) => line.quantity_purchased))
    const quantity_purchased = quantities[traded.line]!
    if (!(quantity_purchased > 0)) throw new Refusal('Please enter a quantity')
    if (quantity_purchased > left) throw new Refusal(`Only ${left} of ${traded.name} can still be returned`)
    const named = units[traded.line] ?? []
    const back = { ...traded, quantity_purchased }
    if ('uniqueDetails' in back && named.length === quantity_purchased)
      back.uniqueDetails = back.uniqueDetails?.filter((unit) => isHeldIn(unit, named))
    return back
  })
}

function bookReturn<P extends Parent, L extends Line, H extends Header, Sums extends { total: number }, Own>(
  books: Books,
  kind: Kind<P, L, H, Sums, Own>,
  entry: ReturnEntry,
) {
  const { id, time, employee, comment, parentId } = entry
  const parent = books.edit<P>(`${kind.parentType}_${parentId}`)
  if (parent.bRejected) throw new Refusal('This bill is rejected')
  const { info, lines, person } = kind.partsOf(parent)
  const past = parent.mods.map((mod) => books.get<Past & P>(`${kind.type}_${mod}`))
  const items = returnedLines(lines, past, entry)
  const sums = kind.sums(items, info, entry.digits)

  // Each return is rounded by itself: together they give back no more than was paid.
  const worth = money(Math.min(sums.total, info.total - sumOf(past, worthOf)))
  const payments = entry.pay?.(worth) ?? [{ payment_type: 'Cash', payment_amount: worth, ref_no: '' }]
  const paid = sumOf(payments, (payment) => payment.payment_amount)
  const total = money(Math.min(worth, Math.max(entry.value ?? worth, paid)))
  const creditAmt = money(paidBy(payments, kind.credit))
  const open = money(info.pending_amount - sumOf(past, (earlier) => earlier.info.creditAmt))
  if (creditAmt > open) throw new Refusal(`Only ${open} is still open on this bill`)

  parent.bReturned = true
  parent.mods.push(id)
  if (creditAmt && books.has(person)) {
    const debtor = books.edit<Person>(person)
    debtor.credit_balance = money(debtor.credit_balance - creditAmt)
  }
  for (const line of items) {
    moveStock(books, line.item_id, {
      stockKey: line.stockKey,
      quantity: kind.stockChangeOf(books, line),
      time,
      user: employee,
      comment: `${kind.comment} ${id}`,
      units: kind.unitsOf(books, line),
    })
  }
  const done = {
    _id: `${kind.type}_${id}`,
    id,
    status: parent.status as P['status'],
    bRejected: false,
    payments,
    info: {
      id,
      parentId,
      type: 2 as const,
      time,
      invoicePrefix: entry.prefix ?? kind.prefix,
      employee_id: employee.name,
      employee: employee.displayName,
      GSTIN: info.GSTIN,
      comment,
      interState: info.interState,
      state_name: info.state_name,
      round_off_method: info.round_off_method,
      ...kind.ownFields(info, payments),
      ...sums,
      total,
      returnCharge: worth > total ? money(worth - total) : undefined,
      creditAmt,
    },
    items,
  }
  books.add(done)
  return done
}

/** Goods that come back from a customer. */
export function takeBack(books: Books, entry: ReturnEntry): SaleReturn {
  const done = bookReturn(
    books,
    {
      parentType: 'sale',
      type: 'saleReturn',
      credit: saleOnCredit,
      comment: 'POSR',
      stockChangeOf: (_, line) => line.quantity_purchased,
      prefix: 'SR',
      partsOf: ({ sales_info, sale_items }: Sale) => ({
        info: sales_info,
        lines: sale_items,
        person: `customer_${sales_info.customer_id}`,
      }),
      sums: (lines, info, digits) => saleSums(lines, { method: info.round_off_method, digits }),
      ownFields: ({ customer_id, customer, wcInfo, globalDiscountInfo }) => ({
        customer_id,
        customer,
        wcInfo,
        globalDiscountInfo,
      }),
      unitsOf: (books, { item_id, serialnumber, imeiNumbers }) =>
        hasUniqueNumbers(books.get<Item>(`item_${item_id}`).info) ? [{ serialnumber, imeiNumbers }] : [],
    },
    entry,
  )
  if (entry.averages ?? true) regainCosts(books, done.items)
  return done
}

/** Goods that go back to a supplier. What they are worth is not rounded. */
export function sendBack(books: Books, entry: ReturnEntry): PurchaseReturn {
  const done = bookReturn(
    books,
    {
      parentType: 'receiving',
      type: 'receivingReturn',
      credit: purchaseOnCredit,
      comment: 'RECR',
      stockChangeOf: (books, line) => -inSellingUnits(books, line),
      prefix: 'RECR ',
      partsOf: (purchase: Purchase) => ({
        info: purchase.receivings_info,
        lines: linesWithFactor(books, purchase),
        person: `supplier_${purchase.receivings_info.supplier_id}`,
      }),
      sums: (lines, info, digits) => purchaseSums(lines, { method: 'none', digits }, info.discount),
      ownFields: ({ supplier_id, supplier, discount, percent }, payments) => ({
        supplier_id,
        supplier,
        payment_type: paymentText(payments),
        discount,
        percent,
      }),
      unitsOf: leavingUnits,
    },
    entry,
  )
  returnCosts(books, entry.parentId, done.items)
  return done
}

/** Only what is still there can go back: the line's own units, where they have numbers. */
function leavingUnits(books: Books, line: StoredPurchaseLine): UniqueUnit[] {
  const { name, quantity_purchased, uniqueDetails } = line
  if (!uniqueDetails) {
    const { stock } = books.get<Inventory>(`inventory_${line.item_id}`)
    const pieces = inSellingUnits(books, line)
    const inStock = Math.max(stock[line.stockKey]?.quantity ?? 0, 0)
    if (withoutNoise(pieces - inStock) <= 0) return []
    const left = withoutNoise((quantity_purchased * inStock) / pieces)
    throw new Refusal(`Only ${left} of ${name} can go back: the rest is sold`)
  }
  const inStock = unitsInStock(books, line)
  const units = uniqueDetails.filter((unit) => isHeldIn(unit, inStock)).slice(0, quantity_purchased)
  if (units.length < quantity_purchased)
    throw new Refusal(`Only ${units.length} of ${name} can go back: the rest is sold`)
  line.uniqueDetails = units
  return units
}
