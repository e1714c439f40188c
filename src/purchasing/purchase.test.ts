/*
 * Drives the purchase screen against the practice shop as its users would, and compares the
 * mirrored purchase, the popups and the opened routes with what is expected. `enter` builds a
 * screen in its own effect scope, a test acts on `buying`, and `answered` waits for the server's
 * replies before the mirror is read. `rootState`, the list of popups, the router spy and the
 * purchase on the server outlive a screen. That is why `beforeEach` clears the popups and the spy
 * and cancels whatever purchase the previous test left open.
 */
import { effectScope, type EffectScope } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { receivingsServerApis } from '@/api/receivingsServerApis'
import { supplierServerApis } from '@/api/supplierServerApis'
import { defaultSettings } from '@/documents/defaultSettings'
import { popupHtml } from '@/frame/writing/markup'
import * as navigation from '@/frame/navigation/navigation'
import { modals } from '@/frame/dialogs/modals'
import { openPopups } from '@/frame/dialogs/popups'
import type { ItemEditor } from '@/items/editor/itemEditor'
import { itemDataSvc, startItemDataSvc } from '@/items/itemDataSvc'
import type { ItemRecord } from '@/items/itemRecords'
import { ItemsCntrlr } from '@/items/ItemsCntrlr'
import { startSupplierDataSvc, supplierDataSvc } from '@/people/supplierDataSvc'
import { purchaseReceipt } from '@/receipts/purchaseReceipts'
import { startAppSettingDataSvc } from '@/settings/AppSettingDataSvc'
import { startSettingsDataSvc } from '@/settings/settingsDataSvc'
import { rootState } from '@/state/rootState'
import { createScope } from '@/state/scope'
import { usePracticeShop } from '@/testing/practiceShop'
import { visitor } from '../../server/testing'
import { receivingDataSvc } from './receivingDataSvc'
import { ReceivingsCntrlr, type ReceivingsScope } from './ReceivingsCntrlr'
import { startRememberedEdit } from './rememberedEdit'

/**
 * `startRememberedEdit` belongs here because the tests on stored purchases rely on what it does:
 * the entry `purchaseEdit` in `localStorage` and the popup about an edit that ended.
 */
const { shop } = usePracticeShop(() => {
  startRememberedEdit()
  startSettingsDataSvc()
  startAppSettingDataSvc()
  startItemDataSvc()
  startSupplierDataSvc()
})

/**
 * Navigation is recorded and not carried out, so a test moves on to the next screen by calling
 * `enter` itself.
 */
const opened = vi.spyOn(navigation.router, 'push').mockResolvedValue(undefined)
/**
 * Undefined while nothing was pushed since the last `mockClear`.
 */
const lastOpened = () => (opened.mock.lastCall?.[0] as { name: string } | undefined)?.name

let screen: EffectScope
let buying: ReceivingsScope

/**
 * Leaves the last screen and opens another on the same `rootState`, so what survives the change
 * was kept outside the screen. The old scope is stopped first, or its watchers would go on
 * reacting beside the new ones. The state is set before the controller runs, which may then depend
 * on where it is.
 */
async function enter(state: typeof rootState.currentState = 'app.receivings') {
  screen?.stop()
  rootState.currentState = state
  screen = effectScope()
  buying = screen.run(() => ReceivingsCntrlr(createScope(rootState)))!
  await answered()
}

/** Everything that was sent has been mirrored. */
const answered = () => buying.loadPurchase()
/**
 * One text per cart line, in the order of the cart, such as `2 Basmati`. It needs a mirrored cart,
 * hence the wait before it.
 */
const lines = () => buying.purchase.cart!.map(({ name, quantity }) => `${quantity} ${name}`)

/**
 * Closes the popup that is first in the list and returns its text, read before the closing. The
 * timer turn afterwards lets the code that awaited the popup go on, so a second popup that follows
 * from the answer can be fetched by calling this again.
 */
async function answer(yes: boolean) {
  await vi.waitUntil(() => openPopups.length)
  const { text } = openPopups[0]!
  openPopups[0]!.close(yes)
  await new Promise((resolve) => setTimeout(resolve))
  return popupHtml(text!)
}

