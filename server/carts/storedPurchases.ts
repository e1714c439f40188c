/*
 * Brings stored purchases back into the form that open ones have, so that receipts can use the
 * same calculation as the purchase screens. The receipt first reopens the purchase, then computes
 * its state, and finally lays the stored facts over it.
 */
import type { PurchaseState } from '@/documents/openPurchase'
import type { Item } from '@/documents/item'
import type { Purchase } from '@/documents/trade'
import type { BoughtBatch } from '../books/purchases'
import { linesWithFactor } from '../books/purchasedPrices'
import type { Shop } from '../data'
import { finishedFields } from './completePurchase'
import type { OpenPurchase } from './openPurchase'
import { withBatchData } from './purchaseLines'
import { purchaseState, type PurchaseTerms } from './purchaseState'
import { readBooks } from './readBooks'

/** A stored purchase as an open one, with the payments that it was made with. */
export async function reopenedPurchase(shop: Shop, purchase: Purchase): Promise<OpenPurchase> {
  // Only payments without a date are taken over below; dated ones stay out of the open purchase.
  const { receivings_info: info, payments } = purchase
  const books = await readBooks(
    shop,
    purchase.receiving_items.map(({ item_id }) => item_id),
  )
  // A purchase stored without a discount gets 0 percent on the total, so the calculation needs no
  // special case.
  const { method = 'onTotal', percent = 0, amount = 0, bPercent = true } = info.discount ?? {}
  return {
    lines: linesWithFactor(books, purchase).map((line) => {
      const { batches } = books.get<Item>(`item_${line.item_id}`)
      // If the batch is gone from the item, the empty object lets the line keep its own selling
      // price.
      const batch: BoughtBatch = batches[line.stockKey] ?? {}
      // A price that is to change is typed over the one of today.
      const { sellingPrice = line.sellingPrice } = batch
      // A price of 0 has to be marked as free, or the line would not count as ready for checkout.
      return {
        ...withBatchData(books, { ...line, sellingPrice }, batch),
        isFree: line.purchasePrice === 0,
      }
    }),
    payments: payments.filter(({ date }) => !date),
    mode: 'receive',
    supplier_id: info.supplier_id,
    bLocalTax: !info.interState,
    discount: { method, percent, bPercent, value: bPercent ? percent : amount },
    invoice_number: info.invoice_number,
    comment: info.comment,
    checkNo: info.checkNo,
  }
}

/** A stored purchase as its receipt shows it, with the figures of its own day. */
export async function purchaseReceipt(
  shop: Shop,
  purchase: Purchase,
  terms: PurchaseTerms,
): Promise<PurchaseState> {
  const { receiving_id, receivings_info: info } = purchase
  // The order of the spreads below matters, as later fields win. The stored supplier name and
  // GSTIN replace those from the terms, and without a supplier id both are cleared.
  const open = await reopenedPurchase(shop, purchase)
  return {
    ...purchaseState(open, { ...terms, state_name: info.state_name }),
    ...finishedFields(receiving_id, info.receiving_time, open, terms),
    supplier: info.supplier_id ? info.supplier : undefined,
    supplierGSTIN: info.supplier_id ? info.GSTIN : undefined,
    bRejected: purchase.bRejected || undefined,
    employee: info.employee,
    amount_tendered: info.total,
  }
}
