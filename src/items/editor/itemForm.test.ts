/*
 * Checks the item form from the fields that are asked to the request that is sent. The shared
 * `form` is made anew before each test, changed, and passed to the rules, the checks or the
 * request builders. How it is changed matters: `changeField` also brings dependent fields up to
 * date, while `Object.assign` sets raw values and leaves the rest alone. The helpers `fieldsOf`
 * and `missing` read the form as it is at the moment of the call.
 */
import { beforeEach, describe, expect, it } from 'vitest'
import { defaultSettings } from '@/documents/defaultSettings'
import { rootState } from '@/state/rootState'
import { editorFields } from './editorFields'
import { lacksTax, problemsOf } from './itemChecks'
import { fieldGroupsOf, type FieldName } from './itemFields'
import { kindOfGoods, type GoodsKind } from '@/sharedRules/goodsKinds'
import { changeField, formOfItem, newItemForm, type ItemForm } from './itemForm'
import type { ItemRecord } from '../itemRecords'
import { changedItemRequest, newItemRequest, validateItemB4CreateOrUpdate } from './itemRequests'
import { slabRefusal, taxRefusal } from './itemTaxes'

/**
 * The text with "0 to 4" expected further down follows from these default limits.
 */
const limits = defaultSettings().imeiCount
let form: ItemForm

beforeEach(() => {
  // Built inside the hook, so that units put into one test's form cannot turn up in the next.
  const template = { conversionFactor: 1, imeiCount: 0, initialStock: { quantity: 0, uniqueDetails: [] } }
  form = newItemForm(template, { ItemType: 'Normal' })
})

/**
 * Works out the fields at each call, so a test can change the form and simply ask again.
 */
const fieldsOf = (kind: GoodsKind) => fieldGroupsOf(form, kind).flatMap(({ fields }) => fields)
/**
 * Only fields asked about this kind are checked, so a hidden one is never missing.
 */
const missing = (kind: GoodsKind) => problemsOf(form, fieldsOf(kind), kind, limits).missing

describe('what is asked about goods', () => {
  // The columns are the app, the item type, fields that must be asked, fields that must not be,
  // and what is missing besides the three that each kind requires.
  it.each<[string, string, FieldName[], FieldName[], FieldName[]]>([
    ['retail', 'Normal', ['mrp', 'salesSlab', 'imei'], ['rackId', 'ItemType'], ['mrp', 'sellingPrice']],
    ['pharmacy', 'Normal', ['rackId', 'is_serialized'], ['imei', 'hasBatchNumber', 'salesSlab'], []],
    [
      'restaurant',
      'Prepared',
      ['sellingPrice', 'salesTaxes'],
      ['mrp', 'supplier_id', 'batchId'],
      ['sellingPrice'],
    ],
    [
      'restaurant',
      'Ingredient',
      ['purchaseTaxes', 'reorderLevel'],
      ['sellingPrice', 'mrp', 'discountId'],
      [],
    ],
    ['restaurant', 'Liquor', ['mrp', 'sellingPrice', 'hasBatchNumber'], ['bOTG'], ['mrp', 'sellingPrice']],
    ['lodging', '', ['hasMeasurementUnit', 'salesSlab'], ['mrp'], []],
  ])('of a %s (%s)', (appType, ItemType, asked, notAsked, required) => {
    const kind = kindOfGoods(appType, ItemType)
    const fields = fieldsOf(kind)
    expect(fields).toEqual(expect.arrayContaining(asked))
    // Filtering instead of a plain yes or no makes a failure name the field that slipped in.
    expect(fields.filter((name) => notAsked.includes(name))).toEqual([])
    // None of these fields is filled in yet, so the missing ones are the required ones. Both sides
    // are sorted because their order is not what is tested.
    expect(missing(kind).toSorted()).toEqual(['name', 'categoryId', 'purchasePrice', ...required].toSorted())
  })

  it('follows what was chosen before', () => {
    // The template gives a factor of 1 already, but the field stays hidden until the package
    // details are opened.
    expect(fieldsOf('retail')).not.toContain('conversionFactor')
    changeField(form, 'hasMeasurementUnit', true)
    expect(fieldsOf('retail')).toContain('conversionFactor')
    changeField(form, 'hasBatchNumber', true)
    // Choosing batches unlocks the ID and demands it in one step.
    expect(missing('retail')).toContain('batchId')
    // The stock of variants is entered one by one.
    changeField(form, 'hasVariants', true)
    expect(fieldsOf('retail')).not.toContain('batchId')
  })
})

