import { computeUtils, type RateTable } from '@/sales/computeUtils'
import { headerSums, money, paidBy, sumOf, taxList, totalOf, type Books, type Seller } from './books'
import type { Item } from '@/documents/item'
import { fullName, type Customer } from '@/documents/person'
import type { UniqueUnit } from '@/documents/stock'
import {
  saleOnCredit,
  type Payment,
  type Sale,
  type SaleReturn,
  type StoredSaleLine,
} from '@/documents/trade'
import { moveStock } from './stock'

export interface SoldLine {
  item_id: number
  stockKey: string
  quantity: number
  /** Percent. */
  discount?: number
  unit?: UniqueUnit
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

function storedLine(books: Books, sold: SoldLine, line: number, spotDiscount: number): StoredSaleLine {
  const { item_id, stockKey, quantity, discount = 0, unit } = sold
  const { info, batches } = books.get<Item>(`item_${item_id}`)
  const { purchasePrice, sellingPrice } = batches[stockKey]!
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
    purchasePrice,
    itemTaxList: taxList(books, info.salesTaxes),
    chargesList: [],
    chargesTaxList: [],
    discount_percent: discount,
    // What is off a line already takes no second discount, so that the total falls by exactly the spot discount.
    gDiscountPercent: (spotDiscount * (100 - discount)) / 100,
  }
}

function sums(lines: StoredSaleLine[], roundOffMethod: string) {
  const rates: RateTable = {}
  const figures = lines.map((line) => computeUtils.computeItem(line, 1, rates))
  const { quantity, subtotal, ...taxes } = headerSums(figures, rates)
  return {
    quantity,
    cost: money(sumOf(figures, (line) => line.cost)),
    subtotal,
    discount: money(sumOf(figures, (line) => line.discountAmt)),
    profit: money(sumOf(figures, (line) => line.profit)),
    total: totalOf(figures, roundOffMethod),
    ...taxes,
  }
}

/** A completed sale: its document, the stock that leaves and the customer's credit. */
export function sell(books: Books, entry: SaleEntry): Sale {
  const { sale_id, time, employee, customer_id, roundOffMethod, spotDiscount = 0 } = entry
  const customer = customer_id ? books.edit<Customer>(`customer_${customer_id}`) : undefined
  const lines = entry.lines.map((sold, index) => storedLine(books, sold, index + 1, spotDiscount))
  const beforeSpotDiscount = sumOf(lines, (line) => computeUtils.computeItem(line, 0).total)
  const figures = sums(lines, roundOffMethod)
  const payments = entry.pay(figures.total)
  const onCredit = paidBy(payments, saleOnCredit)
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
      customer_id: customer?.person_id ?? '',
      customer: customer ? fullName(customer) : '',
      wcInfo: { name: '', phone_number: '' },
      GSTIN: customer?.gstin_number ?? '',
      comment: '',
      checkNo: '',
      interState: false,
      state_name: '',
      round_off_method: roundOffMethod,
      globalDiscountInfo: {
        percent: spotDiscount,
        amt: money((beforeSpotDiscount * spotDiscount) / 100),
        discountMethod: 'onTotal',
      },
      bHomeDelivery: false,
      deliveryCharge: 0,
      ...figures,
      pending_amount: onCredit,
    },
    sale_items: lines,
  }
  books.add(sale)
  for (const { item_id, stockKey, quantity, unit } of entry.lines) {
    const units = unit && [unit]
    moveStock(books, item_id, {
      stockKey,
      quantity: -quantity,
      time,
      user: employee,
      comment: `POS ${sale_id}`,
      units,
    })
  }
  if (customer) {
    customer.credit_balance = money(customer.credit_balance + onCredit)
    customer.lastTS = String(time)
  }
  return sale
}

export interface SaleReturnEntry {
  id: number
  time: number
  employee: Seller
  parentId: number
  /** Line number of the sale to the quantity that comes back. */
  quantities: Record<number, number>
  comment: string
}

/** Goods that come back for cash. */
export function takeBack(books: Books, entry: SaleReturnEntry): SaleReturn {
  const { id, time, employee, quantities, comment } = entry
  const parent = books.edit<Sale>(`sale_${entry.parentId}`)
  const items = parent.sale_items
    .filter(({ line }) => quantities[line])
    .map((line) => ({ ...line, quantity_purchased: quantities[line.line]! }))
  const { sales_info: sold } = parent
  const figures = sums(items, sold.round_off_method)
  const saleReturn: SaleReturn = {
    _id: `saleReturn_${id}`,
    id,
    status: '',
    bRejected: false,
    payments: [{ payment_type: 'Cash', payment_amount: figures.total, ref_no: '' }],
    info: {
      id,
      parentId: parent.sale_id,
      type: 2,
      time,
      invoicePrefix: 'SR',
      employee_id: employee.name,
      employee: employee.displayName,
      customer_id: sold.customer_id,
      customer: sold.customer,
      wcInfo: sold.wcInfo,
      GSTIN: sold.GSTIN,
      comment,
      interState: sold.interState,
      state_name: sold.state_name,
      round_off_method: sold.round_off_method,
      globalDiscountInfo: sold.globalDiscountInfo,
      creditAmt: 0,
      ...figures,
    },
    items,
  }
  books.add(saleReturn)
  parent.bReturned = true
  parent.mods.push(id)
  for (const { item_id, stockKey, quantity_purchased: quantity } of items) {
    moveStock(books, item_id, { stockKey, quantity, time, user: employee, comment: `POSR ${id}` })
  }
  return saleReturn
}
