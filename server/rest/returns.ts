/*
 * Books the return of goods from a stored sale or purchase. `completeReturn` serves both
 * directions; a `Kind` supplies the document names, the number prefix and the booking function.
 * The request says only what comes back and how it is to be paid, while the stored bill supplies
 * the lines and the parties. The booking works on books loaded beforehand, and its changes are
 * saved together at the end.
 */
import type { UniqueUnit } from '@/documents/stock'
import type { Payment, Purchase, Sale } from '@/documents/trade'
import { money } from '@/sharedRules/roundOff'
import { asUnit } from '@/sharedRules/uniqueUnits'
import { sumOf, type Books } from '../books/books'
import { sendBack, takeBack, type ReturnEntry } from '../books/returns'
import { readBooks } from '../carts/readBooks'
import { Refusal } from '../failures'
import { readSettings, wantsAverageCosts } from '../settings'
import { transactionNumber } from '../transactionNumber'
import { amountFrom } from './amountFrom'
import type { Handler, Handlers } from './request'

interface ReturnRequest {
  parentId: number | string
  /** Only which lines, and how much or what of them: the shop's own document tells the rest. */
  items: { line: number; quantity: number | string; uniqueDetails?: UniqueUnit[] }[]
  payments: Payment[]
  comment?: string
  total: number | string
}

/** Devices price returns too: what they want to pay out is checked, never taken over. */
const refund =
  ({ payments, total }: ReturnRequest) =>
  (worth: number): Payment[] => {
    // The rows are built anew from three fields, so nothing else that a device sends with a
    // payment gets into the document.
    const rows = payments.map(({ payment_type, payment_amount, ref_no = '' }) => ({
      payment_type: String(payment_type),
      payment_amount: money(amountFrom(payment_amount)),
      ref_no,
    }))
    // Zero is allowed; negative amounts and NaN are refused.
    if (rows.some(({ payment_amount }) => !(payment_amount >= 0))) throw new Refusal('Please enter an amount')
    // Leaves 0.01 for differences in rounding: a return worth 99.99 may pay out 100.00, but not
    // 100.01.
    const most = money(worth + 0.01)
    const paid = sumOf(rows, (payment) => payment.payment_amount)
    // The total and the sum of the payments are each held against the limit, and a total that is
    // NaN is refused through the negation.
    if (!(money(amountFrom(total)) <= most) || money(paid) > most) {
      throw new Refusal(`This return is worth ${worth}, not more`)
    }
    return rows
  }

interface Kind {
  parentType: 'sale' | 'receiving'
  type: 'saleReturn' | 'receivingReturn'
  prefix: 'sReturnPrefix' | 'recReturnPrefix'
  book(books: Books, entry: ReturnEntry): unknown
}

const completeReturn =
  ({ parentType, type, prefix, book }: Kind): Handler =>
  async ({ shop, user, params }) => {
    const { items = [], payments = [], ...rest } = params as ReturnRequest
    const request = { ...rest, items, payments }
    const parentId = transactionNumber(request.parentId)
    const parent = await shop.maindb.get<Sale & Purchase>(`${parentType}_${parentId}`)
    if (!parent) throw new Refusal(`There is no bill ${parentId}`)
    // A sale has `sale_items`, a purchase `receiving_items`; from here on both take the same path.
    const lines = parent.sale_items ?? parent.receiving_items
    const { customer_id } = parent.sales_info ?? {}
    const { supplier_id } = parent.receivings_info ?? {}
    // What the booking needs is read in advance: the items, the bill, its customer or supplier,
    // and the returns already made of it, whose numbers stand in `mods`.
    const books = await readBooks(
      shop,
      lines.map(({ item_id }) => item_id),
      {
        others: [
          parent._id,
          `customer_${customer_id}`,
          `supplier_${supplier_id}`,
          ...parent.mods.map((mod) => `${type}_${mod}`),
        ],
      },
    )
    const settings = await readSettings(shop)
    const { invoiceDefaultCheckpoint, numberFormat } = settings
    // Pairs of line and quantity, made into a record below; if a line is sent twice, the later
    // entry counts.
    const quantities = request.items.map(({ line, quantity }) => [Number(line), amountFrom(quantity)])
    // `pay` is handed over as a function, because the worth that limits the payout is known only
    // within the booking.
    book(books, {
      id: shop.registers.nextNumber(type),
      time: Date.now(),
      employee: user,
      parentId,
      quantities: Object.fromEntries(quantities),
      units: Object.fromEntries(
        request.items.map(({ line, uniqueDetails = [] }) => [line, uniqueDetails.map(asUnit)]),
      ),
      comment: request.comment ?? '',
      prefix: invoiceDefaultCheckpoint?.[prefix],
      averages: wantsAverageCosts(settings),
      digits: Number(numberFormat.decimalDigits),
      value: amountFrom(request.total),
      pay: refund(request),
    })
    // A refusal thrown during the booking ends the request before this line, so no half-booked
    // return is saved.
    shop.maindb.saveAll(books.changes())
    return { message: 'Return completed' }
  }

export const returns: Handlers = {
  'sales/completeReturn': completeReturn({
    parentType: 'sale',
    type: 'saleReturn',
    prefix: 'sReturnPrefix',
    book: takeBack,
  }),
  'receivings/completeReturn': completeReturn({
    parentType: 'receiving',
    type: 'receivingReturn',
    prefix: 'recReturnPrefix',
    book: sendBack,
  }),
}
