/*
 * Turns an open purchase into a booked one, or replaces a stored one with its edited form. The
 * checks come first; then the books of all items and suppliers concerned are read, an edited
 * purchase is undone in them, and the new one is booked on top. Everything gathers in the same
 * books and goes to the store in one call near the end. Only then is a message sent, and the
 * answer is built from the state worked out at the start.
 */
import type { PurchaseState } from '@/documents/openPurchase'
import type { Item } from '@/documents/item'
import { purchaseOnCredit, type StoredPurchaseLine } from '@/documents/trade'
import { money } from '@/sharedRules/roundOff'
import { paymentText } from '@/sharedRules/paymentText'
import { paidBy, type Books, type Seller } from '../books/books'
import { checkCredit } from '../books/credit'
import { bookPurchase, undoPurchase } from '../books/purchases'
import { linesWithFactor } from '../books/purchasedPrices'
import type { Shop } from '../data'
import { Refusal } from '../failures'
import { wantsAverageCosts } from '../settings'
import { printedTime, timeFrom } from '../shopTime'
import { sendBillSms } from './billSms'
import { checkEdit } from './checkEdit'
import type { OpenPurchase, OpenPurchaseLine } from './openPurchase'
import { withoutChange } from './payments'
import { discountAmount, purchaseState, type PurchaseTerms } from './purchaseState'
import { readBooks } from './readBooks'

export interface SentPurchaseCheckout {
  comment?: string
  invoice_number?: string
  timeStamp?: string
  purchaseDateTime?: string
  checkNo?: string
  print_after_sale?: boolean
  purchaseIdToEdit?: number | string
}

/** What its screens and receipts show of a finished purchase besides an open one. */
export function finishedFields(
  receiving_id: number,
  time: number,
  { payments, invoice_number = '' }: Pick<OpenPurchase, 'payments' | 'invoice_number'>,
  { settings }: PurchaseTerms,
): Partial<PurchaseState> {
  // The time goes out twice, as a number and as printed text, and the invoice number under both
  // names, empty when there is none.
  return {
    receiving_id,
    receiving_time: time,
    transaction_time: printedTime(time, settings),
    payment_type: paymentText(payments),
    invoice_number,
    invoiceNumber: invoice_number,
  }
}

/**
 * An edit may have dropped items or changed the supplier. Those of the stored purchase are read as
 * well, because undoing it needs them.
 */
const booksFor = ({ lines, supplier_id, edited }: OpenPurchase, shop: Shop): Promise<Books> =>
  readBooks(
    shop,
    [...lines, ...(edited?.receiving_items ?? [])].map(({ item_id }) => item_id),
    { others: [supplier_id, edited?.receivings_info.supplier_id].map((id) => `supplier_${id}`) },
  )

/** Without what belongs to the stock line, or only to an open purchase. */
function storedLine(open: OpenPurchaseLine, index: number): StoredPurchaseLine {
  // Batch number, dates and variant are not lost: completePurchase hands them over beside the
  // line, as its batch. Whatever is not named here is stored, so a new field that is only for the
  // screen has to be added to these lists.
  const {
    skuName,
    attributeInfo,
    mrp,
    batchId,
    expiry,
    manufactureDate,
    hasBatchNumber,
    typed,
    isFree,
    ...rest
  } = open
  const { hasExpiryDate, hasVariants, is_serialized, bOTG, imeiCount, ItemType, ...line } = rest
  return { ...line, line: index + 1 }
}

/** An item may have been deleted since it was added; only a purchase that had it before keeps it. */
function checkItems(books: Books, { lines, edited }: OpenPurchase): void {
  // An edit may keep a deleted item that its stored purchase already had, but may not bring in
  // another one.
  const known = edited?.receiving_items.map(({ item_id }) => item_id) ?? []
  const gone = lines.find(({ item_id }) => {
    return !known.includes(item_id) && books.get<Item>(`item_${item_id}`).deleted === '1'
  })
  if (gone) throw new Refusal(`${gone.name} is no longer in the register: please take it off the purchase`)
}

