import { effectScope, type EffectScope } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { defaultSettings } from '@/documents/defaultSettings'
import { router } from '@/frame/navigation'
import { openPopups } from '@/frame/popups'
import { itemDataSvc, startItemDataSvc } from '@/items/itemDataSvc'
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
})

const opened = vi.spyOn(router, 'push').mockResolvedValue(undefined)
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

const cetirizine = '8910010'
const sucralfate = '8910100'

it('keeps quick scans apart and in order', async () => {
  for (const text of [cetirizine, sucralfate, 'N10']) till.addThisItem2Cart(text)
  await answered()
  expect(lines()).toEqual(['2 Cetirizine 10 mg', '1 Sucralfate syrup 200 ml'])
  expect(till.serverSalesDataClone).toMatchObject({ noOfItemsInCart: 2, totalItems: 3 })
})

it('offers to create what nobody knows, and says what may not be sold', async () => {
  till.addThisItem2Cart('Flying carpet')
  expect(await answer(true)).toContain('is not Available,  Try')
  expect(rootState).toMatchObject({
    newBarcode: 'Flying carpet',
    isAddItemSale: true,
    callBackState: 'app.sales',
  })
  expect(lastOpened()).toBe('app.items')

  rootState.itemObject = { item_id: 10 }
  await enter()
  expect(lines()).toEqual(['1 Cetirizine 10 mg'])
})

it('leaves the sale as it is when the server refuses in words', async () => {
  till.addThisItem2Cart(cetirizine)
  till.addItemKit2Cart(999)
  await answered()
  expect(openPopups).toHaveLength(1)
  expect(lines()).toEqual(['1 Cetirizine 10 mg'])
})

it('asks about the last of the stock on the newest line only, and takes one back', async () => {
  rootState.mergedConfigurationsData = defaultSettings()
  rootState.mergedConfigurationsData.itemSettings.enableLowInventoryNotification = true
  const isLow = ({ item_id, quantity = 0 }: { item_id: number; quantity?: number }) => {
    const { batches, reorderLevel } = itemDataSvc.getBatchesByItemId(item_id)!
    return batches.length === 1 && quantity <= reorderLevel
  }
  const low = itemDataSvc.getAllItems().find(isLow)!
  const other = itemDataSvc.getAllItems().find((item) => !isLow(item) && item.quantity! > 50)!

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
  for (const text of [cetirizine, sucralfate]) till.addThisItem2Cart(text)
  await answered()
  till.DeleteItemFromCart(1)
  till.DeleteItemFromCart(1)
  await answered()
  expect(lines()).toEqual(['1 Sucralfate syrup 200 ml'])
  till.removeitemFromCart(till.sale.cart![0]!, 1, 1)
  await answered()
  expect(lines()).toEqual([])
})

it('goes from quick pay over the receipt to the next customer', async () => {
  till.addThisItem2Cart(cetirizine)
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

it('changes a stored sale in its own place, and returns to the report', async () => {
  const sell = async () => {
    till.doQuickSale(till.paymntAmt.value)
    await answer(true)
    await vi.waitUntil(() => till.bReceiptOpen)
    return till.sale.sale_id!
  }
  till.addThisItem2Cart(cetirizine)
  await answered()
  const stored = await sell()

  const sale_id = Number(stored.slice('POS '.length))
  Object.assign(rootState, { editSales: true, sale_id, editSalesInfo: { sale_id, num: sale_id } })
  await enter()
  await vi.waitUntil(() => till.sale.cart?.length)
  till.addThisItem2Cart(sucralfate)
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
