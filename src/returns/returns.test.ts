/*
 * Drives the return screens against a practice shop: a test sells something, looks the bill up,
 * puts lines into the return and pays the refund. Sales go through the server's calls, while the
 * screen reads this device's copy, so lookups are repeated until the copy has caught up. The
 * record of a return outlives the screen, which lets tests leave and enter again in the middle of
 * one. Popups, the root state and the remembered return are shared between tests, and the hooks
 * here reset just the popups, the screen and the sales return.
 */
import { effectScope, nextTick, type EffectScope } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { passingNotice } from '@/frame/dialogs/passingNotice'
import { scanned } from '@/frame/keys/scans'
import { itemDataSvc, startItemDataSvc } from '@/items/itemDataSvc'
import { newItemForm } from '@/items/editor/itemForm'
import { newItemRequest } from '@/items/editor/itemRequests'
import { startCustomerDataSvc } from '@/people/customerDataSvc'
import { startSupplierDataSvc } from '@/people/supplierDataSvc'
import { returnKinds } from './returnKinds'
import { salesServerApis } from '@/api/salesServerApis'
import { defaultSettings } from '@/documents/defaultSettings'
import type { SaleState } from '@/documents/openSale'
import { router } from '@/frame/navigation/navigation'
import { openPopups } from '@/frame/dialogs/popups'
import { startAppSettingDataSvc } from '@/settings/AppSettingDataSvc'
import { startSettingsDataSvc } from '@/settings/settingsDataSvc'
import { rootState } from '@/state/rootState'
import { createScope } from '@/state/scope'
import { usePracticeShop } from '@/testing/practiceShop'
import { PurchaseReturnsCntrlr } from './PurchaseReturnsCntrlr'
import { startRememberedReturns } from './rememberedReturns'
import type { ReturnPagesScope } from './returnPages'
import { SalesReturnsCntrlr } from './SalesReturnsCntrlr'

// The services the screens read from are started inside the callback, as part of setting up the
// practice shop.
usePracticeShop(() => {
  startSettingsDataSvc()
  startAppSettingDataSvc()
  startItemDataSvc()
  startCustomerDataSvc()
  startSupplierDataSvc()
})

/**
 * Navigation is recorded and not carried out; the test of stepping back reads the last call.
 */
const opened = vi.spyOn(router, 'push').mockResolvedValue(undefined)

let screen: EffectScope
let page: ReturnPagesScope
/**
 * Stops the effects of the former screen before a new one is built, as leaving and entering does.
 * What was typed into the search belongs to the screen and is lost; `returnObj` is kept.
 */
function enter(controller = SalesReturnsCntrlr) {
  screen?.stop()
  screen = effectScope()
  page = screen.run(() => controller(createScope(rootState)))!
}
beforeEach(() => {
  // Emptied in place, because the dialogs code holds the same array.
  openPopups.length = 0
  enter()
  page.returnObj.resetData()
})
afterEach(() => screen.stop())

/** Sells cough syrup to the customer; resolves when this device knows of it. */
async function sell(quantity: number, payments: Record<string, number>, percentOff = 0): Promise<string> {
  // The edit sets quantity and price on the line just added. With 18 % tax a piece comes to 118,
  // the figure behind most sums below.
  const { cart } = (await salesServerApis.addItem2CartApi({ item: 3 })) as SaleState
  await salesServerApis.saveItemEditApi({ ...cart[0]!, quantity, price: 100 })
  await salesServerApis.addCustomer2SaleApi({ customer_id: '3' })
  await salesServerApis.setGlobalDiscount({ value: percentOff, bPercent: true })
  // One after the other, so that the payments reach the sale in the order in which they are
  // written.
  for (const [payment_type, amount_tendered] of Object.entries(payments))
    await salesServerApis.addPaymentApi({ payment_type, amount_tendered })
  const { sale_id } = (await salesServerApis.completeSaleApi({})) as SaleState
  return sale_id!
}

/**
 * Searches again until the first line has `left` pieces to return, as a bill is not found while a
 * return it names has yet to arrive. The return must be empty when this is called: otherwise each
 * search asks whether to abort it and waits for an answer.
 */
async function find(id: string, left: number) {
  await vi.waitUntil(async () => {
    await page.getSaleDataByIdFunc(id)
    return page.parent?.lines[0]!.quantity_purchased === left
  })
  return page.parent!.lines[0]!
}

