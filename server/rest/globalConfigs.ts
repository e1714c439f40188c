/*
 * Creates, changes and deletes the master records that items refer to, such as categories, units,
 * taxes and variants. A table describes each kind by its document type, the step that brings a
 * record into stored form, and whether it must stay while items use it; three handlers per kind
 * are built from that table. Creating and updating both end in save(), which cleans the record,
 * compares it with the others of its kind and stores it. Deleting only sets a mark.
 */
import type { Item } from '@/documents/item'
import { isTaken, type Masters, type SlabRow } from '@/documents/masters'
import { Refusal } from '../failures'
import type { Lookup } from '../storage/lookup'
import type { Doc, Store } from '../storage/store'
import { amountFrom } from './amountFrom'
import type { RestKey } from './keys'
import type { Handler, Handlers } from './request'

interface Master extends Doc {
  id: number
  name: string
  deleted?: string
  [field: string]: unknown
}

interface AttributeValue {
  name: string
  deleted?: number
}

type Values = Record<string, AttributeValue>

/** Percents arrive as typed, and comparisons are strict. */
const withNumber =
  (field: 'percent' | 'discount') =>
  (record: Master): Master => {
    // An empty or missing percent counts as 0.
    const percent = amountFrom(record[field] || 0)
    // Negated so that NaN is refused along with negative numbers.
    if (!(percent >= 0)) throw new Refusal('Please enter the percent as a number')
    return { ...record, [field]: percent }
  }

/** Lists show masters by their names, and nobody could choose one without. */
function nameFrom(sent: unknown): string {
  // A number is a fine name, 5 becoming "5"; null, lists and objects count as no name.
  const name = ['string', 'number'].includes(typeof sent) ? String(sent).trim() : ''
  if (!name) throw new Refusal('Please enter a name')
  return name
}

/** Values keep their ids for good, also removed ones: stock lines and labels name them. */
function withValueIds(record: Master, stored?: Master): Master {
  // Starting from the stored values keeps those that the request leaves out.
  const values: Values = { ...(stored?.values as Values) }
  for (const [id, value] of Object.entries((record.values ?? {}) as Values)) {
    // A new attribute brings a plain list, a changed one its map with additions under names such as "new0".
    const isKnown = !Array.isArray(record.values) && Number(id) > 0
    const name = nameFrom(value?.name)
    // A new value gets the highest id so far plus one. Stored 1 and 2 with an added "new0" give 3;
    // a first list of two values gives 1 and 2.
    values[isKnown ? id : Math.max(0, ...Object.keys(values).map(Number)) + 1] = { ...value, name }
  }
  return { ...record, values }
}

/** A slab whose rows are no rows would keep the list of all slabs from opening. */
function withRates(record: Master): Master {
  // No rates, a single row and a list of rows all become a list.
  const rates = [record.rates ?? []].flat().map((row) => {
    const { min, max, percent } = (row ?? {}) as SlabRow
    // Number.isFinite does not convert, so the text "5" is refused as well as a missing value.
    if (![min, max, percent].every(Number.isFinite)) throw new Refusal('Please enter min, max and percent')
    return { min, max, percent }
  })
  return { ...record, rates }
}

/**
 * The second argument is the record as stored until now, absent on creation; withValueIds needs
 * it.
 */
type Stored = (record: Master, before?: Master) => Master
const asSent: Stored = (record) => record

interface Kind {
  type: keyof Masters
  /** How a record is brought into stored form. */
  stored: Stored
  /** Items would be left without one. */
  staysWhileUsed?: boolean
}

/** Each kind by its name in the keys. */
const kinds: Record<string, Kind> = {
  Category: { type: 'category', stored: asSent, staysWhileUsed: true },
  SubCategory: { type: 'subCategory', stored: asSent },
  Unit: { type: 'unit', stored: asSent, staysWhileUsed: true },
  Rack: { type: 'rack', stored: asSent },
  Manufacturer: { type: 'manufacturer', stored: asSent },
  Tax: {
    type: 'tax',
    // Runs before the comparison with other taxes, so "vat 5" is compared and stored as "VAT 5".
    stored: (record) => withNumber('percent')({ ...record, name: record.name.toUpperCase() }),
    staysWhileUsed: true,
  },
  Slab: { type: 'slab', stored: withRates, staysWhileUsed: true },
  Discount: { type: 'discount', stored: withNumber('discount') },
  Charge: { type: 'charge', stored: withNumber('percent') },
  Profile: { type: 'profile', stored: asSent },
  Variant: { type: 'variant', stored: withValueIds, staysWhileUsed: true },
}

