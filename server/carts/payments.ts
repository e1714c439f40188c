import { purchaseOnCredit, saleOnCredit, type Payment } from '@/documents/trade'
import { mayBecomeOthers } from '@/sharedRules/debts'
import { money } from '@/sharedRules/roundOff'
import { paidBy, sumOf } from '../books/books'
import { Refusal } from '../failures'

/** What customers owe pays for no purchase, nor the shop's own debts for a sale: nobody would owe it. */
export function checkType(type: string | undefined, isPurchase: boolean): void {
  if (type === (isPurchase ? saleOnCredit : purchaseOnCredit))
    throw new Refusal(`"${type}" pays for no ${isPurchase ? 'purchase' : 'sale'}: please choose another type`)
}

/** Before a bill becomes somebody else's. */
export function checkOwner(
  owner: string,
  next: string,
  payments: Payment[],
  creditType = saleOnCredit,
): void {
  if (mayBecomeOthers(owner, next, payments, creditType)) return
  const person = creditType === saleOnCredit ? 'customer' : 'supplier'
  throw new Refusal(`A part is paid on credit: please cancel that payment before you change the ${person}`)
}

/** A second payment of the same type adds to the first. */
export function addPayment(payments: Payment[], { payment_amount, ...payment }: Payment): void {
  const { payment_type, ref_no, card_id } = payment
  let known = payments.find((other) => other.payment_type === payment_type)
  if (!known) payments.push((known = { payment_type, payment_amount: 0 }))
  known.payment_amount = money(known.payment_amount + payment_amount)
  if (ref_no) known.ref_no = ref_no
  if (card_id) known.card_id = card_id
}

/** Payments as they are stored: they add up to the total, because what was too much went back from the cash drawer. */
export function withoutChange(payments: Payment[], total: number): Payment[] {
  const paid = money(sumOf(payments, (payment) => payment.payment_amount))
  if (paid < total) throw new Refusal('The payments do not cover the total')
  const change = money(paid - total)
  if (change > money(paidBy(payments, 'Cash'))) {
    throw new Refusal('Change is given on cash only: please lower the other payments')
  }
  return payments
    .map((payment) =>
      payment.payment_type === 'Cash'
        ? { ...payment, payment_amount: money(payment.payment_amount - change) }
        : payment,
    )
    .filter(({ payment_amount }) => payment_amount)
}
