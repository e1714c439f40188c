/*
 * Builds selling screens with getSalesCartfunctions and checks whose member or text wins. Members
 * go on in layers, and a later layer replaces an earlier one of the same name. Each test gets
 * fresh records and an effect scope of its own, because spotDiscount registers a cleanup with
 * onScopeDispose while it is installed.
 */
import { effectScope, reactive, type EffectScope } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { rootState } from '@/state/rootState'
import { createScope, install } from '@/state/scope'
import type { SharedRecords } from './saleScreen'
import { salesControllerCommonSvc } from './salesControllerCommonSvc'

const { getSalesCartfunctions } = salesControllerCommonSvc

let records: SharedRecords
let screen: EffectScope
beforeEach(() => {
  records = reactive({
    serverSalesDataClone: { salesData: {}, noOfItemsInCart: 0, totalItems: 0, underWay: [] },
    searchText: { searchObj: { searchField: '' } },
  })
  screen = effectScope()
})
afterEach(() => screen.stop())

/**
 * Every call makes new functions, and matchers compare functions by identity, so members of one
 * name but of two owners stay distinguishable.
 */
const membersOf = (owner: string, ...names: string[]) =>
  Object.fromEntries(names.map((name) => [name, () => owner]))

/** A table order's screen installs the restaurant's members, then those of all that sell, then its own. */
it('leaves to each kind of screen how a sale ends, and gives way to what comes later', () => {
  const lasting = membersOf('restaurant', 'completeSale', 'quickPayConfirmed', 'afterCompleteSale')
  const replaced = membersOf('restaurant', 'handleError', 'showErrorPopUp', 'openSuspendedSales')
  const own = membersOf('order', 'removeCustomer', 'addPayment', 'initSalesCart', 'openSuspendedSales')

  const table = install(createScope(rootState), { ...lasting, ...replaced })
  const selling = screen.run(() => getSalesCartfunctions(table, records))!
  // Name and value are checked together: the name may exist, but no longer with the restaurant's
  // function.
  for (const name in replaced) expect(selling).not.toHaveProperty(name, replaced[name])
  expect(install(selling, own)).toMatchObject({ ...lasting, ...own })
})

it('searches for the text of its own kind', async () => {
  records.searchText.searchObj.searchField = 'left by the screen before'
  // Creating the screen already empties the text, before any member is called from here.
  const selling = screen.run(() => getSalesCartfunctions(createScope(rootState), records))!
  expect(records.searchText.searchObj.searchField).toBe('')

  records.searchText.searchObj.searchField = 'soup'
  await vi.waitUntil(() => !selling.showCategories)
  selling.cleanSearchBox()
  expect(records.searchText.searchObj.searchField).toBe('')
})
