/*
 * Turns the item form into the bodies of the two requests that store an item, one for a new item
 * and one for a change. Both start from the fields they have in common, lay their own stock or
 * emptied fields over them, and pass the result to one completing step, which changes that fresh
 * object and not the form. Later spreads win over earlier ones, so their order matters.
 */
import type { ChangedItem, NewItem, OpeningStock } from '@/api/itemsServerApis'
import { fieldsOfType } from '@/sharedRules/goodsKinds'
import { choices, noPackage, type ItemForm } from './itemForm'

type Sent = Record<string, unknown>

const texts = ['item_number', 'is_deleted', 'description', 'allow_alt_description', 'expiry_date']
const oldTaxFields = ['tax_name_1', 'tax_name_2', 'tax_percent_1', 'tax_percent_2']

/** Completes an item as shop servers of every age expect it. */
export function validateItemB4CreateOrUpdate(item: Sent, appType: string): Sent {
  Object.assign(item, fieldsOfType(appType, item.ItemType as string))
  if (item.isprepared) item.quantity = 1
  // Also turns 0 and false into an empty text, while the null checks below leave an absent field
  // absent.
  for (const field of [...texts, ...oldTaxFields]) item[field] ||= ''
  for (const field of ['is_serialized', 'receiving_quantity']) if (item[field] === null) item[field] = ''
  for (const field of ['cost_price', 'itemNprice', 'discount', 'loyaltyPerc', 'reorder_level'])
    if (item[field] === null) item[field] = 0
  if (Number(item.itemNprice) === 1 || item.unit_price === null) item.unit_price = 0
  if (item.quantity === null) item.quantity = 1
  item['1_quantity'] = item.quantity

  const [firstName, secondName, firstPercent, secondPercent] = oldTaxFields.map((field) => item[field])
  item.tax_names = [firstName, secondName]
  item.tax_percents = [firstPercent, secondPercent]
  const oldTaxes = [
    [firstName, firstPercent || 0],
    [secondName, secondPercent || 0],
  ]
  // Only named taxes count: VAT at 5 beside an empty second name gives { VAT: 5 }, and of two
  // equal names the second wins.
  item.itemTaxes = Object.fromEntries(oldTaxes.filter(([name]) => name))

  if (!item.isUpdate) delete item.item_id
  // Only the empty text is dropped; null has to get through, as it tells that a change removes the
  // supplier.
  if (item.supplier_id === '') delete item.supplier_id
  item.discount_expiry = item.discount_expiry ? item.expiry : null
  return item
}

/**
 * Empty dates give null; a text that is no date makes toISOString throw.
 */
const dateText = (date?: Date | string): string | null => (date ? new Date(date).toISOString() : null)

/** What both requests have in common. */
function fieldsOf(form: ItemForm): Sent {
  const { variants, uniqueDetails, batchId, expiry, manufactureDate, ...fields } = form
  const ids = Object.fromEntries(choices.map((field) => [field, form[field] || 0]))
  // What was typed for a package stays in the form while that is closed.
  const packing = form.hasMeasurementUnit ? {} : noPackage
  // The ids hold both units too, so packing comes after them: with closed package details a
  // purchase unit 3 is sent as 1.
  return {
    ...fields,
    ...ids,
    ...packing,
    purchaseSlab: ids.salesSlab,
    imeiCount: form.imei ? Number(form.imeiCount) : 0,
  }
}

function openingStockOf(form: ItemForm): OpeningStock {
  const { batchId = '', quantity, purchasePrice = 0, sellingPrice = 0, mrp = 0, uniqueDetails } = form
  const { discountId = 0, expiry, manufactureDate } = form
  return {
    batchId,
    quantity: quantity || 0,
    purchasePrice,
    sellingPrice,
    mrp,
    discountId,
    uniqueDetails,
    expiry: dateText(expiry),
    manufactureDate: dateText(manufactureDate) ?? undefined,
  }
}

export function newItemRequest(form: ItemForm, appType: string): NewItem {
  const initialStock = form.hasVariants ? form.variants : [openingStockOf(form)]
  return validateItemB4CreateOrUpdate({ ...fieldsOf(form), initialStock }, appType) as unknown as NewItem
}

/** What is absent from a change stays as it was: emptied fields have to say so. */
function emptiedOf({ supplier_id, ...form }: ItemForm): Sent {
  const amounts = ['sellingPrice', 'mrp', 'reorderLevel', 'reorderQuantity'] as const
  return {
    ...Object.fromEntries(amounts.map((field) => [field, form[field] ?? 0])),
    supplier_id: supplier_id || null,
  }
}

/** The one stock line of an item without batch numbers is changed along with it. */
export function changedItemRequest(form: ItemForm, appType: string): ChangedItem {
  // With batch numbers this is false, and spreading false adds nothing.
  const line = !form.hasBatchNumber && {
    expiry: form.hasExpiryDate ? dateText(form.expiry) : undefined,
    batch: { manufactureDate: dateText(form.manufactureDate) },
  }
  // isUpdate keeps the item_id from being deleted.
  return validateItemB4CreateOrUpdate(
    { ...fieldsOf(form), ...emptiedOf(form), ...line, isUpdate: true },
    appType,
  ) as unknown as ChangedItem
}
