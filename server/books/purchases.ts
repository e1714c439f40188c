import { computeUtils, type PurchaseLineFigures, type RateTable } from '@/sales/computeUtils'
import {
  headerSums,
  money,
  paidBy,
  paymentText,
  sumOf,
  totalOf,
  type Books,
  type Rounding,
  type Seller,
} from './books'
import type { Batch, Item } from '@/documents/item'
import { fullName, type Supplier } from '@/documents/person'
import {
  purchaseOnCredit,
  type Payment,
  type Purchase,
  type PurchaseDiscount,
  type StoredPurchaseLine,
} from '@/documents/trade'
import { addBatch } from './stock'
import { purchaseTaxes } from './taxes'

export interface BoughtLine {
  item_id: number
  quantity: number
  /** Percent. */
  discount?: number
  purchasePrice: number
  batch?: Partial<Batch>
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

function wholeDiscount(
  lines: StoredPurchaseLine[],
  discount: PurchaseEntry['discount'],
): PurchaseDiscount | undefined {
  if (!discount) return undefined
  const baseOf = (line: PurchaseLineFigures) =>
    discount.method === 'onTaxable' ? line.priceWithoutDiscount : line.total
  const base = sumOf(lines, (line) => baseOf(computeUtils.computePurItem({ ...line })))
  return { ...discount, amount: money((base * discount.percent) / 100) }
}

/** A completed purchase: its document, the new stock with its prices, and what is owed to the supplier. */
export function buy(books: Books, entry: PurchaseEntry): Purchase {
  const { receiving_id, time, employee, roundOffMethod } = entry
  const supplier = books.edit<Supplier>(`supplier_${entry.supplier_id}`)
  const lines = entry.lines.map((bought, index): StoredPurchaseLine => {
    const { item_id, quantity, purchasePrice, discount = 0, batch } = bought
    const { info } = books.get<Item>(`item_${item_id}`)
    return {
      line: index + 1,
      item_id,
      name: info.name,
      unit: books.unitName(info.purchaseUnitId),
      stockKey: receive(books, entry, bought),
      quantity_purchased: quantity,
      purchasePrice,
      bPPTaxInclusive: info.bPPTaxInclusive,
      discount,
      itemTaxList: purchaseTaxes(books, info, purchasePrice),
      sellingPrice: batch?.sellingPrice ?? info.sellingPrice,
    }
  })
  const discount = wholeDiscount(lines, entry.discount)
  const figures = purchaseSums(lines, { method: roundOffMethod }, discount)
  const payments = entry.pay(figures.total)
  const onCredit = paidBy(payments, purchaseOnCredit)
  const purchase: Purchase = {
    _id: `receiving_${receiving_id}`,
    receiving_id,
    status: { suppliers: { [supplier._id]: {} } },
    bRejected: false,
    bReturned: false,
    mods: [],
    payments,
    receivings_info: {
      receiving_time: time,
      num: receiving_id,
      invoicePrefix: 'REC ',
      invoiceCheckpoint: 1,
      invoice_number: entry.invoice_number,
      employee_id: employee.name,
      employee: employee.displayName,
      supplier_id: supplier.person_id,
      supplier: fullName(supplier),
      payment_type: paymentText(payments),
      ...(discount && { discount }),
      percent: discount?.percent ?? 0,
      GSTIN: supplier.gstin_number ?? '',
      comment: '',
      interState: false,
      state_name: '',
      round_off_method: roundOffMethod,
      ...figures,
      pending_amount: onCredit,
    },
    receiving_items: lines,
  }
  books.add(purchase)
  supplier.credit_balance = money(supplier.credit_balance + onCredit)
  return purchase
}

/** Books the goods on a stock line of their own and makes its prices the item's. */
function receive(books: Books, { receiving_id, time, employee }: PurchaseEntry, bought: BoughtLine): string {
  const { item_id, quantity, purchasePrice, batch } = bought
  const { info } = books.get<Item>(`item_${item_id}`)
  const { sellingPrice = info.sellingPrice, mrp = info.mrp } = batch ?? {}
  Object.assign(info, { purchasePrice, sellingPrice, mrp })
  info.unitsInfo[info.baseUnitId] = { factor: 1, purchasePrice }
  return addBatch(
    books,
    item_id,
    { ...batch, quantity },
    {
      time,
      user: employee,
      comment: `REC ${receiving_id}`,
    },
  )
}
