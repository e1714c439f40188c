// @vitest-environment node
import { expect, it } from 'vitest'
import type { Item } from '@/documents/item'
import type { SaleState } from '@/documents/openSale'
import type { Inventory } from '@/documents/stock'
import { openTestShop, storedDocument, visitor } from './testing'
import { useTestShop } from './useTestShop'

/**
 * The tests here use this one shop, except for two that open a shop of their own. They therefore
 * look items up by the id a creation returned, or compare with a count taken before, and do not
 * rely on fixed ids.
 */
const { shop, admin } = useTestShop({ appType: 'retail' })

const read = <T>(id: string) => storedDocument<T>(shop, 'maindb', id)

interface Reply {
  success?: string
  item_id: number
  message?: string
}
/**
 * Resolves with the body of a refused creation too, so a test can check the message without
 * catching anything.
 */
const create = async (item: object) => (await admin.call<Reply>('POST', 'items/create', { item })).body
const update = async (item: object) => (await admin.call<Reply>('PUT', 'items/update', { item })).body

/**
 * Sent the way a form might send it: numbers as text, empty strings for a flag and a type, a tax
 * 999 that is not kept, and a quantity of 77 that contradicts the 5 in stock. The tests spread it
 * and override what they need.
 */
const soap = {
  name: 'Soap',
  item_number: '123',
  categoryId: 1,
  ItemType: '',
  purchasePrice: '80',
  sellingPrice: 100,
  purchaseTaxes: [1, 999],
  is_serialized: '',
  item_id: 1,
  quantity: 77,
  initialStock: [{ batchId: 'B1', quantity: '5', expiry: null, purchasePrice: 80 }],
}

it('stores a new item in its own types, with its stock, and tells of its twin', async () => {
  const { item_id, success } = await create(soap)
  expect(success).toBe('Item saved')
  const { info, batches } = await read<Item>(`item_${item_id}`)
  expect(info).toMatchObject({
    ItemType: 'Normal',
    category: 'Staples',
    purchasePrice: 80,
    purchaseTaxes: [1],
  })
  expect(info).toMatchObject({ is_serialized: false, imeiCount: 0, unitsInfo: { 1: { purchasePrice: 80 } } })
  // The quantity comes from the stock line, '5' turned into 5, and not from the 77 beside it. The
  // batchId B1 is not kept for this item.
  expect(Object.values(batches)).toMatchObject([{ batchId: 'XXXX-99-ZZ', quantity: 5 }])
  // A null expiry is left out altogether, not stored as null.
  expect(Object.values(batches)[0]).not.toHaveProperty('expiry')
  const inventory = await read<Inventory>(`inventory_${item_id}`)
  // The inventory counts stock under the same key that the item uses for the batch.
  expect(inventory).toMatchObject({ quantity: 5, stock: { [Object.keys(batches)[0]!]: { quantity: 5 } } })

  expect(await create(soap)).toMatchObject({ itemExists: true, item_id })
  // The same name with another item_number is no twin, so this one is saved.
  expect(await create({ ...soap, item_number: '124' })).toMatchObject({ success })
})

it('keeps two lines of one variant apart, and finds both by its values', async () => {
  const line = { attributeInfo: { 7: '1', 2: '5' }, skuName: 'L/Red', quantity: 2 }
  const { item_id } = await create({ ...soap, name: 'Shirt', hasVariants: true, initialStock: [line, line] })
  const { batches } = await read<Item>(`item_${item_id}`)
  // The key joins each attribute with its value, in ascending order of attribute: { 7: '1', 2: '5'
  // } gives 2_5_7_1. A second line with the same values gets a numeric suffix, so it neither
  // overwrites the first nor merges with it, and the total is 2 + 2 = 4.
  expect(Object.keys(batches)).toEqual(['2_5_7_1', expect.stringMatching(/^2_5_7_1_\d+$/)])
  expect((await read<Inventory>(`inventory_${item_id}`)).quantity).toBe(4)
})

