/*
 * Checks that what someone types or chooses at the till outlasts server answers that were asked
 * for earlier, and that the proposed amount follows what is due. Each test fills the cart, enters
 * the payment state and then acts before or after waiting for answers, so the places of the awaits
 * are part of what is tested. The first test runs once for each entry of `fields`; the others play
 * through single cases.
 */
import { expect, it } from 'vitest'
import { salesServerApis } from '@/api/salesServerApis'
import { rootState } from '@/state/rootState'
import { useTill } from '@/testing/till'

const desk = useTill()
/**
 * A function, so that it looks at the sale that is open at the time of the call and not at one
 * held from before.
 */
const discount = () => desk.till.sale.globalDiscountInfo!

/** What is typed or chosen, how, and where it then stands. */
const fields: Record<string, [unknown, (value: never) => unknown, () => unknown]> = {
  amount: [5, (sum) => (desk.till.sale.amount_tendered = sum), () => desk.till.sale.amount_tendered],
  // The payments screen opens with it again when a customer has been chosen.
  'payment type': ['Debit Card', (type) => desk.till.vaildatePayment(type), () => rootState.g_paymentType],
  'sale type': [false, (is) => desk.till.changeDispatchAddress(is), () => desk.till.sale.bLocalTax],
  receipt: [false, (prints) => desk.till.setPrintOfSale(prints), () => desk.till.sale.print_after_sale],
  comment: ['gift', (text) => desk.till.setComment(text), () => desk.till.tmpInvoiceCustomerDetails.comment],
  'discount in percent': [
    3,
    (percent) => {
      discount().percent = percent
      desk.till.calculateAmt()
    },
    () => desk.till.hasTypedDiscount && discount().percent,
  ],
  'discount as an amount': [
    3,
    (amount) => {
      discount().amt = amount
      desk.till.calculatePercent()
    },
    () => desk.till.hasTypedDiscount && discount().amt,
  ],
}

it.each(Object.entries(fields))('keeps the %s when an earlier answer comes late', async (_, field) => {
  const [value, type, shown] = field
  desk.till.addThisItem2Cart(desk.one.item_number)
  await desk.enter('app.payment')
  // Without this check the test could pass for a value that was there before anything was typed.
  expect(shown()).not.toBe(value)
  // Fetched before the value is typed, so this answer knows nothing of it; changeSale hands it
  // over afterwards as the late reply.
  const earlier = await salesServerApis.getSalesApi()
  await type(value as never)
  await desk.till.changeSale(async () => earlier)
  expect(shown()).toBe(value)
})

it('proposes what is due also where the payment began before the last goods were answered for', async () => {
  desk.till.addThisItem2Cart(desk.one.item_number)
  await desk.answered()
  desk.till.addThisItem2Cart(desk.other.item_number)
  await desk.enter('app.payment')
  desk.till.setGlobalDiscount(10)
  await desk.answered()
  expect(desk.till.sale.amount_tendered).toBe(desk.till.sale.amount_due)
})

it('keeps the next amount that is typed while a payment is on its way', async () => {
  desk.till.addThisItem2Cart(desk.one.item_number)
  await desk.enter('app.payment')
  // Not awaited, so the 7 is typed while the answer to this payment is still outstanding.
  desk.till.addPayment('Cash', 5)
  desk.till.sale.amount_tendered = 7
  await desk.answered()
  expect(desk.till.sale).toMatchObject({ payments_total: 5, amount_tendered: 7 })
})

it('asks no more than the rest of whoever takes all that was due while a payment is on its way', async () => {
  desk.till.addThisItem2Cart(desk.one.item_number)
  await desk.enter('app.payment')
  const { amount_due: due = 0 } = desk.till.sale
  desk.till.addPayment('Cash', 5)
  // With 20 due and 5 on their way, the typed 20 equals all that was due and has to become 15.
  desk.till.sale.amount_tendered = due
  await desk.answered()
  expect(desk.till.sale).toMatchObject({ payments_total: 5, amount_tendered: due - 5 })
  // Paid before the answer to the one before, too.
  desk.till.addPayment('Cash', 5)
  // With 20 due, 5 are paid, 5 more are on their way and 15 are asked for where only 10 remain;
  // the total must end at 20, not 25.
  desk.till.addPayment('Cash', due - 5)
  await desk.answered()
  expect(desk.till.sale).toMatchObject({ payments_total: due, amount_due: 0 })
})

it('pays the amount that was typed while another payment is taken back', async () => {
  desk.till.addThisItem2Cart(desk.one.item_number)
  await desk.enter('app.payment')
  const half = desk.till.sale.amount_due! / 2
  desk.till.addPayment('Cash', half)
  await desk.answered()
  desk.till.deletePayment4SalesMAPP('Cash')
  // Sent before the removal is answered. Were the removal lost, everything would be paid; were
  // this payment lost, nothing would be.
  desk.till.addPayment('Debit Card', half)
  await desk.answered()
  expect(desk.till.sale).toMatchObject({ payments_total: half, amount_due: half })
})

it('keeps the last of two quick choices, whatever is answered in between', async () => {
  desk.till.addThisItem2Cart(desk.one.item_number)
  await desk.enter('app.payment')
  const seen: unknown[] = []
  const look = () => void desk.answered().then(() => seen.push(desk.till.sale.bLocalTax))
  void desk.till.changeDispatchAddress(false)
  look()
  void desk.till.changeDispatchAddress(true)
  look()
  await desk.answered()
  // Had the first answer put its own choice back, the first entry would be false.
  expect(seen).toEqual([true, true])
})