let item: ItemRecord
beforeEach(async () => {
  openPopups.length = 0
  opened.mockClear()
  // The first test appends an eighth character to this number and expects the same goods. The
  // expiry date makes a line that still lacks something when it is added.
  item = itemDataSvc.getAllItems().find((one) => one.item_number?.length === 7 && one.hasExpiryDate)!
  await enter()
  // A new screen does not empty the purchase, which the server keeps, so it is cancelled here.
  await buying.cancelSale()
})
afterEach(() => screen.stop())

/** Fills in what a line still lacks. */
async function complete(quantity: number) {
  // Fills in the first line, whichever was added last. The values travel in a copy, so this helper
  // itself changes nothing on the shown line.
  const [line] = buying.purchase.cart!
  buying.EditBatch(line!)
  buying.recvItemEdit({ ...line!, batchId: 'NEW 1', expiry: new Date('2031-05-31'), quantity })
  await answered()
}

it('brings goods into stock, paid in parts, and begins anew after the receipt', async () => {
  buying.addThisItem2Cart(item.item_number)
  // The longer code leads to the same goods, so both additions end up in one line with the
  // quantity 2.
  buying.addThisItem2Cart(`${item.item_number}5`)
  await answered()
  expect(lines()).toEqual([`2 ${item.name}`])
  expect(buying.purchase.bReadyForCheckout).toBe(false)
  const [line] = buying.purchase.cart!
  buying.EditBatch(line!)
  line!.manufactureDate = '2026-01-31'
  // Closing without submitting takes back what was typed in the form, here the date of
  // manufacture.
  buying.CloseAddBatchModal()
  expect([line!.expiry, line!.manufactureDate]).toEqual([undefined, undefined])
  await complete(40)
  expect(buying.purchase.bReadyForCheckout).toBe(true)

  // Noted before the checkout, because the record in `item` is itself updated when the stock
  // arrives; the wait below looks for 40 more on that same object.
  const before = item.quantity!
  await enter('app.recpayment')
  Object.assign(buying.paymentParams, { invoiceNumber: 'M 7', comment: 'in two parts' })
  buying.addPayment('Cash', 1)
  // Subtracting in floating point can leave a remainder: 4.35 - 1 gives 3.3499999999999996, and
  // rounding makes it 3.35, so that the two payments cover the total exactly and `amountDue` is 0.
  buying.addPayment('Cheque', Number((buying.purchase.total! - 1).toFixed(2)))
  await answered()
  expect(buying.paymentParams).toMatchObject({ invoiceNumber: 'M 7', comment: 'in two parts' })
  expect(buying.purchase).toMatchObject({ payments_cover_total: 1, amountDue: 0 })
  // An empty text counts as typed, unlike undefined, so the next answer must not bring the old
  // comment back.
  buying.paymentParams.comment = ''
  await answered()
  expect(buying.paymentParams.comment).toBe('')

  buying.confirmCompleteReceive()
  expect(await answer(true)).toContain('submit this Transaction')
  await vi.waitUntil(() => buying.showReceipt)
  expect(buying.purchase).toMatchObject({ receiving_id: expect.any(Number), invoice_number: 'M 7' })
  await vi.waitUntil(() => item.quantity === before + 40)

  opened.mockClear()
  buying.closeReceipt()
  // The invoice under it has yet to be read.
  expect(opened).not.toHaveBeenCalled()
  // The goods that were bought stay on the screen while the invoice is open. They are gone once it
  // is closed and the next screen is entered.
  expect(lines()).toEqual([`40 ${item.name}`])
  buying.closeInvoice()
  expect(lastOpened()).toBe('app.receivings')
  await enter()
  expect(lines()).toEqual([])
  expect(buying.paymentParams.comment).toBe('')
})

it('pays for no purchase with what was chosen at the till', async () => {
  // This is the till's choice, in a state that both sides share. A purchase keeps its own in
  // `g_purchasePaymentType`, and without one it starts with Cash.
  rootState.g_paymentType = 'Sale on credit'
  await buying.addItem2Cart(item)
  await complete(1)
  await enter('app.recpayment')
  expect(buying.payment_type).toBe('Cash')
  // A kind of payment that belongs to the till is not accepted here, even when it is asked for
  // directly: no payment is stored.
  buying.addPayment('Sale on credit', buying.purchase.total!)
  await answered()
  expect(buying.purchase.payments).toEqual([])
  // `rootState` lives on after the test, and the choice would go with it into the next one.
  delete rootState.g_paymentType
})

