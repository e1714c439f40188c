/*
 * Buys goods that take more than a quantity: units with serial numbers, variants by size and
 * colour, and batches with their own prices. A test finds or creates an item, puts it into the
 * cart through `buying`, and waits with `loadPurchase` until the change is mirrored. `buy` then
 * completes the purchase, and the item's record is awaited, because the new stock and prices reach
 * it some time after the receipt. Items and their prices stay in the shop between tests, while the
 * open purchase is cancelled before each.
 */
import { mount } from '@vue/test-utils'
import { defineComponent, effectScope, h } from 'vue'
import { beforeEach, expect, it, vi } from 'vitest'
import { kassaroPouchSvc } from '@/connection/kassaroPouchSvc'
import { router } from '@/frame/navigation/navigation'
import { provideScope } from '@/frame/navigation/screen'
import { openPopups } from '@/frame/dialogs/popups'
import { itemDataSvc, startItemDataSvc } from '@/items/itemDataSvc'
import { startSupplierDataSvc } from '@/people/supplierDataSvc'
import AddBatch from '@/screens/Receivings/addBatch.vue'
import { AppSettingDataSvc, startAppSettingDataSvc } from '@/settings/AppSettingDataSvc'
import { startSettingsDataSvc } from '@/settings/settingsDataSvc'
import { rootState } from '@/state/rootState'
import { createScope } from '@/state/scope'
import { usePracticeShop } from '@/testing/practiceShop'
import { priceFields } from './ownPrices'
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

/**
 * Searches anew at each call, so a wait sees the record as it is by then. A new item has no match
 * until it has arrived, which is why the waits use `?.` in spite of the `!`.
 */
const itemNamed = (name: string) => itemDataSvc.searchItems(name, 'name')[0]!
const cart = () => buying.purchase.cart!

/**
 * Pays what is due in cash and completes without the question that `confirmCompleteReceive` would
 * ask. The number is read while the receipt is still open, since closing it and the invoice ends
 * the purchase.
 */
async function buy() {
  await buying.loadPurchase()
  buying.addPayment('Cash', buying.purchase.amountDue!)
  await buying.loadPurchase()
  buying.completeReceive()
  await vi.waitUntil(() => buying.showReceipt)
  const { receiving_id } = buying.purchase
  buying.closeReceipt()
  buying.closeInvoice()
  return receiving_id
}

async function enterUnits(...serials: string[]) {
  const entry = buying.unitEntry!
  for (const serialnumber of serials) {
    // Two numbers of 15 digits, the length of an IMEI: `901` gives `100000000000901` and
    // `200000000000901`. The leading digit keeps them apart.
    const imeiNumbers = [1, 2].map((place) => `${place}${serialnumber.padStart(14, '0')}`)
    entry.imei_numbers = { serialnumber, imeiNumbers }
    await entry.imeiNumberValidateor()
  }
  // A popup here would mean that one of the units was refused.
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

  // One more phone needs its own number, so the plus sign opens an empty entry and the quantity
  // stays at 2 until `903` is entered.
  buying.handleIncementAndDecrement(cart()[0]!)
  expect(buying.unitEntry!.units).toEqual([])
  await enterUnits('903')
  expect(cart()).toMatchObject([{ quantity: 3 }])

  buying.handleDecrementCartItemQty(cart()[0]!)
  // The unit at index 1 is `902`. It is marked first and leaves the cart when the removal is
  // finished; until then `keptUnits` tells what would remain.
  buying.uniqueDetailsOfRemovedItems.push(cart()[0]!.uniqueDetails[1]!)
  expect(buying.keptUnits.map(({ serialnumber }) => serialnumber)).toEqual(['901', '903'])
  buying.finishUnitRemoval()
  await buying.loadPurchase()
  expect(cart()[0]!.uniqueDetails.map(({ serialnumber }) => serialnumber)).toEqual(['901', '903'])

  // Ordinary goods that follow bring no units along.
  const fetched = vi.spyOn(globalThis, 'fetch')
  await buying.addItem2Cart(itemNamed('Basmati'))
  // Looks into the first request, the addition itself: units entered for the phones must not be
  // sent with the rice.
  expect(JSON.parse(String(fetched.mock.calls[0]![1]!.body))).toMatchObject({ uniqueDetails: [] })
  fetched.mockRestore()
})

