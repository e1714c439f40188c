/*
 * Handlers through which a user fills an open purchase step by step and finally books it. Most of
 * them turn the raw params into numbers, units and batches, then change the `purchase` that
 * `changePurchase` hands them, refusing bad input with a `Refusal`. Completion goes its own way:
 * it reads the purchase, checks its units, asks for the terms, books it and only then drops the
 * open one. Returns use the same lines with negative quantities.
 */
import type { Item } from '@/documents/item'
import type { PurchaseCartLine, PurchaseState } from '@/documents/openPurchase'
import type { Supplier } from '@/documents/person'
import { isOn, type OnOff } from '@/documents/settingsDocument'
import { purchaseOnCredit } from '@/documents/trade'
import type { UniqueUnit } from '@/documents/stock'
import { asUnit, hasUniqueNumbers, isHeldIn } from '@/sharedRules/uniqueUnits'
import { isInRegister } from '@/sharedRules/debts'
import { money } from '@/sharedRules/roundOff'
import { paidBy } from '../books/books'
import { checkCredit } from '../books/credit'
import { purchaseDiscountBase, type BoughtBatch } from '../books/purchases'
import { percentOfAmount } from '../books/sales'
import { dividedAnew, purchaseTaxes } from '../books/taxes'
import { completePurchase, type SentPurchaseCheckout } from '../carts/completePurchase'
import { itemWithCode } from '../carts/itemCodes'
import { dropPurchase, readPurchase, type OpenPurchase } from '../carts/openPurchase'
import { addPayment, checkOwner, checkType } from '../carts/payments'
import { addToPurchase, editPurchaseLine, removeFromPurchase, takeFromPurchase } from '../carts/purchaseLines'
import type { Shop } from '../data'
import { Refusal } from '../failures'
import { amountFrom } from './amountFrom'
import { changePurchase, purchaseReply, purchaseTerms, type PurchaseWork } from './purchaseRequest'
import { printForPhone } from './pushedReceipts'
import type { Handlers } from './request'
import { checkNewUnits } from './units'

/**
 * An addition may name its item by id or by code, and any field of a cart line may come along or
 * be missing.
 */
type LineParams = Partial<PurchaseCartLine> & { item?: number | string }

/** What a request tells of the stock line; an edit may empty a field, an addition may leave it out. */
function batchFrom({
  batchId,
  expiry,
  manufactureDate,
  sellingPrice,
  mrp,
  skuName,
  attributeInfo,
}: LineParams) {
  // An absent price stays undefined and falls out below, while an emptied one is read as 0 and
  // kept. Empty dates, names and attributes become undefined and fall out too.
  const batch: BoughtBatch = {
    batchId: batchId?.trim(),
    expiry: expiry || undefined,
    manufactureDate: manufactureDate || undefined,
    sellingPrice: sellingPrice === undefined ? undefined : amountFrom(sellingPrice || 0),
    mrp: mrp === undefined ? undefined : amountFrom(mrp || 0),
    skuName: skuName || undefined,
    attributeInfo: Object.keys(attributeInfo ?? {}).length ? attributeInfo : undefined,
  }
  // The undefined keys are removed, not just left empty: `editLine` spreads this result over its
  // own defaults, and an undefined key would override them.
  return Object.fromEntries(Object.entries(batch).filter(([, value]) => value !== undefined)) as BoughtBatch
}

/** Units that are in the shop already cannot come again, except those of the purchase that is being edited. */
async function checkUnits(shop: Shop, { lines, edited, mode }: OpenPurchase, added: UniqueUnit[] = []) {
  // A return sends units away, so there are no new ones to check.
  if (mode === 'return') return
  // For a purchase that is not an edit this list is empty, and the units of all lines are checked.
  const own = edited?.receiving_items.flatMap(({ uniqueDetails = [] }) => uniqueDetails) ?? []
  // `added` holds units that are on no line yet: `addItem` asks about them before it touches the
  // cart, while completion passes none and checks the lines alone.
  const units = [...lines.flatMap(({ uniqueDetails = [] }) => uniqueDetails), ...added]
  await checkNewUnits(
    shop,
    units.filter((unit) => !isHeldIn(unit, own)),
  )
}

