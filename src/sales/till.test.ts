import { effectScope, type EffectScope } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { defaultSettings } from '@/documents/defaultSettings'
import * as navigation from '@/frame/navigation'
import { openPopups } from '@/frame/popups'
import { itemDataSvc, startItemDataSvc } from '@/items/itemDataSvc'
import type { ItemRecord } from '@/items/itemRecords'
import { customerDataSvc, startCustomerDataSvc } from '@/people/customerDataSvc'
import { saleReceipt } from '@/receipts/saleReceipts'
import { startAppSettingDataSvc } from '@/settings/AppSettingDataSvc'
import { startSettingsDataSvc } from '@/settings/settingsDataSvc'
import { rootState } from '@/state/rootState'
import { createScope } from '@/state/scope'
import { usePracticeShop } from '@/testing/practiceShop'
import { salesServerApis } from '@/api/salesServerApis'
import { SalesCntrlr, type SalesScope } from './SalesCntrlr'

usePracticeShop(() => {
  startSettingsDataSvc()
  startAppSettingDataSvc()
  startItemDataSvc()
  startCustomerDataSvc()
})

const opened = vi.spyOn(navigation.router, 'push').mockResolvedValue(undefined)
const lastOpened = () => (opened.mock.lastCall?.[0] as { name: string } | undefined)?.name

let screen: EffectScope
let till: SalesScope

/** Every entry builds the screen anew. */
async function enter(state: typeof rootState.currentState = 'app.sales') {
  screen?.stop()
  rootState.currentState = state
  screen = effectScope()
  till = screen.run(() => SalesCntrlr(createScope(rootState)))!
  await answered()
}

/** Everything that was sent has been mirrored. */
const answered = () => till.changeSale(() => salesServerApis.getSalesApi())
const lines = () => till.sale.cart!.map(({ name, quantity }) => `${quantity} ${name}`)

async function answer(yes: boolean) {
  await vi.waitUntil(() => openPopups.length)
  const { text } = openPopups[0]!
  openPopups[0]!.close(yes)
  await new Promise((resolve) => setTimeout(resolve))
  return text
}

beforeEach(async () => {
  openPopups.length = 0
  opened.mockClear()
  await enter()
  await till.clearCartB4Enter()
})
afterEach(() => screen.stop())

/** Two items of one batch each, which go into the cart without a question. */
let one: ItemRecord
let other: ItemRecord
beforeEach(() => {
  ;[one, other] = itemDataSvc.getAllItems().filter(({ item_id, item_number, quantity = 0 }) => {
    const batches = itemDataSvc.getBatchesByItemId(item_id)?.batches
    const isFresh = batches?.every(({ expiry }) => !expiry || Date.parse(expiry) > Date.now())
    return item_number?.length === 7 && batches?.length === 1 && isFresh && quantity > 30
  }) as [ItemRecord, ItemRecord]
})

it('keeps quick scans apart and in order', async () => {
  for (const text of [one.item_number, other.item_number, one.uniqueItemCode]) till.addThisItem2Cart(text)
  await answered()
  expect(lines()).toEqual([`2 ${one.name}`, `1 ${other.name}`])
  expect(till.serverSalesDataClone).toMatchObject({ noOfItemsInCart: 2, totalItems: 3 })
})

it('shows the newest sale, however late the screen before gets its reply', async () => {
  const { addItem2CartApi } = salesServerApis
  const late = vi.spyOn(salesServerApis, 'addItem2CartApi').mockImplementationOnce(async (params) => {
    const sale = await addItem2CartApi(params)
    await new Promise((resolve) => setTimeout(resolve, 300))
    return sale
  })
  till.addThisItem2Cart(one.item_number)
  await vi.waitUntil(() => late.mock.calls.length)
  await enter('app.cart')
  till.addThisItem2Cart(other.item_number)
  await Promise.all([answered(), late.mock.results[0]!.value])
  expect(lines()).toEqual([`1 ${one.name}`, `1 ${other.name}`])
})

it('offers to create what nobody knows, and says what may not be sold', async () => {
  till.addThisItem2Cart('Flying carpet')
  expect(await answer(true)).toContain('is not Available,  Try')
  expect(lastOpened()).toBe('app.items')

  vi.spyOn(navigation, 'stateParams').mockReturnValueOnce({ madeItemId: one.item_id })
  await enter()
  expect(lines()).toEqual([`1 ${one.name}`])
})

