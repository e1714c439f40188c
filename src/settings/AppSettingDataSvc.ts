/*
 * Keeps one live collection for each kind of master and answers lookups by number, display names
 * and checks for taken names. `startAppSettingDataSvc` registers the collections for database
 * changes, and category changes also go on to the item counters.
 */
import {
  createLiveCollection,
  documentOf,
  type CollectionItem,
  type LiveCollection,
} from '@/databases/liveCollection'
import { pouchChangesEventHelper } from '@/databases/pouchChangesEventHelper'
import { allCategories, updateCategoryName } from './categoryCounters'
import { AppSettingServerApis } from '@/api/AppSettingServerApis'
import { isTaken, type Masters, type NamedMaster, type Rate } from '@/documents/masters'

/**
 * Each key doubles as the prefix of its document ids: `masterOf('tax', 4)` looks for `tax_4`.
 */
const masters: { [Kind in keyof Masters]: LiveCollection<Masters[Kind]> } = {
  category: createLiveCollection(),
  subCategory: createLiveCollection(),
  unit: createLiveCollection(),
  rack: createLiveCollection(),
  manufacturer: createLiveCollection(),
  tax: createLiveCollection(),
  slab: createLiveCollection(),
  discount: createLiveCollection(),
  charge: createLiveCollection(),
  profile: createLiveCollection(),
  variant: createLiveCollection(),
}

/** Nothing for 0 and for a master that has not arrived. */
export const masterOf = <Kind extends keyof Masters>(kind: Kind, id: number): Masters[Kind] | undefined =>
  documentOf(masters[kind] as LiveCollection<Masters[Kind]>, `${kind}_${id}`)

/**
 * A missing rate and an empty name both give an empty string, never a bare percentage.
 */
const nameWithPercent = (rate?: Rate): string => (rate?.name ? `${rate.name}-${rate.percent}%` : '')

/** The small lists that items and sales refer to by number. Each getter hands out the one live list. */
export const AppSettingDataSvc = {
  ...AppSettingServerApis,

  getAllCategory: () => masters.category.collection,
  getAllSubCategory: () => masters.subCategory.collection,
  getAllUnits: () => masters.unit.collection,
  getAllRacks: () => masters.rack.collection,
  getAllManufacturer: () => masters.manufacturer.collection,
  getAllTaxes: () => masters.tax.collection,
  getAllSlabs: () => masters.slab.collection,
  getAllDiscounts: () => masters.discount.collection,
  getAllCharges: () => masters.charge.collection,
  getAllProfiles: () => masters.profile.collection,
  getAllVariant: () => masters.variant.collection,
  // Comes from the counters, not from `masters.category`, so it can hold a category number that
  // has items but no master.
  getCategoryItemList: () => allCategories.categoryList,

  /** For callers to come: a tax by its number. */
  getTaxInfo: (id: number) => masterOf('tax', id),
  getSlab: (id: number) => masterOf('slab', id),
  getProfileById: (id: number) => masterOf('profile', id),

  // The inner `isTaken` is the imported function, not this property, so there is no recursion.
  isTaken: (kind: keyof Masters, master: { name: string; percent?: unknown }): boolean =>
    isTaken(kind, master, masters[kind].collection),

  /** "GST-18%" */
  getTaxName: (id: number) => nameWithPercent(masterOf('tax', id)),
  getChargesName: (id: number) => nameWithPercent(masterOf('charge', id)),
  getSlabName: (id: number) => masterOf('slab', id)?.name ?? '',
  getUnitName: (id: number) => masterOf('unit', id)?.name ?? '',
  getAttributeName: (id: number) => masterOf('variant', id)?.name ?? '',
  // An unknown variant ends the whole chain at `?.`, so `values` is not read from nothing.
  getAttributeValueName: (id: number, valueId: number | string) =>
    masterOf('variant', id)?.values[valueId]?.name ?? '',
}

export function startAppSettingDataSvc(): void {
  const category = {
    ...masters.category,
    // Runs for deletions too, told apart by `bDeleted`. The hook sits on a copy, which replaces
    // the plain `category` entry at registration.
    postProcessing: (_id: string, item: CollectionItem<NamedMaster>, bDeleted: boolean) =>
      updateCategoryName(item.id, item.name ?? '', item, bDeleted),
  }
  pouchChangesEventHelper.initCollection({ allConfigs: { ...masters, category } })
}
