/*
 * Runs the Items screen with its real controller on local databases, and looks at the dialogs,
 * popups and lists that come of it. Each test opens the screen in an effect scope of its own,
 * which is stopped afterwards. Saving is replaced by mocks where a test submits a form, so the
 * tests decide what the reply is and when it comes. The open dialog is read from modals[0], whose
 * scope is the item editor.
 */
import { computed, effectScope, type EffectScope } from 'vue'
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import type { SavedItem } from '@/api/itemsServerApis'
import { defaultSettings } from '@/documents/defaultSettings'
import { modals } from '@/frame/dialogs/modals'
import * as navigation from '@/frame/navigation/navigation'
import { openPopups } from '@/frame/dialogs/popups'
import { startAppSettingDataSvc } from '@/settings/AppSettingDataSvc'
import { rootState } from '@/state/rootState'
import { createScope } from '@/state/scope'
import { openLocalDatabases } from '@/testing/localDatabases'
import { itemDataSvc, startItemDataSvc } from './itemDataSvc'
import { ItemsCntrlr } from './ItemsCntrlr'
import type { ItemEditor } from './editor/itemEditor'
import type { ItemScreen } from './itemScreen'

const item = (id: number, item_number: string, name: string, more = {}) => ({
  _id: `item_${id}`,
  item_id: id,
  info: { name, item_number, categoryId: 1, ItemType: 'Normal', ...more },
  batches: { a: { stockKey: 'a', batchId: 'B', quantity: 1 } },
})
/**
 * Belongs to item 3, the serialized phone: its stock key a matches the batch in the item, and it
 * holds a single unit with the serial number SN-7.
 */
const inventory = {
  _id: 'inventory_3',
  quantity: 1,
  stock: {
    a: { uniqueDetails: { u: { itemAvailable: true, info: { serialnumber: 'SN-7', imeiNumbers: [] } } } },
  },
}
const category = (id: number, name: string) => ({ _id: `category_${id}`, id, name })

let entry: EffectScope
/**
 * The controller creates computed values and scan listeners, so it runs inside a scope that
 * afterEach can stop.
 */
const open = (): ItemScreen => (entry = effectScope()).run(() => ItemsCntrlr(createScope(rootState)))!
const scanned = (text: string) => vi.stubGlobal('phoneShell', { scanBarcode: async () => text })
const names = (screen: ItemScreen) => screen.foundItems.map(({ name }) => name)

