/*
 * Drives the sales screens through whole sales, from scan to receipt, and checks what the cart,
 * the popups and the navigation show. Most tests start actions without awaiting them and then let
 * `answered()` settle the requests, because the order of late replies is often the very thing
 * tested. `answer()` replies to the question in front and returns its text, `enter()` brings up a
 * screen, and `lines()` gives the cart as quantity and name. Where a reply must be late, lost or
 * counted, a spy is put on `salesServerApis`, usually calling the real function within.
 */
import { expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { defaultSettings } from '@/documents/defaultSettings'
import { modals } from '@/frame/dialogs/modals'
import * as navigation from '@/frame/navigation/navigation'
import { moneyText } from '@/frame/writing/moneyText'
import { passingNotice } from '@/frame/dialogs/passingNotice'
import { openPopups } from '@/frame/dialogs/popups'
import { itemDataSvc } from '@/items/itemDataSvc'
import { itemKitsDataSvc } from '@/items/kits/itemKitsDataSvc'
import { customerDataSvc } from '@/people/customerDataSvc'
import { saleReceipt, type SaleReceiptHost } from '@/receipts/saleReceipts'
import { rootState } from '@/state/rootState'
import { useTill } from '@/testing/till'
import { cartUse } from './cartUse'
import { correctSale } from './openCart'
import { salesServerApis } from '@/api/salesServerApis'

/**
 * `till` is not taken out with the others, since `enter()` puts another screen there. A test that
 * needs the screen it left must keep it itself, as `left` does further down.
 */
const desk = useTill()
const { enter, answered, lines, answer, lastOpened } = desk

/** What the receipt in front says, whatever the till shows by now. */
const shownReceipt = () =>
  saleReceipt(modals.findLast(({ shown }) => shown)!.scope as unknown as SaleReceiptHost)

// Three scans go off without waiting. The third is a code of the first item, so it raises that
// line to 2 instead of adding a line: two lines, three pieces.
it('keeps quick scans apart and in order', async () => {
  for (const text of [desk.one.item_number, desk.other.item_number, desk.one.uniqueItemCode])
    desk.till.addThisItem2Cart(text)
  await answered()
  expect(lines()).toEqual([`2 ${desk.one.name}`, `1 ${desk.other.name}`])
  expect(desk.till.serverSalesDataClone).toMatchObject({ noOfItemsInCart: 2, totalItems: 3 })
})

it('shows the newest sale, however late the screen before gets its reply', async () => {
  const { addItem2CartApi } = salesServerApis
  // The server books the item at once and only the reply is held back, by 300 ms. The next screen
  // can therefore have a newer sale before the older reply arrives.
  const late = vi.spyOn(salesServerApis, 'addItem2CartApi').mockImplementationOnce(async (params) => {
    const sale = await addItem2CartApi(params)
    await new Promise((resolve) => setTimeout(resolve, 300))
    return sale
  })
  desk.till.addThisItem2Cart(desk.one.item_number)
  // The request has to be out before the screen changes, or the test would be about a waiting scan
  // and not about a late reply.
  await vi.waitUntil(() => late.mock.calls.length)
  await enter('app.cart')
  desk.till.addThisItem2Cart(desk.other.item_number)
  // Waits for the held reply as well, so that the lines are compared after the old sale had its
  // chance to overwrite the new one.
  await Promise.all([answered(), late.mock.results[0]!.value])
  expect(lines()).toEqual([`1 ${desk.one.name}`, `1 ${desk.other.name}`])
})

it('closes the choice of batches once one is chosen, not with what is sold of another item', async () => {
  // Needs an item with at least two batches, or there is nothing to choose, and none of them
  // expired, or a question about the expiry would come between. A batch without a date counts as
  // good.
  const choice = itemDataSvc.getAllItems().find(({ item_id }) => {
    const batches = itemDataSvc.getBatchesByItemId(item_id)?.batches ?? []
    return batches.length > 1 && batches.every(({ expiry }) => !expiry || Date.parse(expiry) > Date.now())
  })!
  const isOpen = () => modals.some(({ shown }) => shown)
  desk.till.OpenBatchesModal(choice)
  // The ten seconds replace the short default of `waitUntil`, as the dialog may take longer to
  // appear.
  await vi.waitUntil(isOpen, 10_000)
  desk.till.addThisItem2Cart(desk.one.item_number)
  await answered()
  expect(isOpen()).toBe(true)
  desk.till.selectBatch(choice, itemDataSvc.getBatchesByItemId(choice.item_id)!.batches[0]!)
  // One tick lets the dialog close, and the check comes before `answered()`: closing must not
  // depend on the server.
  await nextTick()
  expect(isOpen(), 'while the answer is still to come').toBe(false)
  await answered()
  expect(lines()).toEqual([`1 ${desk.one.name}`, `1 ${choice.name}`])
})

// `due` covers the first item only, and the second is scanned just before paying. If the items
// cost 10 and 4, the payment is 10, and 4 is proposed afterwards. While the payment is on its way
// the field has to be empty, for any sum shown then would be out of date.
it('proposes nothing while a payment waits for what was scanned before it', async () => {
  desk.till.addThisItem2Cart(desk.one.item_number)
  await answered()
  const due = desk.till.sale.amount_due!
  const proposals: unknown[] = []
  const { addPaymentApi } = salesServerApis
  vi.spyOn(salesServerApis, 'addPaymentApi').mockImplementationOnce((payment) => {
    // Read at the moment the payment is sent, which no check after `answered()` could see any
    // more.
    proposals.push(desk.till.sale.amount_tendered)
    return addPaymentApi(payment)
  })
  desk.till.addThisItem2Cart(desk.other.item_number)
  desk.till.addPayment('Cash', due)
  await answered()
  expect(lines()).toHaveLength(2)
  expect(proposals).toEqual([''])
  expect(desk.till.sale.amount_tendered).toBe(desk.till.sale.amount_due)
  expect(desk.till.sale.payments_total).toBe(due)
})

// The edit opens on a line read before the changes: quantity 1, with another line above it.
// Meanwhile that upper line goes and a second piece is scanned. Saving must send the typed
// discount of 10 but not the old quantity, so 2 stays, and it must still find its line.
it('saves of an edited line what was typed, whatever late answers changed meanwhile', async () => {
  for (const text of [desk.other.item_number, desk.one.item_number]) desk.till.addThisItem2Cart(text)
  await answered()
  const [above, line] = desk.till.sale.cart!
  desk.till.DeleteItemFromCart(above!.line)
  desk.till.addThisItem2Cart(desk.one.item_number)
  desk.till.OpenSalesEditModal(line!)
  desk.till.salesEditStruct!.discount = 10
  await answered()
  desk.till.saleItemEdit(desk.till.salesEditStruct!)
  await answered()
  expect(desk.till.sale.cart).toMatchObject([{ name: desk.one.name, quantity: 2, discount: 10 }])
})

// A scan changes what is due, yet the typed 5 stays in the field. Only the payment uses it up, and
// from then on the field follows `amount_due` again.
it('leaves an amount that is being typed alone, until something is paid', async () => {
  desk.till.addThisItem2Cart(desk.one.item_number)
  await answered()
  desk.till.sale.amount_tendered = 5
  desk.till.addThisItem2Cart(desk.other.item_number)
  await answered()
  expect(desk.till.sale.amount_tendered).toBe(5)
  desk.till.addPayment('Cash', 5)
  await answered()
  expect(desk.till.sale.amount_tendered).toBe(desk.till.sale.amount_due)
})

// Accepting the question about an unknown text leads to the items. The mocked `madeItemId` plays
// the return from there, and the screen puts that item in the cart as it is entered, without
// another scan.
it('offers to create what nobody knows, and says what may not be sold', async () => {
  desk.till.addThisItem2Cart('Flying carpet')
  expect(await answer(true)).toContain('is not Available,  Try')
  expect(lastOpened()).toBe('app.items')

  vi.spyOn(navigation, 'stateParams').mockReturnValueOnce({ madeItemId: desk.one.item_id })
  await enter()
  expect(lines()).toEqual([`1 ${desk.one.name}`])
})

it('keeps a scan until the items have been read', async () => {
  // The scan is held for as long as the `maindb` entry exists, even with 1 of 1 done. Deleting the
  // entry is what releases it.
  rootState.databaseProgress = { maindb: { done: 1, total: 1 } }
  // The first look finds nothing, by number or by search, as if the items were not read yet. These
  // mocks are used up once, so the second look reaches the real items.
  const search = vi.spyOn(itemDataSvc, 'getItemByScannedNumber').mockReturnValueOnce(undefined)
  vi.spyOn(itemDataSvc, 'searchItems').mockReturnValueOnce([]).mockReturnValueOnce([])
  desk.till.addThisItem2Cart(desk.one.item_number)
  delete rootState.databaseProgress.maindb
  // A second call proves that the scan was tried again and not dropped.
  await vi.waitUntil(() => search.mock.calls.length > 1)
  await answered()
  expect(lines()).toEqual([`1 ${desk.one.name}`])
})

// The customer may be another one by the time the items are there, so a waiting scan is not
// carried over to the next screen. A passing notice names the number, and when reading ends
// neither a line nor a popup follows.
it('refuses a scan that still waits for the items when the till is left', async () => {
  rootState.databaseProgress = { maindb: { done: 1, total: 2 } }
  vi.spyOn(itemDataSvc, 'searchItems').mockReturnValue([])
  desk.till.addThisItem2Cart('8909999999999')
  await enter('app.cart')
  expect(passingNotice.value?.text).toContain('8909999999999 was scanned, but not added')
  delete rootState.databaseProgress.maindb
  await answered()
  expect([lines(), openPopups.length]).toEqual([[], 0])
})

// The scan and the kit 999 are sent one after the other without waiting. The refusal of the second
// shows one popup and must not undo the line of the first.
it('leaves the sale as it is when the server refuses in words', async () => {
  desk.till.addThisItem2Cart(desk.one.item_number)
  desk.till.addItemKit2Cart(999)
  await answered()
  expect(openPopups).toHaveLength(1)
  expect(lines()).toEqual([`1 ${desk.one.name}`])
})

it('asks about the last of the stock on the newest line only, and takes one back', async () => {
  rootState.mergedConfigurationsData = defaultSettings()
  rootState.mergedConfigurationsData.itemSettings.enableLowInventoryNotification = true
  const stock = ({ item_id }: { item_id: number }) => itemDataSvc.getBatchesByItemId(item_id)!
  // Only items with a single batch, so that no choice of batches gets in the way.
  const items = itemDataSvc.getAllItems().filter((item) => stock(item).batches.length === 1)
  // The limit itself counts as low: 5 left with a reorder level of 5 is low, 6 is not.
  const isLow = (item: (typeof items)[number]) => item.quantity! <= stock(item).reorderLevel
  const low = items.find(isLow)!
  const other = items.find((item) => !isLow(item) && item.quantity! > 50)!

  desk.till.addItem2CartExpiryCheck(low)
  expect(await answer(true)).toContain('Stock Is Less Than')
  desk.till.addItem2CartExpiryCheck(low)
  // No takes back the piece just added, so the line falls from 2 to 1 and is not removed.
  await answer(false)
  await answered()
  expect(lines()).toEqual([`1 ${low.name}`])

  // Both are added at once. The low item only raises its older line while `other` has the newest
  // one, so nothing is asked and the second piece stays.
  desk.till.addItem2CartExpiryCheck(other)
  desk.till.addItem2CartExpiryCheck(low)
  await answered()
  expect(openPopups).toEqual([])
  expect(lines()).toEqual([`2 ${low.name}`, `1 ${other.name}`])
})

it('deletes one line with two quick taps, and begins anew with the last', async () => {
  for (const text of [desk.one.item_number, desk.other.item_number]) desk.till.addThisItem2Cart(text)
  await answered()
  desk.till.DeleteItemFromCart(1)
  desk.till.DeleteItemFromCart(1)
  await answered()
  expect(lines()).toEqual([`1 ${desk.other.name}`])
  desk.till.removeitemFromCart(desk.till.sale.cart![0]!)
  await answered()
  expect(lines()).toEqual([])
})

// The receipt opens over the finished sale, which by now has its `POS` number. Closing it leads to
// `app.abstractSales`, and entering that screen must give an empty cart and no trace of the
// comment typed for the customer before.
it('goes from quick pay over the receipt to the next customer', async () => {
  desk.till.addThisItem2Cart(desk.one.item_number)
  await answered()
  desk.till.setComment('gift')
  desk.till.doQuickSale(desk.till.paymntAmt.value)
  await answer(true)
  await vi.waitUntil(() => desk.till.bReceiptOpen)
  expect(desk.till.sale).toMatchObject({ sale_id: expect.stringMatching(/^POS /), payments_cover_total: 1 })

  desk.till.closeReceipt()
  expect(lastOpened()).toBe('app.abstractSales')
  await enter('app.abstractSales')
  expect(lines()).toEqual([])
  expect(desk.till.tmpInvoiceCustomerDetails.comment).toBe('')
})

// The payment is 7 more than the total, so the receipt can be recognised by its change of 7.00.
// The sale is completed from a screen that is left before the answer, and the next customer's scan
// follows while the receipt is open. The receipt must keep the sold item, and closing it must
// leave the new cart alone.
it('gives the receipt of what was sold to whoever went on before the answer', async () => {
  desk.till.addThisItem2Cart(desk.one.item_number)
  await answered()
  const { total } = desk.till.sale
  desk.till.addPayment('Cash', total! + 7)
  await answered()
  await enter('app.checkOut')
  // Kept because `desk.till` is another screen after `enter()`, while the receipt belongs to this
  // one.
  const left = desk.till
  const selling = left.completeSale()
  // The phone's Back: the screen behind asks for the sale, and shows an empty one.
  await enter('app.payment')
  await selling
  await vi.waitUntil(() => left.bReceiptOpen && modals.some(({ shown }) => shown), 10_000)
  expect(lastOpened()).toBe('app.sales')
  await enter()
  desk.till.addThisItem2Cart(desk.other.item_number)
  await answered()

  const { lines: goods, sums } = shownReceipt()
  expect(goods.map(({ name }) => name)).toEqual([desk.one.name])
  expect(sums.at(-1)).toMatchObject({ label: 'Change Due:', value: expect.stringContaining('7.00') })
  left.closeReceipt()
  expect(modals.some(({ shown }) => shown)).toBe(false)
  expect(lines()).toEqual([`1 ${desk.other.name}`])
})

// The cart is empty, so selling for 10 is refused. Both flags have to be false afterwards: with
// `isQuickPaying` left on, the next attempt could not be told from one still running.
it('can pay again after a refusal', async () => {
  desk.till.doQuickSale(10)
  await answer(true)
  await answered()
  expect(openPopups).toHaveLength(1)
  expect(desk.till).toMatchObject({ bReceiptOpen: false, isQuickPaying: false })
})

it('asks about the sum with the last scan when Quick Pay was quicker', async () => {
  rootState.mergedConfigurationsData = defaultSettings()
  // Otherwise nothing is asked.
  rootState.mergedConfigurationsData.easyProcess = { value: true }
  desk.till.addThisItem2Cart(desk.one.item_number)
  await answered()
  desk.till.addThisItem2Cart(desk.other.item_number)
  // The sum passed in is that of the first item alone, as the second scan is still unanswered. The
  // question must name the amount due with both, which is read here after the question has come.
  void desk.till.doQuickSale(desk.till.paymntAmt.value)
  expect(await answer(true)).toContain(moneyText(desk.till.sale.amount_due!))
  await vi.waitUntil(() => desk.till.bReceiptOpen)
  expect(lines()).toHaveLength(2)
})

it('names what is due and what is paid before Quick Pay takes the rest', async () => {
  rootState.mergedConfigurationsData = { ...defaultSettings(), easyProcess: { value: true } }
  desk.till.addThisItem2Cart(desk.one.item_number)
  await answered()
  desk.till.addPayment('Cash', 1)
  await answered()
  const total = desk.till.sale.total!
  // Passes the full total although 1 is paid. With a total of 100 the question says 99 due and 1
  // paid. Quick Pay then takes 99, so the payments come to 100 and there is no change.
  void desk.till.doQuickSale(total)
  expect(await answer(true)).toContain(`${moneyText(total - 1)} is due, ${moneyText(1)} is paid already`)
  await vi.waitUntil(() => desk.till.bReceiptOpen)
  expect(desk.till.sale).toMatchObject({ payments_total: total, amount_change: 0 })
})

// The sale is fully paid when its completion is asked about, and a scan comes in before the yes.
// The yes was meant for the old total, so a popup tells what is due now and the sale stays open
// with both lines.
it('completes nothing that a late scan has made dearer than what was paid', async () => {
  desk.till.addThisItem2Cart(desk.one.item_number)
  await answered()
  desk.till.addPayment('Cash', desk.till.sale.total!)
  await answered()
  desk.till.confirmCompleteSale()
  desk.till.addThisItem2Cart(desk.other.item_number)
  await answer(true)
  await vi.waitUntil(() => openPopups.length)
  expect(openPopups[0]?.text).toContain('is due now')
  await answered()
  expect(lines()).toHaveLength(2)
})

it('shows the sale as it is after lost answers, and never offers a stored one again', async () => {
  desk.till.addThisItem2Cart(desk.one.item_number)
  await answered()
  const { quickSaleApi } = salesServerApis
  const quickSale = vi.spyOn(salesServerApis, 'quickSaleApi')
  // A scan whose answer got lost.
  await salesServerApis.addItem2CartApi({ item: desk.one.item_id })
  // The popups are emptied before each attempt, so that the count further down is about the last
  // attempt only.
  const sell = () => {
    openPopups.length = 0
    desk.till.doQuickSale(desk.till.paymntAmt.value)
    return answer(true)
  }
  await sell()
  // The server holds 2 pieces and the till shows 1. After the first attempt the till has to take
  // over the server's quantity.
  await vi.waitUntil(() => desk.till.sale.cart![0]!.quantity === 2)

  // The sale is really stored, and only then does the answer fail. Offering it again would sell it
  // twice, so the till has to drop the cart and go back to the start.
  quickSale.mockImplementationOnce(async (sale) => {
    await quickSaleApi(sale)
    throw new Error('no answer')
  })
  await sell()
  await vi.waitUntil(() => openPopups.length === 2)
  expect(openPopups.at(-1)?.text).toMatch('no longer open')
  expect(desk.till.sale.cart).toBeUndefined()
  expect(lastOpened()).toBe('app.abstractSales')
})

it('sells at the time of the shop when the clock of the device is wrong', async () => {
  // Only `Date` is faked. The timers stay real, since the waiting in `enter()` and `answered()`
  // may need them.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2020-02-03T10:00:00Z') })
  try {
    await enter()
    const { saleDateTime } = desk.till.tmpInvoiceCustomerDetails
    expect(new Date(saleDateTime).getFullYear()).toBeGreaterThan(2024)
  } finally {
    // In `finally`, so that a failed check does not leave the year 2020 to the tests that follow.
    vi.useRealTimers()
    await answered()
  }
})

// Sells once, opens that sale for an edit, and sells it again with one more item. The same number
// from both calls of `sell` shows that the edit replaced the sale and made no second one. Closing
// the receipt then leads to the report, and the cart is back at `counterSale`.
it('changes a stored sale in its own place, and returns to the report', async () => {
  const sell = async () => {
    desk.till.doQuickSale(desk.till.paymntAmt.value)
    await answer(true)
    await vi.waitUntil(() => desk.till.bReceiptOpen)
    return desk.till.sale.sale_id!
  }
  desk.till.addThisItem2Cart(desk.one.item_number)
  await answered()
  const stored = await sell()

  // The number is cut out of the text: 'POS 12' gives 12.
  const sale_id = Number(stored.slice('POS '.length))
  await correctSale({ sale_id, num: sale_id })
  await enter()
  await vi.waitUntil(() => desk.till.sale.cart?.length)
  desk.till.addThisItem2Cart(desk.other.item_number)
  desk.till.addPayment('Cash', 1)
  await answered()
  void desk.till.clearCart()
  // Declined, so the edit goes on. `\D*` lets a currency sign stand before the amount.
  expect(await answer(false)).toMatch(/so far: Cash \D*1\.00\.$/)
  expect(await sell()).toBe(stored)
  expect(lines()).toHaveLength(2)

  desk.till.closeReceipt()
  expect(lastOpened()).toBe('app.saledetailedrep')
  expect(cartUse().is).toBe('counterSale')
})

// No `num` is given here, and the refusal comes back as `false`, not as an error. The cart must
// not be left in the use of an edit that never began.
it('drops an edit that the server refuses', async () => {
  expect(await correctSale({ sale_id: 1 })).toBe(false)
  expect(cartUse().is).toBe('counterSale')
})

it('asks before it sells what has expired, or refuses', async () => {
  const dated = itemDataSvc.getAllItems().find(({ hasExpiryDate }) => hasExpiryDate)!
  const [batch] = itemDataSvc.getBatchesByItemId(dated.item_id)!.batches
  const sellExpired = async (days: number) => {
    const expiry = new Date(Date.now() - days * 86_400_000).toISOString()
    // A copy of the batch with another date is sold, so the stock itself keeps its expiry.
    desk.till.selectBatch(dated, { ...batch!, expiry })
    await answered()
  }
  // The date of today is still good: 0 days back asks nothing, though that moment has passed. One
  // day back is refused without the setting, and with it asked about and sold, which brings the
  // line to 2.
  await sellExpired(0)
  expect(openPopups).toEqual([])
  await sellExpired(1)
  expect(await answer(true)).toContain('Please enable Allow Expired Stock Sale')
  expect(lines()).toEqual([`1 ${dated.name}`])

  rootState.mergedConfigurationsData = defaultSettings()
  rootState.mergedConfigurationsData.itemSettings.allowExpiredStockSale = true
  await sellExpired(1)
  expect(await answer(true)).toContain('Do you still want to sell')
  await answered()
  expect(lines()).toEqual([`2 ${dated.name}`])
})

it('asks about what has expired in a kit, too', async () => {
  const { categoryId } = desk.one
  // One batch is good for another 40 days, the other ran out two days ago, with one piece in each.
  // The first kit uses the good piece, so the second can only meet the expired one.
  const [good, expired] = [40, -2].map((days) => new Date(Date.now() + days * 86_400_000).toISOString())
  const initialStock = [good, expired].map((expiry, at) => ({ batchId: `B${at}`, expiry, quantity: 1 }))
  const prices = { purchasePrice: 1, mrp: 3, sellingPrice: 2 }
  const dated = { name: 'Drops', categoryId, ...prices, hasBatchNumber: true, hasExpiryDate: true }
  await itemDataSvc.createItem({ ...dated, initialStock } as never)
  const drops = () => itemDataSvc.getAllItems().find(({ name }) => name === 'Drops')
  await vi.waitUntil(() => drops()?.stockLines.batches.length === 2)
  itemKitsDataSvc.addthisItem2ItemKit(drops()!)
  await itemKitsDataSvc.saveItemKits({ itemkits_id: '', itemkitsname: 'Cold kit', description: '' })
  const kit = await vi.waitUntil(() =>
    itemKitsDataSvc.getAllItemKits().find(({ name }) => name === 'Cold kit'),
  )
  // The value is also the number of popups expected after that round: none for the first kit, one
  // for the second, whose piece then stays out of the cart.
  for (const refusals of [0, 1]) {
    await desk.till.addItemKit2Cart(kit.item_kit_id)
    await answered()
    expect(openPopups).toHaveLength(refusals)
  }
  expect(await answer(true)).toContain('Drops: Please enable Allow Expired Stock Sale')
  expect(lines()).toEqual(['1 Drops'])
})

it('takes credit only for a customer who has some left, to the paisa', async () => {
  const { person_id } = customerDataSvc.getAllCustomers().find(({ first_name }) => first_name === 'Anu')!
  desk.till.addThisItem2Cart(desk.one.item_number)
  await answered()
  desk.till.addPayment('Sale on credit', 1)
  expect(lastOpened()).toBe('app.customers')
  expect(await answer(true)).toBe('Please select customer for sale on credit transaction')

  await salesServerApis.addCustomer2SaleApi({ customer_id: person_id })
  await enter('app.payment')
  // The credit used arrives after the screen is entered. Before that, `left` would not allow for
  // it.
  await vi.waitUntil(() => desk.till.creditUsedAmount)
  const left = desk.till.sale.customer_credit_limit! - desk.till.creditUsedAmount
  // With a limit of 500 and 200 used, 300 is left: 300.01 is refused and 300 may pass. The
  // accepted amount below is also capped by the total.
  desk.till.addPayment('Sale on credit', left + 0.01)
  expect(await answer(true)).toBe('Maximum credit limit exceeded')
  desk.till.addPayment('Sale on credit', Math.min(left, desk.till.sale.total!))
  await answered()
  expect(desk.till.isSaleOnCredit()).toBe(true)
})

// Follows `payment_type` through a whole sale. Credit stays chosen after paying with it, and an
// edit of the sale starts with it again, even once that payment is deleted. Debit Card then
// survives a change of screens, and only `cancelSale` brings back Cash.
it('pays in the way that was chosen, until the sale ends; an edit goes on with the credit that it had', async () => {
  const { person_id } = customerDataSvc.getAllCustomers().find(({ first_name }) => first_name === 'Anu')!
  desk.till.addThisItem2Cart(desk.one.item_number)
  await answered()
  await salesServerApis.addCustomer2SaleApi({ customer_id: person_id })
  await enter('app.payment')
  desk.till.addPayment('Sale on credit', 1)
  await answered()
  expect(desk.till.payment_type).toBe('Sale on credit')
  desk.till.addPayment('Cash', desk.till.sale.amount_due!)
  await answered()
  await enter('app.checkOut')
  desk.till.completeSale()
  await vi.waitUntil(() => desk.till.bReceiptOpen)
  const sale_id = Number(desk.till.sale.sale_id!.slice('POS '.length))
  desk.till.closeReceipt()

  await correctSale({ sale_id, num: sale_id })
  await enter('app.payment')
  expect(desk.till.payment_type).toBe('Sale on credit')
  desk.till.deletePayment4SalesMAPP('Sale on credit')
  await answered()
  expect(desk.till.payment_type).toBe('Sale on credit')
  // Set directly on the sale: without permission for credit the choice falls back to Cash at once,
  // with no request between.
  desk.till.sale.customer_isCreditAllowed = false
  expect(desk.till.payment_type).toBe('Cash')
  desk.till.vaildatePayment('Debit Card')
  await enter('app.cart')
  await enter('app.payment')
  expect(desk.till.payment_type).toBe('Debit Card')
  await desk.till.cancelSale()
  await enter('app.payment')
  expect(desk.till.payment_type).toBe('Cash')
})

it('takes a typed discount off before anything is paid or completed', async () => {
  // Fills the field and does the sums as typing would, but sends nothing. The action that follows
  // has to do that.
  const type = (percent: number) => {
    desk.till.sale.globalDiscountInfo!.percent = percent
    desk.till.calculateAmt()
  }
  desk.till.addThisItem2Cart(desk.one.item_number)
  await answered()
  const full = desk.till.sale.total!
  type(10)
  // Called with the full price, it applies the discount first and sells nothing yet. With a price
  // of 100 the total becomes 90. The 20 typed later counts from the full price again, giving 80
  // and not 72.
  await desk.till.doQuickSale(full)
  await answered()
  expect(openPopups).toEqual([])
  expect(desk.till.sale.total).toBeCloseTo(full * 0.9, 1)
  desk.till.addPayment('Cash', desk.till.sale.total!)
  await answered()
  type(20)
  desk.till.goToNextScreeen()
  await answered()
  expect(desk.till.sale.total).toBeCloseTo(full * 0.8, 1)
})

// Deleting the only line would end a sale that already has 5 in cash, so the question names that
// money. The first round declines and the line stays, the second accepts and it goes.
it('names the money that was taken before the last line goes', async () => {
  desk.till.addThisItem2Cart(desk.one.item_number)
  await answered()
  desk.till.addPayment('Cash', 5)
  await answered()
  for (const isMeant of [false, true]) {
    void desk.till.DeleteItemFromCart(1)
    expect(await answer(isMeant)).toContain(`Cash ${moneyText(5)}`)
    await answered()
    expect(lines()).toHaveLength(isMeant ? 0 : 1)
  }
})

it('goes on with a suspended sale', async () => {
  desk.till.addThisItem2Cart(desk.one.item_number)
  await answered()
  desk.till.holdCheckoutDetails({ comment: 'Deliver on Friday', invoiceCustomerName: 'Ravi' })
  desk.till.sale.globalDiscountInfo!.percent = 10
  desk.till.calculateAmt()
  // Calls the step after the question directly. The 10 percent has only been typed so far, and
  // must reach the server before the sale is put aside.
  desk.till.suspendSale()
  await answered()
  expect(lines()).toEqual([])
  await desk.till.openSuspendedSales()
  // The newest comes first, so the first row is the sale just suspended.
  const { sale_id } = desk.till.suspendedSalesList[0]!

  void desk.till.confirmUnsuspendSale(sale_id)
  await answer(true)
  await answered()
  expect(lines()).toEqual([`1 ${desk.one.name}`])
  expect(desk.till.tmpInvoiceCustomerDetails).toMatchObject({
    comment: 'Deliver on Friday',
    invoiceCustomerName: 'Ravi',
  })
  expect(desk.till.sale.globalDiscountInfo!.percent).toBe(10)
})

// The receipt is built from a stored sale and not from the cart, with the tax of each line shown
// in two equal halves and the total as it was sold.
it('shows a stored sale as its customer got it', async () => {
  await desk.till.showReceiprforSale(1)
  const { lines: goods, sums } = shownReceipt()
  expect(goods.map(({ name, notes }) => [name, notes[0]![0]])).toEqual([
    ['Paracetamol', 'CGST 6.00% SGST 6.00%'],
    ['Syrup', 'CGST 9.00% SGST 9.00%'],
  ])
  expect(sums.find(({ isTotal }) => isTotal)?.value).toContain('261.00')
})

it('applies a spot discount while it is typed, once for all that is typed in a moment', async () => {
  desk.till.addThisItem2Cart(desk.one.item_number)
  await answered()
  const sent = vi.spyOn(salesServerApis, 'setGlobalDiscount')
  const { total } = desk.till.sale
  // Forgets earlier calls, types, and waits until something is sent. Its result holds only what
  // this typing caused.
  const apply = async (type: () => void) => {
    sent.mockClear()
    type()
    await vi.waitUntil(() => sent.mock.calls.length)
    await answered()
    return sent.mock.calls
  }
  const discount = () => desk.till.sale.globalDiscountInfo!
  const typed = await apply(() => {
    for (const percent of [1, 10]) {
      discount().percent = percent
      desk.till.setSaleAmountByGlobalDiscountPerc()
    }
  })
  // Of 1 and 10 typed in quick succession only the 10 goes out, in a single request.
  expect(typed).toEqual([[{ value: 10, bPercent: true }]])
  expect(desk.till.sale.total).toBeLessThan(total!)

  discount().amt = 2
  const amount = await apply(() => desk.till.setSaleAmountByGlobalDiscountAmt())
  expect(amount).toEqual([[{ value: 2, bPercent: false }]])

  discount().amt = 0.05
  desk.till.calculatePercent()
  // `calculatePercent` has sent nothing, so paying has to send the typed 0.05 first, as an amount
  // and not as a percentage.
  const beforePaying = await apply(() => desk.till.addPayment('Cash', 1))
  expect(beforePaying).toEqual([[{ value: 0.05, bPercent: false }]])

  const base = desk.till.sale.noTaxNoDiscountNoCharges!
  // The wanted sum is 3 below the price before discount, so the discount must come out as 3.
  desk.till.paymntAmt.customerHasToPay = base - 3
  await apply(() => desk.till.setSaleAmountByPayable())
  expect(discount().amt).toBeCloseTo(3, 2)
})

it('has the phone write an order of goods to the number in the settings, and says nothing when it cannot', async () => {
  // The rejection stands for a phone that cannot write messages. `orderLowOrderItems` must swallow
  // it: the call still resolves and no popup opens.
  const composeSms = vi.fn().mockRejectedValue(new Error('No SIM card'))
  vi.stubGlobal('phoneShell', { composeSms })
  rootState.ConfigurationsData = defaultSettings()
  rootState.ConfigurationsData.itemSettings.lowStockOrderNumber = '9800011122'
  await desk.till.orderLowOrderItems([{ name: 'Gauze' }, { name: 'Cough syrup' }])
  // Taken away before the checks, so that a failing one does not leave the stub to other tests.
  vi.unstubAllGlobals()
  expect(composeSms).toHaveBeenCalledWith('9800011122', 'Take Order of Gauze,Cough syrup')
  expect(openPopups).toEqual([])
})
