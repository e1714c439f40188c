/*
 * Runs the masters and the category counters against local databases. The services start once;
 * each `openLocalDatabases` call then puts another shop's documents under them.
 */
import { beforeAll, expect, it, vi } from 'vitest'
import { kassaroPouchSvc } from '@/connection/kassaroPouchSvc'
import { itemDataSvc, startItemDataSvc } from '@/items/itemDataSvc'
import { openLocalDatabases } from '@/testing/localDatabases'
import { AppSettingDataSvc, startAppSettingDataSvc } from './AppSettingDataSvc'

const item = (id: number, categoryId: number, ItemType = 'Normal') => ({
  _id: `item_${id}`,
  item_id: id,
  info: { name: `Item ${id}`, categoryId, ItemType },
})
/**
 * The `_id` has the form `masterOf` looks up, such as `tax_1`.
 */
const master = (type: string, id: number, fields: object) => ({ _id: `${type}_${id}`, id, ...fields })
const category = (id: number) => master('category', id, { name: `Category ${id}` })

const counts = () =>
  Object.fromEntries(
    Object.entries(itemDataSvc.getAllCategories().categoryList).map(([id, counter]) => [
      id,
      [counter.name, counter.itemCount, counter.salesItemCount, counter.purchaseItemCount],
    ]),
  )

/**
 * The write reaches the counters later, as a database change, so tests wait with `vi.waitFor`.
 */
const store = async (document: { _id: string; deleted?: string }) => {
  const maindb = kassaroPouchSvc.getThisLocalPouchDB('maindb')!
  await maindb.write([document])
}

beforeAll(() => {
  startAppSettingDataSvc()
  startItemDataSvc()
})

it('answers with the masters of the shop that is open', async () => {
  await openLocalDatabases({
    maindb: [
      master('tax', 1, { name: 'GST', percent: 2.5 }),
      master('tax', 2, { name: '', percent: 5 }),
      master('slab', 7, { name: 'Garments' }),
      master('variant', 2, { name: 'Colour', values: { 1: { name: 'Red' } } }),
    ],
  })
  // Taken before the second shop opens: finding only VAT in it afterwards proves that the same
  // list is refilled.
  const taxes = AppSettingDataSvc.getAllTaxes()
  expect([1, 2, 3].map(AppSettingDataSvc.getTaxName)).toEqual(['GST-2.5%', '', ''])
  expect(AppSettingDataSvc.getSlabName(7)).toBe('Garments')
  expect(AppSettingDataSvc.getAttributeValueName(2, 1)).toBe('Red')
  expect(AppSettingDataSvc.getAttributeValueName(2, 9)).toBe('')

  await openLocalDatabases({
    maindb: [master('tax', 4, { name: 'VAT', percent: 5 })],
  })
  expect(taxes.map(({ name }) => name)).toEqual(['VAT'])
  expect(AppSettingDataSvc.getSlabName(7)).toBe('')
})

it('keeps the number of items in each category', async () => {
  await openLocalDatabases({
    maindb: [category(1), category(2), item(1, 1), item(2, 1, 'Ingredient'), item(3, 8, 'Prepared')],
  })
  // Category 1 has a Normal and an Ingredient item: two in all, one for sale, two for purchase.
  // Category 8 has an item but no master, hence the empty name.
  expect(counts()).toEqual({ 1: ['Category 1', 2, 1, 2], 2: ['Category 2', 0, 0, 0], 8: ['', 1, 1, 0] })

  await store(item(1, 2))
  await store(item(2, 1, 'Normal'))
  // With its last item gone, category 8 has nothing left to keep its counter.
  await store({ ...item(3, 8), deleted: '1' })
  await vi.waitFor(() => expect(counts()).toEqual({ 1: ['Category 1', 1, 1, 1], 2: ['Category 2', 1, 1, 1] }))

  await store({ ...category(2), deleted: '1' })
  await vi.waitFor(() => expect(Object.keys(counts())).toEqual(['1']))
  // Item 1 still points to the deleted category 2; removing it must not bring that counter back.
  await store({ ...item(1, 2), deleted: '1' })
  await vi.waitFor(() => expect(itemDataSvc.getAllItems()).toHaveLength(1))
  expect(Object.keys(counts())).toEqual(['1'])

  await openLocalDatabases({ maindb: [category(3)] })
  expect(counts()).toEqual({ 3: ['Category 3', 0, 0, 0] })
})