it('buys each size and colour on a line of its own', async () => {
  const shirt = itemNamed('Cotton T-shirt')
  buying.checkForUIDDatails(shirt)
  // Pairs the id of each attribute with the keys of its values, from which `choose` picks.
  const [first, second] = buying.addedAttributes.map(({ id, values }) => [id, Object.keys(values)] as const)
  // Varies the first attribute and keeps the second at its first value. Without a price the form
  // keeps the one it has.
  const choose = (place: number, price?: number) => {
    buying.newVal.values = { [first![0]]: first![1][place], [second![0]]: second![1][0] }
    if (price) buying.newVal.purchasePrice = price
  }
  expect(buying.canAddVariant).toBe(false)
  choose(0, 250)
  buying.addVariantToCart()
  // After an addition the choice is emptied and the price stays, so the second shirt is bought at
  // 250 without typing it again.
  expect(buying.newVal).toMatchObject({ values: {}, purchasePrice: 250, quantity: 1 })
  choose(1)
  buying.addVariantToCart()
  await buying.loadPurchase()
  expect(cart()).toMatchObject([{ purchasePrice: 250 }, { purchasePrice: 250, quantity: 1 }])
  expect(new Set(cart().map(({ skuName }) => skuName)).size).toBe(2)

  // Both lines are the same item, so the one that was tapped has to be told apart by its variant:
  // the quantities become 1 and 2.
  buying.handleIncementAndDecrement(cart()[1]!)
  await buying.loadPurchase()
  expect(cart().map(({ quantity }) => quantity)).toEqual([1, 2])
})

it('buys each variant at its own prices, unless others are typed for it', async () => {
  const shirt = itemNamed('Cotton T-shirt')
  // Returns the price that the form offers right after the choice, before anything is typed.
  const choose = (size: string, colour: string) => {
    buying.newVal.values = { 1: size, 2: colour }
    return buying.newVal.sellingPrice
  }
  // A key lists attribute and value in turn: `1_2_2_1` is value 2 of attribute 1 with value 1 of
  // attribute 2. The two keys are thus the sizes 1 and 2 in the same colour.
  const sellingPrices = () =>
    ['1_1_2_1', '1_2_2_1'].map(
      (key) =>
        itemNamed(shirt.name).stockLines.batches.find(({ stockKey }) => stockKey === key)!.sellingPrice,
    )
  buying.openItemAttributeModal(shirt)
  choose('1', '1')
  buying.newVal.sellingPrice = 499
  buying.addVariantToCart()
  // The typed 499 stays after the addition. Size 2 in colour 1 still shows its own 399, whereas
  // colour 2 has no price yet and takes the one typed last.
  expect([buying.newVal.sellingPrice, choose('2', '1'), choose('2', '2')]).toEqual([499, 399, 499])
  choose('2', '1')
  buying.addVariantToCart()
  await buy()
  await vi.waitUntil(() => itemNamed(shirt.name).sellingPrice === 499)
  expect(sellingPrices()).toEqual([499, 399])

  // The price of the item, typed for a variant that has another one.
  buying.openItemAttributeModal(itemNamed(shirt.name))
  expect(choose('2', '1')).toBe(399)
  // 499 is by now the item's own price, but it differs from the 399 shown for this variant and so
  // has to count as typed for it.
  buying.newVal.sellingPrice = 499
  buying.addVariantToCart()
  await buy()
  await vi.waitUntil(() => sellingPrices()[1] === 499)
})

