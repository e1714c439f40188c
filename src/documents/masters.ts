import type { StoredDocument } from './storedDocument'

/** Items, stock and settings refer to a master by its `id`, compared strictly. */
export interface Master extends StoredDocument {
  id: number
  name: string
}

/** Category, sub-category, unit, rack, manufacturer. */
export interface NamedMaster extends Master {
  description?: string
}

/** Tax, other charge. */
export interface Rate extends Master {
  percent: number
}

export interface Discount extends Master {
  discount: number
}

/** The percent that holds from `min` to `max`. */
export interface SlabRow {
  min: number
  max: number
  percent: number
}

export interface Slab extends Master {
  taxName: string
  rates: SlabRow[]
}

export interface Profile extends Master {
  description?: string
  /** 0 for none. */
  slab: number
  normalTaxes: number[]
  preparedTaxes: number[]
  liquorTaxes: number[]
  charges: number[]
}

export interface AttributeValue {
  name: string
  deleted?: 1
}

export interface Attribute extends Master {
  /** Removed values stay, because stock lines and printed labels name their ids. */
  values: Record<string, AttributeValue>
}

/** Each kind under the type of its documents. */
export interface Masters {
  category: NamedMaster
  subCategory: NamedMaster
  unit: NamedMaster
  rack: NamedMaster
  manufacturer: NamedMaster
  tax: Rate
  slab: Slab
  discount: Discount
  charge: Rate
  profile: Profile
  variant: Attribute
}

/** Names are unique within a kind. Only taxes share theirs: there is a GST for each percent. */
export const isTaken = (
  kind: keyof Masters,
  master: { id?: number; name: string; percent?: unknown },
  known: readonly (Master & { percent?: unknown })[],
): boolean =>
  known.some(
    ({ id, name, percent }) =>
      id !== master.id &&
      name === master.name &&
      (kind !== 'tax' || Number(percent) === Number(master.percent)),
  )
