/*
 * Checks the item service, the export and the item finder against local databases. The services
 * start once, and before each test the main database is opened with the same two masters and three
 * items. Tests then write more documents and wait until the change shows in the service, since it
 * arrives some time after the write.
 */
import { beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { kassaroPouchSvc } from '@/connection/kassaroPouchSvc'
import { startAppSettingDataSvc } from '@/settings/AppSettingDataSvc'
import { openLocalDatabases } from '@/testing/localDatabases'
import { itemDataSvc, startItemDataSvc } from './itemDataSvc'
import { exportDataFormat } from './itemExport'
import { ItemFinder } from './itemFinder'

/**
 * The key of a batch is also written into it as its stockKey, so tests name it once.
 */
const item = (id: number, info: object = {}, batches: Record<string, object> = {}) => ({
  _id: `item_${id}`,
  item_id: id,
  info: { name: `Item ${id}`, categoryId: 1, ItemType: 'Normal', ...info },
  batches: Object.fromEntries(
    Object.entries(batches).map(([stockKey, batch]) => [stockKey, { stockKey, ...batch }]),
  ),
})
const inventory = (id: number, quantity: number, stock: Record<string, object> = {}) => ({
  _id: `inventory_${id}`,
  quantity,
  stock,
  transactions: { m1: { trans_comment: 'Opening stock' } },
})
const named = (type: string, id: number, name: string) => ({ _id: `${type}_${id}`, id, name })

/**
 * Looks the database up at each call, because every test has its databases opened anew.
 */
const write = (...documents: object[]) =>
  kassaroPouchSvc.getThisLocalPouchDB('maindb')!.write(documents as never)
const names = (text: string) => itemDataSvc.searchItems(text).map(({ name }) => name)
const held = (id: number) => itemDataSvc.getItemCollectionItemById(`item_${id}`)

beforeAll(() => {
  startAppSettingDataSvc()
  startItemDataSvc()
})

// Vitest would call a function returned from this hook as a cleanup, so the result is dropped.
beforeEach(() =>
  openLocalDatabases({
    maindb: [
      named('category', 1, 'Tablets'),
      named('rack', 4, 'Top shelf'),
      item(1, { name: 'Paracetamol', item_number: '00123', rackId: 4, hasBatchNumber: true }),
      item(2, { name: 'aspirin', item_number: '123', uniqueItemCode: 'A-1', categoryId: 2 }),
      item(3, { name: 'Bandage', ItemType: 'Prepared' }),
    ],
  }).then(() => undefined),
)

it('shows the live stock of an item, whichever document arrives first', async () => {
  const units = {
    u1: { itemAvailable: true, sold: false, info: { serialnumber: 'S1', imeiNumbers: [] } },
    u2: { itemAvailable: true, sold: true, info: { serialnumber: 'S2', imeiNumbers: [] } },
  }
  // The inventory comes before its item here; the 99 in the item's own batches must not show.
  await write(inventory(9, 7, { b: { quantity: 3 }, 20: { quantity: 4, uniqueDetails: units } }))
  await write(item(9, {}, { b: { quantity: 99 }, 20: { quantity: 99 } }))
  await vi.waitFor(() => expect(held(9)?.quantity).toBe(7))
  // Key 20 precedes b although written after it, as objects list whole-number keys first. Unit u2
  // is sold, so only u1 remains.
  expect(itemDataSvc.getBatchesByItemId(9)?.batches).toEqual([
    { stockKey: '20', quantity: 4, uniqueDetails: [units.u1.info] },
    { stockKey: 'b', quantity: 3 },
  ])
  // The item is not written again: its stock has to follow the inventory alone, and the line with
  // 0 stays listed.
  await write(inventory(9, 2, { b: { quantity: 2 }, 20: { quantity: 0 } }))
  await vi.waitFor(() => expect(held(9)?.quantity).toBe(2))
  expect(itemDataSvc.getBatchesByItemId(9)?.batches.map(({ quantity }) => quantity)).toEqual([0, 2])
  expect(await itemDataSvc.getMovements(9)).toEqual([{ trans_comment: 'Opening stock' }])

  await write({ ...inventory(9, 0), deleted: '1' })
  // Waiting for the inventory to vanish matters: the quantity was 2 before as well, so checking it
  // at once would prove nothing.
  await vi.waitFor(() => expect(itemDataSvc.getItemInventoryById('inventory_9')).toBeUndefined())
  expect(held(9)?.quantity).toBe(2)
})

it.each<[string, Record<number, number>, number]>([
  ['the one of all that is in stock', { 21: 5, 20: 0 }, 21],
  ['the one of what is sold out', { 21: 0 }, 21],
  ['its own where stock has several', { 21: 5, 20: 1 }, 22.5],
  ['its own where stock has none', { 0: 5 }, 22.5],
])('sells an item at a price: %s', async (_case, quantities, price) => {
  // Each key is stock key and selling price at once: 21 is a line sold at 21, while 0 becomes
  // undefined, a line without a price.
  const lines = Object.keys(quantities).map((key) => [key, { sellingPrice: Number(key) || undefined }])
  const stock = Object.entries(quantities).map(([key, quantity]) => [key, { quantity }])
  await write(
    item(9, { sellingPrice: 22.5 }, Object.fromEntries(lines)),
    inventory(9, 8, Object.fromEntries(stock)),
  )
  // The 8 is no sum of the lines; it only shows that the inventory has arrived.
  await vi.waitFor(() => expect(held(9)?.quantity).toBe(8))
  expect(held(9)!.priceInStock).toBe(price)
})

it('keeps one list in the order of arrival', async () => {
  // Taken before the write, so the same array has to change in place.
  const items = itemDataSvc.getAllItems()
  await write({ ...item(1), deleted: '1' }, item(2, { name: 'Aspirin 500' }))
  await vi.waitFor(() => expect(items.map(({ name }) => name)).toEqual(['Aspirin 500', 'Bandage']))
  // Aspirin moves from 1 to 0 when the item before it goes.
  expect(items.map(({ $index }) => $index)).toEqual([0, 1])
  expect(itemDataSvc.getItemQuantities().map(({ item_id, $index }) => [item_id, $index])).toEqual([
    [2, 0],
    [3, 1],
  ])
  expect(held(1)).toBeUndefined()
})

it('finds items by all that people know of them, in the order of their names', async () => {
  // Case does not count in the order, else aspirin would come last.
  expect(names('')).toEqual(['aspirin', 'Bandage', 'Paracetamol'])
  expect(names('A-1')).toEqual(['aspirin'])
  // Found by the category's name; aspirin has category 2, for which there is no master.
  expect(names('TABL')).toEqual(['Bandage', 'Paracetamol'])
  expect(names('shelf')).toEqual(['Paracetamol'])
  // Flags such as hasBatchNumber are not searched as text.
  expect(names('true')).toEqual([])
  expect(itemDataSvc.searchItems('123', 'name')).toEqual([])

  // Bandage and Paracetamol are not written again, yet must be found by the new category name.
  // Codeine replaces aspirin, with category 1 and without its code.
  await write(named('category', 1, 'Pills'), item(2, { name: 'Codeine' }))
  await vi.waitFor(() => expect(names('pills')).toEqual(['Bandage', 'Codeine', 'Paracetamol']))
  expect(names('A-1')).toEqual([])
  expect(held(1)).toMatchObject({ category: 'Pills', rack: 'Top shelf', subCategory: '' })
})

it('looks barcodes up as whole numbers or exact texts, and the first item counts', async () => {
  const found = (barcode: string | number) => itemDataSvc.getItemByBarcodeNumber(barcode)?.item_id
  // Items 1 and 2 hold 00123 and 123, the same number, so the first is found. Empty texts must not
  // count as 0, nor 12ab as 12.
  expect([123, '0123', '123.0', '12ab', '', ' ', '12'].map(found)).toEqual([
    ...[1, 1, 1],
    ...[undefined, undefined, undefined, undefined],
  ])
  expect(itemDataSvc.getItemByItemCode('A-1')?.item_id).toBe(2)
  expect(itemDataSvc.getItemByItemCode('')).toBeUndefined()
  expect(itemDataSvc.getAllItemIds()).toEqual([1, 2])
  await write(item(4, { item_number: '12ab' }))
  // Now that an item holds 12ab, only that exact text finds it.
  await vi.waitFor(() => expect(['12ab', '12', '12abc'].map(found)).toEqual([4, undefined, undefined]))
})

it('exports items with a row for each batch, variant or unit, and names for ids', async () => {
  const unit = (serialnumber: string) => ({ itemAvailable: true, info: { serialnumber, imeiNumbers: ['3'] } })
  const stock = (uniqueDetails?: object) => ({ a: { quantity: 2, uniqueDetails } })
  await write(
    { _id: 'discount_5', id: 5, name: 'Festive', discount: 10 },
    { ...named('variant', 7, 'Colour'), values: { 1: { name: 'Red' } } },
    item(11, { hasBatchNumber: true, supplier_id: '4' }, { a: {}, b: { discountId: 5 } }),
    item(12, { imeiCount: 1, hasBatchNumber: true }, { a: { batchId: 'B' } }),
    item(13, { hasVariants: true }, { a: { attributeInfo: { 7: '1' }, skuName: 'Red' } }),
    item(14, {}, { a: { discountId: 5 } }),
    ...[inventory(11, 2, { ...stock(), b: {} }), inventory(12, 2, stock({ 1: unit('S1'), 2: unit('S2') }))],
    ...[inventory(13, 2, stock()), inventory(14, 2, stock())],
  )
  // Inventory 14 is the last one written, so its quantity serves as the sign that the rest is
  // there.
  await vi.waitFor(() => expect(held(14)?.quantity).toBe(2))
  const items = [11, 12, 13, 14].map((id) => held(id)!)
  const suppliers = [{ person_id: '4', company_name: 'Medi Supply' }] as never
  const { itemsArray, batchesArray } = exportDataFormat(items, suppliers)
  // Items 11 and 12 have batch numbers and give null, 13 with variants gives 0, and 14 shows the
  // discount of its one line as name and percentage.
  expect(itemsArray.map(({ discount }) => discount)).toEqual([null, null, 0, 'Festive-10'])
  expect(itemsArray[0]).toMatchObject({
    category: 'Tablets',
    quantity: 2,
    supplier: 'Medi Supply',
    purchaseTaxes: [],
  })
  expect(itemsArray[0]).not.toHaveProperty('categoryId')
  // Batch b of item 11 has no quantity in stock. The 2 of item 12 become two rows of 1, one for
  // each unit, and item 14 has no row, having neither batches nor variants.
  expect(batchesArray.map(({ name, quantity }) => [name, quantity])).toEqual([
    ...['Item 11', 'Item 11'].map((name, place) => [name, place ? undefined : 2]),
    ...[
      ['Item 12', 1],
      ['Item 12', 1],
      ['Item 13', 2],
    ],
  ])
  expect(batchesArray[3]).toMatchObject({ serialNumber: 'S2', imeiNumbers: ['3'], attributeInfo: [] })
  // Attribute 7 with value 1 is written by the names of both.
  expect(batchesArray[4]).toMatchObject({ attributeInfo: ['Colour-Red'] })
})

it('finds nothing by a category that is there before its items', () => {
  // The category matches the text, but no item was ever given to this finder.
  const masters = { categoryId: [{ id: 1, name: 'Tablets' }] }
  expect(new ItemFinder().search('tab', masters)).toEqual([])
})