it('gives goods back once: the next return offers what is left', async () => {
  rootState.ConfigurationsData = defaultSettings()
  const id = await sell(3, { Cash: 354 })
  page.addItemToReturnCart(await find(id, 3))
  expect(page.returnTotal).toBe(354)
  const line = page.salesReturnData.returnArray[0]!
  // All 3 pieces are in the return already, so one more is refused with a popup.
  page.addItem2RCart(line)
  expect(openPopups[0]?.text).toBe("Can't return more then sold quantity")
  openPopups.length = 0
  // Leaves 2 pieces, worth 236. The two cash payments below become one row of 80 with the first
  // reference, and 236 - 80 = 156 stays due.
  page.removeitemFromRCart(line)

  page.acceptPayment('Cash', 50, 'first')
  page.acceptPayment('Cash', 30, 'second')
  expect(page.paymentsView).toEqual([{ payment_type: 'Cash', payment_amount: 80, ref_no: 'first' }])
  expect(page.amount_due).toBe(156)
  page.deletePayment('Cash')
  page.acceptPayment('Cash', 236)
  await page.completePayments('damaged')
  expect(openPopups).toEqual([])
  expect(page.finishedReturn?.sums.at(-1)).toMatchObject({ label: 'Cash:', value: 'Rs 236.00' })
  expect(page.parent).toBeUndefined()

  // The finished return was reset, and a new screen has nothing typed, so the number is empty. Of
  // the 3 pieces sold, 2 came back and 1 is left.
  enter()
  expect(page.saleIdForReturn).toBe('')
  await find(id, 1)
})

it('first lowers what the customer owes, and keeps a refused return', async () => {
  // Of 236 in all, 10 is still owed. The refund offers that 10 first and then the other 226 in
  // cash.
  const id = await sell(2, { 'Sale on credit': 10, Cash: 226 })
  page.addItemToReturnCart(await find(id, 2))
  page.go2CheckOut()
  expect([page.payment_type, page.offeredAmount(page.payment_type)]).toEqual(['Sale on credit', 10])
  page.acceptPayment('Sale on credit', 10)
  expect([page.payment_type, page.offeredAmount(page.payment_type)]).toEqual(['Cash', 226])
  expect(page.offeredAmount('Sale on credit')).toBe(0)

  // Brings the credit row to 11, one more than is owed, while both rows still add up to 236. Only
  // the limit on credit can refuse this return, and the refusal leaves payments and lines in place
  // for a correction.
  page.acceptPayment('Sale on credit', 1)
  page.acceptPayment('Cash', 225)
  await page.completePayments('')
  expect(openPopups[0]?.text).toBe('Only 10 is still open on this bill')
  expect([page.paymentsView.length, page.salesReturnData.returnArray.length]).toEqual([2, 1])

  // Any change of what comes back begins the refund anew.
  page.removeitemFromRCart(page.salesReturnData.returnArray[0]!)
  expect([page.paymentsView.length, page.amount_due]).toEqual([0, 118])
})

it('takes less than one piece out at once, and keeps what the shop charges', async () => {
  const id = await sell(0.5, { Cash: 59 })
  page.addItemToReturnCart(await find(id, 0.5))
  const line = page.salesReturnData.returnArray[0]!
  // Passes a changed copy, as the edit dialog does. The row is found by its line number and
  // updated in place, so `line` shows the new values too. A quarter of 118 is 29.50, less 4.50
  // makes 25.
  page.updateReturnCharges({ ...line, quantity_purchased: 0.25, return_charges_amt: 4.5 })
  expect(page.returnTotal).toBe(25)
  // Adding a whole piece would go beyond the 0.5 that was sold, so the quantity stops there;
  // taking one off then removes the line altogether.
  page.addItem2RCart(line)
  expect(line.quantity_purchased).toBe(0.5)
  page.removeitemFromRCart(line)
  expect(page.billLines).toEqual([])
})

it('keeps a percent of what comes back, however much that is, and an amount as it was typed', async () => {
  const id = await sell(3, { Cash: 354 })
  page.addItemToReturnCart(await find(id, 3))
  const line = page.salesReturnData.returnArray[0]!
  // The percentage follows the quantity: 354 less 10 % is 318.60, and for the one piece left after
  // two removals 118 less 10 % is 106.20.
  page.updateReturnCharges({ ...line, return_charges_percent: 10 })
  expect(page.returnTotal).toBe(318.6)
  page.removeitemFromRCart(line)
  page.removeitemFromRCart(line)
  expect(page.returnTotal).toBe(106.2)
  // The percentage is named as undefined on purpose: the update copies it over the old 10. The
  // amount of 5 stays the same for two pieces, 236 - 5 = 231.
  page.updateReturnCharges({ ...line, return_charges_amt: 5, return_charges_percent: undefined })
  page.addItem2RCart(line)
  expect(page.returnTotal).toBe(231)
})