it.each([
  ['batchId', ['B1', 'B2'], 'B3'],
  ['expiry', ['2091-01-31T00:00:00.000Z', '2092-01-31T00:00:00.000Z'], '2093-01-31T00:00:00.000Z'],
] as const)('buys a variant at the price of the typed %s, or the last one', async (field, values, fresh) => {
  const { attributes, categoryId } = itemNamed('Cotton T-shirt')
  const variant = { attributeInfo: { 1: '1', 2: '1' }, purchasePrice: 100, mrp: 300, quantity: 3 }
  // The same variant twice, told apart by batch or by expiry date, at 200 and 201; the item itself
  // sells at 150.
  const initialStock = values.map((value, at) => ({ ...variant, [field]: value, sellingPrice: 200 + at }))
  const has = { hasVariants: true, hasBatchNumber: field === 'batchId', hasExpiryDate: field === 'expiry' }
  const item = { name: field, categoryId, attributes, sellingPrice: 150, mrp: 300, ...has, initialStock }
  await itemDataSvc.createItem(item as never)
  await vi.waitUntil(() => itemNamed(field)?.stockLines.batches.length)
  buying.openItemAttributeModal(itemNamed(field))
  buying.newVal.values = { 1: '1', 2: '1' }
  const offered = [...values, fresh].map((value) => {
    buying.newVal[field] = value
    return buying.newVal.sellingPrice
  })
  // A known batch or date brings its own price. The unknown third value takes the 201 of the last
  // one, not the 150 of the item.
  expect(offered).toEqual([200, 201, 201])
  buying.addVariantToCart()
  await buy()
  await vi.waitUntil(() => itemNamed(field).stockLines.batches.length === 3)
  const { sellingPrice, stockLines } = itemNamed(field)
  // The purchase adds a third batch at 201 and leaves the price of the item at 150.
  expect([sellingPrice, stockLines.batches.at(-1)!.sellingPrice]).toEqual([150, 201])
})

it.each([
  ['nothing is typed', [undefined], 200],
  ['that of the item is typed', [201], 201],
  ['another one is typed and taken back', [150, 200], 200],
])('sells a batch that comes again at the price in its form: %s', async (name, typed, price) => {
  const { categoryId } = itemNamed('Cotton T-shirt')
  const prices = { purchasePrice: 100, mrp: 300, sellingPrice: 201 }
  const batch = { ...prices, quantity: 3 }
  // `B1` sells at 200 and `B2` at the item's 201, so the price found at the end tells which of
  // them was used.
  const initialStock = [
    { ...batch, batchId: 'B1', sellingPrice: 200 },
    { ...batch, batchId: 'B2' },
  ]
  await itemDataSvc.createItem({ name, categoryId, ...prices, hasBatchNumber: true, initialStock } as never)
  await vi.waitUntil(() => itemNamed(name)?.stockLines.batches.length)
  await buying.addItem2Cart(itemNamed(name))
  // The real form is mounted on this screen's scope, as the price shown depends on how its fields
  // react to one another.
  const shownForm = defineComponent(() => {
    provideScope(buying)
    return () => h(AddBatch)
  })
  // One opening of the form per entry. In the third case the 150 is submitted first and corrected
  // to 200 in a second opening.
  for (const amount of typed) {
    buying.EditBatch(cart()[0]!)
    const form = mount(shownForm)
    const field = (text: string) =>
      form
        .findAll('label')
        .find((label) => label.text().startsWith(text))!
        .get('input')
    // The batch goes in first, because it decides which price the form suggests; a price typed
    // afterwards replaces that.
    await field('Batch ID').setValue('B1')
    if (amount) await field('Selling Price').setValue(amount)
    expect(field('Selling Price').element.value).toBe(String(amount ?? price))
    await form.get('form').trigger('submit')
    form.unmount()
    await buying.loadPurchase()
  }
  await buy()
  // 3 and 3 in stock and 1 bought make 7.
  await vi.waitUntil(() => itemNamed(name).quantity === 7)
  const { sellingPrice, stockLines } = itemNamed(name)
  expect([sellingPrice, stockLines.batches[0]!.sellingPrice]).toEqual([201, price])
})

