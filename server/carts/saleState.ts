/*
 * Turns an open sale and its terms into the object that tills show. The terms carry the rounding
 * and discount rules: currentTerms takes them from the settings, and termsOfDay then replaces both
 * methods with those stored in a sale's header but keeps the digits. saleState combines the cart
 * lines, the sums from figures, the customer and the payments. Only beginBill changes anything,
 * and it belongs before the state is built, since the sums depend on the discount it sets.
 */
import type { AppType } from '@/platform/APPCONFIG'
import { isOn, type SettingsDocument } from '@/documents/settingsDocument'
import { fullName, type Customer } from '@/documents/person'
import type { CartLine, SaleState } from '@/documents/openSale'
import { saleOnCredit, type SaleHeader } from '@/documents/trade'
import { computeUtils } from '@/sharedRules/computeUtils'
import { money } from '@/sharedRules/roundOff'
import { taxesOfSale } from '@/sharedRules/taxSums'
import { sumOf, totalOf, type Rounding } from '../books/books'
import { shareSpotDiscount, spotDiscountBase } from '../books/sales'
import type { OpenLine, OpenSale } from './openSale'

/** What the figures and choices of a sale depend on besides its lines. */
export interface SaleTerms {
  /**
   * Decides here only whether a missing doctor can hold up the checkout.
   */
  appType: AppType
  settings: SettingsDocument
  rounding: Rounding
  /** What a discount on the whole bill is taken from. */
  discountMethod: string
  customer?: Customer
}

/** One for the whole shop: a till that counted otherwise would show other bills than it stores. */
const discountMethodOf = ({ salesConfig }: SettingsDocument) =>
  salesConfig.discountMethod === 'onTotal' ? 'onTotal' : 'onTaxable'

/** A bill begins with the discount that the shop gives everybody. */
export function beginBill(sale: OpenSale, settings: SettingsDocument): OpenSale {
  // A missing or unreadable setting becomes NaN, which fails both comparisons, so the sale comes
  // back unchanged, as it does for 0 or for more than 100.
  const spotDiscount = Number(settings.discount?.defaultSalesDiscount)
  if (!(spotDiscount > 0 && spotDiscount <= 100)) return sale
  // This works on the lines of the given sale, while the percentage itself is set only on the
  // returned copy. Callers must go on with the returned sale, or the lines and the bill's
  // percentage disagree.
  shareSpotDiscount(sale.lines, spotDiscount, discountMethodOf(settings))
  return { ...sale, spotDiscount }
}

/**
 * No customer is set here; whoever has one must add it to the result.
 */
export const currentTerms = (appType: AppType, settings: SettingsDocument): SaleTerms => ({
  appType,
  settings,
  rounding: {
    method: settings.numberFormat.roundOffMethod,
    digits: Number(settings.numberFormat.decimalDigits),
  },
  discountMethod: discountMethodOf(settings),
})

/** A stored sale is shown, printed and edited with the rules that it was made with. */
export const termsOfDay = (
  now: SaleTerms,
  { round_off_method: method, globalDiscountInfo: { discountMethod } }: SaleHeader,
): SaleTerms => ({ ...now, rounding: { ...now.rounding, method }, discountMethod })

function cartLine(line: OpenLine): CartLine {
  // Price, quantity and discount are shown under shorter names, and the rest is passed on except
  // for the three fields taken out on the next line.
  const { quantity_purchased: quantity, sellingPrice: price, discount_percent: discount, ...rest } = line
  const { gDiscountPercent: _, chargesList: __, chargesTaxList: ___, ...shown } = rest
  // The tax amounts are taken from this figure, not from the simple totals below.
  const { totalWithoutCharges } = computeUtils.computeItem(line)
  // The price times the quantity, before any discount. At a price of 100, a quantity of 2 and a
  // discount of 10 percent, total is 200, discounted_price is the 20 taken off, and
  // discounted_total is 180.
  const total = money(price * quantity)
  const discounted_price = money((price * quantity * discount) / 100)
  return {
    ...shown,
    price,
    quantity,
    discount,
    total,
    discounted_price,
    discounted_total: money(total - discounted_price),
    amt4loyalty: 0,
    taxes: line.itemTaxList.map(({ name, percent }) => ({
      name,
      percent,
      Amt: money(computeUtils.computepxax0dot01(percent, totalWithoutCharges)),
    })),
  }
}