it('changes what the form brings, and never the stock', async () => {
  const { item_id } = await create({ ...soap, name: 'Rice', uniqueItemCode: 'R1' })
  // The quantity of 900, and hasVariants below, must have no effect on an existing item. The
  // reorderLevel ends up in the inventory document, not in the item.
  const change = { item_id, isUpdate: true, sellingPrice: 110, discountId: 1, quantity: 900, reorderLevel: 3 }
  await update({ ...change, hasVariants: true, batch: { manufactureDate: '2026-01-01T00:00:00.000Z' } })
  const { info, batches } = await read<Item>(`item_${item_id}`)
  expect(info).toMatchObject({ name: 'Rice', sellingPrice: 110, hasVariants: false })
  expect(Object.values(batches)).toMatchObject([
    { sellingPrice: 110, discountId: 1, quantity: 5, manufactureDate: '2026-01-01T00:00:00.000Z' },
  ])
  expect(await read(`inventory_${item_id}`)).toMatchObject({ quantity: 5, info: { reorderLevel: 3 } })
  // Makes sure that Soap exists, whether it is saved now or answered as a twin. Rice has the same
  // item_number, so taking the name Soap makes the two collide.
  await create(soap)
  expect(await update({ item_id, name: 'Soap' })).toMatchObject({ itemExists: true })
})

it('remembers how much tax an inclusive cost holds, whatever the rate becomes', async () => {
  const { item_id } = await create({
    ...soap,
    name: 'Oil',
    purchasePrice: 118,
    bPPTaxInclusive: true,
    purchaseTaxes: [2],
    initialStock: [{ quantity: 5 }],
  })
  const setTax = (percent: number) =>
    admin.call('PUT', 'globalConfigs/updateTax', { id: 2, name: 'GST', percent })
  // Cancels the current sale first, so that the first line of the cart is the item just added.
  const cost = async () => {
    await admin.call('POST', 'sales/cancel_saleRestApi')
    const { body } = await admin.call<SaleState>('POST', 'sales/additemRestApi', { item: item_id })
    return body.cart[0]!.purchasePrice
  }
  await setTax(28)
  // The 118 was entered with 18 of tax in it, so the cost stays 100 after the rate moves to 28.
  // Working it out afresh would give 118 / 1.28, about 92.
  expect(await cost()).toBeCloseTo(100)
  await update({ item_id, purchasePrice: 256 })
  await setTax(18)
  // The new price was entered at 28 percent: 256 / 1.28 = 200. It keeps that tax when the rate
  // falls to 18, where a fresh calculation would give about 217.
  expect(await cost()).toBeCloseTo(200)
})

it('gives a new selling price, and nothing else, to all stock of goods that expire at different times', async () => {
  const old = { quantity: 5, purchasePrice: 20, sellingPrice: 25, mrp: 30, expiry: '2091-01-31' }
  const fresh = { quantity: 5, purchasePrice: 22, sellingPrice: 26, mrp: 33, expiry: '2092-01-31' }
  const milk = { ...soap, ...fresh, name: 'Milk', hasExpiryDate: true, initialStock: [old, fresh] }
  const { item_id } = await create(milk)
  await update({ item_id, isUpdate: true, sellingPrice: 27, purchasePrice: 23 })
  const { batches } = await read<Item>(`item_${item_id}`)
  // Both batches take the selling price of 27. The purchase price of 23 reaches neither of them:
  // each keeps what was paid for it, 20 and 22, and its own mrp.
  expect(Object.values(batches)).toMatchObject([
    { purchasePrice: 20, sellingPrice: 27, mrp: 30 },
    { purchasePrice: 22, sellingPrice: 27, mrp: 33 },
  ])
})

