import { rootState } from '@/state/rootState'
import { itemDataSvc } from './itemDataSvc'
import type { SearchedField } from './itemFinder'
import type { ItemRecord } from './itemRecords'
import { itemWithBarcode } from './labels/readLabel'
import { hasUniqueNumbers, numbersOf } from '@/sharedRules/uniqueUnits'

declare module '@/state/rootState' {
  interface RootState {
    /** Where a typed text is looked for; it holds on every screen until another way is chosen. */
    itemStatusObject?: { status: SearchType; searchTypeLabel: string }
  }
}

const fields = {
  '0': ['Search By All'],
  '1': ['Search By Name', 'name'],
  '2': ['Search By Barcode', 'item_number'],
  '3': ['Search By Item Code', 'uniqueItemCode'],
  '4': ['Search By Categoty'],
  '5': ['Search By Serial/IMEI.'],
} as const satisfies Record<string, readonly [label: string, field?: SearchedField]>

export type SearchType = keyof typeof fields

export const searchTypes = Object.entries(fields).map(([status, [label]]) => ({
  status: status as SearchType,
  label,
}))

export function searchByType(status: SearchType): void {
  rootState.itemStatusObject = { status, searchTypeLabel: fields[status][0] }
}

export const searchType = (): SearchType => rootState.itemStatusObject?.status ?? '0'

/** Items of which a unit in stock has a number that holds the text. */
const withUnit = (text: string): ItemRecord[] =>
  itemDataSvc
    .searchItems('')
    .filter(
      (item) =>
        hasUniqueNumbers(item) &&
        itemDataSvc
          .getBatchesByItemId(item.item_id)
          ?.batches.some(({ uniqueDetails = [] }) =>
            uniqueDetails
              .flatMap(numbersOf)
              .some((number) => number.toLowerCase().includes(text.toLowerCase())),
          ),
    )

/** In a restaurant "liquor" finds all liquor. Only the whole word does: "pre" means no prepared dish. */
function withThoseOfType(found: ItemRecord[], text: string): ItemRecord[] {
  if (rootState.appType !== 'restaurant') return found
  const types = Object.keys(rootState.mergedConfigurationsData?.itemType ?? {})
  const type = types.find((type) => type.toLowerCase() === text.trim().toLowerCase())
  if (!type) return found
  const named = new Set(found)
  return itemDataSvc.searchItems('').filter((item) => named.has(item) || item.ItemType === type)
}

/** The items that a text means, as it was chosen; a text for categories leaves the items alone. */
export function itemsFor(text: string): ItemRecord[] {
  const type = searchType()
  if (type === '5' && text) return withUnit(text)
  const found = itemDataSvc.searchItems(type === '4' ? '' : text, fields[type][1])
  // A scanned label has more digits than the number it was printed for.
  const labelled = found.length || type === '1' ? undefined : itemWithBarcode(text)
  if (labelled) return [labelled]
  return type === '0' && text ? withThoseOfType(found, text) : found
}

const escapeRegExp = (text: string): string => text.replace(/[-[\]{}()*+?.,\\^$|#]/g, '\\$&')

/** "veg bir" finds "Vegetable Biryani". */
export function filterCategories({ name }: { name: string }, text: string): boolean {
  if (searchType() !== '4' || !text) return true
  return new RegExp(escapeRegExp(text).replace(' ', '.*?'), 'i').test(name)
}
