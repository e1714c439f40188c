/*
 * Tests the order screen against the practice shop: what gets onto the list, what leaves it, how
 * an order goes out by mail or message, and what happens to the supplier of the purchase
 * afterwards. Each screen test calls enter, which runs the controller in its own effect scope, and
 * answers popups through openPopups. List, popups and purchase are shared state; the first two are
 * emptied before each test, while the purchase is set up where a test depends on it.
 */
import { effectScope, type EffectScope } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { placeOrderServerApis, type EmailParams } from '@/api/placeOrderServerApis'
import { receivingsServerApis } from '@/api/receivingsServerApis'
import { supplierServerApis } from '@/api/supplierServerApis'
import type { PurchaseState } from '@/documents/openPurchase'
import { router } from '@/frame/navigation/navigation'
import { scanned } from '@/frame/keys/scans'
import { openPopups } from '@/frame/dialogs/popups'
import { itemDataSvc, startItemDataSvc } from '@/items/itemDataSvc'
import { startSupplierDataSvc, supplierDataSvc } from '@/people/supplierDataSvc'
import { startAppSettingDataSvc } from '@/settings/AppSettingDataSvc'
import { startSettingsDataSvc } from '@/settings/settingsDataSvc'
import { rootState } from '@/state/rootState'
import { createScope } from '@/state/scope'
import { usePracticeShop } from '@/testing/practiceShop'
import { receivingDataSvc } from '../receivingDataSvc'
import { OrderItemsCntrlr, type OrderScope } from './OrderItemsCntrlr'
import { hasZeroQuantity, orderList, orderText } from './orderList'

usePracticeShop(() => {
  startSettingsDataSvc()
  startAppSettingDataSvc()
  startItemDataSvc()
  startSupplierDataSvc()
})
// No route really changes, so currentState stays what beforeEach made it.
vi.spyOn(router, 'push').mockResolvedValue(undefined)

let screen: EffectScope
/**
 * The former screen is stopped first, so only one is alive at a time. The wait ends once the list
 * has entries and the purchase has a cart; on a second entry old entries already satisfy the first
 * half.
 */
async function enter(): Promise<OrderScope> {
  screen?.stop()
  screen = effectScope()
  const scope = screen.run(() => OrderItemsCntrlr(createScope(rootState)))!
  await vi.waitUntil(() => rootState.OrderItems.length && scope.supplier.cart)
  return scope
}
const names = () => rootState.OrderItems.map(({ name }) => name)
/**
 * Without an argument the popup is closed unanswered, which differs from false wherever the code
 * tells the two apart.
 */
const answer = async (yes?: boolean) => {
  await vi.waitUntil(() => openPopups.length)
  openPopups[0]!.close(yes)
}

// As a desktop app the screen writes no messages by itself, so mailing tests need no composer.
// Clearing the list also forgets the names taken off in an earlier test.
beforeEach(() => {
  rootState.currentState = 'app.ItemstoBordered'
  rootState.clientType = 'DeskTopApp'
  openPopups.length = 0
  orderList.clear()
})
afterEach(() => {
  screen?.stop()
  vi.unstubAllGlobals()
})

// A blank text converts to 0 and a missing quantity counts as 0, so B and D drop out. '2 boxes'
// converts to NaN, which is not 0, so E stays and becomes number 3.
it('tells what to order, numbered without gaps', () => {
  const entries = [
    { name: 'A', receiving_quantity: '10' },
    { name: 'B', receiving_quantity: ' ' },
    { name: 'C', receiving_quantity: 4 },
    { name: 'D' },
    { name: 'E', receiving_quantity: '2 boxes' },
  ]
  expect(orderText(entries)).toBe('Take Order of \n1) A\t10,\n2) C\t4,\n3) E\t2 boxes')
  expect([hasZeroQuantity(entries), hasZeroQuantity([])]).toEqual([true, false])
})

it('lists what is low once, and never again what was taken off', async () => {
  const scope = await enter()
  const low = names()
  const [unwanted, ...others] = rootState.OrderItems
  // Not awaited, as it ends only after the popup has been answered below.
  void scope.confirmDelete(unwanted!)
  await answer(true)
  await vi.waitUntil(() => names().length < low.length)

  const item = itemDataSvc.getAllItems().find(({ name }) => !low.includes(name))!
  scope.addItem2OrderCart(item)
  // Added twice on purpose: the second must be skipped because the name is listed.
  scope.addItem2OrderCart(item)
  await enter()
  // The list is not empty here, so enter may return before the new low stock report has arrived.
  // The pause gives the unwanted item its chance to come back.
  await new Promise((resolve) => setTimeout(resolve, 200))
  expect(names()).toEqual([...others.map(({ name }) => name), item.name])
})

it('lists what is scanned, and leaves the purchase alone', async () => {
  const scope = await enter()
  // The count from before the scan shows that the code went to the order and not into the cart.
  const bought = scope.supplier.cart!.length
  const item = itemDataSvc.getAllItems().find((one) => one.item_number && !names().includes(one.name))!
  scanned(item.item_number)
  await vi.waitUntil(() => names().includes(item.name))
  expect(scope.supplier.cart).toHaveLength(bought)
})