it('sends two requests for an addition, and one for an edit', async () => {
  const fetched = vi.spyOn(globalThis, 'fetch')
  // Reduces a request to the name of its interface: `a/b/setLocalTax?x=1` becomes `setLocalTax`.
  // The lists are compared whole, so an additional request or another order fails the test.
  const sent = () => fetched.mock.calls.map(([url]) => String(url).split('/').at(-1)!.split('?')[0])
  await buying.addItem2Cart(item)
  expect(sent()).toEqual(['additem2ReceivingsRestApi', 'setLocalTax'])
  fetched.mockClear()
  const [line] = buying.purchase.cart!
  // An addition is followed by a request for the taxes. `changeWithoutTaxes` leaves that one out
  // and still mirrors the reply, as the 3 in `totalItems` shows.
  await buying.changeWithoutTaxes(() => receivingsServerApis.saveRecvItemEditApi({ ...line!, quantity: 3 }))
  expect(sent()).toEqual(['editRecvItemRestApi'])
  expect(buying.serverReceiveDataClone.totalItems).toBe(3)
  fetched.mockRestore()
})

it('offers to create what nobody knows', async () => {
  buying.addThisItem2Cart('Flying carpet')
  expect(await answer(true)).toContain('is not Available,Try')
  // Plays the return from the screen where goods are made: the next reading of the route's
  // parameters yields the id of the new item, and entering the purchase puts that item into the
  // cart.
  vi.spyOn(navigation, 'stateParams').mockReturnValueOnce({ madeItemId: item.item_id })
  await enter()
  expect(lines()).toEqual([`1 ${item.name}`])
})

it('tells whoever makes new goods for it that it counts them', async () => {
  rootState.ConfigurationsData = defaultSettings()
  const go = vi.spyOn(navigation, 'go')
  buying.openNewItemSelect()
  // What the purchase handed to `go` is given back as the parameters of the items screen, so both
  // ends of the handover are tested together. The mock is taken away once the controller has
  // started.
  const handedOver = vi.spyOn(navigation, 'stateParams').mockReturnValue(go.mock.lastCall![1]!)
  screen.run(() => ItemsCntrlr(createScope(rootState)))
  handedOver.mockRestore()
  // Of the open modals, the editor is recognised by having `fieldOf`; the wait covers the time
  // until it is open.
  const editor = await vi.waitUntil(() =>
    modals.map(({ scope }) => scope as unknown as ItemEditor).find(({ fieldOf }) => fieldOf),
  )
  expect(editor!.fieldOf('quantity').row.advice).toContain('the purchase adds it')
})

it('has somebody choose where a scan means several goods', async () => {
  buying.takeScan('a')
  // The last match is taken, so that a screen which simply added the first one would fail.
  const another = buying.foundGoods.at(-1)!
  expect(buying.foundGoods.length).toBeGreaterThan(1)
  buying.addItemFromSelectItemPopUp(another)
  await answered()
  expect(lines()).toEqual([`1 ${another.name}`])
})

it('buys a second batch at its own price, and tells at once what a discount makes of it', async () => {
  await buying.addItem2Cart(item)
  await complete(1)
  const { item_id, mrp, sellingPrice } = buying.purchase.cart![0]!
  // Same item, other batch: it gets a line of its own instead of raising the quantity of the
  // first.
  buying.addBatch({ item_id, mrp, sellingPrice, batchId: 'NEW 2', purchasePrice: 50, quantity: 4 })
  await answered()
  const line = buying.purchase.cart![1]!
  expect(line).toMatchObject({ batchId: 'NEW 2', purchasePrice: 50, quantity: 4 })
  const { total } = line
  line.discount = 25
  // There is no wait for an answer here, as the screen works out the total itself. A discount of
  // 25 percent leaves three quarters, so 200 would become 150; the comparison allows for rounding.
  buying.localDiscountHandler(line)
  expect(line.total).toBeCloseTo(total * 0.75, 1)
})

