/*
 * Turns the purchase that a screen holds into the content of two papers: a receipt with taxes,
 * discount and payments, and a shorter invoice. Both start from the same head and facts, then add
 * their own title, lines and sums. The sums go through `sumRows`, which drops a row whose first
 * entry is falsy, so an amount or a text can stand there as its own condition: a discount of 0 or
 * an empty payment type leaves no row.
 */
import type { PurchaseCartLine, PurchaseState } from '@/documents/openPurchase'
import { figureText } from '@/frame/writing/moneyText'
import { money } from '@/sharedRules/roundOff'
import type { RootState } from '@/state/rootState'
import {
  receiptMoney,
  receiptTitle,
  shopHead,
  sumRows,
  type ReceiptContent,
  type ReceiptLine,
  type ReceiptSum,
} from './receiptContent'

/**
 * Every field may be missing, so whoever reads one gives it a default or leaves its row without a
 * text.
 */
type Purchase = Partial<Omit<PurchaseState, 'amount_tendered'>>

/** What a screen must have to show the receipt of a purchase. */
export interface PurchaseReceiptHost extends RootState {
  serverReceiveDataClone: { receiveData: Purchase }
}

/**
 * A quantity of 0 drops the line, a negative one stays. `figuresOf` must return one text for each
 * head behind the first, which is three for both papers here.
 */
const linesOf = ({ cart = [] }: Purchase, figuresOf: (line: PurchaseCartLine) => string[]): ReceiptLine[] =>
  cart
    .filter(({ quantity }) => quantity)
    .map((line) => ({ name: line.name, about: line.skuName, figures: figuresOf(line), notes: [] }))

const commonParts = (host: PurchaseReceiptHost) => {
  const purchase = host.serverReceiveDataClone.receiveData
  const { supplier, supplierGSTIN, receiving_id, invoice_number, employee } = purchase
  const facts: ReceiptContent['facts'] = [
    [
      ['Supplier:', supplier],
      ['GSTIN:', supplierGSTIN],
      ['Transaction Id:', receiving_id],
      ['InvoiceNumber:', invoice_number],
      ['Employee:', employee],
    ],
  ]
  // The shop's own number; the supplier's stands among the facts.
  const GSTIN = host.ConfigurationsData?.ownersInfo.gstin
  return { purchase, common: { ...shopHead(), time: purchase.transaction_time, GSTIN, facts } }
}

/** What the bill's total differs by from the sum of its lines, which stand there without the discount on the whole. */
function discountRows({ cart = [], discount: onWhole, total = 0 }: Purchase): ReceiptSum[] {
  const shown = cart.reduce((sum, line) => sum + line.totalNoGlobalDiscount, 0)
  const discounted = cart.reduce((sum, line) => sum + line.total, 0)
  const isOnTotal = onWhole?.method === 'onTotal'
  // With `onTotal` the amount is taken as the purchase has it, otherwise it is what the lines lose
  // between the two sums: 300 shown and 270 discounted give 30. Without a percent there is no
  // discount.
  const discount = onWhole?.percent ? (isOnTotal ? onWhole.amount : money(shown - discounted)) : 0
  // The discount is added back because `shown` does not have it taken off: a total of 271 with 300
  // shown and a discount of 30 leaves 271 - 300 + 30 = 1.
  const rest = money(total - shown + discount)
  return [
    [discount, 'Discount:', receiptMoney(-discount)],
    [rest, 'Round off', receiptMoney(rest)],
  ]
}

/** What was bought, with taxes and payments. */
export function purchaseReceipt(host: PurchaseReceiptHost): ReceiptContent {
  const { purchase, common } = commonParts(host)
  const { mode, taxes = {}, total = 0, payments = [], amountDue = 0 } = purchase
  return {
    ...common,
    title: receiptTitle(`${mode === 'return' ? 'Returns' : 'Purchase'} Receipt`, purchase),
    heads: ['Item', 'Price', 'Quantity', 'Total'],
    lines: linesOf(purchase, ({ purchasePrice, quantity, unit, totalNoGlobalDiscount }) => [
      receiptMoney(purchasePrice),
      `${figureText(quantity)} ${unit}`,
      receiptMoney(totalNoGlobalDiscount),
    ]),
    sums: sumRows([
      ...Object.entries(taxes).map(([name, tax]): ReceiptSum => [true, name, receiptMoney(tax)]),
      ...discountRows(purchase),
      [true, 'Total:', receiptMoney(total), 'total'],
      // What has been paid is taken off the total.
      ...payments.map(({ payment_type, payment_amount }): ReceiptSum => [
        true,
        `${payment_type}:`,
        receiptMoney(-payment_amount),
      ]),
      [true, 'Change Due:', receiptMoney(amountDue)],
    ]),
  }
}

/** The supplier's bill, as the shop has entered it. */
export function purchaseInvoice(host: PurchaseReceiptHost): ReceiptContent {
  const { purchase, common } = commonParts(host)
  const { total = 0, payment_type = '' } = purchase
  // The line total is worked out here as quantity times price, so 3 at 20 shows 60. A
  // `receiving_quantity` that is missing or 0 prints as x1.
  return {
    ...common,
    title: receiptTitle('Purchase Invoice', purchase),
    heads: ['Desc', 'Price', 'Quantity', 'Total'],
    lines: linesOf(purchase, ({ price, quantity, receiving_quantity }) => [
      receiptMoney(price),
      `${figureText(quantity)} \u00a0\u00a0\u00a0x${receiving_quantity || 1}`,
      receiptMoney(quantity * price),
    ]),
    sums: sumRows([
      [true, 'Total:', receiptMoney(total), 'total'],
      [payment_type, 'Payment Type', payment_type],
    ]),
  }
}