/** Books the purchase, all or nothing, and answers with it as its screens show a finished one. */
export async function completePurchase(
  shop: Shop,
  open: OpenPurchase,
  details: SentPurchaseCheckout,
  terms: PurchaseTerms,
  employee: Seller,
): Promise<PurchaseState> {
  const { settings, supplier, rounding, state_name } = terms
  // What came with the checkout wins over the open purchase, even when it is empty: a comment sent
  // as empty text clears the earlier one. Only a missing field falls back.
  const {
    comment = open.comment ?? '',
    invoice_number = open.invoice_number,
    checkNo = open.checkNo,
  } = details
  const purchase = { ...open, comment, invoice_number, checkNo }
  const { lines, payments, edited, discount } = purchase
  await checkEdit(shop, edited, details.purchaseIdToEdit)
  // Worked out with the checkout's details already in, since the answer to the screen is made from
  // this state.
  const state = purchaseState(purchase, terms)
  if (!lines.length) throw new Refusal('The purchase is empty')
  if (purchase.mode === 'return') throw new Refusal('Please use Returns')
  if (!state.bReadyForCheckout) throw new Refusal('Please complete the details of every line')

  const books = await booksFor(purchase, shop)
  const units = lines.flatMap(({ uniqueDetails = [] }) => uniqueDetails)
  checkItems(books, purchase)
  // Movements tell older purchases their factors, until the first is undone.
  const replaced = edited && { ...edited, receiving_items: linesWithFactor(books, edited) }
  // Has to come before the credit check and the new booking, or the old purchase would count
  // beside the one that replaces it.
  if (replaced) undoPurchase(books, replaced, employee, units)
  const stored = withoutChange(payments, state.total)
  // The supplier is taken from the books and not from the terms, so that the check sees the
  // account after the undo.
  checkCredit(supplier && books.get<typeof supplier>(supplier._id), paidBy(stored, purchaseOnCredit))

  const time = timeFrom(details.timeStamp ?? details.purchaseDateTime, edited?.receivings_info.receiving_time)
  // An edit keeps its number. A new one is drawn only after the checks above, so a purchase that
  // they refuse uses none up.
  const receiving_id = edited?.receiving_id ?? shop.registers.nextNumber('receiving')
  const { num = receiving_id, invoiceCheckpoint = 1, invoicePrefix } = edited?.receivings_info ?? {}
  // An edited bill keeps its own prefix, even an empty one. The shop's present prefix serves new
  // bills and stored ones that have none recorded.
  const prefix = invoicePrefix ?? settings.invoiceDefaultCheckpoint?.recPrefix ?? ''
  // Without a percent, or with 0, no discount is booked at all. bPercent is written only as false;
  // otherwise it is left undefined.
  const { method, percent, bPercent } = discount
  bookPurchase(books, {
    receiving_id,
    time,
    employee,
    supplier_id: purchase.supplier_id,
    lines: lines.map((line, index) => {
      const { batchId, expiry, manufactureDate, typed, skuName, attributeInfo } = line
      // Typed values replace the line's batch number and dates where they give any of the same
      // name, but never the variant, which is spread after them.
      const batch = { batchId, expiry, manufactureDate, ...typed, skuName, attributeInfo }
      return { line: storedLine(line, index), batch }
    }),
    rounding,
    discount: percent
      ? { method, percent, amount: discountAmount(purchase), bPercent: bPercent ? undefined : false }
      : undefined,
    averages: wantsAverageCosts(settings),
    // The payments were settled before the credit check, so booking uses the very ones that were
    // checked.
    pay: () => stored,
    header: {
      num,
      invoiceCheckpoint,
      invoicePrefix: prefix,
      invoice_number: invoice_number ?? '',
      comment,
      interState: !purchase.bLocalTax,
      state_name: purchase.bLocalTax ? '' : state_name,
      checkNo: checkNo || undefined,
    },
    replaced,
  })
  shop.maindb.saveAll(books.changes())
  // An edit tells nobody again, and a new purchase is announced only after it has been handed to
  // the store.
  if (!edited)
    sendBillSms(shop, settings, {
      after: 'afterPurchase',
      number: `${prefix}${num}`,
      total: state.total,
      time,
      name: state.supplier ?? undefined,
      phone: state.supplier_phone ?? undefined,
    })
  // Tendered money is shown in full: 500 given for a total of 480 leaves 20 as the amount due,
  // though the booked payments went through withoutChange.
  return {
    ...state,
    ...finishedFields(receiving_id, time, purchase, terms),
    employee: employee.displayName,
    print_after_sale: !!(details.print_after_sale ?? open.print_after_sale),
    amount_tendered: state.payments_total,
    // Receipts show it as the change.
    amountDue: money(state.payments_total - state.total),
  }
}
