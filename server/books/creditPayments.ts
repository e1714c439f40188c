/*
 * Books what is paid on bills that were left on credit, for sales and purchases alike. `payBills`
 * checks the whole entry against what is open, spreads the payments over the bills, lowers the
 * person's balance and adds one document about it all. Each `Refusal` comes before the first
 * amount is changed. The documents are changed in `books` only; the caller has to write its
 * `changes()`.
 */
import type { Person } from '@/documents/person'
import {
  purchaseOnCredit,
  saleOnCredit,
  type Payment,
  type Purchase,
  type PurchaseReturn,
  type Sale,
  type SaleReturn,
} from '@/documents/trade'
import { money } from '@/sharedRules/roundOff'
import { Refusal } from '../failures'
import { sumOf, type Books, type Seller } from './books'

export interface CreditPayment {
  id: number
  time: number
  employee: Seller
  person_id: string
  /** The numbers of the bills that are paid. */
  bills: number[]
  /** In the order in which they are used up. */
  payments: Pick<Payment, 'payment_type' | 'payment_amount' | 'ref_no'>[]
  comment: string
}

/**
 * The words from which document ids are built, such as "saleCredit_7"; `person` also gives the
 * field name `customerId` or `supplierId`.
 */
const kinds = {
  sale: { type: 'sale', returns: 'saleReturn', credit: 'saleCredit', person: 'customer' },
  purchase: { type: 'receiving', returns: 'receivingReturn', credit: 'receivingCredit', person: 'supplier' },
} as const

type Kind = keyof typeof kinds

const headerOf = (bill: Sale | Purchase) => ('sales_info' in bill ? bill.sales_info : bill.receivings_info)
const timeOf = (bill: Sale | Purchase) =>
  'sales_info' in bill ? bill.sales_info.sale_time : bill.receivings_info.receiving_time
const personOf = (bill: Sale | Purchase) =>
  'sales_info' in bill ? bill.sales_info.customer_id : bill.receivings_info.supplier_id

/** Pays open bills, the oldest first, none with more than is really open on it. */
export function payBills(books: Books, kind: Kind, entry: CreditPayment): void {
  const { type, returns, credit, person } = kinds[kind]
  const { id, time, employee, person_id, comment } = entry
  // A bill named twice would be paid twice, since each turn of the loop below starts with an
  // amount of 0.
  const bills = [...new Set(entry.bills)]
    .map((number) => books.edit<Sale | Purchase>(`${type}_${number}`))
    .sort((one, other) => timeOf(one) - timeOf(other))
  if (bills.some((bill) => personOf(bill) !== person_id))
    throw new Refusal('These bills are of somebody else')

  // Returns do not lower `pending_amount`, so their credit is taken off here: 500 pending with 120
  // credited by returns leaves 380 open.
  const openOn = (bill: Sale | Purchase) => {
    const given = bill.mods.map((mod) => books.get<SaleReturn | PurchaseReturn>(`${returns}_${mod}`))
    return money(headerOf(bill).pending_amount - sumOf(given, ({ info }) => info.creditAmt))
  }
  const open = new Map(bills.map((bill) => [bill, openOn(bill)]))
  // Copies, because the loop below uses the amounts up, while the full ones are still needed for
  // the credit document.
  const left = entry.payments.map((payment) => ({ ...payment }))
  const total = money(sumOf(left, (payment) => payment.payment_amount))
  // Written as negations so that NaN is refused too.
  if (!(total > 0) || left.some(({ payment_amount }) => !(payment_amount >= 0))) {
    throw new Refusal('Please enter an amount')
  }
  if (left.some(({ payment_type }) => [saleOnCredit, purchaseOnCredit].includes(payment_type))) {
    throw new Refusal('Credit cannot be paid on credit')
  }
  const due = money(sumOf([...open.values()], (amount) => amount))
  if (total > due) throw new Refusal(`Only ${due} is open on these bills`)

  const date = new Date(time).toISOString()
  // Say 100 and 50 are open and people pay 70 in cash and 60 by card. The first bill takes 70 and
  // 30, the second the remaining 30, and 20 stays open on it.
  const paid = bills.map((bill) => {
    let amount = 0
    for (const payment of left) {
      const part = money(Math.min(payment.payment_amount, open.get(bill)! - amount))
      // Either this payment is used up or the bill is fully paid.
      if (part <= 0) continue
      amount = money(amount + part)
      payment.payment_amount = money(payment.payment_amount - part)
      const { payment_type, ref_no } = payment
      const number = kind === 'sale' ? { payment_sale_id: id } : { payment_receiving_id: id }
      bill.payments.push({ payment_type, payment_amount: part, ref_no: ref_no || undefined, date, ...number })
    }
    const header = headerOf(bill)
    // Lowered by the payment alone. In the example with returns, 120 stays pending after 380 is
    // paid, and `openOn` then gives 0.
    header.pending_amount = money(header.pending_amount - amount)
    return { bill, amount }
  })
  const debtor = books.edit<Person>(`${person}_${person_id}`)
  debtor.credit_balance = money(debtor.credit_balance - total)
  // Bills that the money did not reach are left out of the list.
  books.add({
    _id: `${credit}_${id}`,
    id,
    time,
    employee_id: employee.name,
    [`${person}Id`]: person_id,
    comment,
    payments: Object.fromEntries(entry.payments.map((one) => [one.payment_type, one.payment_amount])),
    bills: paid
      .filter(({ amount }) => amount)
      .map(({ bill, amount }) =>
        'sale_id' in bill ? { sale_id: bill.sale_id, amount } : { receiving_id: bill.receiving_id, amount },
      ),
  })
}