it('mails the order to the supplier of the purchase, and keeps the list until it went out', async () => {
  const supplier = supplierDataSvc.getAllSuppliers().find(({ email }) => email)!
  // Set before entering, because the screen reads the supplier from the purchase as it starts.
  await supplierServerApis.addSupplier2RecApi({ supplier_id: supplier.person_id })
  const scope = await enter()
  const mail = vi.spyOn(placeOrderServerApis, 'sendEmailApi')
  for (const entry of rootState.OrderItems) entry.receiving_quantity = 5
  const order = orderText(rootState.OrderItems)

  // The first mail fails; closing its popup must leave the entries in place.
  mail.mockRejectedValueOnce('not sent')
  await scope.sendMailandMsg()
  await answer()
  expect(names()).not.toEqual([])

  mail.mockResolvedValueOnce()
  // An emptied quantity brings up the question about zeros. Answering false accepts them, so the
  // second mail goes out.
  rootState.OrderItems[0]!.receiving_quantity = ''
  const sending = scope.sendMailandMsg()
  await answer(false)
  await sending
  expect(mail.mock.lastCall![0]).toMatchObject({ emailid: supplier.email, email_password: '' })
  // The first call is the failed one, made while each quantity was 5. The second text would lack
  // the first item.
  expect(mail.mock.calls[0]![0].Content).toBe(order)
  expect(rootState.OrderItems).toEqual([])
  mail.mockRestore()
})

it('takes its supplier off the next purchase, but not off one that is being entered', async () => {
  const { person_id: supplier_id } = supplierDataSvc.getAllSuppliers().find(({ email }) => email)!
  const mail = vi.spyOn(placeOrderServerApis, 'sendEmailApi').mockResolvedValue()
  const [item] = itemDataSvc.getAllItems()
  // The same order is sent twice, with goods in the cart and without. Only the empty purchase may
  // lose its supplier.
  for (const isEntered of [true, false]) {
    await receivingDataSvc.inTurn(() => receivingsServerApis.cancelReceivingsApi())
    if (isEntered) await receivingsServerApis.addItem2ReceivingsCartApi({ item: item!.item_id })
    await supplierServerApis.addSupplier2RecApi({ supplier_id })
    const scope = await enter()
    for (const entry of rootState.OrderItems) entry.receiving_quantity = 5
    await scope.sendMailandMsg()
    // Waiting in turn lets the release that finish queued run first; a direct request could still
    // see the old supplier.
    const next = await receivingDataSvc.inTurn(() => receivingsServerApis.getReceivingsApi())
    expect((next as PurchaseState).supplier_id).toBe(isEntered ? supplier_id : undefined)
  }
  mail.mockRestore()
})

it('tells of a sent order alone when its supplier cannot be taken off', async () => {
  await supplierServerApis.addSupplier2RecApi({
    supplier_id: supplierDataSvc.getAllSuppliers()[0]!.person_id,
  })
  const scope = await enter()
  for (const entry of rootState.OrderItems) entry.receiving_quantity = 5
  const mail = vi.spyOn(placeOrderServerApis, 'sendEmailApi').mockResolvedValue()
  // Replaced only after entering, so the one failure hits the look that finish takes at the
  // purchase, not the loading of the screen.
  const look = vi.spyOn(receivingsServerApis, 'getReceivingsApi').mockRejectedValueOnce('away')
  await scope.sendMailandMsg()
  // An empty turn ends once the release before it is over, so an error popup would be there by
  // now.
  await receivingDataSvc.inTurn(async () => {})
  expect(look).toHaveBeenCalled()
  expect(openPopups.map(({ title }) => title)).toEqual(['Success'])
  look.mockRestore()
  mail.mockRestore()
})

it('says no more than the status when a message fails: its address may hold a password', async () => {
  // The stub answers every request with 404 until afterEach removes it.
  vi.stubGlobal('fetch', async () => new Response('{}', { status: 404 }))
  const params: EmailParams = { Content: '', email: '', email_password: 'secret' }
  const { sendEmailApi, sendSmsApi } = placeOrderServerApis
  const told = (operation: string) => `Error While calling ${operation}(HTTP status404)`
  // The rejection is a plain string compared as a whole, so any parameter that slipped into it,
  // such as the password, would fail the test.
  await expect(sendEmailApi(params)).rejects.toBe(told('sendEmailApiError'))
  await expect(sendSmsApi(params)).rejects.toBe(told('sendSmsApi'))
})

it('orders what is typed whole, and leaves the purchase alone', async () => {
  const scope = await enter()
  const listed = names()
  const item = itemDataSvc.getAllItems().find((one) => one.item_number && !listed.includes(one.name))!
  // A single letter does not single out one item, so nothing is added, whereas the full number
  // does.
  expect(scope.addThisItem2Cart('a')).toBe(false)
  expect(names()).toEqual(listed)
  expect(scope.addThisItem2Cart(item.item_number)).toBe(true)
  expect(names()).toEqual([...listed, item.name])
  expect((await receivingsServerApis.getReceivingsApi()) as object).toMatchObject({ cart: [] })
})

it('keeps an order that no text message took along', async () => {
  // Three sendings follow: one without any composer, one whose composer rejects, and one that
  // succeeds. The first two each leave a popup and the whole list, and the third empties it.
  const composeSms = vi.fn().mockRejectedValueOnce('cancelled').mockResolvedValue(undefined)
  const scope = await enter()
  // With each quantity at 5 no question about zeros comes up, so the two popups counted below are
  // the warnings.
  for (const entry of rootState.OrderItems) entry.receiving_quantity = 5
  const listed = names()
  await scope.sendMsgOrder()
  vi.stubGlobal('phoneShell', { composeSms })
  await scope.sendMsgOrder()
  expect(names()).toEqual(listed)
  expect(openPopups).toHaveLength(2)
  await scope.sendMsgOrder()
  expect(names()).toEqual([])
})