function figures(sale: OpenSale, { rounding, discountMethod }: SaleTerms) {
  // Without a fixed amount the limit is Infinity, so the percentage alone decides. With a base of
  // 500 and 10 percent the discount is 50; a spotAmount of 45 would hold it at 45.
  const { lines, spotDiscount: percent, spotAmount = Infinity } = sale
  const lineFigures = lines.map((line) => computeUtils.computeItem(line))
  // Adds the line figures first and rounds once, so that rounding differences do not pile up line
  // by line.
  const sum = (field: 'subTotal' | 'discountAmt' | 'tax' | 'priceWithoutDiscount') =>
    money(sumOf(lineFigures, (line) => line[field]))
  // The subtotal before discount is built back from this and the discount, both already rounded,
  // so the three figures shown agree with each other.
  const discounted_subtotal = sum('subTotal')
  const discount = sum('discountAmt')
  return {
    total: totalOf(lineFigures, rounding),
    subtotal: money(discounted_subtotal + discount),
    discount,
    discounted_subtotal,
    tax_exclusive_subtotal: discounted_subtotal,
    totalTax: sum('tax'),
    taxes: taxesOfSale(lines),
    noTaxNoDiscountNoCharges: sum('priceWithoutDiscount'),
    totalNoSpotDiscount: money(spotDiscountBase(lines, 'onTotal')),
    globalDiscountInfo: {
      discountMethod: sale.edited ? discountMethod : undefined,
      bPercent: sale.spotAmount ? false : undefined,
      percent,
      amt: money(Math.min((spotDiscountBase(lines, discountMethod) * percent) / 100, spotAmount)),
    },
  }
}

/**
 * Missing numbers become empty strings, and a credit limit that is missing or unreadable becomes
 * 0. Credit is allowed only by the exact word 'Allow'.
 */
const customerFields = (customer: Customer): Partial<SaleState> => ({
  customer: fullName(customer),
  customer_id: customer.person_id,
  phone_number: customer.phone_number ?? '',
  customerGSTIN: customer.gstin_number ?? '',
  customer_isCreditAllowed: customer.allow_credit === 'Allow',
  customer_credit_limit: Number(customer.credit_limit) || 0,
})

/** Only pharmacies have a place to enter a prescription. */
const isReady = ({ lines, prescriptionDetails }: OpenSale, appType: AppType) =>
  appType !== 'pharmacy' ||
  !!prescriptionDetails?.doctor ||
  !lines.some(({ isPrescriptionMandatory }) => isPrescriptionMandatory)

/** The sale as every till shows it. */
export function saleState(sale: OpenSale, terms: SaleTerms): SaleState {
  const { lines, payments, bLocalTax, mode, printAfterSale, shippingDetails, state_name } = sale
  // For a stored sale being edited, the table and order numbers come from its own record first and
  // from the tickets only where that has none. The sale time is shown only for such a sale.
  const { edited, tickets } = sale
  const { settings, customer, appType } = terms
  // All of these sums are spread into the state, so a key added in figures becomes a field that
  // tills receive.
  const sums = figures(sale, terms)
  // Compared with the rounded total. An overpaid sale has a negative amount_due, and one without
  // lines is never covered.
  const payments_total = money(sumOf(payments, (payment) => payment.payment_amount))
  const options = [...(settings.paymentTerms?.value ?? []), 'Cash', saleOnCredit]
  return {
    cart: lines.map(cartLine),
    payments,
    payment_options: Object.fromEntries(options.map((name) => [name, name])),
    payments_total,
    payments_cover_total: lines.length && payments_total >= sums.total ? 1 : 0,
    amount_due: money(sums.total - payments_total),
    ...sums,
    ...(customer && customerFields(customer)),
    bLocalTax,
    shippingDetails: bLocalTax ? undefined : shippingDetails,
    state_name: (!bLocalTax && state_name) || undefined,
    mode,
    print_after_sale: printAfterSale ?? isOn(settings.invoiceSettings.printReceiptByDefault),
    sales_invoice_number_enabled: sale.sales_invoice_number_enabled,
    prescriptionDetails: sale.prescriptionDetails,
    bReadyForCheckout: isReady(sale, appType),
    wcInfo: sale.wcInfo,
    cheQueNo: sale.cheQueNo,
    comment: sale.comment,
    invoice_number: sale.invoice_number,
    employee: sale.employee.displayName,
    tableNo: edited?.sales_info.tableNo ?? tickets?.table_no,
    order_no: edited?.sales_info.order_no ?? tickets?.order_no,
    sale_time: edited && new Date(edited.sales_info.sale_time).toISOString(),
  }
}
