/*
 * Runs the sale at the till, from the first item to completion. Most handlers are small changes
 * wrapped in changeSale, which hands them the current sale along with what they need of shop,
 * user, params, books and terms; they alter that sale in place, and those for items may return a
 * stock warning. Payments are added to the sale first and then checked as a sum against the gift
 * card or the customer's credit. Completion goes through finishSale, either directly or by way of
 * the quick sale, which pays the rest first.
 */
import type { Item, ItemKit } from '@/documents/item'
import type { PrescriptionDetails } from '@/documents/openSale'
import { isOn, type OnOff } from '@/documents/settingsDocument'
import { saleOnCredit } from '@/documents/trade'
import { money } from '@/sharedRules/roundOff'
import { paidBy } from '../books/books'
import { checkCredit } from '../books/credit'
import { spotDiscountBase } from '../books/sales'
import { dividedAnew, salesTaxes } from '../books/taxes'
import type { SentCheckout } from '../carts/completeSale'
import { checkCover, giftCard, giftCardPayment, takenOff } from '../carts/giftCards'
import { checkNotHeld } from '../carts/heldUnits'
import { itemWithCode } from '../carts/itemCodes'
import type { OpenSale } from '../carts/openSale'
import { addPayment, checkOwner, checkType } from '../carts/payments'
import {
  addKitToSale,
  addToSale,
  editLine,
  removeLine,
  stockWarning,
  takeOne,
  unitFrom,
  type LineEdit,
} from '../carts/saleLines'
import { saleState } from '../carts/saleState'
import { checkLoadedOrder } from '../carts/tableOrders'
import { Refusal } from '../failures'
import { amountFrom } from './amountFrom'
import { buyerNamed } from './buyers'
import type { Handler, Handlers } from './request'
import { refusingInText } from './refusals'
import { checkMayBePaid } from './rights'
import { changeSale, currentSale, finishSale, saleReply, termsOf, type SaleWork } from './saleRequest'
import { sellerNamed } from './sellers'

interface ItemParams {
  item: number | string
  stockKey?: string
  uniqueDetails?: unknown
}

/**
 * The item arrives as an id, as a code or as 'KIT ' with the kit's id. Each way fetches the books
 * of the items concerned before the sale is changed, and the stock warning is worked out from the
 * changed sale.
 */
const addItem = async ({ shop, user, sale, params, booksOf, taxTerms, method }: SaleWork<ItemParams>) => {
  const { item, stockKey, uniqueDetails } = params
  // 'KIT 4' gives '4' and leads to itemkit_4; anything else gives undefined and is treated as a
  // single item.
  const kitId = /^KIT (.+)$/.exec(String(item))?.[1]
  if (kitId) {
    const kit = await shop.maindb.get<ItemKit>(`itemkit_${kitId}`)
    if (!kit) throw new Refusal('This kit is no longer in the register')
    const ids = kit.itemKitItems.map(({ item_id }) => item_id)
    const books = await booksOf(ids)
    addKitToSale(sale, books, kit, taxTerms)
    return stockWarning(sale, books, ids)
  }
  // Digits sent as text are an id in a GET request, but a code otherwise: '12' means item 12 by
  // GET and the item with the code 12 by POST.
  const isId = typeof item === 'number' || (method === 'GET' && /^\d+$/.test(item))
  const item_id = isId ? Number(item) : (await itemWithCode(shop, String(item ?? '')))?.item_id
  // A code may lead to no item, and an id to one that is gone; both are refused before any books
  // are fetched.
  if (!item_id || !(await shop.maindb.get(`item_${item_id}`))) throw new Refusal(`There is no item "${item}"`)
  const books = await booksOf([item_id])
  const unit = unitFrom(uniqueDetails)
  // This has to come before addToSale, so that a unit refused here has not entered the sale.
  if (unit) await checkNotHeld(shop, unit, sale, user)
  addToSale(sale, books, { item_id, stockKey, unit }, taxTerms)
  return stockWarning(sale, books, [item_id])
}

