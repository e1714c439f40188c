/*
 * Checks how typed stock changes become requests, how stock lines and movements are shown, and how
 * the stock dialogs behave in a practice shop. The tests outside the shop call plain functions
 * with small literals. Those inside start the item and settings services, build a screen and a
 * stock change through open, and then type and save as a user would. Saved data is awaited with
 * eventually, while popups and spies are checked directly.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { itemsServerApis } from '@/api/itemsServerApis'
import { defaultSettings } from '@/documents/defaultSettings'
import type { Batch } from '@/documents/item'
import { noBatch } from '@/documents/stock'
import { modals } from '@/frame/dialogs/modals'
import { passingNotice } from '@/frame/dialogs/passingNotice'
import { openPopups } from '@/frame/dialogs/popups'
import { startAppSettingDataSvc } from '@/settings/AppSettingDataSvc'
import { rootState } from '@/state/rootState'
import { createScope } from '@/state/scope'
import { eventually } from '@/testing/localDatabases'
import { usePracticeShop } from '@/testing/practiceShop'
import { itemDataSvc, startItemDataSvc } from '../itemDataSvc'
import type { ItemRecord } from '../itemRecords'
import { ItemsCntrlr } from '../ItemsCntrlr'
import type { ItemEditor } from '../editor/itemEditor'
import { createBatchEdit } from './batchEdit'
import { createStockChange } from './stockChange'
import { lineName } from './stockFacts'
import { newestFirst } from './stockHistory'
import { stockRequests } from './stockRequests'

const unit = (serialnumber: string) => ({ serialnumber, imeiNumbers: [] })
const line = { stockKey: 'k', batchId: 'B1', skuName: 'L/Blue' }
const typed = { comment: '', added: [], removed: [] }
const plain = { item_id: 1, hasVariants: false, is_serialized: false, imeiCount: 0 }
/**
 * What the expected requests have in common; this comment is the one expected when none was typed.
 */
const request = { item_id: 1, stockKey: 'k', batchId: 'B1', comment: 'Stock update' }

// Each row lays its own fields over the common request. For units the typed 9 is ignored: one
// removed gives -1 and two added give 2, the removal first. Without added or removed units nothing
// is sent. To toEqual an undefined newQuantity is the same as a missing one.
it.each([
  ['a typed change', plain, { NewQuantity: -3, comment: 'Broken' }, [{ newQuantity: -3, comment: 'Broken' }]],
  ['nothing typed', plain, {}, [{ newQuantity: undefined }]],
  ['a variant', { ...plain, hasVariants: true }, { NewQuantity: 2 }, [{ newQuantity: 2, skuName: 'L/Blue' }]],
  [
    'units that go out before others come in',
    { ...plain, is_serialized: true },
    { NewQuantity: 9, added: [unit('A'), unit('B')], removed: [unit('C')] },
    [
      { newQuantity: -1, uniqueDetails: [unit('C')] },
      { newQuantity: 2, uniqueDetails: [unit('A'), unit('B')] },
    ],
  ],
  ['no units', { ...plain, imeiCount: 1 }, { NewQuantity: 9 }, []],
])('sends %s', (_case, item, change, requests) => {
  expect(stockRequests(item, line, { ...typed, ...change })).toEqual(
    requests.map((own) => ({ ...request, ...own })),
  )
})

// Both lines have the same expiry, yet it is the name only where there is no variant and no real
// batch.
it.each([
  [{ skuName: 'L/Blue', batchId: 'B1' }, 'L/Blue · B1'],
  [{ batchId: noBatch }, '2031-02-05'],
])('tells a stock line by its variant, batch or expiry date: %o', (own, name) => {
  rootState.mergedConfigurationsData = defaultSettings()
  expect(lineName({ expiry: '2031-02-05T06:00:00.000Z', ...own } as Batch)).toBe(name)
})

// Sorting by day alone with a stable sort would leave b before c; the later entry of the same day
// has to come first.
it('shows the newest movement first, and of one day the last written', () => {
  const movement = (trans_date: string, trans_comment: string) => ({ trans_date, trans_comment }) as never
  const shown = newestFirst([
    movement('2026-05-02', 'b'),
    movement('2026-05-01', 'a'),
    movement('2026-05-02', 'c'),
  ])
  expect(shown.map(({ trans_comment }) => trans_comment)).toEqual(['c', 'b', 'a'])
})

