/*
 * Drives a retail till from typed or scanned text to the lines of the bill, and through the
 * questions asked on the way. Goods are made with createItem, then go in through scan, which
 * counts as typing, or through takeScan, which counts as a scanner. Popups are settled with
 * desk.answer, and desk.answered waits for calls that were started without await. Several tests
 * leave such calls open on purpose, to see that quick taps still hit the line that was meant.
 */
import { mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { defaultSettings } from '@/documents/defaultSettings'
import { amountText } from '@/frame/writing/moneyText'
import { modals } from '@/frame/dialogs/modals'
import { passingNotice } from '@/frame/dialogs/passingNotice'
import { openPopups } from '@/frame/dialogs/popups'
import { itemDataSvc } from '@/items/itemDataSvc'
import { newItemForm, type ItemForm } from '@/items/editor/itemForm'
import { newItemRequest } from '@/items/editor/itemRequests'
import { itemKitsDataSvc } from '@/items/kits/itemKitsDataSvc'
import { goodsCategories, goodsTile } from '@/items/kits/soldKits'
import CartTable from '@/screens/Common/CartTable.vue'
import { rootState } from '@/state/rootState'
import { useTill } from '@/testing/till'

const desk = useTill('retail')

async function createItem(fields: Partial<ItemForm>) {
  const form = newItemForm({}, { purchasePrice: 5, sellingPrice: 9, categoryId: 1, quantity: 50, ...fields })
  const { item_id } = await itemDataSvc.createItem(
    newItemRequest(form, rootState.restaurant ? 'restaurant' : 'retail'),
  )
  // Without this wait the lookup below could come before the new item is known here, and the tests
  // would get undefined.
  await itemDataSvc.arrivalOf(item_id!)
  return itemDataSvc.getItemByItemId(item_id!)!
}

async function scan(text: string) {
  // Counts as typed text, so a single match is sold even when the text is only part of a name.
  // takeScan would open the choice for such a guess.
  desk.till.addThisItem2Cart(text)
  await desk.answered()
}

it('knows registered numbers before labels of the shop, whose check digit is not read', async () => {
  // For an item_id of 12 this is 0001200000000: the id in five digits, then eight zeros. While no
  // item has that number, the id in it decides. Once Sauce is registered under it, the registered
  // number wins.
  const label = `${desk.one.item_id}`.padStart(5, '0') + '00000000'
  await scan(`${label}7`)
  expect(desk.lines()).toEqual([`1 ${desk.one.name}`])
  await createItem({ name: 'Sauce', item_number: label })
  await scan(label)
  expect(desk.lines()).toEqual([`1 ${desk.one.name}`, '1 Sauce'])
})

it('never takes one article for another because of a part of its number', async () => {
  await createItem({ name: 'Biscuits', item_number: '8901072002478' })
  // Shares 7200247 with the number of the biscuits but ends in 6 instead of 8. The only match is
  // therefore a guess, and the choice opens instead of a sale.
  desk.till.takeScan('72002476')
  await vi.waitUntil(() => modals.some(({ shown }) => shown))
  desk.till.closeSelectItem()
  // Begins with the same five digits as a label for this item would, yet must end in the question
  // about an unknown item. Answering false declines to create one.
  const foreign = `${desk.one.item_id}`.padStart(5, '0') + '00275287'
  desk.till.takeScan(foreign)
  expect(await desk.answer(false)).toContain('is not Available')
  expect(desk.lines()).toEqual([])
})

it('sells no ingredient in a restaurant, however it is named', async () => {
  rootState.restaurant = true
  try {
    const ingredient = {
      ItemType: 'Ingredient' as const,
      item_number: '8901072002999',
      uniqueItemCode: 'SD-1000',
    }
    await createItem({ name: 'Sour dough', ...ingredient })
    // The first text has a space, so it is no code and goes through the name search. That search
    // keeps unsaleable goods when it finds nothing else, which is why the refusal appears instead
    // of the offer to add an item.
    for (const text of ['sour do', ingredient.item_number, ingredient.uniqueItemCode]) {
      await scan(text)
      expect(await desk.answer(true)).toBe('Cannot sale  ingredient item')
    }
  } finally {
    // createItem reads this flag as well, so it must not outlast the test, even a failed one.
    delete rootState.restaurant
  }
  expect(desk.lines()).toEqual([])
})

it('offers a new item only to those who may add it', async () => {
  const { userEntitlements } = rootState
  rootState.userEntitlements = { ...userEntitlements, items: undefined }
  // A notice left from before would end the wait below at once.
  passingNotice.value = undefined
  try {
    desk.till.takeScan('777999888')
    await vi.waitUntil(() => passingNotice.value)
    expect([passingNotice.value!.text, openPopups]).toEqual([expect.stringContaining('777999888'), []])
  } finally {
    rootState.userEntitlements = userEntitlements
  }
})

it('asks on a phone, too, which item a scanned code means', async () => {
  for (const last of [1, 2]) await createItem({ name: `Soap ${last}`, item_number: `777123450${last}` })
  rootState.clientType = 'MobileApp'
  const pointer = vi.spyOn(window, 'matchMedia').mockReturnValue({ matches: false } as MediaQueryList)
  try {
    // The code is part of both soap numbers. On a phone the choice stays closed only when the
    // search field holds the same text, and a scan leaves none there.
    desk.till.takeScan('77712345')
    await vi.waitUntil(() => modals.some(({ shown }) => shown))
    desk.till.closeSelectItem()
  } finally {
    pointer.mockRestore()
    delete rootState.clientType
  }
})

it('sells the piece whose serial or IMEI number is scanned, once', async () => {
  const unit = { serialnumber: 'FP-77A', imeiNumbers: ['012345678901234'] }
  await createItem({
    name: 'Phone',
    item_number: '',
    is_serialized: true,
    imei: true,
    imeiCount: 1,
    quantity: 1,
    uniqueDetails: [unit],
  })
  await scan('012345678901234')
  expect(desk.till.sale.cart).toMatchObject([{ name: 'Phone', ...unit }])
  // The same piece by its other number and in lower case: it must still be recognised as the one
  // on the bill.
  await scan('fp-77a')
  expect(await desk.answer(true)).toBe('Serial Number/IMEI fp-77a already added to cart.')
  expect(desk.lines()).toEqual(['1 Phone'])

  // Taking the line off frees the piece, so its number can be sold again.
  await desk.till.DeleteItemFromCart(1)
  await scan('FP-77A')
  expect(desk.lines()).toEqual(['1 Phone'])

  const unlisted = { serialnumber: 'FP-78B', imeiNumbers: ['012345678901242'] }
  // The first piece is on the bill already and is refused; the second is not among the item's
  // uniqueDetails and is accepted. The popup is answered only after both calls.
  for (const typed of [unit, unlisted]) await desk.till.addNewUniqueItem(typed)
  expect(await desk.answer(true)).toBe('Item you are trying to add is already added')
  expect(desk.till.sale.cart).toMatchObject([unit, unlisted])
})

it('takes one piece off the bill with two quick taps, though the next one differs only in its IMEI number', async () => {
  const units = ['490154203237518', '490154203237526']
  await createItem({
    name: 'Tablet',
    item_number: '',
    imei: true,
    imeiCount: 1,
    quantity: 2,
    uniqueDetails: units.map((imei) => ({ serialnumber: '', imeiNumbers: [imei] })),
  })
  for (const imei of units) await scan(imei)
  for (let tap = 0; tap < 2; tap++) void desk.till.DeleteItemFromCart(1)
  await desk.answered()
  expect(desk.till.sale.cart).toMatchObject([{ imeiNumbers: [units[1]] }])
})

it('takes only what was just added off the bill when it gets no price', async () => {
  await scan(desk.one.item_number)
  rootState.mergedConfigurationsData = defaultSettings()
  rootState.mergedConfigurationsData.itemSettings.enableLowInventoryNotification = true
  // The 50 in stock lie below the reorder level of 99, so adding one brings the warning.
  await createItem({ name: 'Loose rope', bOTG: true, sellingPrice: 0, reorderLevel: 99 })
  for (const isKept of [false, true]) {
    await scan('Loose rope')
    expect(await desk.answer(isKept)).toContain('Stock Is Less Than')
    await desk.answered()
    expect(desk.till.OTGItem?.name).toBe(isKept ? 'Loose rope' : undefined)
    // After a refused warning the rope is gone and no price is being asked, so closing must leave
    // the other line alone. After an accepted one, closing takes the rope off.
    await desk.till.CloseInputOntheGoItemPrice()
    expect(desk.lines()).toEqual([`1 ${desk.one.name}`])
  }
})

it('asks again for a price that was not given before the page was loaded anew, for each piece', async () => {
  const rope = await createItem({ name: 'Loose string', bOTG: true, sellingPrice: 0, mrp: 80 })
  for (const item of [desk.one, rope, rope]) desk.till.addItem2CartExpiryCheck(item)
  await desk.answered()
  // A price of 0 that was typed is a decision: entering the till again must ask about the two
  // ropes, but not about this line.
  await desk.till.saveTyped(desk.till.sale.cart![0]!, { price: 0 })

  await desk.enter()
  // Counts the ropes that remain: each refusal takes off one piece, and the next is asked about in
  // turn.
  for (const left of [1, 0]) {
    expect(desk.till).toMatchObject({ OTGItem: { name: rope.name }, mrpOfaddedItem: 80 })
    await desk.till.CloseInputOntheGoItemPrice()
    expect(desk.lines()).toEqual([`1 ${desk.one.name}`, ...(left ? [`1 ${rope.name}`] : [])])
  }
  expect(desk.till.OTGItem).toBeUndefined()
})

it('asks for the price of each portion, and takes off the one that was meant', async () => {
  const cheese = await createItem({ name: 'Cheese by hand', bOTG: true, sellingPrice: 0 })
  for (const price of [30, 45]) {
    await scan(cheese.name)
    await desk.till.saveOTGItemPrice({ ...desk.till.OTGItem!, price })
  }
  const prices = () => desk.till.sale.cart!.map(({ price, quantity }) => [price, quantity])
  expect(prices()).toEqual([
    [30, 1],
    [45, 1],
  ])
  await desk.till.saveTyped(desk.till.sale.cart![0]!, { quantity: 3 })
  // Read after the change, so that the line handed over has quantity 3. One piece goes, leaving 2
  // at 30, and the portion at 45 stays as it is.
  const [first] = desk.till.sale.cart!
  await desk.till.removeitemFromCart(first!)
  expect(prices()).toEqual([
    [30, 2],
    [45, 1],
  ])
})

it('takes off only the portions that were meant with quick taps, though others are alike', async () => {
  const butter = await createItem({ name: 'Butter by hand', bOTG: true, sellingPrice: 0 })
  for (const price of [30, 45, 45, 60]) {
    await scan(butter.name)
    await desk.till.saveOTGItemPrice({ ...desk.till.OTGItem!, price })
  }
  for (const line of [1, 3, 3]) void desk.till.DeleteItemFromCart(line)
  await desk.answered()
  expect(desk.till.sale.cart!.map(({ price }) => price)).toEqual([45, 60])
})

it('leaves the portion chosen that was tapped while one like it above was going', async () => {
  const curd = await createItem({ name: 'Curd by hand', bOTG: true, sellingPrice: 0 })
  for (const price of [45, 45, 60]) {
    await scan(curd.name)
    await desk.till.saveOTGItemPrice({ ...desk.till.OTGItem!, price })
  }
  const table = mount(CartTable, { props: { lines: desk.till.sale.cart! } })
  void desk.till.DeleteItemFromCart(1)
  await table.findAll('.bill-line')[1]!.trigger('click')
  await desk.answered()
  await table.setProps({ lines: desk.till.sale.cart! })
  expect(table.get('.chosen').text()).toContain('45.00')
})

it('puts the price on the portion that was asked about, though a line above it goes meanwhile', async () => {
  const ghee = await createItem({ name: 'Ghee by hand', bOTG: true, sellingPrice: 0 })
  for (const text of [desk.one.item_number, ghee.name]) await scan(text)
  await desk.till.saveOTGItemPrice({ ...desk.till.OTGItem!, price: 30 })
  desk.till.addThisItem2Cart(ghee.name)
  void desk.till.DeleteItemFromCart(1)
  await desk.answered()
  await desk.till.saveOTGItemPrice({ ...desk.till.OTGItem!, price: 45 })
  expect(desk.till.sale.cart!.map(({ price }) => price)).toEqual([30, 45])
})

it('asks for no price of what is free on purpose', async () => {
  await scan(desk.one.item_number)
  await desk.till.saveTyped(desk.till.sale.cart![0]!, { price: 0 })
  // Only lines that are new or have changed in quantity or price are examined for a missing price.
  // The free line is still 1 at 0, so it is passed over.
  await scan(desk.other.item_number)
  expect(desk.till.OTGItem).toBeUndefined()
  // One more of it is asked about, and goes alone.
  await scan(desk.one.item_number)
  expect(desk.till.OTGItem?.name).toBe(desk.one.name)
  await desk.till.CloseInputOntheGoItemPrice()
  expect(desk.lines()).toEqual([`1 ${desk.one.name}`, `1 ${desk.other.name}`])
  expect(desk.till.OTGItem).toBeUndefined()
})

it('offers kits among the goods, and sells their items at the price that it showed', async () => {
  const { one, other, till } = desk
  const variants = [
    { quantity: 1, sellingPrice: 899 },
    { quantity: 5, sellingPrice: 949 },
  ] as ItemForm['variants']
  const shirt = await createItem({ name: 'Shirt', hasVariants: true, variants })
  // Naming an item again raises its quantity in the kit: one of the first, two of the second and
  // two shirts.
  for (const item of [one, other, other, shirt, shirt]) itemKitsDataSvc.addthisItem2ItemKit(item)
  await itemKitsDataSvc.saveItemKits({ itemkits_id: '', itemkitsname: 'Festive box', description: '' })
  await vi.waitUntil(() => itemKitsDataSvc.getAllItemKits().length)
  const category = goodsCategories.value.at(-1)!
  expect(category).toMatchObject({ name: 'ItemKits', count: 1 })
  till.showCategoryItems(category.id)
  const [kit] = till.shownItems
  // Two shirts are more than the single piece at 899, so both count at 949, which adds 1898 to the
  // price of the kit.
  const price = one.sellingPrice + 2 * other.sellingPrice + 2 * 949
  expect(goodsTile(kit!).price).toContain(amountText(price))
  expect(kit).toMatchObject({ item_kit: { itemKit_price: price } })
  // Part of the kit's name is enough, as it is the only match and counts as typed. The bill then
  // gets the items of the kit, not a line for the kit itself.
  await scan('festive')
  expect(desk.lines()).toEqual([`1 ${one.name}`, `2 ${other.name}`, '2 Shirt'])
  expect(till.sale.cart!.at(-1)!.price).toBe(949)
})