it('gives back what was paid, and shows the lines without the discount on the whole bill', async () => {
  const id = await sell(2, { Cash: 212.4 }, 10)
  // 200 less 10 % is 180, and with 18 % tax 212.40. The discount of 23.60 is 10 % of 236, tax
  // included, while the line itself still shows 236 and no discount.
  page.addItemToReturnCart(await find(id, 2))
  expect(page.returnTotal).toBe(212.4)
  expect(page.salesReturnData.newCart!.globalDiscountInfo).toMatchObject({ percent: 10, amt: 23.6 })
  expect(page.billLines).toMatchObject([{ discount: 0, discounted_total: 236 }])

  // Rounding takes 212.40 to 212 but must not leak into the discount, which stays 23.60.
  const rounding = { ...page.parent!.info, round_off_method: 'round' }
  const rounded = page.returnKind.totals(page.salesReturnData.returnArray, rounding)
  expect(rounded).toMatchObject({ total: 212, globalDiscountInfo: { amt: 23.6 } })
})

it('gives a receipt that adds up, whatever was rounded or kept', async () => {
  page.addItemToReturnCart(await find('1', 1))
  // 100 - 10 + 10.80 tax is 100.80, rounded to 101; the shop keeps 11, so 90 is paid out. Each row
  // below is one step of that sum.
  page.updateReturnCharges({ ...page.salesReturnData.returnArray[0]!, return_charges_amt: 11 })
  page.acceptPayment('Cash', 90)
  await page.completePayments('')
  const sums = page.finishedReturn!.sums.map(({ label, value }) => `${label} ${value.replace('Rs ', '')}`)
  expect(sums).toEqual([
    ...['Subtotal: 100.00', 'Discount -10.00', 'CGST +5.40', 'SGST +5.40'],
    ...['Round off +0.20', 'Return Charge -11.00', 'Total: 90.00', 'Cash: 90.00'],
  ])
})

it('goes on with a return after a reload, but not with one that was sent', async () => {
  const id = await sell(2, { Cash: 236 })
  // Empties the record before remembering starts, so that this return begins from nothing.
  page.returnObj.resetData()
  startRememberedReturns()
  page.addItemToReturnCart(await find(id, 2))
  page.acceptPayment('Cash', 200)
  await nextTick()
  const remembered = localStorage.getItem('salesReturn')!
  // The reset stands for the memory lost in a reload. Waiting a tick lets its effects run first; a
  // late one could otherwise undo the text that is put back below.
  page.returnObj.resetData()
  await nextTick()
  localStorage.setItem('salesReturn', remembered)
  startRememberedReturns()
  enter()
  expect([page.returnTotal, page.amount_due]).toEqual([236, 36])

  page.acceptPayment('Cash', 36)
  // Not awaited yet: the stored copy has to be gone while the request is still under way, or a
  // reload at that moment would offer the same return again.
  const completion = page.completePayments('')
  await nextTick()
  expect(localStorage.getItem('salesReturn')).toBeNull()
  await completion
})

it('asks before another bill takes the place of a return', async () => {
  const id = await sell(1, { Cash: 118 })
  page.addItemToReturnCart(await find(id, 1))
  // Not awaited, since the search stands still until the popup is answered. Answering no ends it
  // before anything is looked up, and the lines stay.
  const search = page.getSaleDataByIdFunc('1')
  await vi.waitUntil(() => openPopups.length)
  openPopups[0]!.close(false)
  await search
  expect(page.billLines).toHaveLength(1)

  enter()
  expect(page.billLines, 'after the screen was left').toHaveLength(1)
  const abort = page.abortReturn()
  openPopups[0]!.close(true)
  await abort
  expect([page.parent, page.saleIdForReturn]).toEqual([undefined, ''])
  // The return is empty after the abort, so nothing is asked. The message keeps its space at the
  // end.
  await page.getSaleDataByIdFunc('99999')
  expect(page.salesIdNotFound).toBe("sales id 99999 doesn't exist. ")
})