it.each([
  ['no name', { name: ' ' }, 'Please enter the name of the item'],
  ['no category', { categoryId: 999 }, 'Please choose a category'],
  ['a price below zero', { mrp: -1 }, 'Please enter positive numbers'],
  ["another item's code", { uniqueItemCode: 'R1' }, 'Item code is already used'],
])('refuses %s', async (_, wrong, message) => {
  // Needed by the last row, where R1 must already belong to another item. The answer does not
  // matter.
  await create({ ...soap, uniqueItemCode: 'R1' })
  expect(await create({ ...soap, name: 'New', ...wrong })).toMatchObject({ message })
})

it('corrects the tax in what was entered by hand together with the tax of the item', async () => {
  const { item_id } = await create({ ...soap, name: 'Ghee', purchaseTaxes: [], bPPTaxInclusive: true })
  const taxInPrice = async () => Object.values((await read<Item>(`item_${item_id}`)).batches)[0]!.includedTax
  expect(await taxInPrice()).toBe(0)
  // No price is sent, only the tax: the included tax of the existing batch has to be worked out
  // again from the stored price.
  await update({ item_id, purchaseTaxes: [1] })
  expect(await taxInPrice()).toBeGreaterThan(0)
})

it('marks a deleted item and its inventory, and lets another one take its name', async () => {
  const { item_id } = await create({ ...soap, name: 'Tea' })
  await admin.call('DELETE', 'items/delete', { item: { item_id } })
  for (const id of [`item_${item_id}`, `inventory_${item_id}`]) expect((await read(id)).deleted).toBe('1')
  // The name and item_number equal those of the deleted item, which would count as a twin if it
  // were still looked at.
  expect(await create({ ...soap, name: 'Tea' })).toMatchObject({ success: 'Item saved' })
  expect((await admin.call('DELETE', 'items/delete', { item: { item_id } })).status).toBe(400)
})

it('fills an empty pharmacy from a file, with the batches that are in stock', async () => {
  const pharmacy = await openTestShop({ empty: true })
  const owner = visitor(pharmacy)
  await owner.logIn('admin')
  const row = { category: 'Tablets', sellingPrice: '30', quantity: '50' }
  const batch = { batchId: 'D1', expiry: '2028-01-31' }
  const send = async (...data: object[]) =>
    (await owner.call<Reply>('POST', 'items/import', { data })).body.message
  // Rows are counted as in a spreadsheet whose first row holds the headings, so the first item is
  // row 2.
  expect(await send({ ...row, name: 'Dolo' })).toBe('Row 2: Please enter the batchId of what is in stock')
  // Mint has no quantity and so needs no batchId. Dolo is accepted and Tablets is still new,
  // because the refused attempt before stored nothing.
  expect(await send({ ...row, ...batch, name: 'Dolo' }, { category: 'Sweets', name: 'Mint' })).toBe(
    '2 items imported. New categories: Tablets, Sweets',
  )
  const { batches } = await storedDocument<Item>(pharmacy, 'maindb', 'item_1')
  // The expiry is stored as the start of that day at five and a half hours ahead of UTC, hence the
  // evening of the 30th.
  expect(Object.values(batches)).toMatchObject([
    { batchId: 'D1', sellingPrice: 30, expiry: '2028-01-30T18:30:00.000Z' },
  ])
  const withoutStock = await storedDocument<Item>(pharmacy, 'maindb', 'item_2')
  expect(withoutStock.info).toMatchObject({ name: 'Mint', hasExpiryDate: true })
  expect(await send({ category: 'Sweets', name: 'Mint' })).toBe('Row 2: Mint exists already')
  await pharmacy.close()
})