it('drops what no longer holds when a field changes', () => {
  const units = [{ serialnumber: 'S1', imeiNumbers: [] }]
  // Set directly, so nothing is worked out yet; the converted price below comes from `changeField`
  // alone.
  Object.assign(form, {
    quantity: 1,
    uniqueDetails: units,
    sellingPrice: 50,
    purchasePrice: 120,
    attributes: [1],
  })
  changeField(form, 'conversionFactor', 12)
  // 120 for a package of 12 makes 10 a piece.
  expect(form.convPurchasePrice).toBe(10)
  changeField(form, 'imei', true)
  // The unit entered before has no IMEI numbers, so list and count are emptied together.
  expect(form).toMatchObject({ quantity: 0, uniqueDetails: [] })
  changeField(form, 'bOTG', true)
  // The 50 typed before goes, since the field is locked from now on.
  expect(form.sellingPrice).toBe(0)
  changeField(form, 'hasVariants', false)
  expect(form.attributes).toEqual([])
})

it('complains of wrong values and advises on doubtful ones', () => {
  // 5 is one above the upper limit, -1 is negative, and 50 and 40 both lie below the cost of 60
  // that follows.
  Object.assign(form, { imei: true, imeiCount: 5, quantity: -1, mrp: 50, sellingPrice: 40 })
  // Goes through `changeField` so that the converted price follows: with a factor of 1 it is 60
  // too, and the advice needs the price to be below both costs.
  changeField(form, 'purchasePrice', 60)
  const { complaints, advice } = problemsOf(form, fieldsOf('retail'), 'retail', limits)
  expect(complaints).toEqual({
    imeiCount: 'IMEI count should be between 0 to 4',
    quantity: 'Please enter positive number !',
  })
  expect(advice.mrp).toBe('MRP should be greater than Purchase Price')
  expect(advice.sellingPrice).toBe('Selling price should be greater than Purchase Price')
  // Both prices are above 60 now, so all that is left to remark on is 80 against an MRP of 70.
  Object.assign(form, { mrp: 70, sellingPrice: 80 })
  const later = problemsOf(form, fieldsOf('retail'), 'retail', limits).advice
  expect(later).toEqual({ sellingPrice: 'Selling price should be smaller than MRP' })
})

it('tells that variants in stock keep their price, also beside other advice', () => {
  // `beforeEach` does not reset `rootState`, so tests that run later in this file see these values
  // too.
  Object.assign(rootState, { appType: 'retail', ConfigurationsData: defaultSettings() })
  // 1099 above an MRP of 999 brings one advice, and the stored item with variants brings the
  // other.
  Object.assign(form, { item_id: 7, hasVariants: true, mrp: 999, sellingPrice: 1099 })
  const { row } = editorFields({ form, allowsSlab: () => true }).fieldOf('sellingPrice')
  // A single pattern for both texts also fixes which of them comes first.
  expect(row.advice).toMatch(/smaller than MRP.*keeps its price/)
})

it('lets an item be changed whose stock is below zero', () => {
  // Both values are negative, but with an `item_id` the quantity is locked and its complaint held
  // back. The purchase price can still be typed, so it is complained of.
  Object.assign(form, { item_id: 7, quantity: -2, purchasePrice: -1 })
  const { complaints } = problemsOf(form, fieldsOf('prepared'), 'prepared', limits)
  expect(Object.keys(complaints)).toEqual(['purchasePrice'])
})

describe('taxes', () => {
  // Both have the same percentage, so only id and name can tell them apart.
  const gst = { _id: 'tax_1', id: 1, name: 'GST', percent: 5 }
  const vat = { _id: 'tax_2', id: 2, name: 'VAT', percent: 5 }

  it('are added once, and GST not beside a slab', () => {
    expect(taxRefusal(vat, [gst])).toBeUndefined()
    // The id is new but the name is not, so a tax is recognised as a repeat by its name.
    expect(taxRefusal({ ...vat, id: 3 }, [gst, vat])).toBe('VAT is already added. ')
    // The third argument is the chosen slab. It keeps GST out, while VAT still passes in the next
    // line.
    expect(taxRefusal(gst, [vat], 7)).toBe('Remove slab before adding tax GST')
    expect(taxRefusal(vat, [], 7)).toBeUndefined()
  })

  it('and inclusive prices keep a slab away', () => {
    expect(slabRefusal([vat], [vat], false)).toBeUndefined()
    expect(slabRefusal([], [vat, gst], false)).toContain('sales tax')
    // With GST on both prices it is the purchase side that is named.
    expect(slabRefusal([gst], [gst], false)).toContain('purchase tax')
    expect(slabRefusal([], [], true)).toContain('inclusive')
  })

  it('are needed by a price that includes them', () => {
    // Purchase taxes are filled in, so that only the selling price can be lacking one.
    const inclusive = { ...form, bSPTaxInclusive: true, purchaseTaxes: [1] }
    expect(lacksTax(form, fieldsOf('retail'))).toBe(false)
    expect(lacksTax(inclusive, fieldsOf('retail'))).toBe(true)
    // An ingredient is not sold, so nobody could choose the tax.
    expect(lacksTax(inclusive, fieldsOf('ingredient'))).toBe(false)
  })
})

