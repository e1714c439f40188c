/*
 * Takes payments from customers, or to suppliers, for bills that are still open. The bills, their
 * returns and the person are loaded into one set of books, the payment is worked out there, and
 * only then are the changes saved together. After that the receipt goes to the phone printing and
 * a short form of it is the answer. Sales and purchases share this path and differ in document
 * types, number sequence and the person's register.
 */
import type { Person } from '@/documents/person'
import type { Payment, Purchase, Sale } from '@/documents/trade'
import { money } from '@/sharedRules/roundOff'
import { Books, sumOf } from '../books/books'
import { payBills } from '../books/creditPayments'
import { giftCardPayment } from '../carts/giftCards'
import { Refusal } from '../failures'
import { readSettings } from '../settings'
import { printedTime } from '../shopTime'
import { transactionNumber } from '../transactionNumber'
import { amountFrom } from './amountFrom'
import { printForPhone } from './pushedReceipts'
import { refusingInRecord } from './refusals'
import type { Handlers, RestRequest } from './request'

interface CreditRequest {
  customerId?: string
  supplierId?: string
  /** Payment type to amount. */
  payments: Record<string, number>
  /**
   * Read only for the `ref_no` of the row with the same payment type; the amounts come from
   * `payments`.
   */
  paymentsView?: Payment[]
  /** Copies with texts for the screen in them: only their numbers count. */
  pendingTransactions: { sale_id?: number; receiving_id?: number }[]
  comment?: string
  print_after_sale?: boolean | number
}

/**
 * Called once for each kind, it returns the handler that the routes below use.
 */
const makePayment = (kind: 'sale' | 'purchase') => async (request: RestRequest) => {
  const { shop, user, params } = request
  const {
    customerId,
    supplierId,
    payments,
    paymentsView = [],
    pendingTransactions,
    comment = '',
    print_after_sale,
  } = params as CreditRequest
  const isSale = kind === 'sale'
  // A card is charged at the till alone: here it would pay without getting lighter.
  if (Object.hasOwn(payments ?? {}, giftCardPayment))
    throw new Refusal('Gift cards are taken at the till only')
  // Only the numbers are taken from the client's copies; the bills themselves are read from the
  // database again.
  const bills = (pendingTransactions ?? []).map((bill) =>
    transactionNumber(isSale ? bill.sale_id : bill.receiving_id),
  )
  const person_id = String((isSale ? customerId : supplierId) ?? '')
  const person = `${isSale ? 'customer' : 'supplier'}_${person_id}`
  const type = isSale ? 'sale' : 'receiving'
  const docs = await shop.maindb.getMany<Sale | Purchase>(bills.map((number) => `${type}_${number}`))
  // The set allows for a bill that was sent twice: numbers 7, 7 and 8 need two documents. A bill
  // that isn't found, or an empty choice, is refused.
  if (docs.length < new Set(bills).size || !docs.length) throw new Refusal('Please choose the bills again')
  // The ids of the returns stand in the bills, so they can be loaded only after them.
  const returns = docs.flatMap(({ mods }) => mods.map((mod) => `${type}Return_${mod}`))
  const books = new Books([...docs, ...(await shop.maindb.getMany([person, ...returns]))])
  if (!books.has(person)) throw new Refusal('This person is no longer in the register')
  // The balance is read before `payBills` works on the books, because the receipt shows the credit
  // from before the payment.
  const { first_name, last_name, credit_balance: balanceCredit } = books.get<Person>(person)
  const paymentId = shop.registers.nextNumber(isSale ? 'saleCredit' : 'receivingCredit')
  const time = Date.now()
  payBills(books, kind, {
    id: paymentId,
    time,
    employee: user,
    person_id,
    bills,
    payments: Object.entries(payments ?? {}).map(([payment_type, amount]) => ({
      payment_type,
      payment_amount: money(amountFrom(amount)),
      ref_no: paymentsView.find((row) => row.payment_type === payment_type)?.ref_no,
    })),
    comment,
  })
  // Nothing is written until `payBills` has gone through: if it throws, bills and balance stay as
  // stored.
  shop.maindb.saveAll(books.changes())
  // The total counts all payment types: 30 in one and 20 in another make 50, and a balance of 120
  // is printed with 70 left.
  const paidAmount = money(sumOf(Object.values(payments), Number))
  const name = { first_name, last_name }
  const receipt = { paymentId, transaction_time: printedTime(time, await readSettings(shop)) }
  printForPhone(request, 'printCreditReceipt', {
    ...receipt,
    comment,
    customerId: isSale ? person_id : undefined,
    customer: isSale ? name : undefined,
    supplierId: isSale ? undefined : person_id,
    supplier: isSale ? undefined : name,
    employee: user.displayName,
    paidAmount,
    balanceCredit,
    currentCreditAmt: money(balanceCredit - paidAmount),
    payments,
    print_after_sale: print_after_sale && 1,
  })
  // The answer has just the payment's id, time and employee; the amounts go only to the printed
  // receipt.
  return { ...receipt, employee: user.displayName }
}

/**
 * Both routes run the same steps, and the kind passed in selects whose bills are paid.
 */
export const creditPayments: Handlers = {
  'sales/makeCustomerCreditPayment': refusingInRecord(makePayment('sale')),
  'receivings/makeCreditPaymentForSupplierApi': refusingInRecord(makePayment('purchase')),
}
