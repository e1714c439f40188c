/*
 * Turns an open purchase and its terms into the plain object that the purchase screens read. Each
 * line becomes a cart line with its own taxes, totals and readiness, while the sums of the
 * purchase are worked out again from the lines and not from the cart. The purchase as a whole is
 * ready only if it has lines and every cart line is ready. Nothing here assigns to the purchase,
 * so the state has to be built anew after each change.
 */
import type { PurchaseCartLine, PurchaseState } from '@/documents/openPurchase'
import { fullName, type Supplier } from '@/documents/person'
import type { SettingsDocument } from '@/documents/settingsDocument'
import { purchaseOnCredit } from '@/documents/trade'
import { computeUtils } from '@/sharedRules/computeUtils'
import type { AppType } from '@/platform/APPCONFIG'
import { money } from '@/sharedRules/roundOff'
import { gapsOfLine } from '@/sharedRules/purchaseLineGaps'
import { taxesOfPurchase } from '@/sharedRules/taxSums'
import { sumOf, totalOf, type Rounding } from '../books/books'
import { purchaseDiscountBase } from '../books/purchases'
import type { OpenPurchase, OpenPurchaseLine } from './openPurchase'

/** What the state of a purchase depends on besides its lines. */
export interface PurchaseTerms {
  appType: AppType
  settings: SettingsDocument
  rounding: Rounding
  /**
   * Without a supplier the state simply lacks the supplier fields.
   */
  supplier?: Supplier
  /** The supplier's state where it differs from the shop's. */
  state_name: string
}

/** Free goods cost nothing, but an item without a price may be one that nobody looked at. */
const isReady = (line: OpenPurchaseLine, appType: AppType): boolean =>
  (!!line.purchasePrice || !!line.isFree) &&
  !!line.quantity_purchased &&
  !gapsOfLine(line, appType, line.ItemType).length

function cartLine(
  line: OpenPurchaseLine,
  discount: OpenPurchase['discount'],
  appType: AppType,
): PurchaseCartLine {
  // The names made of underscores only take fields out of what is shown. The whole line still goes
  // to computePurItem and isReady, which need some of them.
  const { quantity_purchased: quantity, uniqueDetails = [], stockKey: _, ItemType: __, ...shown } = line
  const { bPPTaxInclusive: ___, typed: ____, isFree: _____, ...rest } = shown
  // The calculation gets a shallow copy, so fields set on it would not reach the open line. These
  // figures include the purchase's discount; totalNoGlobalDiscount comes from a second run without
  // it.
  const figures = computeUtils.computePurItem({ ...line }, discount)
  return {
    ...rest,
    quantity,
    uniqueDetails,
    price: line.purchasePrice,
    receiving_quantity: 1,
    itemTaxList: line.itemTaxList.map(({ name, percent }) => ({
      name,
      percent,
      Amt: money(computeUtils.computepxax0dot01(percent, figures.subTotal)),
    })),
    totalNoTaxNoDiscount: money(figures.priceWithoutDiscount),
    subTotal: money(figures.subTotal),
    totalTaxPercent: figures.totalTaxPercent,
    total: money(figures.total),
    totalNoGlobalDiscount: money(computeUtils.computePurItem({ ...line }).total),
    bReadyForCheckout: isReady(line, appType),
  }
}

/**
 * A supplier without a personal name appears under the company name. A credit limit that is
 * missing or not a number becomes 0.
 */
const supplierFields = (supplier: Supplier): Partial<PurchaseState> => ({
  supplier: fullName(supplier) || supplier.company_name,
  supplier_id: supplier.person_id,
  supplier_isCreditAllowed: supplier.allow_credit === 'Allow',
  supplier_credit_limit: Number(supplier.credit_limit) || 0,
  supplier_phone: supplier.phone_number ?? '',
  supplier_email: supplier.email ?? '',
  supplierGSTIN: supplier.gstin_number ?? '',
})

/**
 * The method decides which base the percentage is taken from: 10 percent of a base of 250 gives
 * 25.
 */
export const discountAmount = ({ lines, discount }: Pick<OpenPurchase, 'lines' | 'discount'>): number =>
  money((purchaseDiscountBase(lines, discount.method) * discount.percent) / 100)

/** The purchase as its screens show it. */
export function purchaseState(purchase: OpenPurchase, terms: PurchaseTerms): PurchaseState {
  const { lines, payments, mode, bLocalTax, discount, edited } = purchase
  const { appType, settings, rounding, supplier, state_name } = terms
  const cart = lines.map((line) => cartLine(line, discount, appType))
  // Adds up fresh line figures, because those in the cart have already been through money().
  const total = totalOf(
    lines.map((line) => computeUtils.computePurItem({ ...line }, discount)),
    rounding,
  )
  const amount = discountAmount(purchase)
  // An empty purchase never counts as covered, although payments of 0 would reach a total of 0.
  const payments_total = money(sumOf(payments, (payment) => payment.payment_amount))
  // Each name becomes both key and value, so a payment term that repeats a fixed name appears
  // once.
  const options = [...(settings.paymentTerms?.value ?? []), 'Cash', 'Cheque', purchaseOnCredit]
  return {
    cart,
    mode,
    ...(supplier && supplierFields(supplier)),
    bLocalTax,
    state_name,
    payments,
    payment_options: Object.fromEntries(options.map((name) => [name, name])),
    payments_total,
    payments_cover_total: lines.length && payments_total >= total ? 1 : 0,
    total,
    amountDue: money(total - payments_total),
    totalNoGlobalDiscount: money(purchaseDiscountBase(lines, 'onTotal')),
    totalNoTaxNoDiscount: money(purchaseDiscountBase(lines, 'onTaxable')),
    discount: { ...discount, amount, value: discount.bPercent ? discount.percent : amount },
    taxes: taxesOfPurchase(lines, discount),
    bReadyForCheckout: cart.length > 0 && cart.every((line) => line.bReadyForCheckout),
    invoice_number: purchase.invoice_number,
    comment: purchase.comment,
    checkNo: purchase.checkNo,
    print_after_sale: purchase.print_after_sale,
    receiving_time: edited?.receivings_info.receiving_time,
  }
}