describe('what is sent', () => {
  it('of a new item, with its one stock line or its variants', () => {
    // Only the property that is compared below is given; the cast covers the rest of the type.
    const line = { skuName: 'L' } as ItemForm['variants'][number]
    Object.assign(form, {
      name: 'Soap',
      categoryId: 3,
      mrp: 9,
      quantity: undefined,
      variants: [line],
      imeiCount: 2,
    })
    const sent = newItemRequest(form, 'retail')
    // Choices that were left open go out as 0. The IMEI count does so too, although the form says
    // 2, because `imei` is not ticked.
    expect(sent).toMatchObject({ categoryId: 3, rackId: 0, salesSlab: 0, purchaseSlab: 0, imeiCount: 0 })
    // The empty quantity becomes 0, and the line takes the MRP of 9 over from the form.
    expect(sent.initialStock).toMatchObject([{ quantity: 0, mrp: 9, expiry: null, discountId: 0 }])
    expect(sent).not.toHaveProperty('item_id')
    // Once the item has variants, their lines replace the single one made from the form.
    expect(newItemRequest({ ...form, hasVariants: true }, 'retail').initialStock).toEqual([line])
    // Package details that were closed again.
    const packed = { ...form, hasMeasurementUnit: true, conversionFactor: 10 }
    // The factor of 10 is sent only while the package is open. Closed, it goes out as 1 though the
    // form still holds 10.
    expect(newItemRequest(packed, 'retail')).toMatchObject({ conversionFactor: 10 })
    expect(newItemRequest({ ...packed, hasMeasurementUnit: false }, 'retail')).toMatchObject({
      conversionFactor: 1,
    })
  })

  it('of a changed item, with the dates of its one stock line', () => {
    const expiry = '2027-03-31T00:00:00.000Z'
    const stored = { item_id: 4, rackId: 0, hasExpiryDate: true, sellingUnitId: 0 } as ItemRecord
    // `as never` fits any parameter type, so a line with just the properties tested is accepted.
    const lines = [{ discountId: 2, expiry, manufactureDate: expiry }] as never
    // This `form` hides the shared one, as the test starts from a stored record.
    const form = formOfItem(stored, lines)
    // A stored 0 means that no rack was chosen, so the form has undefined; the request below turns
    // it into 0 again.
    expect(form).toMatchObject({ rackId: undefined, hasMeasurementUnit: true })
    const sent = changedItemRequest(form, 'pharmacy')
    expect(sent).toMatchObject({ item_id: 4, isUpdate: true, discountId: 2, rackId: 0, expiry })
    // The manufacture date travels inside `batch`, while the expiry date stands beside it at the
    // top of the request.
    expect(sent.batch).toEqual({ manufactureDate: expiry })
    expect(changedItemRequest({ ...form, hasBatchNumber: true }, 'pharmacy')).not.toHaveProperty('batch')
    const emptied = changedItemRequest(
      { ...form, supplier_id: undefined, reorderLevel: undefined },
      'pharmacy',
    )
    // An emptied field is not left out of the request: the supplier goes as null, the level as 0.
    expect(emptied).toMatchObject({ supplier_id: null, reorderLevel: 0 })
    // Each variant has its own.
    expect(formOfItem({ ...stored, hasVariants: true } as ItemRecord, lines).discountId).toBeUndefined()
  })

  // Each row has the app, the raw item and the part of the result that is compared. The same
  // `Normal` is sellable and bought in a restaurant, but neither in retail, where the type is
  // emptied as well.
  it.each([
    ['restaurant', { ItemType: 'Prepared', quantity: 8 }, { isprepared: true, isbought: false, quantity: 1 }],
    ['restaurant', { ItemType: 'Ingredient' }, { isprepared: false, issellable: false, isbought: true }],
    ['restaurant', { ItemType: 'Normal' }, { issellable: true, isbought: true }],
    ['retail', { ItemType: 'Normal' }, { ItemType: '', issellable: false, isbought: false }],
    ['retail', { itemNprice: 1, unit_price: 5 }, { unit_price: 0 }],
    ['retail', { tax_name_1: 'GST' }, { tax_names: ['GST', ''], itemTaxes: { GST: 0 } }],
    ['retail', { discount_expiry: 1 }, { discount_expiry: undefined }],
  ])('by a %s with %o', (appType, item, sent) => {
    // A copy goes in, so that a change made to the item cannot reach the table.
    expect(validateItemB4CreateOrUpdate({ ...item }, appType)).toMatchObject(sent)
  })
})
