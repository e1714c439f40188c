/*
 * Runs printTicket on default settings with the category lookup and the printing replaced by
 * spies, so the split of one order into tickets can be read from the recorded calls.
 */
import { expect, it, vi } from 'vitest'
import { defaultSettings } from '@/documents/defaultSettings'
import { itemDataSvc } from '@/items/itemDataSvc'
import { printHelperSvc } from '@/printing/printHelperSvc'
import { rootState } from '@/state/rootState'
import { printTicket } from './kitchenPrinters'

it('prints a ticket for each printer, with its dishes only', () => {
  const settings = defaultSettings()
  settings.invoiceSettings.kotPrinter = 'Kitchen'
  Object.assign(settings.kotPrinter, { categoryProfiles: [{ printer: 'Bar', categories: [3, 4] }] })
  rootState.mergedConfigurationsData = settings
  // The item id serves as its own category: 3 and 4 match the Bar profile, while 1 and 2 fall back
  // to Kitchen.
  vi.spyOn(itemDataSvc, 'getCategoryByItemId').mockImplementation((item_id) => item_id)
  const print = vi.spyOn(printHelperSvc, 'printKot').mockReturnValue()

  const [soup, lassi, naan, beer] = [1, 3, 2, 4].map((item_id) => ({ item_id, name: `Dish ${item_id}` }))
  const head = { tableNo: 12, order_no: 3, user: 'Ravi' }
  printTicket({ ...head, kotInfo: { kot_items: [soup!, lassi!, naan!, beer!] } })
  // Soup comes first, so the Kitchen ticket does too: the Map keeps printers in the order their
  // first line appears.
  expect(print.mock.calls).toEqual([
    [{ ...head, kotInfo: { kot_items: [soup, naan] } }, 'Kitchen'],
    [{ ...head, kotInfo: { kot_items: [lassi, beer] } }, 'Bar'],
  ])
})
