/*
 * Turns the sale that a screen holds into the content of a receipt, an invoice or the paper for a
 * delivery. Each starts with the shop's head, the time, the total in words and the policy, then
 * adds facts, lines and sums. A sum is always built, and its first entry decides in `sumRows`
 * whether it is printed. The shop's settings and those merged for the terminal are both consulted,
 * and they are not interchangeable. The sale itself is only read here.
 */
import type { CartLine, SaleState } from '@/documents/openSale'
import { isOn } from '@/documents/settingsDocument'
import { figureText } from '@/frame/writing/moneyText'
import { money } from '@/sharedRules/roundOff'
import { totalInWords } from './amountInWords'
import { chargesOf } from './charges'
import type { InvoiceSettings } from './records'
import type { ReceiptHost } from './receiptCommon'
import {
  receiptAmount,
  receiptMoney,
  receiptTitle,
  shopHead,
  sumRows,
  taxNotes,
  type ReceiptContent,
  type ReceiptLine,
  type ReceiptSum,
} from './receiptContent'

/** What the screen that opens a receipt may tell besides the sale. */
export interface SaleReceiptHost extends ReceiptHost {
  /**
   * The last choice for the customer's name, after the sale's `customer` and the name in its
   * `wcInfo`.
   */
  tmpInvoiceCustomerDetails?: { invoiceCustomerName: string }
  /** A gift card was paid with: what is left on it is shown. */
  show_customersLoyality_remainder?: boolean
  /**
   * An amount other than 0 brings the savings onto the receipt even when there is no discount.
   */
  loyalityAmtEdited?: { redeemAmt?: number }
  /**
   * Not printed while undefined; a balance of 0 is.
   */
  newLoyaltyBalance?: number
  invoiceComment?: string
}

type Sale = Partial<SaleState>

/**
 * Decides what the lines show and whether the invoice has a discount row, and the two must agree.
 * For 300 less 30, a line shows 300 and the row -30 when it is on; when it is off, the line shows
 * 270 and the row is gone.
 */
const showsTotalDiscount = ({ ConfigurationsData }: ReceiptHost) =>
  isOn(ConfigurationsData?.discount.showTotalDiscount)

/** Lines that were taken back to nothing are not listed. */
const linesOf = ({ cart = [] }: Sale, lineOf: (line: CartLine) => ReceiptLine) =>
  cart.filter(({ quantity }) => quantity).map(lineOf)

/** Where the discount stands below as a sum, the lines keep theirs. */
const lineTotal = (host: ReceiptHost, { total, discounted_total }: CartLine) =>
  receiptMoney(showsTotalDiscount(host) ? total : discounted_total)

const serialNote = ({ serialnumber }: CartLine): ReceiptLine['notes'] =>
  serialnumber ? [[`Serial No: ${serialnumber}`]] : []

/** What has been paid is taken off the total. */
const paidRows = ({ payments = [] }: Sale, colon: string, text: (amount: number) => string) =>
  payments.map(({ payment_type, payment_amount }): ReceiptSum => [
    true,
    payment_type + colon,
    text(-payment_amount),
  ])

/** What is left between the sums above the total and the total itself, so that a receipt adds up. */
export function roundOffRow({ discounted_subtotal = 0, taxes = {}, total = 0 }: Sale): ReceiptSum {
  // Starts from the subtotal that has discount and charges in it already, so neither is counted
  // again. Each tax is rounded before it is added, because its row is printed rounded, too.
  const shown = Object.values(taxes).reduce((sum, tax) => sum + money(tax), discounted_subtotal)
  // For 270 with two taxes of 24.30 and a total of 319 this is 0.40. A rest of 0 is falsy and
  // leaves no row.
  const rest = money(total - shown)
  // Only the plus has to be added; a negative amount brings its own sign.
  return [rest, 'Round off', (rest > 0 ? '+' : '') + receiptMoney(rest)]
}

/**
 * Tested against undefined, so that an empty card still shows its balance of 0.
 */
const giftCardRow = (host: SaleReceiptHost, { cur_customersLoyality_value: balance }: Sale): ReceiptSum => [
  balance !== undefined && host.show_customersLoyality_remainder,
  'Gift Card Balance:',
  receiptMoney(balance ?? 0),
]

