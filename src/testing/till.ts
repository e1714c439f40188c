/*
 * Drives the sales controller in tests as a cashier would, without rendering a page. The practice
 * shop logs in before each test; its hook is registered first, so the hook here already finds a
 * session when it builds the screen, clears the cart and picks two items. Tests then work through
 * the returned `desk`, whose `till` is replaced at each entry, so read it from `desk` rather than
 * keep a copy.
 */
import { effectScope, type EffectScope } from 'vue'
import { afterEach, beforeEach, vi } from 'vitest'
import { salesServerApis } from '@/api/salesServerApis'
import { router } from '@/frame/navigation/navigation'
import { modals } from '@/frame/dialogs/modals'
import { openPopups } from '@/frame/dialogs/popups'
import { itemDataSvc, startItemDataSvc } from '@/items/itemDataSvc'
import { startItemKitsDataSvc } from '@/items/kits/itemKitsDataSvc'
import type { ItemRecord } from '@/items/itemRecords'
import { startCustomerDataSvc } from '@/people/customerDataSvc'
import { startAppSettingDataSvc } from '@/settings/AppSettingDataSvc'
import { startSettingsDataSvc } from '@/settings/settingsDataSvc'
import { rootState } from '@/state/rootState'
import { createScope } from '@/state/scope'
import { SalesCntrlr, type SalesScope } from '@/sales/SalesCntrlr'
import type { AppType } from '@/platform/APPCONFIG'
import { usePracticeShop } from './practiceShop'

/** The till's screens without their templates, at a practice shop. Each test begins with an empty sale. */
export function useTill(appType?: AppType) {
  usePracticeShop(() => {
    startSettingsDataSvc()
    startAppSettingDataSvc()
    startItemDataSvc()
    startItemKitsDataSvc()
    startCustomerDataSvc()
  }, appType)

  // No route is really entered: the spy resolves at once and keeps the target for `lastOpened`.
  const opened = vi.spyOn(router, 'push').mockResolvedValue(undefined)
  let screen: EffectScope | undefined

  const desk = {
    till: undefined as unknown as SalesScope,
    /** Two items of one batch each, which go into the cart without a question. */
    one: undefined as unknown as ItemRecord,
    other: undefined as unknown as ItemRecord,

    /** Every entry builds the screen anew. */
    async enter(state: typeof rootState.currentState = 'app.sales') {
      // Stopping the former scope ends its watchers, which would otherwise react alongside those
      // of the new screen.
      screen?.stop()
      rootState.currentState = state
      screen = effectScope()
      desk.till = screen.run(() => SalesCntrlr(createScope(rootState)))!
      await desk.answered()
    },
    /** Everything that was sent has been mirrored. */
    answered: () => desk.till.changeSale(() => salesServerApis.getSalesApi()),
    // A cart line with quantity 2 and name Syrup reads `2 Syrup`.
    lines: () => desk.till.sale.cart!.map(({ name, quantity }) => `${quantity} ${name}`),
    lastOpened: () => (opened.mock.lastCall?.[0] as { name: string } | undefined)?.name,
    /** Resolves with the text of the question. */
    async answer(yes: boolean) {
      await vi.waitUntil(() => openPopups.length)
      const { text } = openPopups[0]!
      openPopups[0]!.close(yes)
      // A timer fires only after pending promise callbacks, so code awaiting the answer gets to
      // continue first.
      await new Promise((resolve) => setTimeout(resolve))
      return text
    },
  }

  beforeEach(async () => {
    // Emptied in place, because other modules hold these same arrays.
    openPopups.length = modals.length = 0
    opened.mockClear()
    await desk.enter()
    await desk.till.clearCartB4Enter()
    ;[desk.one, desk.other] = itemDataSvc.getAllItems().filter(({ item_id, item_number, quantity = 0 }) => {
      const batches = itemDataSvc.getBatchesByItemId(item_id)?.batches
      // Batches without an expiry count as fresh. An item without a batch record gives undefined
      // and drops out below, as does one with a quantity of exactly 30.
      const isFresh = batches?.every(({ expiry }) => !expiry || Date.parse(expiry) > Date.now())
      return item_number?.length === 7 && batches?.length === 1 && isFresh && quantity > 30
    }) as [ItemRecord, ItemRecord]
  })
  afterEach(() => screen?.stop())
  return desk
}
