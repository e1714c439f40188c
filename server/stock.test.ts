// @vitest-environment node
import { beforeEach, expect, it } from 'vitest'
import type { BillOfMaterials, Item, ItemKit, ProductionPlan } from '@/documents/item'
import type { Inventory } from '@/documents/stock'
import { storedDocument } from './testing'
import { useTestShop } from './useTestShop'

/**
 * The tests send requests as the shop's admin and then read the stored documents, so the answer
 * and what was really written are checked separately.
 */
const { shop, admin } = useTestShop({ appType: 'retail' })

/** The retail shop's phone with two IMEI numbers, the last item of the starting shop. */
let phone: Item
beforeEach(async () => {
  // The phone's number is looked up by its name, and its document then has the id "item_" plus
  // that number. Without such an item the test stops here.
  const { body } = await admin.call<{ items: { item_id: number; name: string }[] }>('PUT', 'items/export')
  phone = await read(`item_${body.items.find(({ name }) => name === 'Feature phone')!.item_id}`)
})

/**
 * The type is only asserted. For an id that no longer exists the result is an error object, which
 * the kit test below relies on.
 */
const read = <T>(id: string) => storedDocument<T>(shop, 'maindb', id)
const change = (record: object) => admin.call('PUT', 'items/saveInventoryRestApi', record)
/**
 * The first value is the serial number, the others are IMEI numbers. The answer is true when all
 * can be used, otherwise a text that says what is wrong.
 */
const check = async (...uids: (string | number)[]) =>
  (await admin.call<unknown>('POST', 'items/validateUniqueDetails', { uids })).body

/**
 * Two consecutive numbers of 15 digits, provided that the argument and its successor have four:
 * imeis(1000) gives 350000000001000 and 350000000001001.
 */
const imeis = (number: number) => [`35000000000${number}`, `35000000000${number + 1}`]

it('changes one stock line, and never writes a movement that reads like a sale', async () => {
  const { batches, item_id } = await read<Item>('item_1')
  const stockKey = Object.keys(batches)[0]!
  const before = await read<Inventory>('inventory_1')
  await change({ item_id, stockKey, newQuantity: -0.1, comment: 'POS printer test' })
  await change({ item_id, stockKey, newQuantity: 0.3 })
  // Without a stock line and a quantity the request succeeds but books nothing, while an unknown
  // stock line is refused. A movement left by either would show up among the last two below.
  expect(await change({ item_id, comment: 'nothing typed' })).toMatchObject({ status: 200 })
  expect(await change({ item_id, stockKey: 'gone', newQuantity: 1 })).toMatchObject({ status: 400 })

  const after = await read<Inventory>('inventory_1')
  // toBe compares exactly, so the remainders of binary fractions matter: in plain arithmetic 0.3 -
  // 0.1 is 0.19999999999999998.
  expect(after.quantity).toBe(before.quantity + 0.2)
  const movements = Object.values(after.transactions).slice(-2)
  expect(movements.map(({ trans_comment, trans_inventory }) => [trans_comment, trans_inventory])).toEqual([
    ['Stock update: POS printer test', -0.1],
    ['Stock update', 0.3],
  ])
})

it('knows each unit by its numbers: in stock once, out, and in again', async () => {
  const { item_id } = phone
  const unit = { serialnumber: 'FP-1', imeiNumbers: imeis(1000) }
  const comeIn = { item_id, newQuantity: 1, uniqueDetails: [unit] }
  const goOut = { ...comeIn, newQuantity: -1 }

  expect(await check('FP-1', ...unit.imeiNumbers)).toBe(true)
  // One described unit does not cover a quantity of 2.
  expect(await change({ ...comeIn, newQuantity: 2 })).toMatchObject({ status: 400 })
  expect(await change(comeIn)).toMatchObject({ status: 200 })
  expect(await check('FP-1')).toBe('FP-1 is in stock already: Feature phone')
  // A number has lost no digits on its way.
  expect(await check('', Number(unit.imeiNumbers[1]))).toContain('is in stock already')
  // The same unit cannot come in twice without having gone out between.
  expect(await change(comeIn)).toMatchObject({ status: 400 })

  expect(await change(goOut)).toMatchObject({ status: 200 })
  expect(await change(goOut)).toMatchObject({ status: 400, body: { message: 'FP-1 is no longer in stock' } })
  // Once the unit is out its numbers are free again, so the same phone can come back.
  expect(await check('FP-1')).toBe(true)
  expect(await change(comeIn)).toMatchObject({ status: 200 })
  // The accepted changes are +1, -1 and +1. A result of 6 thus means 5 at the start, with nothing
  // counted for the refused requests.
  expect((await read<Inventory>(`inventory_${item_id}`)).quantity).toBe(6)
})

it('refuses numbers that repeat among new units, and short IMEI numbers', async () => {
  const bulk = async (...uids: object[]) =>
    (await admin.call<unknown>('POST', 'items/validateBulkUniqueDetails', { uids })).body
  // An empty list has nothing to object to.
  expect(await bulk()).toBe(true)
  const [one, other] = imeis(2000)
  // The repeated number is the serial number of one unit and an IMEI number of the other, so the
  // comparison has to span both kinds and all units of the request.
  expect(
    await bulk({ serialnumber: one, imeiNumbers: [other] }, { serialnumber: '', imeiNumbers: [one] }),
  ).toBe(`Entered more than once: ${one}`)
  expect(await check('', '3500')).toContain('of length 15')
})