/**
 * The values come as the client sent them, text or number, and are converted before editLine sees
 * them.
 */
type EditedLine = Record<keyof LineEdit, unknown>

/** One line, or all of them after a prescription was stored. */
const editItem = async ({ sale, params, booksOf, taxTerms }: SaleWork<EditedLine | EditedLine[]>) => {
  // A single edit and a list of edits both become a flat list.
  const edits = [params].flat()
  const numbers = edits.map(({ line }) => Number(line))
  // Item ids are taken from the sale and not from the request, so the books cover just the lines
  // that exist.
  const ids = sale.lines.filter(({ line }) => numbers.includes(line)).map(({ item_id }) => item_id)
  const books = await booksOf(ids)
  for (const { line, price, quantity, discount, serialnumber } of edits) {
    // An empty discount counts as 0, while price and quantity are converted as they were sent.
    const edit = {
      line: Number(line),
      price: amountFrom(price),
      quantity: amountFrom(quantity),
      discount: amountFrom(discount || 0),
      serialnumber: typeof serialnumber === 'string' ? serialnumber : undefined,
    }
    editLine(sale, books, edit, taxTerms)
  }
  return stockWarning(sale, books, ids)
}

interface PaymentParams {
  payment_type?: string
  /** Of a gift card its number. */
  amount_tendered?: number | string
  customersLoyalityAmt?: number | string
  ref_no?: string
}

/**
 * The fields change their meaning here: amount_tendered carries the card's number and
 * customersLoyalityAmt the amount to take off it.
 */
const payWithGiftCard = async (work: SaleWork<PaymentParams>) => {
  const { shop, sale, params } = work
  const number = String(params.amount_tendered ?? '').trim()
  const amount = money(amountFrom(params.customersLoyalityAmt))
  if (!number) throw new Refusal('Please enter the number of the gift card')
  if (!(amount > 0)) throw new Refusal('Please enter an amount')
  // The sum checked at the end goes by payment type and not by card, so a second card would be
  // counted against the wrong balance.
  const known = sale.payments.find(({ payment_type }) => payment_type === giftCardPayment)
  if (known && known.ref_no !== number) throw new Refusal('Only one gift card can be used for a sale')
  const card = await giftCard(shop, number)
  const { customersLoyality_id: card_id } = card
  addPayment(sale.payments, {
    payment_type: giftCardPayment,
    payment_amount: amount,
    ref_no: number,
    card_id,
  })
  // Checked after adding, so that earlier payments with the card count: 300 before and 200 now
  // need cover for 500.
  checkCover(card, paidBy(sale.payments, giftCardPayment), await takenOff(shop, card, sale.edited?.payments))
}

/**
 * The right to take payment is checked for every type. Gift cards branch off before the amount is
 * read, because their amount_tendered is a card number.
 */
const pay = (work: SaleWork<PaymentParams>) => {
  const { user, sale, params, terms } = work
  checkMayBePaid(user, sale)
  const { payment_type, amount_tendered, ref_no } = params
  if (payment_type === giftCardPayment) return payWithGiftCard(work)
  const amount = money(amountFrom(amount_tendered || 0))
  // Nothing tendered is no error and adds no payment, even when no type was chosen.
  if (amount === 0) return
  if (!payment_type) throw new Refusal('Please choose a payment type')
  checkType(payment_type, false)
  // Written as a negation so that NaN is refused along with negative amounts.
  if (!(amount > 0)) throw new Refusal('Please enter an amount')
  addPayment(sale.payments, { payment_type, payment_amount: amount, ref_no })
  if (payment_type === saleOnCredit) {
    // The credit of the whole sale is checked, not just this payment.
    checkCredit(terms.customer, paidBy(sale.payments, saleOnCredit), creditBefore(sale))
  }
}

