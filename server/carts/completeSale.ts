/*
 * Finishes an open sale, new or edited, and answers with what the till shows. After the checks, a
 * waiting order or table tickets are closed, and the books of all items and customers concerned
 * are read. An edited sale is undone in them before numbered units, credit and gift cards are
 * looked at, so that it does not stand in its own way. The new sale is then booked into the same
 * books, and their changes are stored together before any message goes out.
 */
import type { SaleState } from '@/documents/openSale'
import { isOn, type OnOff } from '@/documents/settingsDocument'
import { saleOnCredit, type Sale, type WalkInCustomer } from '@/documents/trade'
import { hasUniqueNumbers } from '@/sharedRules/uniqueUnits'
import { money } from '@/sharedRules/roundOff'
import { paidBy, type Books } from '../books/books'
import { checkCredit } from '../books/credit'
import { bookSale, regainCosts, undoSale } from '../books/sales'
import type { Shop } from '../data'
import { Refusal } from '../failures'
import { wantsAverageCosts } from '../settings'
import { timeFrom } from '../shopTime'
import { sendBillSms } from './billSms'
import { checkEdit } from './checkEdit'
import { refillGiftCard, useGiftCard } from './giftCards'
import { checkNotSold, checkNotWaiting } from './heldUnits'
import { takeOrderAway } from './openOrders'
import type { OpenLine, OpenSale } from './openSale'
import { withoutChange } from './payments'
import { readBooks } from './readBooks'
import { receiptFields } from './receiptFields'
import { saleState, type SaleTerms } from './saleState'
import { closeOrder } from './tableOrders'

/** What tills send at the end of a sale. */
export interface SentCheckout {
  timeStamp?: string
  comment?: string
  chequeNo?: string
  state_name?: string
  print_after_sale?: OnOff
  wcInfo?: WalkInCustomer
  shippingDetails?: SaleState['shippingDetails']
  /** Of the stored sale that is being edited. */
  saleIdToEdit?: number | string
}

/** The details that came with the checkout, on the sale itself. */
function withDetails(sale: OpenSale, details: SentCheckout): OpenSale {
  // Comment and cheque number fall back to those of the open sale when none are sent. State and
  // shipping details do so only for a local sale; one across a border takes them from the checkout
  // as they come, even when missing.
  const { comment, chequeNo, wcInfo, state_name, shippingDetails } = details
  return {
    ...sale,
    comment: comment ?? sale.comment ?? '',
    cheQueNo: chequeNo ?? sale.cheQueNo ?? '',
    wcInfo: wcInfo ?? sale.wcInfo,
    // A local sale may still carry what was chosen before.
    state_name: sale.bLocalTax ? sale.state_name : state_name,
    shippingDetails: sale.bLocalTax ? sale.shippingDetails : shippingDetails,
  }
}

function checkComplete({ lines, mode }: OpenSale, { bReadyForCheckout }: SaleState): void {
  if (!lines.length) throw new Refusal('The sale is empty')
  if (mode === 'return') throw new Refusal('Please use Returns')
  if (!bReadyForCheckout) throw new Refusal('This sale needs a prescription')
}

async function booksFor(shop: Shop, { lines, edited, customer_id }: OpenSale): Promise<Books> {
  // Those of the stored sale are needed too: an edit may have removed an item or changed the
  // customer, and the undo still has to reach them.
  const items = [...lines, ...(edited?.sale_items ?? [])].map(({ item_id }) => item_id)
  const customers = [customer_id, edited?.sales_info.customer_id].map((id) => `customer_${id}`)
  return readBooks(shop, items, { others: customers })
}