const addItem = async ({ shop, purchase, params, booksOf }: PurchaseWork<LineParams>) => {
  const { item, quantity, purchasePrice, uniqueDetails = [] } = params
  // A number is an item's id and is read directly, while a text is looked up as a code: 12 asks
  // for `item_12`, but "12" for whichever item has that code.
  const found =
    typeof item === 'number'
      ? await shop.maindb.get<Item>(`item_${item}`)
      : await itemWithCode(shop, String(item ?? ''))
  if (!found) throw new Refusal(`There is no item "${item}"`)
  // Units sent for an item without unique numbers are ignored.
  const units = hasUniqueNumbers(found.info) ? uniqueDetails.map(asUnit) : []
  if (units.length) await checkUnits(shop, purchase, units)
  // Only an addition with prices of its own is told how many.
  const amount = quantity === undefined ? 1 : amountFrom(quantity)
  // The negated comparison also refuses NaN, which is neither above zero nor below. A return sends
  // a positive quantity here as well.
  if (!(amount > 0)) throw new Refusal('Please enter a quantity')
  // A missing price is passed on as undefined and so stays distinct from an emptied one, which
  // counts as 0. Batch details are taken only from additions by id; an item found by its code goes
  // in with an empty batch.
  addToPurchase(purchase, await booksOf([found.item_id]), {
    item_id: found.item_id,
    quantity: amount,
    units,
    purchasePrice: purchasePrice === undefined ? undefined : amountFrom(purchasePrice || 0),
    batch: typeof item === 'number' ? batchFrom(params) : {},
  })
}

const editLine = async ({ purchase, params, booksOf }: PurchaseWork<PurchaseCartLine>) => {
  // An unknown line yields no item id: the books are then read without items, and
  // `editPurchaseLine` still gets the number that was asked for.
  const { item_id } = purchase.lines.find(({ line }) => line === Number(params.line)) ?? {}
  const discountId = Number(params.discountId) || ''
  const books = await booksOf(item_id ? [item_id] : [], [`discount_${discountId}`])
  editPurchaseLine(purchase, books, {
    line: Number(params.line),
    quantity: amountFrom(params.quantity),
    purchasePrice: amountFrom(params.purchasePrice || 0),
    discountId,
    // The whole line comes back: what is missing was emptied.
    batch: { expiry: undefined, manufactureDate: undefined, ...batchFrom(params) },
  })
}

const setTaxes = async ({ purchase, params, booksOf }: PurchaseWork<{ params: { bLocalTax: OnOff } }>) => {
  const bLocalTax = isOn(params.params?.bLocalTax)
  // Asking again for the setting that is already there leaves the taxes of the lines as they are.
  if (bLocalTax === purchase.bLocalTax) return
  purchase.bLocalTax = bLocalTax
  // The books must cover the items of all lines, since the loop below looks up each of them.
  const books = await booksOf(purchase.lines.map(({ item_id }) => item_id))
  // An edited purchase keeps the taxes stored on its lines and has them divided anew; otherwise
  // they are worked out from the item and the line's purchase price.
  for (const line of purchase.lines) {
    const { info } = books.get<Item>(`item_${line.item_id}`)
    line.itemTaxList = purchase.edited
      ? dividedAnew(line.itemTaxList, !bLocalTax)
      : purchaseTaxes(books, info, line.purchasePrice, { interState: !bLocalTax })
  }
}

type Discount = PurchaseState['discount']

const setDiscount = ({ purchase, params }: PurchaseWork<{ params: Discount }>) => {
  const { method, bPercent } = params.params
  const value = amountFrom(params.params.value || 0)
  // The sign is dropped because the lines of a return have negative quantities: 50 off a base of
  // -200 is to be 25 percent, just as with 200.
  const base = Math.abs(purchaseDiscountBase(purchase.lines, method))
  // A typed percent is taken as it is and an amount is converted. Zero needs no base in either
  // case.
  const percent = bPercent || !value ? value : percentOfAmount(value, base)
  // A full 100 percent is refused too, and so is NaN, which fails both comparisons.
  if (!(percent >= 0 && percent < 100)) throw new Refusal('The discount must be below the total')
  // Any method other than `onTotal` is stored as `onTaxable`. What was typed is kept beside the
  // percent worked out from it.
  purchase.discount = { method: method === 'onTotal' ? method : 'onTaxable', percent, bPercent, value }
}

interface PaymentParams {
  payment_type?: string
  amount_tendered?: number | string
  ref_no?: string
  comment?: string
  checkNo?: string
  invoiceNumber?: string
}

const pay = async ({ shop, purchase, params }: PurchaseWork<PaymentParams>) => {
  const { payment_type, ref_no, comment, checkNo, invoiceNumber } = params
  // Typed in the same form: shown there again.
  if (comment !== undefined) purchase.comment = comment
  if (checkNo !== undefined) purchase.checkNo = checkNo
  if (invoiceNumber !== undefined) purchase.invoice_number = invoiceNumber
  const amount = money(amountFrom(params.amount_tendered || 0))
  // The form may be sent for its texts alone: an amount that is zero after rounding adds no
  // payment and is no error.
  if (amount === 0) return
  // The next delivery would be paid with it.
  if (!purchase.lines.length) throw new Refusal('Nothing has been entered yet: the payment was not taken')
  if (!payment_type) throw new Refusal('Please choose a payment type')
  checkType(payment_type, true)
  if (!(amount > 0)) throw new Refusal('Please enter an amount')
  addPayment(purchase.payments, { payment_type, payment_amount: amount, ref_no })
  if (payment_type !== purchaseOnCredit) return
  // The credit is checked after the payment was added, so that `paidBy` counts the new amount
  // together with what was already put on credit.
  const { supplier } = await purchaseTerms(shop, purchase)
  checkCredit(supplier, paidBy(purchase.payments, purchaseOnCredit), creditBefore(purchase))
}

