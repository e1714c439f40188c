/*
 * Works out what a printed invoice says, as plain rows and columns that hold texts rather than
 * markup. invoiceLines joins each cart line with its figures, and invoiceColumns picks the columns
 * to show from those lines. summaryRows builds the block from the subtotal down to the payments,
 * while customerRows and invoiceRows build the details of the customer and the bill. Nearly
 * everything hangs on a flag of the invoice settings. Amounts are meant to add up from top to
 * bottom, so a change to one summary row usually affects its neighbours.
 */
import { amountText, moneyText } from '@/frame/writing/moneyText'
import { chargesOf } from '@/receipts/charges'
import { saleLineFigures } from '@/receipts/saleLineFigures'
import { isOn } from '@/documents/settingsDocument'
import { batchText, expiryText, percentText, quantityText, type PrintedColumn } from './columns'
import { sumRow, type InfoRow, type SumRow } from '@/receipts/rows'
import type { Payment } from '@/documents/trade'
import type { InvoiceSettings, PrintedSale, PrintedSaleLine, TemplateSettings } from '@/receipts/records'

/** A line with its figures. Lines taken back to a quantity of 0 are not listed. */
export const invoiceLines = (sale: PrintedSale, { salesConfig }: TemplateSettings) =>
  sale.cart
    .filter(({ quantity }) => quantity)
    .map((line) => ({
      ...line,
      ...saleLineFigures(line, sale, sale.globalDiscountInfo?.discountMethod ?? salesConfig.discountMethod),
    }))

/**
 * Derived from invoiceLines, so a figure added there becomes available to the columns without a
 * second declaration.
 */
export type InvoiceLine = ReturnType<typeof invoiceLines>[number]

type Flag = keyof InvoiceSettings
type FlaggedColumn = PrintedColumn<InvoiceLine> & { flag: Flag }

/**
 * Builds a money column. Whatever stands in more is spread last and may replace the kind or add a
 * label.
 */
const amount = (
  flag: Flag,
  head: string,
  valueOf: (line: InvoiceLine) => number | undefined,
  more: Partial<FlaggedColumn> = {},
): FlaggedColumn => ({
  flag,
  head,
  kind: 'number',
  value: (line) => {
    // An undefined figure becomes an empty text, which lets invoiceColumns drop the column when no
    // line has a value.
    const value = valueOf(line)
    return value === undefined ? '' : amountText(value)
  },
  ...more,
})

const text = (flag: Flag, head: string, field: keyof PrintedSaleLine): FlaggedColumn => ({
  flag,
  head,
  kind: 'code',
  label: head,
  // The cast hides that a field may be missing. A missing value counts as empty when the columns
  // are filtered.
  value: (line) => line[field] as string,
})

const nameColumn = (settings: InvoiceSettings): FlaggedColumn => ({
  flag: 'showItemName',
  head: 'Item',
  kind: 'name',
  value: ({ name }) => name,
  // The result has three places, with an empty text or undefined where a detail is switched off or
  // absent.
  below: ({ skuName, serialnumber, imeiNumbers }) => [
    isOn(settings.showVariants) ? skuName : '',
    isOn(settings.showSerialNum) && serialnumber ? `Serial No: ${serialnumber}` : '',
    isOn(settings.showIMEI) && imeiNumbers?.length ? `IMEI: ${imeiNumbers.join(', ')}` : '',
  ],
})

/** One column for each tax of the bill. */
const taxColumns = (sale: PrintedSale, settings: InvoiceSettings): FlaggedColumn[] =>
  Object.keys(sale.taxes).map((name) => {
    // Filters instead of finding one entry, because a line may carry the same tax more than once.
    // The amounts are then summed, and a line without the tax comes to 0.
    const taxOf = ({ taxes }: InvoiceLine) => taxes.filter((tax) => tax.name === name)
    return amount('showGSTAmt', name, (line) => taxOf(line).reduce((sum, { Amt }) => sum + Amt, 0), {
      kind: 'tax',
      below: (line) =>
        isOn(settings.showTaxPerc) ? taxOf(line).map(({ percent }) => percentText(percent)) : [],
    })
  })

