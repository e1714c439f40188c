import { JoinedTexts } from '@/frame/finding/joinedTexts'

/** What the finder reads of an item. */
export interface FoundItem {
  $index: number
  name: string
  description?: string
  item_number?: string
  uniqueItemCode?: string
  hsn?: string
  purchasePrice?: number
  sellingPrice?: number
  mrp?: number
  categoryId: number
  subCategoryId?: number
  rackId?: number
  manufacturerId?: number
}

/** Where a typed text is looked for. */
export type SearchedField = 'name' | 'item_number' | 'uniqueItemCode'

interface NamedRecord {
  id: number
  name: string
}

/** The masters whose names count as the item's own words, by the field that names them. */
export type NamingMasters = Partial<
  Record<'categoryId' | 'subCategoryId' | 'rackId' | 'manufacturerId', readonly NamedRecord[]>
>

interface Entry<I> {
  item: I
  name: string
  /** Everything that people look for, in small letters. */
  text: string
}

const lineOf = (...values: (string | number | undefined)[]): string => values.join('\n').toLowerCase()

const entryOf = <I extends FoundItem>(item: I): Entry<I> => ({
  item,
  name: lineOf(item.name),
  text: lineOf(
    item.name,
    item.item_number,
    item.uniqueItemCode,
    item.hsn,
    item.sellingPrice,
    item.mrp,
    item.purchasePrice,
    item.description,
  ),
})

function inOrderOfNames<I extends FoundItem>(a: Entry<I>, b: Entry<I>): number {
  if (a.name !== b.name) return a.name < b.name ? -1 : 1
  return a.item.$index - b.item.$index
}

/** Most barcodes are whole numbers, of which zeros in front and a fraction don't count; others are exact texts. */
const barcodeOf = (text: string): string => /^\s*0*(\d+)(\.\d*)?\s*$/.exec(text)?.[1] ?? text.trim()

/** Items under a key; of several, the one that arrived first is meant. */
class Lookup<I extends FoundItem> {
  private readonly items = new Map<string, I[]>()

  add(key: string | undefined, item: I): void {
    if (!key) return
    const others = this.items.get(key)
    if (others) others.push(item)
    else this.items.set(key, [item])
  }

  remove(key: string | undefined, item: I): void {
    const others = this.items.get(key ?? '')?.filter((other) => other !== item)
    if (others?.length) this.items.set(key!, others)
    else this.items.delete(key ?? '')
  }

  first = (key: string): I | undefined =>
    this.items.get(key)?.reduce((first, item) => (item.$index < first.$index ? item : first))
}

/**
 * Finds one of many thousand items while a key is pressed. A change costs the same however many there are; what it
 * means for the order by name is worked out with the next search.
 */
export class ItemFinder<I extends FoundItem> {
  private sorted: Entry<I>[] = []
  /** Of the sorted entries, as far as they were asked for. */
  private items: I[] = []
  private texts = new JoinedTexts([])
  /** Where the items of each category, rack and so on stand among the sorted ones. */
  private places = placesIn([])
  private readonly arrived = new Map<I, Entry<I>>()
  private readonly left = new Set<I>()
  private readonly barcodes = new Lookup<I>()
  private readonly codes = new Lookup<I>()

  add(item: I): void {
    this.arrived.set(item, entryOf(item))
    this.barcodes.add(barcodeOf(String(item.item_number ?? '')), item)
    this.codes.add(item.uniqueItemCode, item)
  }

  remove(item: I): void {
    if (!this.arrived.delete(item)) this.left.add(item)
    this.barcodes.remove(barcodeOf(String(item.item_number ?? '')), item)
    this.codes.remove(item.uniqueItemCode, item)
  }

  withBarcode = (barcode: string | number): I | undefined => this.barcodes.first(barcodeOf(String(barcode)))

  withCode = (code: string): I | undefined => this.codes.first(code)

  /** In the order of their names; without a text, all. */
  search(text: string, masters: NamingMasters = {}, field?: SearchedField): I[] {
    this.bringInOrder()
    const wanted = text.toLowerCase()
    if (!wanted) return [...this.items]
    const found = this.texts.find(wanted)
    if (!field)
      for (const [idField, ids] of idsNamed(wanted, masters))
        for (const id of ids) for (const place of this.places[idField].get(id) ?? []) found[place] = 1
    const items: I[] = []
    // At each key press: `filter` takes five times as long.
    for (let place = 0; place < found.length; place++) {
      const item = this.items[place]!
      if (found[place] && (!field || lineOf(item[field]).includes(wanted))) items.push(item)
    }
    return items
  }

  private bringInOrder(): void {
    if (!this.left.size && !this.arrived.size) return
    if (this.left.size) this.sorted = this.sorted.filter(({ item }) => !this.left.has(item))
    // In order but for the newcomers at the end, which sorting makes use of.
    if (this.arrived.size) this.sorted = [...this.sorted, ...this.arrived.values()].sort(inOrderOfNames)
    this.left.clear()
    this.arrived.clear()
    this.texts = new JoinedTexts(this.sorted.map(({ text }) => text))
    this.items = this.sorted.map(({ item }) => item)
    this.places = placesIn(this.items)
  }
}

type IdField = keyof NamingMasters

function placesBy(items: readonly FoundItem[], field: IdField): Map<number | undefined, number[]> {
  const places = new Map<number | undefined, number[]>()
  items.forEach(({ [field]: id }, place) => {
    const others = places.get(id)
    if (others) others.push(place)
    else places.set(id, [place])
  })
  return places
}

const placesIn = (items: readonly FoundItem[]) => ({
  categoryId: placesBy(items, 'categoryId'),
  subCategoryId: placesBy(items, 'subCategoryId'),
  rackId: placesBy(items, 'rackId'),
  manufacturerId: placesBy(items, 'manufacturerId'),
})

function idsNamed(wanted: string, masters: NamingMasters): [IdField, number[]][] {
  return Object.entries(masters).map(([field, records]) => [
    field as IdField,
    records.filter(({ name }) => lineOf(name).includes(wanted)).map(({ id }) => id),
  ])
}