/** An edit first gives its own old credit back. */
const creditBefore = ({ edited, customer_id }: OpenSale) =>
  edited?.sales_info.customer_id === customer_id ? edited.sales_info.pending_amount : 0

/**
 * The value is a percentage with bPercent and an amount without it. 10 percent sets spotDiscount
 * to 10 and clears spotAmount; an amount of 50 sets both to 50.
 */
const setSpotDiscount = ({ sale, params, terms }: SaleWork<{ value: unknown; bPercent?: boolean }>) => {
  const value = amountFrom(params.value || 0)
  // Returned lines have negative quantities, so the base is compared by its size: -500 allows a
  // discount of up to 500.
  const base = Math.abs(spotDiscountBase(sale.lines, terms.discountMethod))
  if (!(value >= 0)) throw new Refusal('Please enter a discount')
  if (value > (params.bPercent ? 100 : money(base))) throw new Refusal('The discount is above the total')
  sale.spotAmount = params.bPercent || !value ? undefined : value
  sale.spotDiscount = value
}

const setLocalTax = async ({ sale, params, booksOf, taxTerms }: SaleWork<{ bLocalTax: OnOff }>) => {
  const bLocalTax = isOn(params.bLocalTax)
  // This comes before the early return, so shipping details and state are cleared even when the
  // tax was local already.
  if (bLocalTax) Object.assign(sale, { shippingDetails: undefined, state_name: undefined })
  if (bLocalTax === sale.bLocalTax) return
  sale.bLocalTax = bLocalTax
  // The lines of an edited sale keep the taxes they have, which are just divided anew; they are
  // not calculated again from the item as it is today.
  if (sale.edited) {
    for (const line of sale.lines) {
      line.itemTaxList = dividedAnew(line.itemTaxList, !bLocalTax)
      line.chargesTaxList = dividedAnew(line.chargesTaxList, !bLocalTax)
    }
    return
  }
  const books = await booksOf(sale.lines.map(({ item_id }) => item_id))
  for (const line of sale.lines) {
    const { info } = books.get<Item>(`item_${line.item_id}`)
    // The taxTerms were handed in before the switch, so interState is set here from the new
    // choice.
    const terms = { ...taxTerms, interState: !bLocalTax }
    Object.assign(line, salesTaxes(books, info, line.sellingPrice, terms))
  }
}

export const setCustomer = async ({ shop, sale, params }: SaleWork<{ customer_id?: string }>) => {
  const customer_id = await buyerNamed(shop, params.customer_id)
  // The old customer, the new one and the payments are compared before the sale changes hands.
  checkOwner(sale.customer_id, customer_id, sale.payments)
  sale.customer_id = customer_id
}

interface QuickSale extends SentCheckout {
  payment_type?: string
  amount_tendered?: number | string
  /** Of the order that is billed. */
  table_no?: number
  order_no?: number
}

/** Pays what is still due and completes, or leaves everything as it was. */
const quickSale: Handler = async (request) => {
  // The two payment fields and table_no are taken out here; the remaining ones, order_no among
  // them, go on to finishSale.
  const { payment_type = 'Cash', amount_tendered, table_no, ...details } = request.params as QuickSale
  // All work is done on a copy, so a refusal further down leaves the sale in the session without
  // the added payment.
  const sale = structuredClone(currentSale(request))
  checkType(payment_type, false)
  if (table_no) checkLoadedOrder(sale, { table_no, order_no: details.order_no })
  const { amount_due } = saleState(sale, await termsOf(request, sale))
  // Guards against a sale that changed since the client showed it. With 118 due, 100 is refused,
  // while 200 is accepted and booked as 118.
  if (money(amountFrom(amount_tendered || 0)) < amount_due) {
    throw new Refusal(`The amount due is ${amount_due} now: please look at the sale again`)
  }
  // Nothing is added when the sale is paid already or money is due to the customer.
  if (amount_due > 0) addPayment(sale.payments, { payment_type, payment_amount: amount_due })
  return finishSale(request, sale, details)
}