/** The columns that the shop has switched on and of which this sale knows anything. */
export function invoiceColumns(sale: PrintedSale, lines: InvoiceLine[], settings: InvoiceSettings) {
  const columns: FlaggedColumn[] = [
    { flag: 'showSNum', head: '#', kind: 'code', value: ({ line }) => line },
    nameColumn(settings),
    text('showItemNumber', 'Item No', 'item_number'),
    text('showHSN', 'HSN', 'hsn'),
    { flag: 'showBatchId', head: 'Batch', kind: 'code', label: 'Batch', value: batchText },
    {
      flag: 'showExpiryDate',
      head: 'Expiry',
      kind: 'code',
      label: 'Exp',
      value: ({ expiry }) => expiryText(expiry),
    },
    text('showWarranty', 'Warranty', 'warranty'),
    amount('showMRP', 'MRP', ({ mrp }) => mrp, { label: 'MRP' }),
    { flag: 'showQuantity', head: 'Qty', kind: 'figure', value: ({ quantity }) => quantityText(quantity) },
    { flag: 'showUnit', head: 'Unit', kind: 'figure', value: ({ unit }) => unit },
    amount('showPrice', 'Price', ({ price }) => price, { kind: 'figure', label: '×' }),
    amount('showPriceExTax', 'Price without tax', (line) => line.priceWithoutTax, { kind: 'tax' }),
    {
      flag: 'showDiscount',
      head: 'Disc.',
      kind: 'figure',
      label: '−',
      value: (line) => percentText(line.discountPercent),
    },
    amount('showDiscTotal', 'Discount', (line) => line.discountAmount, { label: 'Disc.' }),
    amount('showDiscPrice', 'Net price', (line) => line.discountedPrice, { label: 'Net' }),
    amount('showTaxableAmt', 'Taxable', (line) => line.taxable, { kind: 'tax' }),
    ...taxColumns(sale, settings),
    amount('showTotalWithTax', 'Total', ({ total }) => total, { kind: 'total' }),
  ]
  // Needs both the flag and at least one line with a value. A warranty column that is switched on
  // stays away if no line has a warranty, but one line with a warranty brings it in for all.
  return columns.filter(({ flag, value }) => isOn(settings[flag]) && lines.some((line) => value(line)))
}

/**
 * Anything smaller than half a hundredth would print as 0.00. This also catches the tiny residue
 * of binary fractions, which would otherwise produce a row for rounding.
 */
export const isNoticeable = (value: number) => Math.abs(value) >= 0.005

export function summaryRows(sale: PrintedSale, { invoiceSettings, discount }: TemplateSettings): SumRow[] {
  const shows = (flag: Flag) => isOn(invoiceSettings[flag])
  const charges = chargesOf(sale)
  const taxes = Object.entries(sale.taxes)
  const { returnCharge = 0 } = sale
  // What the bill comes to before it is rounded. With 470 + 36.30 + 36.30 = 542.60 and a total of
  // 543, the row for rounding shows 0.40.
  const beforeRounding =
    sale.discounted_subtotal + taxes.reduce((sum, [, tax]) => sum + tax, 0) - returnCharge
  // Two settings must agree, and the discount must be large enough to print.
  const showsDiscount =
    isOn(discount.showTotalDiscount) && shows('showTotalDiscount') && isNoticeable(sale.discount)

  const { percent = 0, amt = 0, bPercent } = sale.globalDiscountInfo ?? {}
  // Only an explicit false means that the discount was given as an amount; an absent bPercent is
  // read as a percentage.
  const offBill = bPercent === false ? amountText(amt) : percentText(percent)
  const discountLabel = shows('showSpotDiscountPerc') && offBill ? `Discount (bill ${offBill})` : 'Discount'

  // The order here is the order on paper. Charges are taken out of the subtotal because they get a
  // row of their own. If the discount is not shown, the subtotal starts from the discounted figure
  // instead, so that the rows still lead to the total.
  const rows: [boolean, string, number][] = [
    [showsDiscount, 'Subtotal', sale.subtotal - charges],
    [showsDiscount, discountLabel, -sale.discount],
    [!showsDiscount && charges !== 0, 'Subtotal', sale.discounted_subtotal - charges],
    [charges !== 0, 'Charges', charges],
    [shows('showTotalTaxableAmt') && taxes.length > 0, 'Taxable amount', sale.discounted_subtotal],
    ...taxes.map(([name, tax]): [boolean, string, number] => [shows('showTotalTax'), name, tax]),
    [returnCharge > 0, 'Return Charge', -returnCharge],
    [isNoticeable(sale.total - beforeRounding), 'Round off', sale.total - beforeRounding],
  ]
  const isPaidByCard = sale.payments.some(({ payment_type }) => payment_type === 'Gift Card')
  // A bill that is printed again does not know it: the card may have been used since.
  const onCard = isPaidByCard ? sale.cur_customersLoyality_value : undefined
  const total = { label: 'Total', value: moneyText(sale.total), isTotal: true }
  // Either spelling of the flag brings in the total. Change appears only above 0, whereas a gift
  // card balance of 0 is shown, since just undefined leaves it out.
  return [
    ...rows.filter(([isShown]) => isShown).map(([, label, value]) => sumRow(label, value)),
    ...(shows('showInvoiceTotal') || shows('showInvoiveTotal') ? [total] : []),
    ...(shows('showPayments') ? paymentRows(sale.payments) : []),
    ...(shows('showChangeDue') && (sale.amount_change ?? 0) > 0
      ? [sumRow('Change', sale.amount_change!)]
      : []),
    ...(onCard === undefined ? [] : [sumRow('Gift Card Balance', onCard)]),
  ]
}