describe('in the shop', () => {
  usePracticeShop(() => {
    startItemDataSvc()
    startAppSettingDataSvc()
  }, 'retail')

  // The cast hides a miss: a name that is not in the shop yields undefined.
  const itemOf = (name: string) => itemDataSvc.getAllItems().find((item) => item.name === name) as ItemRecord
  // The effect scope gives the controller an owner for its effects, as a component would. The spy
  // on closeModals records calls and still runs the real method.
  function open(name: string) {
    const screen = effectScope().run(() => ItemsCntrlr(createScope(rootState)))!
    const item = itemOf(name)
    vi.spyOn(screen, 'closeModals')
    return { screen, item, change: createStockChange(screen, item) }
  }
  // Emptied in place, because the array is shared with the code that opens popups; the tests below
  // count its entries from zero.
  beforeEach(() => void (openPopups.length = 0))

  // The removal goes through, while the addition is refused for its second IMEI number and stays
  // typed. After the correction only the addition is left to send, so one unit out and one in end
  // at 5.
  it('exchanges units, and keeps what the shop refused', async () => {
    const { screen, item, change } = open('Feature phone')
    const [stockLine] = change.lines
    const [first] = stockLine!.uniqueDetails!
    const { added, removed } = change.changeOf(stockLine!)
    removed.push(first!)
    added.push({ serialnumber: 'NEW', imeiNumbers: ['350000000000001', '1'] })
    await change.updateBatchIMEIItemQty(stockLine!)
    expect(openPopups).toHaveLength(1)
    expect([removed.length, added.length]).toEqual([0, 1])
    expect(screen.closeModals).not.toHaveBeenCalled()

    added[0]!.imeiNumbers[1] = '350000000000002'
    await change.updateBatchIMEIItemQty(stockLine!)
    expect(screen.closeModals).toHaveBeenCalledWith('Stock updated')
    await eventually(() => {
      expect(item.quantity).toBe(5)
      const serials = change.lines[0]!.uniqueDetails!.map(({ serialnumber }) => serialnumber)
      expect(serials).toContain('NEW')
      expect(serials).not.toContain(first!.serialnumber)
    })
  })

  it('sends one change however often "Save" is pressed', async () => {
    const { item, change } = open('Cotton T-shirt')
    const send = vi.spyOn(itemsServerApis, 'saveInventoryApi').mockClear()
    // Read anew at each call: the expected values are fixed before saving, the actual ones are
    // compared afterwards.
    const quantities = () => [item.quantity!, change.lines[1]!.quantity]
    const less = quantities().map((quantity) => quantity - 2)
    change.changeOf(change.lines[1]!).NewQuantity = -2
    expect(change.stockText(change.lines[1]!)).toBe(`${less[1]! + 2} pcs → ${less[1]} pcs`)
    // The three calls start before the first has its answer, so the later two must be turned away
    // by the one still running.
    await Promise.all([1, 2, 3].map(() => change.updateBatchIMEIItemQty(change.lines[1]!)))
    expect(send).toHaveBeenCalledTimes(1)
    await eventually(() => expect(quantities()).toEqual(less))
  })

  // Saving a line clears only its own typed quantity; the dialog closes once no line has one left.
  it('stays open while another line has a typed change', async () => {
    const { screen, change } = open('Cotton T-shirt')
    const [first, second] = change.lines
    for (const line of [first!, second!]) change.changeOf(line).NewQuantity = 1
    await change.updateBatchIMEIItemQty(first!)
    expect(screen.closeModals).not.toHaveBeenCalled()
    expect([first!, second!].map((line) => change.changeOf(line).NewQuantity)).toEqual([undefined, 1])
    await change.updateBatchIMEIItemQty(second!)
    expect(screen.closeModals).toHaveBeenCalled()
  })

  it('asks before a stock falls below zero', async () => {
    const { change } = open('Cotton T-shirt')
    const send = vi.spyOn(itemsServerApis, 'saveInventoryApi').mockClear()
    const [line] = change.lines
    // One more than there is: with 4 in stock, -5 would leave -1.
    change.changeOf(line!).NewQuantity = -line!.quantity - 1
    // Not awaited yet, because the call waits for the popup's answer and the test would hang here.
    const changing = change.updateBatchIMEIItemQty(line!)
    await vi.waitUntil(() => openPopups.length)
    openPopups[0]!.close(false)
    await changing
    expect(send).not.toHaveBeenCalled()
    // Declining also releases the flag, so another attempt is possible.
    expect(change.isSending).toBe(false)
  })

  it('names the item as it was just saved, and says so, while a change of the stock is left', async () => {
    rootState.ConfigurationsData = defaultSettings()
    const { screen, item } = open('Cotton T-shirt')
    await screen.showItemDetails(item)
    const editor = modals.at(-1)!.scope as unknown as ItemEditor
    const change = editor.stockChange!
    // Never sent in this test: it keeps a stock change pending while the item itself is saved.
    change.changeOf(change.lines[0]!).NewQuantity = 1
    editor.showView('edit')
    editor.form.description = 'Washed'
    await editor.submit()
    expect(passingNotice.value?.text).toBe('Item updated')
    await eventually(() => expect(change.item.description).toBe('Washed'))
  })

  it('changes the price of one stock line, not what the item dialog shows meanwhile', async () => {
    const { screen, item, change } = open('Cotton T-shirt')
    const edit = createBatchEdit(screen, item, change.lines[0]!, true)
    edit.batchData.sellingPrice = 350
    // The form works on a copy of the line, so the typed 350 does not touch the 399 shown
    // elsewhere.
    expect(change.lines[0]!.sellingPrice).toBe(399)
    await edit.updateBatchUNIQUEItemCheck()
    // The form of the item may hold changes of its own.
    expect(screen.closeModals).not.toHaveBeenCalled()
    // The second line has to keep 399, since the price was changed for one stock line and not for
    // the item.
    await eventually(() =>
      expect(change.lines.slice(0, 2).map(({ sellingPrice }) => sellingPrice)).toEqual([350, 399]),
    )
  })
})