/** Items by the ids of these masters' documents. */
const itemsUsing: Lookup<Item> = {
  type: 'item_',
  // The keys have the form of document ids, so checkUnused() can search with the _id of a master.
  // An item without a slab yields "slab_undefined", which no numbered master has.
  keysOf({ info }) {
    const { categoryId, attributes, salesTaxes, purchaseTaxes, salesSlab, purchaseSlab } = info
    const { purchaseUnitId, sellingUnitId, baseUnitId, unitsInfo } = info
    const units = [purchaseUnitId, sellingUnitId, baseUnitId, ...Object.keys(unitsInfo ?? {})]
    const taxes = [...(salesTaxes ?? []), ...(purchaseTaxes ?? [])]
    return [
      `category_${categoryId}`,
      ...(attributes ?? []).map((id) => `variant_${id}`),
      ...units.map((id) => `unit_${id}`),
      ...taxes.map((id) => `tax_${id}`),
      ...[salesSlab, purchaseSlab].map((id) => `slab_${id}`),
    ]
  },
}

async function checkUnused(maindb: Store, { _id, name }: Master): Promise<void> {
  // Refused without counting, as such items need not name this unit themselves.
  if (_id === 'unit_1') throw new Refusal(`${name} is the unit of all items that have no other`)
  const { length } = await maindb.find(itemsUsing, _id)
  if (length)
    throw new Refusal(`${name} cannot be deleted: ${length} ${length === 1 ? 'item uses' : 'items use'} it`)
}

/**
 * A master marked as deleted counts as absent, so it can be neither changed nor deleted again.
 */
async function find(maindb: Store, type: string, { id }: Master): Promise<Master> {
  const master = await maindb.get<Master>(`${type}_${id}`)
  if (!master || master.deleted) throw new Refusal('This entry is no longer there')
  return master
}

async function save(
  maindb: Store,
  { type, stored }: Kind,
  { deleted: _, _deleted: __, ...sent }: Master,
  before?: Master,
): Promise<void> {
  // An update without a name keeps the old one, while a blank name is refused.
  const master = stored({ ...sent, name: nameFrom(sent.name ?? before?.name) }, before)
  // Deleted masters are left out, which frees their names for new ones.
  const known = (await maindb.all<Master>(`${type}_`)).filter(({ deleted }) => !deleted)
  if (isTaken(type, master, known)) throw new Refusal(`${master.name} already exist`)
  maindb.save({ ...master, _id: `${type}_${master.id}` })
}

/**
 * The entry "Tax" yields globalConfigs/createTax, globalConfigs/updateTax and
 * globalConfigs/deleteTax.
 */
const handlersOf = ([name, kind]: [string, Kind]): [string, Handler][] => [
  [
    `globalConfigs/create${name}`,
    async ({ shop, params }) => {
      const id = shop.registers.nextNumber(kind.type)
      // The id stands last so that one sent by the client cannot replace the new number.
      await save(shop.maindb, kind, { ...(params as Master), id })
      return { message: 'Saved', id }
    },
  ],
  [
    `globalConfigs/update${name}`,
    async ({ shop, params }) => {
      const sent = params as Master
      const before = await find(shop.maindb, kind.type, sent)
      // The stored id is used, because the request may send it as a text.
      await save(shop.maindb, kind, { ...sent, id: before.id }, before)
      return { message: 'Saved' }
    },
  ],
  [
    `globalConfigs/delete${name}`,
    async ({ shop, params }) => {
      const master = await find(shop.maindb, kind.type, params as Master)
      // Must come before the mark is set; kinds without the flag can go while items still name
      // them.
      if (kind.staysWhileUsed) await checkUnused(shop.maindb, master)
      // Stored sales and items go on naming it.
      shop.maindb.save({ ...master, deleted: '1' })
      return { message: 'Deleted' }
    },
  ],
]

export const globalConfigs: Handlers = Object.fromEntries(
  Object.entries(kinds).flatMap(handlersOf) as [RestKey, Handler][],
)