it('offers a new variant at the price that was typed last, not at that of the variant before', async () => {
  const { attributes, categoryId } = itemNamed('Cotton T-shirt')
  const prices = { purchasePrice: 50, mrp: 500, sellingPrice: 399 }
  const small = { ...prices, attributeInfo: { 1: '1', 2: '1' }, quantity: 3 }
  // One variant in two batches: `B0` at 99 and `B1` at 199, beside the item's price of 399.
  const initialStock = [99, 199].map((sellingPrice, at) => ({ ...small, sellingPrice, batchId: `B${at}` }))
  const has = { hasVariants: true, hasBatchNumber: true }
  const item = { name: 'Reduced', categoryId, attributes, ...prices, ...has, initialStock }
  await itemDataSvc.createItem(item as never)
  await vi.waitUntil(() => itemNamed('Reduced')?.stockLines.batches.length)
  buying.openItemAttributeModal(itemNamed('Reduced'))
  // The columns are size, batch, price offered and price typed. Size 1 has stock, so `B0` gives 99
  // and the new `B2` follows the last batch with 199. Size 3 is new and starts at the item's 399,
  // not at the 199 before it. After 250 is typed for size 2, its further batches and the new size
  // 4 are offered 250, while `B0` keeps 99 and size 3 the 399 it is already in the cart with.
  for (const [size, batchId, offered, typed] of [
    ['1', 'B0', 99],
    ['1', 'B2', 199],
    ['3', 'B2', 399],
    ['2', 'B2', 399, 250],
    ['2', 'B2', 250],
    ['2', 'B3', 250],
    ['1', 'B0', 99],
    ['3', 'B2', 399],
    ['4', 'B2', 250],
  ] as const) {
    Object.assign(buying.newVal, { values: { 1: size, 2: '1' }, batchId })
    // The second argument names the row when the comparison fails.
    expect(buying.newVal.sellingPrice, `${size} ${batchId}`).toBe(offered)
    if (typed) buying.newVal.sellingPrice = typed
    buying.addVariantToCart()
    await buying.loadPurchase()
  }
  // What comes after free goods is paid.
  Object.assign(buying.newVal, { values: { 1: '1', 2: '1' }, batchId: 'B2', purchasePrice: 0 })
  buying.addVariantToCart()
  // The price of 0 is not carried on; the form returns to the item's 50.
  expect(buying.newVal.purchasePrice).toBe(50)
})

it('offers a new variant once more at the price that its item was given meanwhile', async () => {
  const { attributes, categoryId } = itemNamed('Cotton T-shirt')
  const prices = { purchasePrice: 50, mrp: 500, sellingPrice: 399 }
  const item = { name: 'Raised', categoryId, attributes, ...prices, hasVariants: true, hasBatchNumber: true }
  await itemDataSvc.createItem(item as never)
  const { item_id } = await vi.waitUntil(() => itemNamed('Raised'))
  // The first round buys at the unchanged 399, which leaves a line of the variant in the cart. The
  // second raises the item to 450, and as nobody typed the 399, the new price has to be offered.
  for (const [batchId, sellingPrice] of [
    ['N1', 399],
    ['N2', 450],
  ] as const) {
    await itemDataSvc.updateItem({ ...item, item_id, isUpdate: true, sellingPrice } as never)
    await vi.waitUntil(() => itemNamed('Raised').sellingPrice === sellingPrice)
    buying.openItemAttributeModal(itemNamed('Raised'))
    Object.assign(buying.newVal, { values: { 1: '3', 2: '1' }, batchId })
    expect(buying.newVal.sellingPrice).toBe(sellingPrice)
    buying.addVariantToCart()
    await buying.loadPurchase()
  }
})

