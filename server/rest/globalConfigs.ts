import { Refusal } from '../failures'
import type { Doc, Store } from '../store'
import type { RestKey } from './keys'
import type { Handler, Handlers } from './request'

interface Master {
  id: number
  name?: string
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
  (record: Master): Master => ({ ...record, [field]: Number(record[field]) || 0 })

/** Values keep their ids for good, also removed ones: stock lines and labels name them. */
function withValueIds(record: Master, stored?: Master): Master {
  const values: Values = { ...(stored?.values as Values) }
  for (const [id, value] of Object.entries((record.values ?? {}) as Values)) {
    // A new attribute brings a plain list, a changed one its map with additions under names such as "new0".
    const isKnown = !Array.isArray(record.values) && Number(id) > 0
    values[isKnown ? id : Math.max(0, ...Object.keys(values).map(Number)) + 1] = value
  }
  return { ...record, values }
}

/** Lists show masters by their names, and nobody could choose one without. */
function withName(record: Master, before?: Master): Master {
  const name = String(record.name ?? before?.name ?? '').trim()
  if (!name) throw new Refusal('Please enter a name')
  return { ...record, name }
}

type Stored = (record: Master, before?: Master) => Master
const asSent: Stored = (record) => record

/** Each kind by its name in the keys: the type of its documents, and how a record is brought into stored form. */
const kinds: Record<string, { type: string; stored: Stored }> = {
  Category: { type: 'category', stored: asSent },
  SubCategory: { type: 'subCategory', stored: asSent },
  Unit: { type: 'unit', stored: asSent },
  Rack: { type: 'rack', stored: asSent },
  Manufacturer: { type: 'manufacturer', stored: asSent },
  Tax: {
    type: 'tax',
    stored: (record) => withNumber('percent')({ ...record, name: record.name!.toUpperCase() }),
  },
  Slab: { type: 'slab', stored: asSent },
  Discount: { type: 'discount', stored: withNumber('discount') },
  Charge: { type: 'charge', stored: withNumber('percent') },
  Profile: { type: 'profile', stored: asSent },
  Variant: { type: 'variant', stored: withValueIds },
}

async function find(maindb: Store, type: string, { id }: Master): Promise<Master & Doc> {
  const master = await maindb.get<Master>(`${type}_${id}`)
  if (!master || master.deleted) throw new Refusal('This entry is no longer there')
  return master
}

function handlersOf([kind, { type, stored }]: [string, (typeof kinds)[string]]): [string, Handler][] {
  return [
    [
      `globalConfigs/create${kind}`,
      async ({ shop, params }) => {
        const id = shop.registers.nextNumber(type)
        shop.maindb.save({ ...stored(withName({ ...(params as Master), id })), _id: `${type}_${id}` })
        return { message: 'Saved', id }
      },
    ],
    [
      `globalConfigs/update${kind}`,
      async ({ shop, params }) => {
        const before = await find(shop.maindb, type, params as Master)
        const record = stored(withName(params as Master, before), before)
        shop.maindb.save({ ...record, id: before.id, _id: before._id })
        return { message: 'Saved' }
      },
    ],
    [
      `globalConfigs/delete${kind}`,
      async ({ shop, params }) => {
        const master = await find(shop.maindb, type, params as Master)
        // Stored sales and items go on naming it.
        shop.maindb.save({ ...master, deleted: '1' })
        return { message: 'Deleted' }
      },
    ],
  ]
}

export const globalConfigs: Handlers = Object.fromEntries(
  Object.entries(kinds).flatMap(handlersOf) as [RestKey, Handler][],
)