it('keeps a scan until the items have been read', async () => {
  rootState.databaseProgress = { maindb: { done: 1, total: 1 } }
  const search = vi.spyOn(itemDataSvc, 'getItemByScannedNumber').mockReturnValueOnce(undefined)
  vi.spyOn(itemDataSvc, 'searchItems').mockReturnValueOnce([]).mockReturnValueOnce([])
  till.addThisItem2Cart(one.item_number)
  delete rootState.databaseProgress.maindb
  await vi.waitUntil(() => search.mock.calls.length > 1)
  await answered()
  expect(lines()).toEqual([`1 ${one.name}`])
})

it('leaves the sale as it is when the server refuses in words', async () => {
  till.addThisItem2Cart(one.item_number)
  till.addItemKit2Cart(999)
  await answered()
  expect(openPopups).toHaveLength(1)
  expect(lines()).toEqual([`1 ${one.name}`])
})

it('asks about the last of the stock on the newest line only, and takes one back', async () => {
  rootState.mergedConfigurationsData = defaultSettings()
  rootState.mergedConfigurationsData.itemSettings.enableLowInventoryNotification = true
  const stock = ({ item_id }: { item_id: number }) => itemDataSvc.getBatchesByItemId(item_id)!
  const items = itemDataSvc.getAllItems().filter((item) => stock(item).batches.length === 1)
  const isLow = (item: (typeof items)[number]) => item.quantity! <= stock(item).reorderLevel
  const low = items.find(isLow)!
  const other = items.find((item) => !isLow(item) && item.quantity! > 50)!

  till.addItem2CartExpiryCheck(low)
  expect(await answer(true)).toContain('Stock Is Less Than')
  till.addItem2CartExpiryCheck(low)
  await answer(false)
  await answered()
  expect(lines()).toEqual([`1 ${low.name}`])

  till.addItem2CartExpiryCheck(other)
  till.addItem2CartExpiryCheck(low)
  await answered()
  expect(openPopups).toEqual([])
  expect(lines()).toEqual([`2 ${low.name}`, `1 ${other.name}`])
})

it('deletes one line with two quick taps, and begins anew with the last', async () => {
  for (const text of [one.item_number, other.item_number]) till.addThisItem2Cart(text)
  await answered()
  till.DeleteItemFromCart(1)
  till.DeleteItemFromCart(1)
  await answered()
  expect(lines()).toEqual([`1 ${other.name}`])
  till.removeitemFromCart(till.sale.cart![0]!, 1, 1)
  await answered()
  expect(lines()).toEqual([])
})

it('goes from quick pay over the receipt to the next customer', async () => {
  till.addThisItem2Cart(one.item_number)
  await answered()
  till.setComment('gift')
  till.doQuickSale(till.paymntAmt.value)
  await answer(true)
  await vi.waitUntil(() => till.bReceiptOpen)
  expect(till.sale).toMatchObject({ sale_id: expect.stringMatching(/^POS /), payments_cover_total: 1 })

  till.closeReceipt()
  expect(lastOpened()).toBe('app.abstractSales')
  await enter('app.abstractSales')
  expect(lines()).toEqual([])
  expect(till.tmpInvoiceCustomerDetails.comment).toBe('')
})

it('can pay again after a refusal', async () => {
  till.doQuickSale(10)
  await answer(true)
  await answered()
  expect(openPopups).toHaveLength(1)
  expect(till).toMatchObject({ bReceiptOpen: false, isQuickPaying: false })
})

it('shows the sale as it is after lost answers, and never offers a stored one again', async () => {
  till.addThisItem2Cart(one.item_number)
  await answered()
  const { quickSaleApi } = salesServerApis
  const quickSale = vi.spyOn(salesServerApis, 'quickSaleApi')
  // A scan whose answer got lost.
  await salesServerApis.addItem2CartApi({ item: one.item_id })
  const sell = () => {
    openPopups.length = 0
    till.doQuickSale(till.paymntAmt.value)
    return answer(true)
  }
  await sell()
  await vi.waitUntil(() => till.sale.cart![0]!.quantity === 2)

  quickSale.mockImplementationOnce(async (sale) => {
    await quickSaleApi(sale)
    throw new Error('no answer')
  })
  await sell()
  await vi.waitUntil(() => openPopups.length === 2)
  expect(openPopups.at(-1)?.text).toMatch('no longer open')
  expect(till.sale.cart).toBeUndefined()
  expect(lastOpened()).toBe('app.abstractSales')
})

