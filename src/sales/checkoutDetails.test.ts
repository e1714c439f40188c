/*
 * Takes sales through a till from scanning to receipt and checks that what is typed about one
 * reaches the completed sale and never the next. The helpers are steps in a fixed order: goods
 * first, then payment, then completion, which leaves the receipt open, so a test that goes on
 * closes it first. Typed details outlast a change of screen in the holder of `salesDataSvc`, the
 * dispatch address in `rootState`. Both are emptied when an empty sale is mirrored.
 */
import { expect, it, vi } from 'vitest'
import { salesServerApis } from '@/api/salesServerApis'
import { defaultSettings } from '@/documents/defaultSettings'
import { shopClock } from '@/frame/writing/shopClock'
import { customerDataSvc } from '@/people/customerDataSvc'
import { rootState } from '@/state/rootState'
import { useTill } from '@/testing/till'
import { correctSale } from './openCart'

const desk = useTill()

async function beginSale() {
  desk.till.addThisItem2Cart(desk.one.item_number!)
  await desk.answered()
}

async function pay() {
  await desk.enter('app.payment')
  desk.till.addPayment('Cash', desk.till.sale.total!)
  await desk.answered()
  await desk.enter('app.checkOut')
}

async function checkOut() {
  desk.till.confirmCompleteSale()
  await desk.answer(true)
  await vi.waitUntil(() => desk.till.bReceiptOpen)
  // Read while the receipt is still open, because clearing a finished sale empties the mirror.
  return desk.till.sale
}

function typeDetails() {
  const { till } = desk
  till.setInvoiceCustomerNumber('1234')
  till.setInvoiceCustomerName('Ravi')
  till.setComment('gift')
  // A typed time wins in `takeSaleTime` over that of the stored sale and over the clock.
  till.setSaleDateTime(new Date('2026-05-01T10:00:00.000Z'))
}

it('keeps what was typed until the sale is finished, also when a payment is cancelled', async () => {
  await beginSale()
  await pay()
  typeDetails()
  // The cart still has its line, so the reply does not count as a new sale, and
  // `takeCheckoutDetails` lays the typed values over it last.
  desk.till.deletePayment4SalesMAPP('Cash')
  await desk.answered()
  await pay()
  expect(await checkOut()).toMatchObject({
    comments: 'gift',
    wcInfo: { name: 'Ravi', phone_number: '1234' },
  })
  desk.till.closeReceipt()

  await desk.enter()
  await beginSale()
  await pay()
  const { invoiceCustomerName, invoiceCustomerNumber, comment } = desk.till.tmpInvoiceCustomerDetails
  expect([invoiceCustomerName, invoiceCustomerNumber, comment]).toEqual(['', '', ''])
})

it('sends where an interstate sale goes to, and asks for it anew', async () => {
  await beginSale()
  await desk.enter('app.payment')
  await desk.till.changeDispatchAddress(false)
  await pay()
  const settings = rootState.mergedConfigurationsData
  // Where questions answer themselves, a refusal is still told.
  rootState.mergedConfigurationsData = { ...defaultSettings(), easyProcess: { value: true } }
  desk.till.confirmCompleteSale()
  // Put back without waiting, so that only the synchronous part of `confirmCompleteSale` runs with
  // `easyProcess`.
  rootState.mergedConfigurationsData = settings
  expect(await desk.answer(true)).toContain('fill address detail')
  desk.till.doQuickSale(desk.till.sale.total!)
  expect(await desk.answer(true)).toContain('fill address detail')
  // The state alone would satisfy `knowsDestination`; `hasAddress` needs all three fields.
  Object.assign(rootState.sales_address!, {
    shippingAddress: '1 Beach Road',
    state_name: 'Kerala',
    pin_code: '682001',
  })
  expect(await checkOut()).toMatchObject({
    state_name: 'Kerala',
    shippingDetails: { address: '1 Beach Road', pin: '682001' },
  })
  desk.till.closeReceipt()
  await desk.enter()
  expect(desk.till.hasAddress).toBe(false)
})