it('adds one more to the line that was tapped, also where its batch was bought and given free', async () => {
  await buying.addItem2Cart(item)
  await complete(10)
  const { item_id, mrp, sellingPrice } = buying.purchase.cart![0]!
  buying.addBatch({ item_id, mrp, sellingPrice, batchId: 'NEW 1', purchasePrice: 0, quantity: 1 })
  await answered()
  // Both lines have the same item and batch and differ in price. Were the line looked up by item
  // and batch, the first would grow to 11; expected is the tapped one going from 1 to 2.
  buying.handleIncementAndDecrement(buying.purchase.cart![1]!)
  await answered()
  expect(lines()).toEqual([`10 ${item.name}`, `2 ${item.name}`])
})

it('keeps a typed time of purchase, and waits while there is none', async () => {
  await buying.addItem2Cart(item)
  await complete(1)
  // Switching to another time leaves none until one is typed, so the checkout below does not even
  // ask its question.
  buying.setEditDateAndTime(true)
  buying.addPayment('Cash', buying.purchase.total!)
  await answered()
  buying.confirmCompleteReceive()
  expect(openPopups).toEqual([])
  const time = new Date('2026-02-03T10:20')
  buying.paymentParams.purchaseDateTime = time
  // As after the choice of a supplier.
  await enter('app.recpayment')
  expect([buying.editDateAndTime, buying.paymentParams.purchaseDateTime]).toEqual([true, time])
  buying.setEditDateAndTime(true)
  // Switching back must leave a time to buy at, or the checkout would go on waiting for one.
  buying.setEditDateAndTime(false)
  expect(buying.hasPurchaseTime).toBe(true)
})

it('buys on credit only from those who allow it', async () => {
  const isAllowed = (wanted: boolean) =>
    supplierDataSvc.getSuppliersByName().find(({ allow_credit }) => (allow_credit === 'Allow') === wanted)!
  await buying.addItem2Cart(item)
  await supplierServerApis.addSupplier2RecApi({ supplier_id: isAllowed(true).person_id })
  await answered()
  // One more than the total is refused with a popup; the amount of 1 further down is accepted and
  // makes this a purchase on credit.
  buying.addPayment('Purchase On Credit', buying.purchase.total! + 1)
  expect(await answer(true)).toBe('Purchase On Credit should be less or equal to total payable amount')
  buying.addPayment('Purchase On Credit', 1)
  await answered()
  expect(buying.isPurchaseOnCredit()).toBe(true)
  // Once something is owed, the supplier is fixed: an alert appears in place of the list of
  // suppliers.
  buying.openSupplierSelect()
  expect(await answer(true)).toBeTruthy()
  expect(lastOpened()).not.toBe('app.suppliers')
  const another = supplierDataSvc
    .getAllSuppliers()
    .find(({ person_id }) => person_id !== buying.purchase.supplier_id)!
  // Sent past the screen, to show that the server refuses the change of supplier as well.
  await expect(supplierServerApis.addSupplier2RecApi({ supplier_id: another.person_id })).rejects.toBeTruthy()
})

it('can be finished after a payment that was too much is taken back', async () => {
  await buying.addItem2Cart(item)
  await complete(5)
  const allowed = supplierDataSvc.getSuppliersByName().find(({ allow_credit }) => allow_credit === 'Allow')!
  await supplierServerApis.addSupplier2RecApi({ supplier_id: allowed.person_id })
  await answered()
  buying.addPayment('Purchase On Credit', buying.purchase.total!)
  await answered()
  // Going from 5 to 2 after everything was put on credit leaves a payment greater than the new
  // total.
  await complete(2)
  buying.confirmCompleteReceive()
  // The first popup is the question whether to submit, the second the refusal. Taking the payment
  // back and paying in cash then clears the way.
  await answer(true)
  expect(await answer(true)).toContain('should be less or equal')
  expect(buying.checkOutFlag).toBe(true)

  buying.deletePayment4Receivings('Purchase On Credit')
  await answered()
  buying.addPayment('Cash', buying.purchase.total!)
  await answered()
  buying.confirmCompleteReceive()
  await answer(true)
  await vi.waitUntil(() => buying.showReceipt)
})

