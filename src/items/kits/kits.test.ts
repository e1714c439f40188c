/*
 * Runs the kit screen and the picking of items against a practice shop, with the real data
 * services. Drafts, lines and popups are shared by whole modules, so the popups and lines are
 * emptied before each test. Stored changes return through the local databases, which is why
 * results are awaited with eventually.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { topModal } from '@/frame/dialogs/modals'
import { openPopups } from '@/frame/dialogs/popups'
import { rootState } from '@/state/rootState'
import { createScope } from '@/state/scope'
import { eventually } from '@/testing/localDatabases'
import { usePracticeShop } from '@/testing/practiceShop'
import { itemDataSvc, startItemDataSvc } from '../itemDataSvc'
import type { ItemScreen } from '../itemScreen'
import { itemKitsDataSvc, startItemKitsDataSvc } from './itemKitsDataSvc'
import { ItemkitsCntrlr } from './ItemkitsCntrlr'
import { kitPicking } from './kitPicking'

usePracticeShop(() => {
  startItemDataSvc()
  startItemKitsDataSvc()
})

/**
 * Gives the controller an effect scope, as no component is there to provide one. Each call is a
 * new visit to the screen over the same rootState.
 */
const open = () => effectScope().run(() => ItemkitsCntrlr(createScope(rootState)))!
const item = (id: number) => itemDataSvc.getItemByItemId(id)!

beforeEach(() => {
  // Emptied in place, because the popup module holds this same array.
  openPopups.length = 0
  itemKitsDataSvc.reInItItemKitListStruct()
})

it('keeps the kit that is being put together while items are picked elsewhere', async () => {
  const kit = { itemkits_id: '', itemkitsname: 'Tea time', description: '' }
  await open().editKit(kit)
  // Item 1 is picked twice, which raises its quantity to 2 and adds no second line.
  for (const id of [1, 2, 1]) itemKitsDataSvc.addthisItem2ItemKit(item(id))
  // Stands for coming back from the Items screen: the draft is still set, so this scope opens the
  // form by itself.
  const scope = open()
  expect(scope.ItemKitStruct).toEqual(kit)
  expect(scope.lines.map(({ item_id, itemQuant }) => [item_id, itemQuant])).toEqual([
    [1, 2],
    [2, 1],
  ])
  const [, second] = scope.lines
  // This line has a quantity of 1, so reducing it removes it.
  itemKitsDataSvc.reduceMoreQuqntity(second!)
  expect(scope.lines).toHaveLength(1)

  // The controller does not wait for the form it reopens. Saving before it is in front would leave
  // it open, and the draft would not be cleared.
  await vi.waitUntil(() => topModal()?.scope === scope)
  await scope.saveItemKits(kit)
  expect(scope.itemKitSaveResultMsg).toBe('"Kit saved"')
  expect([scope.ItemKitStruct, scope.lines]).toEqual([undefined, []])
  await eventually(() => expect(scope.kits.map(({ item_kit }) => item_kit.name)).toContain('Tea time'))
})

it('changes a kit under its id, at the prices of today, and forgets a deleted one', async () => {
  const scope = open()
  const [pack] = scope.kits
  const stock = item(1).quantity
  await scope.showItemeKitditScreen(pack!)
  expect(scope.lines).toEqual([
    { item_id: 1, itemName: 'Paracetamol', itemPrice: 112, itemQuant: 2, OtgItem: false },
  ])
  // Raises the quantity from 2 to 3, so the stored price becomes 3 × 112 = 336.
  itemKitsDataSvc.addMoreQuqntity(scope.lines[0]!)
  await scope.saveItemKits(scope.ItemKitStruct!)
  await eventually(() =>
    expect(scope.kits[0]!.item_kit).toMatchObject({ item_kit_id: 3, itemKit_price: 336 }),
  )
  // Storing a kit takes nothing out of stock.
  expect(item(1).quantity).toBe(stock)

  // Not awaited yet: the deletion waits for the popup, which is answered on the next line.
  const deletion = scope.showconfirm(scope.kits[0]!)
  openPopups[0]!.close(true)
  await deletion
  await eventually(() => expect(scope.kits.map(({ item_kit_id }) => item_kit_id)).not.toContain(3))
})

it('asks about expired goods, and takes none whose price or unit is told at the till', async () => {
  // Picking calls nothing but showAlert on the screen, so this is enough of one.
  const screen = { showAlert: vi.fn() } as never as ItemScreen
  const { addItem2CartExpiryCheck } = kitPicking(screen)
  const batch = itemDataSvc.getBatchesByItemId(1)!.batches.find(({ quantity }) => quantity > 0)!
  const expiry = vi.spyOn(itemDataSvc, 'getBatchesByItemId')
  const expiringIn = (days: number) =>
    expiry.mockReturnValue({
      batches: [{ ...batch, expiry: new Date(Date.now() + days * 86_400_000).toISOString() }],
    } as never)

  // Goods that expire today are still good, so item 1 is added without a question.
  expiringIn(0)
  await addItem2CartExpiryCheck(item(1))
  expect(openPopups).toHaveLength(0)
  // Expired yesterday: the question comes, and the answer no adds nothing.
  expiringIn(-1)
  const asked = addItem2CartExpiryCheck(item(1))
  openPopups[0]!.close(false)
  await asked

  expiringIn(30)
  // Each change is laid over the item through its prototype, so the shared record of item 2 stays
  // as it is. Both variants are refused with an alert.
  for (const change of [{ bOTG: true }, { is_serialized: true }])
    await addItem2CartExpiryCheck(Object.assign(Object.create(item(2)), change))
  expiry.mockRestore()
  expect(screen.showAlert).toHaveBeenCalledTimes(2)
  // Of the four attempts only the first left a line.
  expect(Object.values(itemKitsDataSvc.itemKitListStruct())).toMatchObject([{ item_id: 1, itemQuant: 1 }])
})