export const till: Handlers = {
  'sales/getSalesRestApi': saleReply,
  async 'sales/getCartTaxes'(request) {
    return { taxes: (await saleReply(request)).taxes }
  },
  'sales/additemRestApi': refusingInText(changeSale(addItem)),
  'sales/removeitemRestApi': refusingInText(
    changeSale<ItemParams>(({ sale, params: { item, stockKey, uniqueDetails } }) =>
      takeOne(sale, Number(item), stockKey, unitFrom(uniqueDetails)),
    ),
  ),
  'sales/DeleteItemFromCartRestApi': refusingInText(
    changeSale<ItemParams>(({ sale, params }) => removeLine(sale, Number(params.item))),
  ),
  'sales/editItemRestApi': changeSale(editItem),
  'sales/cancel_saleRestApi'(request) {
    // Dropped before the reply is made, so that the reply no longer shows the cancelled sale.
    request.session.sale = undefined
    return saleReply(request)
  },
  'sales/changeModeRestApi': refusingInText(
    changeSale<{ mode?: string }>(({ sale, params }) => {
      sale.mode = params.mode === 'return' ? 'return' : 'sale'
      const sign = sale.mode === 'return' ? -1 : 1
      // The sign is put on the bare size, so choosing a mode twice does no harm: 2 becomes -2,
      // stays -2, and is 2 again after switching back.
      for (const line of sale.lines) line.quantity_purchased = sign * Math.abs(line.quantity_purchased)
    }),
  ),
  'sales/setGlobalDiscount': refusingInText(changeSale(setSpotDiscount)),
  'sales/setLocalTax': changeSale(setLocalTax),
  'sales/addCustomer2SaleRestApi': refusingInText(changeSale(setCustomer)),
  'sales/addEmployee2SaleRestApi': changeSale<{ employee_id?: string }>(
    async ({ shop, sale, params, user }) => {
      // Without a chosen employee the signed-in user counts as the seller.
      sale.employee = await sellerNamed(shop, params.employee_id || user.name)
    },
  ),
  'sales/addPrescription2SalesApi': changeSale<{ prescriptionDetails?: PrescriptionDetails }>(
    ({ sale, params }) => void (sale.prescriptionDetails = params.prescriptionDetails),
  ),
  'sales/setPrintAfterSaleRestApi': changeSale<{ sales_print_after_sale: OnOff }>(
    ({ sale, params }) => void (sale.printAfterSale = isOn(params.sales_print_after_sale)),
  ),
  'sales/setInvoiceNumberEnabledRestApi': changeSale<{ sales_invoice_number_enabled: OnOff }>(
    ({ sale, params }) =>
      void (sale.sales_invoice_number_enabled = isOn(params.sales_invoice_number_enabled)),
  ),
  'sales/setInvoiceNumberRestApi': changeSale<{ sales_invoice_number?: string }>(
    ({ sale, params }) => void (sale.invoice_number = params.sales_invoice_number),
  ),
  'sales/add_paymentRestApi': refusingInText(changeSale(pay)),
  'sales/delete_paymentRestApi': refusingInText(
    changeSale<{ payment_id: string }>(({ user, sale, params }) => {
      checkMayBePaid(user, sale)
      // The id is the payment type itself, whose spaces may arrive encoded: 'Sale%20on%20credit'
      // means 'Sale on credit'. Every payment of that type is removed.
      const type = String(params.payment_id).replaceAll('%20', ' ')
      sale.payments = sale.payments.filter(({ payment_type }) => payment_type !== type)
    }),
  ),
  'sales/completeSaleRestApi': (request) =>
    finishSale(request, currentSale(request), request.params as SentCheckout),
  'sales/quickSaleRestApi': quickSale,
}
