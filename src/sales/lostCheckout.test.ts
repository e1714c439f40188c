import { effectScope, type EffectScope } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { salesServerApis } from '@/api/salesServerApis'
import { startLoginServerApis } from '@/api/loginServerApis'
import { entryNumber, router } from '@/frame/navigation'
import { openPopups } from '@/frame/popups'
import { itemDataSvc, startItemDataSvc } from '@/items/itemDataSvc'
import { startCustomerDataSvc } from '@/people/customerDataSvc'
import { startAppSettingDataSvc } from '@/settings/AppSettingDataSvc'
import { startSettingsDataSvc } from '@/settings/settingsDataSvc'
import { rootState } from '@/state/rootState'
import { createScope } from '@/state/scope'
import { usePracticeShop } from '@/testing/practiceShop'
import { startLostCheckouts } from './lostCheckout'
import { SalesCntrlr, type SalesScope } from './SalesCntrlr'

const { logIn } = usePracticeShop(() => {
  startSettingsDataSvc()
  startAppSettingDataSvc()
  startItemDataSvc()
  startCustomerDataSvc()
})

const opened = vi.spyOn(router, 'push').mockResolvedValue(undefined)

let screen: EffectScope
let till: SalesScope
const send = globalThis.fetch
/** Which answers get lost on their way. */
let isLost: (url: string) => boolean
beforeEach(async () => {
  startLoginServerApis()
  startLostCheckouts()
  isLost = () => false
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const reply = await send(url, init)
    if (isLost(url)) throw new TypeError('Failed to fetch')
    return reply
  })
  openPopups.length = 0
  entryNumber.value += 1
  rootState.currentState = 'app.sales'
  screen = effectScope()
  till = screen.run(() => SalesCntrlr(createScope(rootState)))!
  await till.clearCartB4Enter()
  const item = itemDataSvc.getAllItems().find(({ item_id }) => {
    const batches = itemDataSvc.getBatchesByItemId(item_id)?.batches
    return batches?.length === 1 && batches[0]!.quantity > 30 && batches[0]!.sellingPrice > 0
  })!
  await till.changeSale(() => salesServerApis.addItem2CartApi({ item: item.item_id }))
})
afterEach(() => screen.stop())

const texts = () => openPopups.map(({ text }) => String(text))

it('gives the receipt of a sale whose first answer got lost', async () => {
  let losses = 0
  isLost = (url) => url.includes('quickSale') && !losses++
  await till.quickPayConfirmed(till.sale.amount_due!)
  expect(till.recipteDataAfterSales?.sale_id).toMatch(/^POS \d+$/)
})

it.each([
  ['was stored', /quickSale|getSales/],
  ['was not stored', /nothing/],
])('tells after the next login that the last sale %s', async (outcome, lost) => {
  if (outcome === 'was stored') isLost = (url) => lost.test(url)
  else
    vi.stubGlobal('fetch', async () => {
      throw new TypeError('Failed to fetch')
    })
  await till.quickPayConfirmed(till.sale.amount_due!)
  vi.stubGlobal('fetch', send)
  isLost = () => false
  openPopups.length = 0
  await logIn()
  await vi.waitFor(() => expect(texts().join()).toContain(outcome))
})

it('leads to the login when it has ended, with nothing left to answer', async () => {
  // Somebody else ended it: here, a logout that the client does not know of.
  await send(`${location.origin}/login/logOutRestApi`, { method: 'POST', credentials: 'include' })
  await till.changeSale(() => salesServerApis.addItem2CartApi({ item: 1 }))
  await vi.waitFor(() => expect(rootState.isLoggedIn).toBe(false))
  expect(opened.mock.lastCall?.[0]).toMatchObject({ name: 'app.login' })
  expect(rootState.whyLoginAgain).toContain('Please log in again')
})
