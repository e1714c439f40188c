/*
 * Serves purchases that are already stored: printing, reopening for a change, editing the header,
 * rejecting and deleting. Handlers fetch the document through storedPurchase, which refuses
 * unknown numbers. Rejecting and deleting share takeOut, which reverses stock and supplier credit
 * in the books before the document itself is marked or removed. A header edit leaves the goods
 * alone but recalculates the taxes when the supplier changes.
 */
import { fullName } from '@/documents/person'
import { isOn } from '@/documents/settingsDocument'
import type { Purchase } from '@/documents/trade'
import type { Seller } from '../books/books'
import { purchaseSums, undoPurchase } from '../books/purchases'
import { dividedAnew } from '../books/taxes'
import { keepPurchase, readPurchase } from '../carts/openPurchase'
import { readBooks } from '../carts/readBooks'
import { purchaseReceipt, reopenedPurchase } from '../carts/storedPurchases'
import { checkNoHistory } from '../carts/storedSales'
import type { Shop } from '../data'
import { Refusal } from '../failures'
import { readSettings } from '../settings'
import { printedTime } from '../shopTime'
import { transactionNumber } from '../transactionNumber'
import { employeeChoices, moveBill, setEmployee, type HeaderEdit } from './billHeader'
import { purchaseReply, purchaseTerms } from './purchaseRequest'
import { refusingInRecord } from './refusals'
import type { Handler, Handlers } from './request'

async function storedPurchase({ maindb }: Shop, id: unknown): Promise<Purchase> {
  const number = transactionNumber(id)
  const purchase = await maindb.get<Purchase>(`receiving_${number}`)
  if (!purchase) throw new Refusal(`There is no purchase ${number}`)
  return purchase
}

/** Takes stock and credit back. The document is the caller's. */
async function takeOut(shop: Shop, purchase: Purchase, user: Seller): Promise<void> {
  // Must come first: once the books are saved below, a purchase that may not be undone would
  // already have lost its stock.
  checkNoHistory(purchase)
  const { receiving_items, receivings_info } = purchase
  // The supplier's document is loaded along with the items, because undoing the purchase touches
  // the credit as well as the stock.
  const books = await readBooks(
    shop,
    receiving_items.map(({ item_id }) => item_id),
    { others: [`supplier_${receivings_info.supplier_id}`] },
  )
  undoPurchase(books, purchase, user)
  shop.maindb.saveAll(books.changes())
}

interface PurchaseHeaderEdit extends HeaderEdit {
  recv_id?: unknown
  supplier_id?: string
}

/** The kind of tax follows the supplier's state; the rates, and so the total, stay those of the purchase's day. */
async function followSupplier(shop: Shop, purchase: Purchase): Promise<void> {
  const { receivings_info: info, receiving_items: lines } = purchase
  // The terms are read for the supplier_id now in info, so the caller has to set the new supplier
  // before calling this.
  const { state_name, rounding } = await purchaseTerms(shop, {
    supplier_id: info.supplier_id,
    edited: purchase,
  })
  // A state_name in the terms marks the purchase as interstate; without one the tax is divided as
  // within the state.
  const interState = !!state_name
  for (const line of lines) line.itemTaxList = dividedAnew(line.itemTaxList, interState)
  // The sums are taken after the lines have their new tax lists, otherwise taxes and taxDetailed
  // would still show the old kind of tax.
  const { taxes, taxDetailed } = purchaseSums(lines, rounding, info.discount)
  Object.assign(info, { interState, state_name, taxes, taxDetailed })
}

const saveHeader: Handler = async ({ shop, params }) => {
  // A request without supplier_id counts as naming no supplier, so it detaches the one the
  // purchase had.
  const { recv_id, supplier_id = '', ...edit } = params as PurchaseHeaderEdit
  const purchase = await storedPurchase(shop, recv_id)
  const { receivings_info: info, mods } = purchase
  // With the same supplier this whole block is skipped, and the stored taxes and supplier details
  // remain untouched.
  if (supplier_id !== info.supplier_id) {
    const supplier = await moveBill(shop, 'supplier', info, mods, [info.supplier_id, supplier_id])
    info.supplier_id = supplier_id
    // A supplier without a personal name appears under the company name.
    info.supplier = supplier ? fullName(supplier) || supplier.company_name : ''
    info.GSTIN = supplier?.gstin_number ?? ''
    purchase.status = supplier ? { suppliers: { [supplier._id]: {} } } : {}
    await followSupplier(shop, purchase)
  }
  await setEmployee(shop, info, edit.employee_id)
  info.comment = edit.comment ?? ''
  info.invoice_number = edit.invoice_number ?? ''
  // One save at the end stores the supplier, taxes, employee and texts together; a refusal further
  // up leaves the stored purchase as it was.
  shop.maindb.save(purchase)
  return { message: 'Purchase saved' }
}

