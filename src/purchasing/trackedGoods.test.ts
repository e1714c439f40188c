import { effectScope } from 'vue'
import { beforeEach, expect, it, vi } from 'vitest'
import { kassaroPouchSvc } from '@/connection/kassaroPouchSvc'
import { router } from '@/frame/navigation/navigation'
import { openPopups } from '@/frame/dialogs/popups'
import { itemDataSvc, startItemDataSvc } from '@/items/itemDataSvc'
import { startSupplierDataSvc } from '@/people/supplierDataSvc'
import { AppSettingDataSvc, startAppSettingDataSvc } from '@/settings/AppSettingDataSvc'
import { startSettingsDataSvc } from '@/settings/settingsDataSvc'
import { rootState } from '@/state/rootState'
import { createScope } from '@/state/scope'
import { usePracticeShop } from '@/testing/practiceShop'
import { ReceivingsCntrlr, type ReceivingsScope } from './ReceivingsCntrlr'

usePracticeShop(() => {
  startSettingsDataSvc()
  startAppSettingDataSvc()
  startItemDataSvc()
  startSupplierDataSvc()
}, 'retail')

vi.spyOn(router, 'push').mockResolvedValue(undefined)
let buying: ReceivingsScope

beforeEach(async () => {
  openPopups.length = 0
  rootState.currentState = 'app.receivings'
  buying = effectScope(true).run(() => ReceivingsCntrlr(createScope(rootState)))!
  await buying.cancelSale()
})

const itemNamed = (name: string) => itemDataSvc.searchItems(name, 'name')[0]!
const cart = () => buying.purchase.cart!

async function enterUnits(...serials: string[]) {
  const entry = buying.unitEntry!
  for (const serialnumber of serials) {
    const imeiNumbers = [1, 2].map((place) => `${place}${serialnumber.padStart(14, '0')}`)
    entry.imei_numbers = { serialnumber, imeiNumbers }
    await entry.imeiNumberValidateor()
  }
  expect(openPopups).toEqual([])
  await entry.finishUniqueNumbers()
  await buying.loadPurchase()
}

it('buys phones by their numbers, more of them, and takes a named one off again', async () => {
  buying.checkForUIDDatails(itemNamed('Feature phone'))
  // What else happens to the purchase meanwhile leaves the typed units alone.
  await buying.loadPurchase()
  await enterUnits('901', '902')
  expect(cart()).toMatchObject([{ quantity: 2 }])

  buying.handleIncementAndDecrement(cart()[0]!)
  expect(buying.unitEntry!.units).toEqual([])
  await enterUnits('903')
  expect(cart()).toMatchObject([{ quantity: 3 }])

  buying.handleDecrementCartItemQty(cart()[0]!)
  buying.uniqueDetailsOfRemovedItems.push(cart()[0]!.uniqueDetails[1]!)
  expect(buying.keptUnits.map(({ serialnumber }) => serialnumber)).toEqual(['901', '903'])
  buying.finishUnitRemoval()
  await buying.loadPurchase()
  expect(cart()[0]!.uniqueDetails.map(({ serialnumber }) => serialnumber)).toEqual(['901', '903'])

  // Ordinary goods that follow bring no units along.
  const fetched = vi.spyOn(globalThis, 'fetch')
  await buying.addItem2Cart(itemNamed('Basmati'))
  expect(JSON.parse(String(fetched.mock.calls[0]![1]!.body))).toMatchObject({ uniqueDetails: [] })
  fetched.mockRestore()
})

it('buys each size and colour on a line of its own', async () => {
  const shirt = itemNamed('Cotton T-shirt')
  buying.checkForUIDDatails(shirt)
  const [first, second] = buying.addedAttributes.map(({ id, values }) => [id, Object.keys(values)] as const)
  const choose = (place: number, price?: number) => {
    buying.newVal.values = { [first![0]]: first![1][place], [second![0]]: second![1][0] }
    if (price) buying.newVal.purchasePrice = price
  }
  expect(buying.canAddVariant).toBe(false)
  choose(0, 250)
  buying.addVariantToCart()
  expect(buying.newVal).toMatchObject({ values: {}, purchasePrice: 250, quantity: 1 })
  choose(1)
  buying.addVariantToCart()
  await buying.loadPurchase()
  expect(cart()).toMatchObject([{ purchasePrice: 250 }, { purchasePrice: 250, quantity: 1 }])
  expect(new Set(cart().map(({ skuName }) => skuName)).size).toBe(2)

  buying.handleIncementAndDecrement(cart()[1]!)
  await buying.loadPurchase()
  expect(cart().map(({ quantity }) => quantity)).toEqual([1, 2])
})

it('buys goods of which an attribute was deleted, by those that are left', async () => {
  const shirt = itemNamed('Cotton T-shirt')
  buying.openItemAttributeModal(shirt)
  const [gone, left] = buying.addedAttributes.map(({ id }) => id)
  await expect(AppSettingDataSvc.deleteVariant({ id: gone! })).rejects.toThrow('cannot be deleted')
  // Another server may let it go.
  const copy = kassaroPouchSvc.getThisLocalPouchDB('maindb')!
  await copy.write([{ ...(await copy.get<object>(`variant_${gone}`)), deleted: '1' }] as never)
  await vi.waitUntil(() => buying.addedAttributes.length === 1)
  const [value] = Object.keys(buying.addedAttributes[0]!.values)
  buying.newVal.values = { [left!]: value! }
  expect(buying.canAddVariant).toBe(true)
  buying.addVariantToCart()
  await buying.loadPurchase()
  expect(cart()).toMatchObject([{ item_id: shirt.item_id, attributeInfo: { [left!]: value } }])
})