it('gives the receipt of a purchase whose answer got lost, and can be finished after any other loss', async () => {
  await buying.addItem2Cart(item)
  await complete(5)
  buying.addPayment('Cash', buying.purchase.total!)
  await answered()
  // Kept before the stub takes its place, so that the stub can pass requests on and the real
  // function can be put back.
  const send = globalThis.fetch
  /** Nor is it found out by asking once more. */
  const lose = (isStored: boolean, isRepetition = false) =>
    vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
      // Requests other than the checkout pass through untouched. A checkout fails twice in a row:
      // the first failure installs the stub again as a repetition, the second restores the real
      // `fetch`. With `isStored` both attempts reach the server and their answers are thrown away;
      // without it neither is sent.
      const isLost = url.includes('completeReceive')
      const reply = !isLost || isStored ? await send(url, init) : undefined
      if (!isLost) return reply
      if (isRepetition) vi.stubGlobal('fetch', send)
      else lose(isStored, true)
      // A browser's `fetch` rejects with a `TypeError` when the network fails, so the screen sees
      // an ordinary loss of connection.
      throw new TypeError('Failed to fetch')
    })
  // The order matters: after the round in which nothing was stored the same purchase can be
  // submitted again, while the second round stores it and must end with its receipt.
  for (const isStored of [false, true]) {
    lose(isStored)
    // `answer` takes the first popup in the list, which could otherwise be one left over from the
    // previous round.
    openPopups.length = 0
    buying.confirmCompleteReceive()
    await answer(true)
    await vi.waitUntil(() => buying.showReceipt || !buying.checkOutFlag)
  }
  await vi.waitUntil(() => buying.showReceipt)
  expect(buying.purchase.receiving_id).toBeTruthy()
})

it('edits a stored purchase with what is chosen while answers come, and returns to its report', async () => {
  await buying.addItem2Cart(item)
  await complete(5)
  const allowed = supplierDataSvc.getSuppliersByName().find(({ allow_credit }) => allow_credit === 'Allow')!
  await supplierServerApis.addSupplier2RecApi({ supplier_id: allowed.person_id })
  await answered()
  buying.addPayment('Purchase On Credit', buying.purchase.total!)
  await answered()
  buying.completeReceive()
  await vi.waitUntil(() => buying.showReceipt)
  const receiving_id = buying.purchase.receiving_id!

  // These two turn the next screen into the edit of the stored purchase, whose cart is awaited
  // after entering.
  Object.assign(rootState, { editSales: true, receiving_id })
  await enter()
  await vi.waitUntil(() => buying.purchase.cart?.length)
  expect(lines()).toEqual([`5 ${item.name}`])
  await enter('app.recpayment')
  expect(buying.payment_type).toBe('Purchase On Credit')
  buying.deletePayment4Receivings('Purchase On Credit')
  await answered()
  // The choice outlasts the payment it came from, as long as the supplier may be bought from on
  // credit.
  expect(buying.payment_type).toBe('Purchase On Credit')
  // Set on the mirrored purchase alone. The choice is derived from it and falls back to Cash at
  // once, without a request.
  buying.purchase.supplier_isCreditAllowed = false
  expect(buying.payment_type).toBe('Cash')
  await answered()
  buying.addPayment(buying.payment_type, buying.purchase.total!)
  await answered()
  // A kind of payment chosen and a percentage typed while an answer is on its way must both still
  // stand after it.
  buying.vaildatePayment('Cash')
  buying.globalDiscountParamTemp.percent = 10
  buying.calculateDiscountByPerc()
  await answered()
  expect([buying.payment_type, buying.globalDiscountParamTemp.percent]).toEqual(['Cash', 10])
  buying.completeReceive()
  await vi.waitUntil(() => buying.showReceipt)
  // The edit replaces the stored purchase under its old number, and closing the receipt leads to
  // the report instead of a new purchase.
  expect(buying.purchase.receiving_id).toBe(receiving_id)
  // Or a login after a reload would tell that it was lost.
  expect(localStorage.getItem('purchaseEdit')).toBeNull()
  buying.closeReceipt()
  expect(rootState.receiving_id).toBeNull()
  expect(lastOpened()).toBe('app.recdetailedrep')
})