/** Books the sale, all or nothing, and answers with it as tills show a finished one. */
export async function completeSale(
  shop: Shop,
  open: OpenSale,
  details: SentCheckout,
  terms: SaleTerms,
): Promise<SaleState> {
  const { settings, customer, rounding, discountMethod } = terms
  const sale = withDetails(open, details)
  const { lines, payments, employee, edited } = sale
  // This and the check for completeness must pass before the order is taken away and the tickets
  // are closed.
  await checkEdit(shop, edited, details.saleIdToEdit)
  const state = saleState(sale, terms)
  checkComplete(sale, state)
  // What comes back also tells whether a new sale is a home delivery. For an edit, the mark on the
  // stored sale wins, even if it says no.
  const delivery = sale.order && (await takeOrderAway(shop, sale.order))
  if (sale.tickets) await closeOrder(shop, sale.tickets)

  const books = await booksFor(shop, sale)
  if (edited) {
    // Without this first, units that stay on the edited sale would meet the checks below as
    // already sold.
    undoSale(books, edited, employee)
    await refillGiftCard(shop, edited.payments)
  }
  for (const line of lines) {
    // Goods that are merely counted have no single piece that could be sold twice.
    if (!hasUniqueNumbers(line)) continue
    checkNotSold(books, line.item_id, line)
    await checkNotWaiting(shop, line, sale)
  }
  const stored = withoutChange(payments, state.total)
  // Read from the books after the undo, as the customer in the terms may still owe for the old
  // sale.
  const debtor = customer && books.get<typeof customer>(customer._id)
  checkCredit(debtor, paidBy(stored, saleOnCredit))
  // The earlier payments go along, so that a card used on the edited sale can be told from one
  // that is new to it.
  const cur_customersLoyality_value = await useGiftCard(shop, stored, edited?.payments)

  const time = timeFrom(details.timeStamp, edited?.sales_info.sale_time)
  // An edited sale keeps its number; a new one takes the next, after the unit and credit checks,
  // so that a refusal there leaves no gap.
  const sale_id = edited?.sale_id ?? shop.registers.nextNumber('sale')
  // For an edit this is the whole stored sales_info. The header picks three fields from it by
  // name, because spreading it would bring back the old comment, state and other details.
  const numbers: Pick<Sale['sales_info'], 'num' | 'invoiceCheckpoint' | 'invoicePrefix'> =
    edited?.sales_info ?? {
      num: sale_id,
      invoiceCheckpoint: 1,
      invoicePrefix: settings.invoiceDefaultCheckpoint?.prefix ?? '',
    }
  const { sale_items } = bookSale(books, {
    sale_id,
    time,
    employee,
    customer_id: sale.customer_id,
    lines: lines.map(storedLine),
    rounding,
    globalDiscountInfo: {
      ...state.globalDiscountInfo,
      discountMethod,
    },
    pay: () => stored,
    header: {
      num: numbers.num,
      invoiceCheckpoint: numbers.invoiceCheckpoint,
      invoicePrefix: numbers.invoicePrefix,
      comment: sale.comment,
      checkNo: sale.cheQueNo,
      interState: !sale.bLocalTax,
      state_name: state.state_name ?? '',
      wcInfo: sale.wcInfo ?? { name: '', phone_number: '' },
      shippingDetails: state.shippingDetails,
      invoice_number: sale.invoice_number,
      prescriptionDetails: sale.prescriptionDetails,
      bHomeDelivery: edited?.sales_info.bHomeDelivery ?? delivery === 'homeDelivery',
      tableNo: state.tableNo,
      order_no: state.order_no,
    },
  })
  // Needs the lines as newly booked, so it follows bookSale, and it works on the books, so it must
  // precede the saving.
  if (edited && wantsAverageCosts(settings)) regainCosts(books, edited.sale_items, sale_items)
  shop.maindb.saveAll(books.changes())
  if (!edited)
    sendBillSms(shop, settings, {
      after: 'afterSale',
      number: `${numbers.invoicePrefix}${numbers.num}`,
      total: state.total,
      time,
      name: state.customer ?? sale.wcInfo?.name,
      phone: state.phone_number ?? sale.wcInfo?.phone_number,
    })
  // Later fields replace those of the state. For printing, the sale's own choice comes first, then
  // the one sent by the till, then the state's. The change is what was tendered less the total:
  // 500 for 430 gives 70.
  return {
    ...state,
    ...receiptFields(sale_id, time, terms),
    comments: sale.comment,
    print_after_sale:
      sale.printAfterSale ??
      (details.print_after_sale === undefined ? state.print_after_sale : isOn(details.print_after_sale)),
    invoice: sale.sales_invoice_number_enabled,
    amount_change: money(state.payments_total - state.total),
    cur_customersLoyality_value,
  }
}

/** Without what only an open sale shows. */
function storedLine(line: OpenLine) {
  // Everything not named in these two steps is stored with the sale, so a field added to open
  // lines for display alone has to be taken out here.
  const { skuName, mrp, expiry, imeiCount, is_serialized, isPrescriptionMandatory, bOTG, ...rest } = line
  const { purchaseTax, otg_price, item_number, hsn, batchId, ...stored } = rest
  return stored
}