/** An edit first gives its own old credit back. */
const creditBefore = ({ edited, supplier_id }: OpenPurchase) =>
  edited?.receivings_info.supplier_id === supplier_id ? edited.receivings_info.pending_amount : 0

const setSupplier = async ({ shop, purchase, params }: PurchaseWork<{ supplier_id?: string | null }>) => {
  const id = String(params.supplier_id ?? '')
  // An empty id takes the supplier off, and the register is not asked.
  if (id && !isInRegister(await shop.maindb.get<Supplier>(`supplier_${id}`)))
    throw new Refusal('This supplier is no longer in the register')
  // This compares the old supplier with the new one, so it has to come before the assignment.
  checkOwner(purchase.supplier_id, id, purchase.payments, purchaseOnCredit)
  purchase.supplier_id = id
}

export const purchases: Handlers = {
  'receivings/getReceivingsRestApi': purchaseReply,
  'receivings/additem2ReceivingsRestApi': changePurchase(addItem),
  'receivings/removeItemfromReceivingsRestApi': changePurchase<PurchaseCartLine>(({ purchase, params }) =>
    takeFromPurchase(purchase, Number(params.line), (params.uniqueDetails ?? []).map(asUnit)),
  ),
  'receivings/DeleteItemFromCartRestApi': changePurchase<LineParams>(({ purchase, params }) =>
    removeFromPurchase(purchase, Number(params.item)),
  ),
  'receivings/editRecvItemRestApi': changePurchase(editLine),
  'receivings/cancelReceivingsRestApi'(request) {
    dropPurchase(request.shop, request.user.name)
    return purchaseReply(request)
  },
  'receivings/changeModeRestApi': changePurchase<{ mode?: string }>(({ purchase, params }) => {
    // Anything but `return` means receiving.
    purchase.mode = params.mode === 'return' ? 'return' : 'receive'
    const sign = purchase.mode === 'return' ? -1 : 1
    // `Math.abs` makes repeated switching harmless: in a return 3 becomes -3, and -3 stays -3.
    for (const line of purchase.lines) line.quantity_purchased = sign * Math.abs(line.quantity_purchased)
  }),
  'receivings/addSupplier2RecRestApi': changePurchase(setSupplier),
  'receivings/setLocalTax': changePurchase(setTaxes),
  'receivings/setGlobalDiscount': changePurchase(setDiscount),
  'receivings/add_paymentRestApi': changePurchase(pay),
  'receivings/delete_paymentRestApi': changePurchase<{ payment_id: string }>(({ purchase, params }) => {
    // A payment is identified by its type, whose spaces may still be written as `%20`; all
    // payments of that type are removed.
    const type = String(params.payment_id).replaceAll('%20', ' ')
    purchase.payments = purchase.payments.filter(({ payment_type }) => payment_type !== type)
  }),
  'receivings/set_print_after_saleRestApi': changePurchase<{ print_after_sale?: OnOff }>(
    ({ purchase, params }) => void (purchase.print_after_sale = isOn(params.print_after_sale)),
  ),
  /** Switched off, the supplier's number is taken off again. */
  'receivings/set_invoice_number_enabledRestApi': changePurchase<{ sales_invoice_number_enabled?: OnOff }>(
    ({ purchase, params }) => {
      if (!isOn(params.sales_invoice_number_enabled)) purchase.invoice_number = undefined
    },
  ),
  'receivings/setInvoiceNumber4RecevingsRestApi': changePurchase<{ recevings_invoice_number?: string }>(
    ({ purchase, params }) => void (purchase.invoice_number = params.recevings_invoice_number),
  ),

  async 'receivings/completeReceiveRestApi'(request) {
    const { shop, user, params } = request
    const purchase = await readPurchase(shop, user.name)
    // Checked again here, because units may have come into the shop since they were put on the
    // lines.
    await checkUnits(shop, purchase)
    const terms = await purchaseTerms(shop, purchase)
    const done = await completePurchase(shop, purchase, params as SentPurchaseCheckout, terms, user)
    // Dropped only once the booking has succeeded: after a refusal the purchase is still open and
    // can be corrected.
    dropPurchase(shop, user.name)
    printForPhone(request, 'printPurchaseReceipt', done)
    return done
  },
}