it('tells when an edit ends with a login elsewhere, and puts what was meant for one into no other purchase', async () => {
  const edit = async (receiving_id: unknown) => {
    Object.assign(rootState, { editSales: true, receiving_id })
    await enter()
  }
  await buying.addItem2Cart(item)
  await complete(5)
  buying.addPayment('Cash', buying.purchase.total!)
  await answered()
  buying.completeReceive()
  await vi.waitUntil(() => buying.showReceipt)
  const { receiving_id } = buying.purchase
  buying.closeReceipt()

  await edit(receiving_id)
  expect(buying.editTitle).toBe(`Edit Purchase ${receiving_id}`)
  // A login of the same employee elsewhere makes the server give up the edit, which this screen
  // learns from the answer to its next request.
  await visitor(shop()).logIn('admin')
  await buying.addItem2Cart(item)
  expect(await answer(true)).toContain(`The edit of purchase ${receiving_id} ended`)
  expect([buying.editTitle, lines()]).toEqual([undefined, [`1 ${item.name}`]])

  // That delivery is in the way.
  const opening = edit(receiving_id)
  // Added while the edit is still being opened, and so meant for it. As the edit does not come
  // about, the addition is dropped: the line stays at 1 and does not become 2.
  void buying.addItem2Cart(item)
  await opening
  await answered()
  expect([buying.editTitle, lines()]).toEqual([undefined, [`1 ${item.name}`]])
})

it('keeps its discount when it is paid before the next screen has heard of it', async () => {
  await buying.addItem2Cart(item)
  await complete(3)
  const full = buying.purchase.total!
  buying.globalDiscountParamTemp.percent = 10
  buying.calculateDiscountByPerc()
  buying.setGlobalDiscount()
  // Between the answer to the last screen and that to the next one.
  void receivingDataSvc.inTurn(async () => {
    // Runs as a turn of the queue, behind the discount that was sent just before, so the total
    // read here is the reduced one.
    buying.addPayment('Cash', buying.purchase.total!)
  })
  await enter('app.recpayment')
  await answered()
  expect(buying.purchase.total).toBeCloseTo(full * 0.9, 0)
  expect(buying.purchase).toMatchObject({ payments_cover_total: 1, discount: { value: 10 } })
})

it('takes a discount off the whole purchase exactly as its amount was typed', async () => {
  await buying.addItem2Cart(item)
  await complete(3)
  const discount = buying.globalDiscountParamTemp
  const before = buying.purchase.totalNoGlobalDiscount!
  // With a total of 300 the amount is 100 and the percentage shown is 33.33. Taking off 33.33
  // percent would give 99.99, so the amount has to be what counts.
  discount.amount = before / 3
  buying.calculateDiscountByAmt()
  expect(discount.percent).toBe(33.33)
  // Typed and not applied: it is taken off before anything is paid.
  buying.addPayment('Cash', before)
  await answered()
  // The attempt to pay has applied the discount and stored no payment, since the amount passed was
  // the total before it.
  expect(buying.purchase.payments).toEqual([])
  expect(buying.purchase.total).toBeCloseTo((before * 2) / 3, 1)
  expect(buying.globalDiscountParamTemp.percent).toBe(33.33)
  const { amount } = buying.globalDiscountParamTemp
  await buying.addItem2Cart(item)
  await answered()
  // Another item makes the purchase larger, and the discount stays the same amount rather than
  // growing in proportion.
  expect(buying.purchase.totalNoGlobalDiscount! - buying.purchase.total!).toBeCloseTo(amount!, 2)
  const { lines: goods, sums } = purchaseReceipt(buying)
  // Keeps digits, points and minus signs: `1,234.50` becomes 1234.5, and a missing text counts as
  // 0.
  const amountOf = (text = '') => Number(text.replace(/[^\d.-]/g, ''))
  const sumOf = (texts: (string | undefined)[]) => texts.reduce((sum, text) => sum + amountOf(text), 0)
  // Just the rows that change the sum of the goods; a row that repeats a total would be counted
  // twice.
  const rows = sums.filter(({ label }) => ['Discount:', 'Round off'].includes(label))
  const listed = sumOf(goods.map(({ figures }) => figures.at(-1))) + sumOf(rows.map(({ value }) => value))
  // Without this, a changed label would leave the list empty and the sum would no longer test the
  // discount.
  expect(rows).not.toEqual([])
  expect(listed).toBeCloseTo(buying.purchase.total!, 2)

  for (const [percent, isInvalid] of [
    [99.99, false],
    [100, true],
    [-1, true],
    [undefined, true],
  ] as const) {
    buying.globalDiscountParamTemp.percent = percent
    buying.calculateDiscountByPerc()
    // The percentage is compared along with the result so that a failure tells which case it was.
    expect([percent, buying.invalidGlobalDiscount]).toEqual([percent, isInvalid])
  }
})