beforeAll(() => {
  startAppSettingDataSvc()
  startItemDataSvc()
})
beforeEach(async () => {
  const allowed = { allowed: true }
  // Has to be set before a screen is opened, as the catalogue reads the rights once, when it is
  // made. A test that wants other rights replaces them before calling open.
  rootState.userEntitlements = { items: { create: allowed, view: allowed } } as never
  const items = [
    item(1, '123', 'Tea'),
    item(2, '412', 'Salt'),
    item(3, '9', 'Phone', { is_serialized: true }),
  ]
  await openLocalDatabases({
    maindb: [category(1, 'Vegetable Biryani'), category(2, 'Soups'), inventory, ...items],
  })
})
afterEach(() => {
  entry.stop()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

it('opens the one item of a scanned code, lists several, and offers to add a missing one', async () => {
  const screen = open()
  // No item has this as its number, yet it has to lead to Salt, number 412, just like the bare
  // code.
  const label = '00004125'
  for (const code of ['412', label]) {
    scanned(code)
    await screen.scanForSearch()
    expect(modals).toHaveLength(1)
    screen.closeModals()
  }
  screen.searchFor(label)
  expect(names(screen)).toEqual(['Salt'])

  // Type 1 finds no codes, so the scan has to switch the type itself. The code 12 occurs in both
  // 412 and 123, and with two hits a list is shown in place of a dialog.
  screen.chooseSearch('1')
  scanned('12')
  await screen.scanForSearch()
  expect(modals).toHaveLength(0)
  expect([screen.search, names(screen)]).toEqual(['12', ['Salt', 'Tea']])

  scanned('777')
  // Not awaited here, because the scan ends only when the popup has been answered.
  const asked = screen.scanForSearch()
  await vi.waitFor(() => expect(openPopups).toHaveLength(1))
  openPopups[0]!.close(true)
  await asked
  expect(numberInForm()).toBe('777')
  screen.closeModals()
  // The scanned code must not be left over in the next new form.
  await screen.addNewItem()
  expect(numberInForm()).toBeUndefined()
})

it('opens no form for somebody who may not use it', async () => {
  rootState.userEntitlements = {}
  const screen = open()
  // Soups has no items. With the right to create, this would open a form; without it the empty
  // list is shown.
  screen.openCategory(screen.categories.find(({ name }) => name === 'Soups')!)
  expect([screen.showCategories, screen.foundItems]).toEqual([false, []])
  // The first code belongs to an item that may not be viewed, the second to none that may be
  // created. Both end as a plain search for the code.
  for (const code of ['412', '777']) {
    scanned(code)
    await screen.scanForSearch()
    expect(screen.search).toBe(code)
  }
  expect([modals.length, openPopups.length]).toEqual([0, 0])
})

const numberInForm = () => (modals[0]!.scope as unknown as ItemEditor).form.item_number

it('goes back to whoever asked for a new item, and opens no dialog twice', async () => {
  const go = vi.fn()
  vi.spyOn(navigation, 'goFromHere').mockReturnValue(go)
  const itemRequest = { barcode: '77', backTo: 'app.sales' } as const
  // Mocked before the screen is opened, since the controller looks at the request while it is
  // being built.
  vi.spyOn(navigation, 'stateParams').mockReturnValue({ itemRequest })
  const screen = open()
  // The controller has already started the same form for the request, so this is the second call,
  // and one dialog must remain.
  await screen.addNewItem()
  await vi.waitFor(() => expect(modals).toHaveLength(1))
  expect(numberInForm()).toBe('77')
  await (modals[0]!.scope as unknown as ItemEditor).close()
  expect(modals).toHaveLength(0)
  // The form was closed without saving, so there is no id to bring back.
  expect(go).toHaveBeenCalledWith('app.sales', { madeItemId: undefined })
})

it('asks whether a second item shall have the same barcode', async () => {
  const create = vi.spyOn(itemDataSvc, 'createItem').mockResolvedValue({ success: 'Item saved', item_id: 4 })
  rootState.ConfigurationsData = defaultSettings()
  const screen = open()
  await screen.addNewItem(undefined, '412')
  const editor = modals[0]!.scope as unknown as ItemEditor
  Object.assign(editor.form, { name: 'Sea salt', categoryId: 1, purchasePrice: 1, sellingPrice: 2, mrp: 2 })
  // The first answer declines and the second agrees. In both rounds nothing may have been created
  // while the question is open, which in the second round also proves that declining saved
  // nothing.
  for (const isMeant of [false, true]) {
    const saved = editor.submit()
    await vi.waitFor(() => expect(openPopups).toHaveLength(1))
    expect(openPopups[0]!.text).toContain('Salt has the barcode 412 already')
    expect(create).not.toHaveBeenCalled()
    openPopups[0]!.close(isMeant)
    await saved
  }
  expect(create).toHaveBeenCalledTimes(1)
})

it('leaves the next item’s form open when the answer to the last one comes late', async () => {
  let answer = (_reply: SavedItem) => {}
  // The promise hands out its resolve function at once, so the test can hold the reply back until
  // another form is open.
  vi.spyOn(itemDataSvc, 'createItem').mockReturnValue(new Promise((resolve) => (answer = resolve)))
  rootState.ConfigurationsData = defaultSettings()
  const screen = open()
  // Looked up at each use, because modals[0] is a different editor after the first form was
  // closed.
  const editor = () => modals[0]!.scope as unknown as ItemEditor
  await screen.addNewItem()
  Object.assign(editor().form, { name: 'Sugar', categoryId: 1, purchasePrice: 1, sellingPrice: 2, mrp: 2 })
  const saved = editor().submit()
  await editor().close()
  await screen.addNewItem()
  editor().form.name = 'Coffee'
  // The reply for Sugar arrives while the form for Coffee is open; it must neither close nor clear
  // that form.
  answer({ success: 'Item saved', item_id: 4 })
  await saved
  expect(editor().form.name).toBe('Coffee')
})

it('would lose the units that were taken out of the stock', async () => {
  await open().showItemDetails(itemDataSvc.getItemByItemId(3)!)
  const editor = modals[0]!.scope as unknown as ItemEditor
  // A computed value keeps its result until something it read changes. It therefore turns true
  // only if the removal below is tracked, which reading isChanged directly would not show.
  const wouldLose = computed(() => editor.isChanged)
  expect(wouldLose.value).toBe(false)
  const [line] = editor.stockLines
  editor.stockChange!.changeOf(line!).removed.push(...line!.uniqueDetails!)
  expect(wouldLose.value).toBe(true)
})

it('shows a typed change of the stock again when the item is saved without it', async () => {
  vi.spyOn(itemDataSvc, 'updateItem').mockResolvedValue({ success: 'Item updated', item_id: 3 })
  rootState.ConfigurationsData = defaultSettings()
  await open().showItemDetails(itemDataSvc.getItemByItemId(3)!)
  const editor = modals[0]!.scope as unknown as ItemEditor
  const [line] = editor.stockLines
  editor.stockChange!.changeOf(line!).removed.push(...line!.uniqueDetails!)
  editor.showView('edit')
  Object.assign(editor.form, { categoryId: 1, purchasePrice: 1, sellingPrice: 2, mrp: 2 })
  await editor.submit()
  // The same editor is still open after the save, but has gone from the form to the stock, where
  // the removed unit is not yet saved.
  expect([modals[0]?.scope === editor, editor.view]).toEqual([true, 'inventory'])
})

it('keeps what was typed of an item that is not saved, also beside a typed change of the stock', async () => {
  // The reply resolves and even has a success text; itemExists is what tells that the item was not
  // saved.
  const reply = { success: 'Item not saved', itemExists: true, item_id: 1 } as const
  vi.spyOn(itemDataSvc, 'updateItem').mockResolvedValue(reply)
  rootState.ConfigurationsData = defaultSettings()
  await open().showItemDetails(itemDataSvc.getItemByItemId(3)!)
  const editor = modals[0]!.scope as unknown as ItemEditor
  const [line] = editor.stockLines
  editor.stockChange!.changeOf(line!).removed.push(...line!.uniqueDetails!)
  editor.showView('edit')
  Object.assign(editor.form, { name: 'Tea', categoryId: 1, purchasePrice: 1, sellingPrice: 2, mrp: 2 })
  await editor.submit()
  expect([editor.view, editor.isChanged]).toEqual(['edit', true])
  // Choosing the view that is already shown must not load the stored name Phone over the typed
  // one.
  editor.showView('edit')
  expect(editor.form.name).toBe('Tea')
})

it('lets a lodge choose a tax slab, though its form has no box for the tax in purchase prices', async () => {
  const settings = defaultSettings()
  settings.tax.itemPricesIncludesTax = true
  Object.assign(rootState, { appType: 'lodging', ConfigurationsData: settings })
  await open().addNewItem()
  const { form, allowsSlab } = modals[0]!.scope as unknown as ItemEditor
  // Set directly on the form, as the sales price must not include tax here. The setting for
  // purchase prices stays on, and must not stand in the way of the slab.
  form.bSPTaxInclusive = false
  expect(allowsSlab()).toBe(true)
})

it('searches where it is told to, also on the next screen', () => {
  const screen = open()
  screen.chooseSearch('4')
  screen.searchFor('veg bir')
  expect(screen.foundCategories.map(({ name }) => name)).toEqual(['Vegetable Biryani'])
  expect(screen.showCategories).toBe(true)
  // The type is chosen on a screen that is stopped right after, and the next one must still search
  // by it.
  screen.chooseSearch('5')
  entry.stop()

  const next = open()
  // Found although the serial number is stored as SN-7, in capitals.
  next.searchFor('sn-7')
  expect(names(next)).toEqual(['Phone'])
  next.chooseSearch('1')
  next.searchFor('412')
  expect(names(next)).toEqual([])
  next.chooseSearch('0')
  // No item is called that. All three are in category 1, Vegetable Biryani, and type 0 finds them
  // by it.
  next.searchFor('biryani')
  expect(names(next)).toEqual(['Phone', 'Salt', 'Tea'])
})
