import { isOn, type OnOff } from '@/documents/settingsDocument'
import type { SaleState } from '@/documents/openSale'
import { saleOnCredit, type WalkInCustomer } from '@/documents/trade'
import { money, paidBy, sumOf } from '../books/books'
import { checkCredit } from '../books/credit'
import { bookSale } from '../books/sales'
import type { Shop } from '../data'
import { Refusal } from '../failures'
import { printedTime, timeFrom } from '../shopTime'
import type { OpenSale } from './openSale'
import { withoutChange } from './payments'
import { readBooks } from './readBooks'
import { roundingOf, saleState, spotDiscountMethod, type SaleTerms } from './saleState'

/** What tills send at the end of a sale. */
export interface CheckoutDetails {
  timeStamp?: string
  comment?: string
  chequeNo?: string
  state_name?: string
  print_after_sale?: OnOff
  wcInfo?: WalkInCustomer
  shippingDetails?: SaleState['shippingDetails']
}

/** The details that came with the checkout, on the sale itself. */
function withDetails(sale: OpenSale, details: CheckoutDetails): OpenSale {
  const { comment, chequeNo, wcInfo, state_name, shippingDetails } = details
  return {
    ...sale,
    comment: comment ?? sale.comment ?? '',
    cheQueNo: chequeNo ?? sale.cheQueNo ?? '',
    wcInfo: wcInfo?.name || wcInfo?.phone_number ? wcInfo : sale.wcInfo,
    // A local sale may still carry what was chosen before.
    ...(!sale.bLocalTax && { state_name, shippingDetails }),
  }
}

/** Books the sale, all or nothing, and answers with it as tills show a finished one. */
export async function completeSale(
  shop: Shop,
  open: OpenSale,
  details: CheckoutDetails,
  terms: SaleTerms,
): Promise<SaleState> {
  const { settings, customer } = terms
  const sale = withDetails(open, details)
  const state = saleState(sale, terms)
  const { lines, payments, customer_id, employee } = sale
  if (!lines.length) throw new Refusal('The sale is empty')
  if (sale.mode === 'return') throw new Refusal('Please use Returns')
  if (!state.bReadyForCheckout) throw new Refusal('This sale needs a prescription')
  const stored = withoutChange(payments, state.total)
  checkCredit(customer, paidBy(stored, saleOnCredit))

  const time = timeFrom(details.timeStamp)
  const itemIds = lines.map(({ item_id }) => item_id)
  const books = await readBooks(shop, itemIds, { others: [`customer_${customer_id}`] })
  const sale_id = shop.registers.nextNumber('sale')
  bookSale(books, {
    sale_id,
    time,
    employee,
    customer_id: customer?.person_id ?? '',
    lines: lines.map(storedLine),
    rounding: roundingOf(settings),
    globalDiscountInfo: { ...state.globalDiscountInfo, discountMethod: spotDiscountMethod(settings) },
    pay: () => stored,
    header: {
      invoicePrefix: settings.invoiceDefaultCheckpoint?.prefix ?? '',
      comment: sale.comment,
      checkNo: sale.cheQueNo,
      interState: !sale.bLocalTax,
      state_name: state.state_name ?? '',
      ...(sale.wcInfo && { wcInfo: sale.wcInfo }),
    },
  })
  shop.maindb.saveAll(books.changes())

  const paid = sumOf(payments, (payment) => payment.payment_amount)
  return {
    ...state,
    ...receiptFields(sale_id, time, terms),
    comments: sale.comment,
    print_after_sale: sale.printAfterSale ?? isOn(details.print_after_sale),
    amount_change: money(paid - state.total),
  }
}

export function receiptFields(sale_id: number, time: number, { settings }: SaleTerms): Partial<SaleState> {
  const { company, address, phone } = settings.ownersInfo
  return {
    sale_id: `POS ${sale_id}`,
    sale_time: new Date(time).toISOString(),
    transaction_time: printedTime(time, settings),
    receipt_title: 'Sales Receipt',
    company_name: company,
    company_address: address,
    company_phone: phone,
  }
}

/** Without what only an open sale shows. */
function storedLine(line: OpenSale['lines'][number]) {
  const { skuName, mrp, expiry, imeiCount, is_serialized, isPrescriptionMandatory, bOTG, ...rest } = line
  const { purchaseTax, otg_price, ...stored } = rest
  return stored
}