it('takes back the very piece whose number is scanned', async () => {
  const uniqueDetails = ['S-7001', 'S-7002'].map((serialnumber) => ({ serialnumber, imeiNumbers: [] }))
  const form = newItemForm({}, { name: 'Meter', item_number: '8977123', categoryId: 1, is_serialized: true })
  const request = newItemRequest({ ...form, sellingPrice: 9, quantity: 2, uniqueDetails }, 'retail')
  const { item_id } = await itemDataSvc.createItem(request)
  await itemDataSvc.arrivalOf(item_id!)
  const [stock] = itemDataSvc.getBatchesByItemId(item_id!)!.batches
  // Each unit is sold as a line of its own, so the bill has two lines that differ in nothing but
  // the serial number.
  for (const unit of uniqueDetails)
    await salesServerApis.addItem2CartApi({ item: item_id!, stockKey: stock!.stockKey, uniqueDetails: unit })
  await salesServerApis.addPaymentApi({ payment_type: 'Cash', amount_tendered: 100 })
  const { sale_id } = (await salesServerApis.completeSaleApi({})) as SaleState
  await find(sale_id!, 1)

  // The item's own code does not tell which unit came back and adds none. The serial number counts
  // in either case of letters, and scanning it again gives a notice and no second line.
  for (const code of ['8977123', 's-7002', 'S-7002']) scanned(code)
  await vi.waitUntil(() => passingNotice.value?.text.includes('already'))
  expect(page.billLines.map(({ serialnumber }) => serialnumber)).toEqual(['S-7002'])
})

it('takes back the variant that a scanned label names, and leaves the choice where a code names several', async () => {
  const form = newItemForm({}, { name: 'Sock', item_number: '8977124', categoryId: 1, purchasePrice: 1 })
  const request = newItemRequest({ ...form, sellingPrice: 9, hasVariants: true, attributes: [1] }, 'retail')
  const [stock] = request.initialStock!
  // Two variants made from one stock entry, which differ in attribute and name and so get separate
  // stock keys.
  const initialStock = ['1', '2'].map((value) => ({ ...stock!, attributeInfo: { 1: value }, skuName: value }))
  const { item_id } = await itemDataSvc.createItem({ ...request, initialStock })
  await itemDataSvc.arrivalOf(item_id!)
  const [one, other] = itemDataSvc.getBatchesByItemId(item_id!)!.batches
  for (const { stockKey } of [one!, other!])
    await salesServerApis.addItem2CartApi({ item: item_id!, stockKey })
  await salesServerApis.addPaymentApi({ payment_type: 'Cash', amount_tendered: 100 })
  const { sale_id } = (await salesServerApis.completeSaleApi({})) as SaleState
  await find(sale_id!, 1)

  // The first code fits both variants and picks neither; the second is a label that begins with
  // the item's id, padded to five digits, and leads to the second variant.
  for (const code of ['8977124', `${String(item_id).padStart(5, '0')}02000000`]) scanned(code)
  await vi.waitUntil(() => page.billLines.length)
  expect(page.salesReturnData.returnArray.map(({ stockKey }) => stockKey)).toEqual([other!.stockKey])
})

it('sends goods back to their supplier at what they cost', async () => {
  // The spy records the request and still lets it through, so the last search finds 7 of the 8
  // pieces left.
  const sent = vi.spyOn(returnKinds.purchase, 'complete')
  enter(PurchaseReturnsCntrlr)
  page.addItemToReturnCart(await find('1', 8))
  page.updateReturnCharges({ ...page.salesReturnData.returnArray[0]!, quantity_purchased: 1 })
  expect(page.returnTotal).toBe(95.2)
  expect(page.salesReturnData.newCart!.globalDiscountInfo.amt).toBe(5)
  page.acceptPayment('Cash', 95.2)
  await page.completePayments('')
  expect(openPopups).toEqual([])
  const request = sent.mock.lastCall![0]
  expect(request).toMatchObject({ supplier_id: '4', discount: { percent: 5 }, employee_id: '' })
  // A supplier's return must carry no field of a customer, and its discount goes under `discount`
  // instead of the cart's own name.
  expect(request).not.toHaveProperty('customer_id')
  expect(request).not.toHaveProperty('globalDiscountInfo')
  await find('1', 7)
})

it('steps back from the refund to the cart, then to the modules', () => {
  page.go2CheckOut()
  // The first step back stays within the screen; the router is called just for the second.
  rootState.goBack()
  expect(page.returnStep).toBe(page.stateArray.returnCart)
  rootState.goBack()
  expect(opened.mock.lastCall?.[0]).toMatchObject({ name: 'app.permitted_modules' })
})

it('leaves the next number alone that is typed while a bill is looked for', async () => {
  // The search remembers what was typed when it began. As '13' differs from that, finding bill 1
  // does not clear it.
  const search = page.getSaleDataByIdFunc('1')
  page.saleIdForReturn = '13'
  await search
  expect([page.parent?.id, page.saleIdForReturn]).toEqual([1, '13'])
})