it('shows a typed price again, also before it is answered', async () => {
  await buying.addItem2Cart(itemNamed('Basmati'))
  const [line] = cart()
  buying.EditBatch(line!)
  // Changes the shown line itself, so the first check reads 250 before any reply. The second one
  // reads the line that the server sent back.
  buying.recvItemEdit(Object.assign(line!, { sellingPrice: 250 }))
  expect(priceFields(line!).sellingPrice).toBe(250)
  await buying.loadPurchase()
  expect(priceFields(cart()[0]!).sellingPrice).toBe(250)
})

it('takes no price for typed that came from a mistyped batch, or that the item had before', async () => {
  const { categoryId } = itemNamed('Cotton T-shirt')
  const prices = { purchasePrice: 50, mrp: 500, sellingPrice: 201 }
  const initialStock = [{ ...prices, batchId: 'B1', sellingPrice: 180, quantity: 3 }]
  const item = { name: 'Corrected', categoryId, ...prices, hasBatchNumber: true, initialStock }
  const known = () => itemNamed('Corrected')
  await itemDataSvc.createItem(item as never)
  await vi.waitUntil(() => known()?.stockLines.batches.length)
  /** As the batch form does. */
  async function correct(line: number, batchId: string) {
    const opened = cart()[line]!
    buying.EditBatch(opened)
    // Read before the batch is changed: the form submits the price it showed on opening along with
    // the new batch, though nobody typed that price.
    const shown = priceFields(opened)
    buying.recvItemEdit(Object.assign(opened, { batchId }, shown))
    await buying.loadPurchase()
  }
  await buying.addItem2Cart(known())
  await correct(0, 'B2')
  await itemDataSvc.updateItem({
    ...item,
    item_id: known().item_id,
    isUpdate: true,
    sellingPrice: 210,
  } as never)
  await vi.waitUntil(() => known().sellingPrice === 210)
  // The line moves from the unknown `B2` to `B1`, which sells at 180. The 201 submitted with it is
  // what the item cost before it was raised to 210, and must not reach the batch.
  await correct(0, 'B1')
  const receiving_id = await buy()

  Object.assign(rootState, { editSales: true, receiving_id })
  await buying.loadPurchase()
  await buying.addItem2Cart(known())
  // The second line is first given `B1`, which shows 180, and then corrected to `B3`. That 180
  // came from the mistaken batch, so `B3` has to sell at the item's 210.
  for (const batchId of ['B1', 'B3']) await correct(1, batchId)
  await buy()
  await vi.waitUntil(() => known().stockLines.batches.length === 2)
  // The item's price, then `B1`, then `B3`.
  expect([known().sellingPrice, ...known().stockLines.batches.map((batch) => batch.sellingPrice)]).toEqual([
    210, 180, 210,
  ])
})

it('buys goods of which an attribute was deleted, by those that are left', async () => {
  const shirt = itemNamed('Cotton T-shirt')
  buying.openItemAttributeModal(shirt)
  const [gone, left] = buying.addedAttributes.map(({ id }) => id)
  // The practice server refuses to delete an attribute that is in use.
  await expect(AppSettingDataSvc.deleteVariant({ id: gone! })).rejects.toThrow('cannot be deleted')
  // Another server may let it go.
  const copy = kassaroPouchSvc.getThisLocalPouchDB('maindb')!
  // Written straight into the local copy of the data, the way a deletion made elsewhere would
  // arrive; the rest of the document is kept.
  await copy.write([{ ...(await copy.get<object>(`variant_${gone}`)), deleted: '1' }] as never)
  // The open form follows the change, so the deleted attribute disappears from it without opening
  // it again.
  await vi.waitUntil(() => buying.addedAttributes.length === 1)
  const [value] = Object.keys(buying.addedAttributes[0]!.values)
  buying.newVal.values = { [left!]: value! }
  // A value for the remaining attribute is enough; were the deleted one still asked for, the
  // variant could not be added.
  expect(buying.canAddVariant).toBe(true)
  buying.addVariantToCart()
  await buying.loadPurchase()
  expect(cart()).toMatchObject([{ item_id: shirt.item_id, attributeInfo: { [left!]: value } }])
})