it('changes the prices of a stock line and leaves its stock alone', async () => {
  const { batches } = phone
  const batch = Object.values(batches)[0]!
  // Sent as a form might: the price as text, no discount, and two fields that this request must
  // not store, the item's id and a quantity of 99.
  const item = { ...batch, item_id: phone.item_id, sellingPrice: '1450.5', discountId: null, quantity: 99 }
  await admin.call('PUT', 'items/updateBatch', { item })
  const stored = (await read<Item>(phone._id)).batches[batch.stockKey]
  // The text becomes the number 1450.5, null becomes 0, and the quantity stays what it was rather
  // than 99.
  expect(stored).toMatchObject({ sellingPrice: 1450.5, discountId: 0, quantity: batch.quantity })
  expect(stored).not.toHaveProperty('item_id')
  const belowZero = { item: { ...item, sellingPrice: -5 } }
  expect(await admin.call('PUT', 'items/updateBatch', belowZero)).toMatchObject({ status: 400 })
})

it('books wastage over several stock lines, or nothing at all', async () => {
  const { batches } = await read<Item>('item_2')
  const stockKey = Object.keys(batches)[0]!
  const { quantity } = await read<Inventory>('inventory_2')
  const line = (amount: number) => ({ item_id: 2, stockKey, quantity: amount })
  const send = (items: object[]) => admin.call('POST', 'items/stockEntry', { items, bDecrement: true })
  // The first line could be booked, the phone's names no stock line. The unchanged quantity
  // afterwards shows that the good line was not booked alone.
  expect(await send([line(1), { item_id: phone.item_id, quantity: 1 }])).toMatchObject({ status: 400 })
  expect((await read<Inventory>('inventory_2')).quantity).toBe(quantity)
  // Lines for the same stock line count together: the first takes everything, so 2 more are too
  // many. Below, (quantity - 2) + 2 empties the stock exactly, which is allowed.
  expect(await send([line(quantity), line(2)])).toMatchObject({ status: 400 })
  await send([line(quantity - 2), line(2)])
  expect((await read<Inventory>('inventory_2')).quantity).toBe(0)
})

it('keeps a kit under its id, and really deletes it', async () => {
  // An empty kit_id makes a new kit, a given one overwrites that kit. Each line travels as JSON in
  // a repeated query parameter.
  const save = (kit_id: string | number, ...lines: object[]) => {
    const query = new URLSearchParams({ kit_id: String(kit_id), kitname: 'Tea time', kitDescp: '' })
    for (const line of lines) query.append('listofItems[]', JSON.stringify(line))
    return admin.call('GET', `item_kits/itemKitsSaveRestApi?${query}`)
  }
  // The kit's price is the sum of its lines: 3 × 10.1 + 1 × 5 = 35.3.
  await save('', { item_id: 1, itemPrice: 10.1, itemQuant: 3 }, { item_id: 2, itemPrice: 5, itemQuant: 1 })
  const kit = await read<ItemKit>('itemkit_1')
  expect(kit).toMatchObject({
    item_kit: { item_kit_id: 1, name: 'Tea time', itemKit_price: 35.3 },
    itemKitItems: [
      { item_id: 1, quantity: 3 },
      { item_id: 2, quantity: 1 },
    ],
  })
  // Saving replaces the list of items instead of merging it, so a request without lines empties
  // the kit.
  await save(1)
  expect(await read<ItemKit>('itemkit_1')).toMatchObject({ item_kit_id: 1, itemKitItems: [] })
  await admin.call('GET', 'item_kits/deleteitemKitsRestApi', { item_kit_id: 1 })
  expect(await read('itemkit_1')).toMatchObject({ error: 'not_found' })
})

it('keeps recipes with their item, and plans that nobody changes once they are approved', async () => {
  const recipe = {
    bom_id: 1,
    prepared_item_id: 'item_1',
    factor: 2,
    ingredient_info: [{ ingredientsId: 'item_2', orderQuantity: 1, unitId: 1 }],
  } as Partial<BillOfMaterials>
  expect(await admin.call('POST', 'items/bom', { ...recipe, factor: 0 })).toMatchObject({ status: 400 })
  await admin.call('POST', 'items/bom', recipe)
  expect((await read<Item>('item_1')).info.bomData).toEqual(recipe)

  const send = (action: string, plan: object) => admin.call('POST', `items/${action}ProductionPlan`, plan)
  const bomList = [{ item_id: 'item_1', quantity: 4, unitId: 1, baseUnitId: 1 }]
  // A plan without an id is a new one and is stored as pp_1, with the caller as its creator.
  await send('update', { _id: null, bomList, ingredientList: [], status: 'create', total: 5 })
  const plan = await read<ProductionPlan>('pp_1')
  expect(plan).toMatchObject({ createdBy: 'admin', updatedBy: null, status: 'create' })
  await send('approve', { ...plan, status: 'approved' })
  expect(await read('pp_1')).toMatchObject({ createdBy: 'admin', lastUpdatedBy: 'admin', status: 'approved' })
  // This copy still says "create", yet it is refused: the status in the stored plan decides, not
  // the one that is sent.
  expect(await send('update', plan)).toMatchObject({ status: 400 })
  expect(await send('delete', plan)).toMatchObject({ status: 400 })
  // Approving with the status "create" takes the approval back, and only then does the deletion
  // work. Unlike a kit, the plan stays in the database, marked as deleted.
  await send('approve', plan)
  await send('delete', plan)
  expect(await read('pp_1')).toMatchObject({ deleted: '1' })

  // A request that names only the item removes its recipe.
  await admin.call('POST', 'items/bom', { prepared_item_id: 'item_1' })
  expect((await read<Item>('item_1')).info).not.toHaveProperty('bomData')
})