/**
 * Texts that do not apply are left empty, not removed, so the list has three entries each time.
 */
function savingsOf({ loyalityAmtEdited, newLoyaltyBalance }: SaleReceiptHost, { discount = 0 }: Sale) {
  // Both amounts pass through `Number` before they are added, since a text would be joined on
  // instead: '30' and 20 have to make 50.
  const { redeemAmt = 0 } = loyalityAmtEdited ?? {}
  return [
    `Your Total Saving ${figureText(Number(discount) + Number(redeemAmt))}`,
    redeemAmt ? `redeemed loyalty : ${redeemAmt}` : '',
    newLoyaltyBalance === undefined ? '' : `Loyalty balance: ${newLoyaltyBalance}`,
  ]
}

/**
 * The total is handed in because that of a delivery can differ from the sale's, and the words must
 * match the figure printed above them.
 */
function commonParts(host: ReceiptHost, total: number) {
  const { ConfigurationsData, mergedConfigurationsData } = host
  const words = isOn(mergedConfigurationsData?.invoiceSettings.showAmountInWord) && totalInWords(total)
  return {
    ...shopHead(),
    time: host.serverSalesDataClone.salesData.transaction_time,
    words: words ? `Amount in words: ${words}` : '',
    policy: ConfigurationsData?.returnPolicy.policyMessage,
  }
}

/** What every customer takes home. */
export function saleReceipt(host: SaleReceiptHost): ReceiptContent {
  const sale = host.serverSalesDataClone.salesData
  const { discounted_subtotal = 0, discount = 0, taxes = {}, total = 0, amount_change = 0 } = sale
  const charges = chargesOf(sale)
  const { patientName, doctor } = sale.prescriptionDetails ?? {}
  const { ownersInfo } = host.ConfigurationsData ?? {}
  // The wider type is needed for `showDoctor`, which the settings document does not declare.
  const shopWide: Partial<InvoiceSettings> = host.ConfigurationsData?.invoiceSettings ?? {}
  // The merged settings decide on names, variants and the table, the shop-wide ones on the doctor.
  const here = host.mergedConfigurationsData?.invoiceSettings
  // A terminal's own section may say nothing of it.
  const hasNames = isOn(here?.showItemName ?? true)
  const common = commonParts(host, total)

  // The subtotal is worked out backwards from the discounted one, so that the rows lead down to
  // the total: 270 + 30 with no charges prints 300, then -30, the taxes and the rest from
  // rounding. Change below 0 is printed as 0, so a sale with -5 shows 0.00.
  return {
    ...common,
    title: receiptTitle(sale.receipt_title ?? '', sale),
    GSTIN: ownersInfo?.gstin,
    facts: [
      [
        [
          'Customer:',
          sale.customer || (sale.wcInfo?.name ?? host.tmpInvoiceCustomerDetails?.invoiceCustomerName),
        ],
        ['Mobile:', sale.phone_number],
        ['GSTIN:', sale.customerGSTIN],
        ['Invoice No:', sale.sale_id],
        ['Employee:', sale.employee],
      ],
      [
        ['Patient:', patientName],
        ['Doctor:', isOn(shopWide.showDoctor) ? doctor : ''],
      ],
    ],
    table: isOn(here?.showTableNo) ? sale.tableNo : undefined,
    heads: ['Item', 'Price', 'Quantity', 'Discount', 'Total'],
    lines: linesOf(sale, (line) => ({
      name: hasNames ? line.name : undefined,
      about: hasNames && isOn(here?.showVariants) ? line.skuName : '',
      figures: [
        receiptMoney(line.price),
        `${figureText(line.quantity)} ${line.unit}`,
        `${receiptAmount(line.discount)} %`,
        lineTotal(host, line),
      ],
      notes: [[taxNotes(line.itemTaxList)], ...serialNote(line)],
    })),
    sums: sumRows([
      [discounted_subtotal, 'Subtotal:', receiptMoney(discounted_subtotal + discount - charges)],
      [discount, 'Discount', `-${receiptMoney(discount)}`],
      [charges, 'Charges', `+${receiptMoney(charges)}`],
      ...Object.entries(taxes).map(([name, tax]): ReceiptSum => [true, name, `+${receiptMoney(tax)}`]),
      roundOffRow(sale),
      [true, 'Sales Total:', receiptMoney(total), 'total'],
      ...paidRows(sale, ':', receiptMoney),
      giftCardRow(host, sale),
      [true, 'Change Due:', receiptMoney(Math.max(amount_change, 0))],
    ]),
    savings: discount || host.loyalityAmtEdited?.redeemAmt ? savingsOf(host, sale) : [],
    comments: [host.invoiceComment, sale.comments],
  }
}