it('imports what it exports, whole or not at all', async () => {
  const template = (await admin.call<string>('GET', 'items/excel')).body.trim().split(',')
  const rows = async () =>
    (await admin.call<{ items: Record<string, unknown>[] }>('PUT', 'items/export')).body.items
  const before = await rows()
  // The template has the columns of the export without item_id, and a quantity at the end that the
  // export does not carry.
  expect([...Object.keys(before[0]!), 'quantity']).toEqual(['item_id', ...template])

  const row = (name: string, category = 'Spices') => ({
    name,
    category,
    item_number: '',
    sellingPrice: '12.5',
  })
  const imported = async (...data: object[]) =>
    (await admin.call<Reply>('POST', 'items/import', { data })).body.message
  expect(await imported(row('Cloves'), row('Mace', ' '))).toBe('Row 3: Please enter a category')
  // A twin is also found within the same file. That row 3 is named, not row 2, shows that Cloves
  // was not kept from the refused import before.
  expect(await imported(row('Cloves'), row('Cloves'))).toBe('Row 3: Cloves exists already')
  expect(await imported({ ...row('Cloves'), mrp: '1,200' })).toBe('Row 2: mrp is not a number: 1,200')
  expect(await imported(row('Cloves'), { ...row('Mace'), item_number: '8.9101E+12' })).toBe(
    'Row 3: item_number 8.9101E+12 was shortened by the spreadsheet. Format the column as text',
  )
  expect(await rows()).toHaveLength(before.length)
  // A comma before two digits is read as a decimal point, so '12,50' becomes 12.5, whereas '1,200'
  // above is refused as ambiguous.
  const mace = { ...row('Mace', 'Seeds'), sellingPrice: '12,50', quantity: '7', colour: 'brown' }
  // Categories are matched without regard to case: 'spices' joins Spices, and 'seeds' joins the
  // Seeds that the row before it brings in. An unknown column is reported and does not stop the
  // import.
  expect(await imported(row('Cloves', 'spices'), mace, row('Dill', 'seeds'))).toBe(
    '3 items imported. New categories: Seeds. Left out: colour',
  )
  const stored = new Map((await rows()).map((item) => [item.name, item]))
  const categories = ['Cloves', 'Mace', 'Dill'].map((name) => stored.get(name)?.category)
  expect(categories).toEqual(['Spices', 'Seeds', 'Seeds'])
  const { item_id: id } = stored.get('Mace')!
  expect(await read(`inventory_${id}`)).toMatchObject({ quantity: 7 })
  // What the till asks for is that of the stock line.
  const { batches } = await storedDocument<Item>(shop, 'maindb', `item_${id}`)
  expect(Object.values(batches)).toMatchObject([{ sellingPrice: 12.5 }])
})

it('takes the menu of a restaurant for dishes, unless it says otherwise', async () => {
  const restaurant = await openTestShop({ appType: 'restaurant', empty: true })
  const owner = visitor(restaurant)
  await owner.logIn('admin')
  const { body: settings } = await owner.call('GET', 'applicationSettings/getApplicationSettings')
  const tax = { ...(settings.tax as object), itemPricesIncludesTax: true }
  await owner.call('PUT', 'applicationSettings/updateApplicationSettings', { ...settings, tax })
  const send = async (...data: object[]) =>
    (await owner.call<Reply>('POST', 'items/import', { data })).body.message
  const row = { category: 'Drinks', sellingPrice: '30' }
  expect(await send({ ...row, name: 'Chai', ItemType: 'Dish' })).toBe(
    'Row 2: ItemType "Dish" is none of Prepared, Ingredient, Normal, Liquor',
  )
  // Without an ItemType the row becomes Prepared. 'normal ' is accepted despite its case and
  // trailing space.
  await send({ ...row, name: 'Chai' }, { ...row, name: 'Soda', ItemType: 'normal ' })
  const infoOf = async (id: number) => (await storedDocument<Item>(restaurant, 'maindb', `item_${id}`)).info
  const sold = { issellable: true, bSPTaxInclusive: true }
  expect(await infoOf(1)).toMatchObject({ ItemType: 'Prepared', isprepared: true, isbought: false, ...sold })
  expect(await infoOf(2)).toMatchObject({ ItemType: 'Normal', isprepared: false, isbought: true, ...sold })

  const [exported] = (await owner.call<{ items: object[] }>('PUT', 'items/export')).body.items
  expect(exported).toMatchObject({ name: 'Chai', ItemType: 'Prepared' })
  await restaurant.close()
})
