interface OpenBill {
  cart?: readonly object[]
  payments?: readonly { payment_amount: number }[]
  /** What is due is proposed with every reply. */
  amount_tendered?: number | ''
}

const paid = ({ payments = [] }: OpenBill) =>
  payments.reduce((sum, { payment_amount }) => sum + payment_amount, 0)

/**
 * An answer that arrives while an amount is typed leaves it alone, unless it is about a payment. Called before a reply is
 * taken; what it returns is called after that. `isPaying`: a payment waits for that reply, and a second tap must not pay
 * what is due without it.
 */
export function amountKeeper(bill: () => OpenBill, isPaying: () => boolean | undefined) {
  let proposed = bill().amount_tendered
  return () => {
    const typed = bill().amount_tendered
    const paidBefore = paid(bill())
    const isTyped = !!typed && typed !== proposed
    return () => {
      const now = bill()
      if (isTyped && now.cart?.length && paid(now) === paidBefore) now.amount_tendered = typed
      else proposed = now.amount_tendered
      if (isPaying()) now.amount_tendered = ''
    }
  }
}