/** The invoice, or with the total of a delivery what goes with the goods. */
export function saleInvoice(host: SaleReceiptHost, homeDeliveryTotal?: number): ReceiptContent {
  const sale = host.serverSalesDataClone.salesData
  const { discount = 0, discounted_subtotal = 0, tax_exclusive_subtotal = 0, subtotal = 0 } = sale
  const charges = chargesOf(sale)
  // Compared with undefined, so a delivery total of 0 still makes this a delivery paper.
  const isDelivery = homeDeliveryTotal !== undefined
  // A total of 0 is kept as well, but its row is then left out, because the row depends on the
  // total.
  const total = homeDeliveryTotal ?? sale.total ?? 0
  const { tax, paperReceipt } = host.ConfigurationsData ?? {}
  const isDiscountShown = discount > 0 && showsTotalDiscount(host)
  // Where item prices include tax, the subtotal without tax is a field of its own; otherwise the
  // discounted subtotal serves.
  const taxable = isOn(tax?.itemPricesIncludesTax) ? tax_exclusive_subtotal : discounted_subtotal
  const common = commonParts(host, total)
  // Only a delivery prints these rows. The invoice has the taxes in the notes under its lines, as
  // the delivery paper does too.
  const taxRows = Object.entries(sale.taxes ?? {}).map(([name, amount]): ReceiptSum => [
    isDelivery,
    `${name}:`,
    receiptAmount(amount),
  ])

  // Charges are part of `subtotal` and get a row of their own, so they are taken out of the first
  // one: 320 with charges of 20 prints 300 and 20. Without charges, that first row needs a
  // discount: on a delivery one that is shown, on an invoice any above 0 with a subtotal that is
  // not 0. The change is not held at 0 here, unlike on the receipt, and savings depend on the sale
  // having a customer.
  return {
    ...common,
    title: receiptTitle((isDelivery ? sale.receipt_title : 'Sales Invoice') ?? '', sale),
    facts: [
      [
        ['Customer:', sale.customer],
        ['SaleId:', sale.sale_id],
        ['InvoiceNumber:', sale.invoice_number],
        ['Employee:', sale.employee],
      ],
    ],
    heads: ['Desc', 'Price', 'Quantity', 'Total'],
    lines: linesOf(sale, (line) => ({
      name: line.name,
      about: isDelivery ? line.description : '',
      figures: [receiptMoney(line.price), figureText(line.quantity), lineTotal(host, line)],
      notes: [
        ...(isDelivery ? serialNote(line) : []),
        ...(line.discount > 0
          ? ([[`${line.discount} % Discount`, receiptMoney(-line.discounted_price)]] as ReceiptLine['notes'])
          : []),
        [
          line.taxes
            .map(({ name, percent, Amt }) => `${name} tax ${percent}% : ${receiptMoney(Amt)}`)
            .join(', '),
        ],
      ],
    })),
    sums: sumRows([
      [
        charges || (isDelivery ? isDiscountShown : discount > 0 && subtotal),
        'Subtotal:',
        receiptAmount(subtotal - charges),
      ],
      [isDiscountShown, 'Sale Discount:', receiptAmount(-discount)],
      [charges, 'Charges:', receiptAmount(charges)],
      [isOn(paperReceipt?.receiptShowTaxes), 'Subtotal', receiptAmount(taxable)],
      ...taxRows,
      [total, 'Sales Total:', receiptMoney(total), 'total'],
      ...paidRows(sale, '', receiptAmount),
      giftCardRow(host, sale),
      [!isDelivery, 'Change Due', receiptAmount(sale.amount_change ?? 0)],
    ]),
    savings: sale.customer ? savingsOf(host, sale) : [],
    comments: isDelivery ? [] : [host.invoiceComment],
  }
}