export const paymentRows = (payments: Payment[]) =>
  payments.map(({ payment_type, payment_amount }) => sumRow(payment_type, payment_amount))

/**
 * The customer's own name and phone come first, with wcInfo as the fallback. The state code is the
 * first two characters of the GSTIN, and joining only the filled parts of the address avoids a
 * stray space.
 */
export function customerRows(sale: PrintedSale, settings: InvoiceSettings): InfoRow[] {
  const { shippingDetails, wcInfo, prescriptionDetails, customerGSTIN } = sale
  const rows: [Flag, ...InfoRow][] = [
    ['showCustomerName', 'Customer:', sale.customer || wcInfo?.name],
    ['showCustomerAddress', '', [shippingDetails?.address, shippingDetails?.pin].filter(Boolean).join(' ')],
    ['showCustomerPhone', 'Mobile:', sale.phone_number || wcInfo?.phone_number],
    ['showCustomerGSTIN', 'GSTIN:', customerGSTIN],
    ['showCustomerStateCode', 'State code:', customerGSTIN?.slice(0, 2)],
    ['showCustomerName', 'Patient:', prescriptionDetails?.patientName],
    ['showDoctor', 'Doctor:', prescriptionDetails?.doctor],
  ]
  return shownRows(rows, settings)
}

/**
 * Date and time share one row holding the whole transaction_time. It appears if either flag is on,
 * because the time flag decides once the date flag is off.
 */
export function invoiceRows(sale: PrintedSale, { invoiceSettings, ownersInfo }: TemplateSettings): InfoRow[] {
  const rows: [Flag, ...InfoRow][] = [
    ['showInvoiceNumber', 'Invoice No:', sale.invoice_number || sale.sale_id],
    [
      isOn(invoiceSettings.showInvoiceDate) ? 'showInvoiceDate' : 'showInvoiceTime',
      'Date:',
      sale.transaction_time,
    ],
    ['showOrderNo', 'Order No:', sale.order_no],
    ['showTableNo', 'Table No.:', sale.tableNo],
    ['showEmployee', 'Employee:', sale.employee],
    ['showPlaceOfSupply', 'Place of supply:', sale.state_name || ownersInfo.state],
  ]
  return shownRows(rows, invoiceSettings)
}

/**
 * Looks at the flag alone and then cuts it off, so a row without a value is still passed on.
 */
const shownRows = (rows: [Flag, ...InfoRow][], settings: InvoiceSettings) =>
  rows.filter(([flag]) => isOn(settings[flag])).map(([, ...row]): InfoRow => row)
