import type { Person } from '@/documents/person'
import { markup, type PopupText } from '@/frame/writing/markup'
import { purchaseOnCredit, saleOnCredit, type Payment } from '@/documents/trade'
import { rootState } from '@/state/rootState'

/** Whose bill is paid on credit, as both tills know it. */
export interface BillBeingPaid {
  /** Of the customer or supplier; none for a walk-in sale. */
  person?: string | null
  isCreditAllowed?: boolean
  creditLimit?: number
  /** What is open already, without this bill. */
  creditUsed: number
  total: number
  payments: readonly Payment[]
}

/** What sales on credit and purchases on credit are called, and how each refusal reads. */
export interface CreditKind {
  type: string
  notAllowedFor(person: string): PopupText
  nobody: string
  aboveTotal: string
  /** The person may not be changed, or taken off the bill, while a credit payment stands on it. */
  keepsPerson: PopupText
  staysOn: PopupText
}

export const creditKinds = {
  sale: {
    type: saleOnCredit,
    notAllowedFor: (person) =>
      markup`Credit on sale is not allowed for Customer (<b>${person}</b>). Please update the credit permission and try again.`,
    nobody: 'Please select customer for sale on credit transaction',
    aboveTotal: 'Sale on credit should be less or equal to total payable amount',
    keepsPerson: markup`Customer is not allowed to change after making payment through <b>sale on credit</b>. <br> Cancel payment and try again.`,
    staysOn: markup`Customer is not allowed remove after making payment through <b>sale on credit</b>. <br> Cancel payment and try again.`,
  },
  purchase: {
    type: purchaseOnCredit,
    notAllowedFor: (person) =>
      markup`Credit on purchase is not allowed for Supplier (<b>${person}</b>). Please update the credit permission and try again.`,
    nobody: 'Please select supplier for purchase on credit transaction',
    aboveTotal: 'Purchase On Credit should be less or equal to total payable amount',
    keepsPerson: markup`Supplier is not allowed to change after making payment through <b>purchase on credit</b>. <br> Cancel payment and try again.`,
    staysOn: markup`Supplier is not allowed remove after making payment through <b>purchase on credit</b>. <br> Cancel payment and try again.`,
  },
} satisfies Record<string, CreditKind>

const onCredit = (payments: readonly Payment[], type: string) =>
  payments.filter(({ payment_type }) => payment_type === type)

/**
 * The shop's usual type of payment, unless that is the other side's credit: nobody would owe it. Whoever corrects a bill
 * that was on credit mostly goes on with that, also when the old payment is taken back for another amount.
 */
export function usualPaymentType({ type }: CreditKind, wasOnCredit: boolean): string {
  if (wasOnCredit) return type
  const usual = rootState.mergedConfigurationsData?.defaultPaymantTerms?.defaultPayTerm || 'Cash'
  return usual !== type && [saleOnCredit, purchaseOnCredit].includes(usual) ? 'Cash' : usual
}

/** Who may not buy or sell on credit cannot be picked while that is how it is paid. */
export const pickRefusal = (what: string, { first_name, last_name }: Person): string =>
  `${what} is not allowed for ${first_name} ${last_name}. Please update the credit details and try again. `

export const bold = (title: string) => markup`<b>${title}</b>`

/** Whole paise: sums of binary fractions are compared as the money they stand for. */
export const paise = (amount: number): number => Math.round(amount * 100)

/** Why the customer or supplier gets no more credit; none when the amount fits. */
export function creditLimitRefusal(
  { type, nobody }: CreditKind,
  { person, creditLimit = 0, creditUsed, payments }: BillBeingPaid,
  amount: number,
): string | undefined {
  if (!person) return nobody
  const allowed = paise(creditLimit || 0) - paise(creditUsed)
  const asked = [0, ...onCredit(payments, type).map(({ payment_amount }) => payment_amount)]
  return asked.some((before) => paise(before) + paise(amount) > allowed)
    ? 'Maximum credit limit exceeded'
    : undefined
}

export const changeOnCashOnly =
  'Change is given on cash only. Please take back what was paid above the total in another way.'

export type PaidBill = Partial<Pick<BillBeingPaid, 'payments' | 'total'>>

/** Cash aside, nobody pays more than the bill: the drawer would have to give out the rest. */
export function aboveTotalWithoutCash({ payments = [], total = 0 }: PaidBill): number {
  const paid = payments
    .filter(({ payment_type }) => payment_type !== 'Cash')
    .reduce((sum, { payment_amount }) => sum + paise(payment_amount), 0)
  return Math.max(paid - paise(total), 0) / 100
}

/** None while the other payments are above the total: what is paid in their place may use up the cash. */
export const changeDue = (sale: PaidBill & { amount_due?: number }): number =>
  aboveTotalWithoutCash(sale) ? 0 : Math.max(-(sale.amount_due ?? 0), 0)

/** Credit never covers more than the bill. What follows other payments is measured at checkout. */
export function isCreditAboveTotal(
  { type }: CreditKind,
  { payments, total }: Pick<BillBeingPaid, 'payments' | 'total'>,
  paymentType: string,
  amount: number,
): boolean {
  const counts = payments.length ? onCredit(payments, type).length > 0 : paymentType === type
  const sum = payments.reduce((paid, { payment_amount }) => paid + paise(payment_amount), paise(amount))
  return counts && sum > paise(total)
}

/** Why a payment cannot be taken beside those on the bill; none when it can. */
export function paymentRefusal(
  side: CreditKind,
  { payments, total }: Pick<BillBeingPaid, 'payments' | 'total'>,
  payment_type: string,
  payment_amount: number,
): string | undefined {
  if (isCreditAboveTotal(side, { payments, total }, payment_type, payment_amount)) return side.aboveTotal
  const all = [...payments, { payment_type, payment_amount }]
  return payment_type !== 'Cash' && aboveTotalWithoutCash({ payments: all, total })
    ? changeOnCashOnly
    : undefined
}