/**
 * Two routes delete a purchase but send its number under different names, so the field is fixed
 * when the handler is made.
 */
const deletePurchase =
  (field: 'receiving_id' | 'receivings_id'): Handler =>
  async ({ shop, user, params }) => {
    const purchase = await storedPurchase(shop, (params as Record<string, unknown>)[field])
    // A rejected purchase has taken everything back already.
    if (!purchase.bRejected) await takeOut(shop, purchase, user)
    shop.maindb.remove(purchase._id)
    return { message: 'Purchase deleted' }
  }

export const storedPurchases: Handlers = {
  async 'receivings/printPurchase'({ shop, params }) {
    const { purchaseId, print_after_sale } = params as { purchaseId: string; print_after_sale?: string }
    const purchase = await storedPurchase(shop, purchaseId)
    const terms = await purchaseTerms(shop, {
      supplier_id: purchase.receivings_info.supplier_id,
      edited: purchase,
    })
    const receipt = await purchaseReceipt(shop, purchase, terms)
    // The receipt is returned in either case; it is also pushed for printing when the request asks
    // for that.
    if (isOn(print_after_sale)) shop.push('printPurchaseReceipt', { ...receipt, print_after_sale: true })
    return receipt
  },

  async 'receivings/initEditPurchase'(request) {
    const { shop, user, params } = request
    const edited = await storedPurchase(shop, (params as { receivingId: unknown }).receivingId)
    // Each user has one open purchase, kept under the user's name, and the checks below protect it
    // from being overwritten.
    const current = await readPurchase(shop, user.name)
    // A client that starts again asks for the same purchase again.
    if (current.edited?._id === edited._id && current.edited._rev === edited._rev)
      return purchaseReply(request)
    // Reached only for a different purchase or a changed revision, so lines found here are other
    // work that reopening would lose.
    if (current.lines.length) throw new Refusal('Please finish or cancel the purchase in progress first')
    checkNoHistory(edited)
    // Keeping the stored document as "edited" is what lets a repeated request be recognised above
    // by its _id and _rev.
    keepPurchase(shop, user.name, { ...(await reopenedPurchase(shop, edited)), edited })
    return purchaseReply(request)
  },

  'receivings/rejectPurchase': refusingInRecord(async ({ shop, user, params }) => {
    const purchase = await storedPurchase(shop, (params as { receiving_id: unknown }).receiving_id)
    // Without this check a second rejection would take the same stock and credit back again.
    if (purchase.bRejected) return 'This purchase is rejected already'
    await takeOut(shop, purchase, user)
    // The credit has just been reversed, so nothing may stay pending on the rejected document.
    const receivings_info = { ...purchase.receivings_info, pending_amount: 0 }
    // Marked only after takeOut has succeeded. The mark also keeps a later deletion from reversing
    // the purchase twice.
    shop.maindb.save({ ...purchase, bRejected: true, receivings_info })
    return 'Purchase rejected'
  }),

  async 'receivings/getEditRestApi'({ shop, params }) {
    const { receiving_id, receivings_info } = await storedPurchase(
      shop,
      (params as { recv_id: string }).recv_id,
    )
    const { receiving_time, invoice_number, supplier_id, employee_id, comment } = receivings_info
    const time = printedTime(receiving_time, await readSettings(shop), 'YYYY-MM-DD HH:mm')
    return {
      data: {
        employees: await employeeChoices(shop),
        my_info: {
          receiving_id,
          receiving_time: time,
          invoice_number,
          supplier_id,
          employee_id,
          comment,
        },
        selected_supplier: supplier_id,
      },
    }
  },

  'receivings/saveRecvEditRestApi': saveHeader,
  'receivings/deleteRecvRestApi': deletePurchase('receiving_id'),
  'receivings/deletePurchase': deletePurchase('receivings_id'),
}