it('sells at the time of the shop when the clock of the device is wrong', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2020-02-03T10:00:00Z') })
  try {
    await enter()
    const { saleDateTime } = till.tmpInvoiceCustomerDetails
    expect(new Date(saleDateTime).getFullYear()).toBeGreaterThan(2024)
  } finally {
    vi.useRealTimers()
    await answered()
  }
})

it('changes a stored sale in its own place, and returns to the report', async () => {
  const sell = async () => {
    till.doQuickSale(till.paymntAmt.value)
    await answer(true)
    await vi.waitUntil(() => till.bReceiptOpen)
    return till.sale.sale_id!
  }
  till.addThisItem2Cart(one.item_number)
  await answered()
  const stored = await sell()

  const sale_id = Number(stored.slice('POS '.length))
  Object.assign(rootState, { editSales: true, sale_id, editSalesInfo: { sale_id, num: sale_id } })
  await enter()
  await vi.waitUntil(() => till.sale.cart?.length)
  till.addThisItem2Cart(other.item_number)
  await answered()
  expect(await sell()).toBe(stored)
  expect(lines()).toHaveLength(2)

  till.closeReceipt()
  expect(lastOpened()).toBe('app.saledetailedrep')
  expect(rootState.sale_id).toBeNull()
})

it('drops an edit that the server refuses', async () => {
  Object.assign(rootState, { editSales: true, sale_id: 1, editSalesInfo: { sale_id: 1 } })
  await enter()
  await vi.waitUntil(() => openPopups.length)
  await answered()
  expect(rootState).toMatchObject({ editSales: false, sale_id: null })
})

it('asks before it sells what has expired, or refuses', async () => {
  const dated = itemDataSvc.getAllItems().find(({ hasExpiryDate }) => hasExpiryDate)!
  const [batch] = itemDataSvc.getBatchesByItemId(dated.item_id)!.batches
  const sellExpired = async (days: number) => {
    const expiry = new Date(Date.now() - days * 86_400_000).toISOString()
    till.selectBatch(dated, { ...batch!, expiry })
    await answered()
  }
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

it('takes credit only for a customer who has some left, to the paisa', async () => {
  const { person_id } = customerDataSvc.getAllCustomers().find(({ first_name }) => first_name === 'Anu')!
  till.addThisItem2Cart(one.item_number)
  await answered()
  till.addPayment('Sale on credit', 1)
  expect(lastOpened()).toBe('app.customers')
  expect(await answer(true)).toBe('Please select customer for sale on credit transaction')

  await salesServerApis.addCustomer2SaleApi({ customer_id: person_id })
  await enter('app.payment')
  await vi.waitUntil(() => till.creditUsedAmount)
  const left = till.sale.customer_credit_limit! - till.creditUsedAmount
  till.addPayment('Sale on credit', left + 0.01)
  expect(await answer(true)).toBe('Maximum credit limit exceeded')
  till.addPayment('Sale on credit', Math.min(left, till.sale.total!))
  await answered()
  expect(till.isSaleOnCredit()).toBe(true)
})

it('goes on with a suspended sale, but never while a stored one is edited', async () => {
  till.addThisItem2Cart(one.item_number)
  await answered()
  till.suspendSale()
  await answered()
  expect(lines()).toEqual([])
  await till.openSuspendedSales()
  const { sale_id } = till.suspendedSalesList[0]!

  rootState.sale_id = 5
  void till.confirmUnsuspendSale(sale_id)
  expect(await answer(true)).toContain('A stored sale is being edited')
  delete rootState.sale_id
  void till.confirmUnsuspendSale(sale_id)
  await answer(true)
  await answered()
  expect(lines()).toEqual([`1 ${one.name}`])
})

it('shows a stored sale as its customer got it', async () => {
  await till.showReceiprforSale(1)
  const { lines: goods, sums } = saleReceipt(till)
  expect(goods.map(({ name, notes }) => [name, notes[0]![0]])).toEqual([
    ['Paracetamol', 'CGST 6.00% SGST 6.00%'],
    ['Syrup', 'CGST 9.00% SGST 9.00%'],
  ])
  expect(sums.find(({ isTotal }) => isTotal)?.value).toContain('261.00')
})