// The last case goes past the till and empties the server's cart directly, so `cancelSale` of this
// screen has no part in the forgetting.
it.each<[string, () => unknown]>([
  ['its last line was deleted', () => desk.till.DeleteItemFromCart(1)],
  ['it was suspended', () => desk.till.suspendSale()],
  ['it was cancelled', () => desk.till.cancelSale()],
  ['it was finished at another tab', () => salesServerApis.cancelSalesApi()],
])('forgets the details of a sale when %s', async (_, end) => {
  await beginSale()
  typeDetails()
  await end()
  await desk.answered()
  await beginSale()
  desk.till.doQuickSale(desk.till.paymntAmt.value)
  await desk.answer(true)
  await vi.waitUntil(() => desk.till.bReceiptOpen)
  expect(desk.till.sale.wcInfo?.phone_number ?? '').toBe('')
})

it('does not take the details of a sale into the one that is resumed', async () => {
  await beginSale()
  desk.till.suspendSale()
  await desk.answered()
  await desk.till.openSuspendedSales()
  await beginSale()
  typeDetails()
  // The sale with the typed details has not been suspended yet, so the entry taken here is another
  // one.
  await desk.till.unSuspendSale(desk.till.suspendedSalesList[0]!.sale_id)
  await desk.answered()
  expect(desk.till.tmpInvoiceCustomerDetails).toMatchObject({ invoiceCustomerNumber: '', comment: '' })
})

it('books a cart that was left open over night on the day on which it is paid', async () => {
  // Cut to the full minute, as the till does when no time was typed: 10:15:42 would be booked as
  // 10:15:00 and never match.
  const today = new Date().setSeconds(0, 0)
  // 86,400,000 milliseconds are 24 hours, so the cart is opened a day before it is paid.
  const clock = vi.spyOn(shopClock, 'now').mockReturnValue(today - 86_400_000)
  await beginSale()
  clock.mockReturnValue(today)
  desk.till.doQuickSale(desk.till.paymntAmt.value)
  await desk.answer(true)
  await vi.waitUntil(() => desk.till.bReceiptOpen)
  clock.mockRestore()
  expect(Date.parse(desk.till.sale.sale_time!)).toBe(today)
})

it('names the registered customer of a walk-in number, and nobody once the number is another', async () => {
  // The number must belong to exactly one customer, or the name to expect would be ambiguous.
  const customer = customerDataSvc
    .getAllCustomers()
    .find(({ phone_number }) => customerDataSvc.getCustomersByPhone(phone_number ?? '').length === 1)!
  await beginSale()
  desk.till.setInvoiceCustomerNumber(String(customer.phone_number))
  expect(desk.till.tmpInvoiceCustomerDetails.invoiceCustomerName).toContain(customer.first_name)
  // The next digit comes before the answer.
  desk.till.setInvoiceCustomerNumber(`${customer.phone_number}1`)
  await desk.answered()
  expect(desk.till.tmpInvoiceCustomerDetails.invoiceCustomerName).toBe('')
  // An answer to the shorter number that arrives late must not attach its customer.
  expect(desk.till.sale.customer).toBeUndefined()
})

it('takes a walk-in name off a stored sale', async () => {
  await beginSale()
  await pay()
  typeDetails()
  // The number follows the prefix: 'POS 12' gives 12.
  const sale_id = Number((await checkOut()).sale_id!.slice('POS '.length))
  desk.till.closeReceipt()

  await correctSale({ sale_id, num: sale_id })
  await desk.enter()
  await vi.waitUntil(() => desk.till.tmpInvoiceCustomerDetails.invoiceCustomerName === 'Ravi')
  await desk.enter('app.checkOut')
  // Emptying a field is noted in `holder.emptied`, which tells a name taken off from one never
  // typed; otherwise `wcInfo` of the stored sale would bring 'Ravi' back.
  desk.till.setInvoiceCustomerName('')
  desk.till.setInvoiceCustomerNumber('')
  await desk.enter('app.payment')
  await desk.enter('app.checkOut')
  expect((await checkOut()).wcInfo).toEqual({ name: '', phone_number: '' })
  desk.till.closeReceipt()
})
