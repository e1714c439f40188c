import { toRaw } from 'vue'
import { money } from '@/sharedRules/roundOff'

/** A sale or a purchase that is open. People type into the record that is shown. */
interface OpenBill {
  cart?: readonly object[]
  payments?: readonly { payment_amount: number }[]
  amount_tendered?: number | ''
  /** Sales and purchases call what is due by different names. */
  amount_due?: number
  amountDue?: number
}

/** The fields in which people type or choose, each with what tells that the server says the same about it as before. */
export type TypedFields<Bill> = { [field in keyof Bill]?: (last: Bill, now: Bill) => boolean }

/** What is due; nothing while a payment waits for its answer, or a second tap would pay it again. */
export const proposedAmount = (due = 0, { isPaying }: { isPaying?: boolean }): number | '' =>
  (!isPaying && Math.max(money(due), 0)) || ''

/** What is typed while a payment is on its way is for the one that follows. */
export const keepNextAmount =
  <Answer>(bill: () => OpenBill, take: (answer: Answer) => unknown) =>
  (answer: Answer): void => {
    const seen = bill()
    const { amount_tendered: next } = seen
    take(answer)
    if (next) bill().amount_tendered = orRest(next, seen, bill())
  }

const paid = ({ payments = [] }: OpenBill) =>
  payments.reduce((sum, { payment_amount }) => sum + payment_amount, 0)

/** What is typed to be paid stays until a payment is taken or taken back. */
export const isPaidAsBefore = (last: OpenBill, now: OpenBill): boolean => paid(last) === paid(now)

const dueOn = ({ amount_due, amountDue }: OpenBill) => amount_due ?? amountDue

/** Whoever took all that was due on the bill that was `seen`, while a payment was on its way, meant the rest. */
export const orRest = <Amount>(amount: Amount, seen: OpenBill, now: OpenBill): Amount | number | '' =>
  amount === dueOn(seen) && paid(now) > paid(seen) ? proposedAmount(dueOn(now), {}) : amount

const answers = new WeakMap<object, object>()

/** The bill that is shown, without what was typed since. */
export const asAnswered = <Bill extends object>(shown: Bill): Bill =>
  (answers.get(toRaw(shown)) as Bill | undefined) ?? shown

export const noteAnswer = (bill: object): void => void answers.set(toRaw(bill), structuredClone(toRaw(bill)))

const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)

/**
 * An answer changes what people have typed or chosen only where the server says something else about it than in its last
 * answer. Called when `now` stands in place of the bill that was `shown`.
 */
export function keepTyped<Bill extends OpenBill>(shown: Bill, now: Bill, fields: TypedFields<Bill>): void {
  const last = asAnswered(shown)
  noteAnswer(now)
  const answer = asAnswered(now)
  // What is sold or bought next is another bill.
  if (!now.cart?.length) return
  for (const field of Object.keys(fields) as (keyof Bill)[]) {
    const typed = shown[field]
    // An emptied amount is proposed anew.
    const isTyped = typed !== undefined && typed !== '' && !isSame(typed, last[field])
    if (isTyped && fields[field]!(last, answer)) now[field] = typed
  }
}
