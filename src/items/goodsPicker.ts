import { computed, shallowReactive } from 'vue'
import { AppSettingDataSvc } from '@/settings/AppSettingDataSvc'
import { itemDataSvc } from './itemDataSvc'
import type { ItemRecord } from './itemRecords'
import { itemWithBarcode, itemWithCode } from './labels/readLabel'

export type GoodsPicker = ReturnType<typeof createGoodsPicker>

/** Finds the items that can be put into a list of any kind, by text, scanned number or category. */
export function createGoodsPicker(isOffered: (item: ItemRecord) => boolean = () => true) {
  const offered = computed(() => itemDataSvc.getAllItems().filter(isOffered))
  const categories = computed(() => {
    const counts = new Map<number, number>()
    for (const { categoryId } of offered.value) counts.set(categoryId, (counts.get(categoryId) ?? 0) + 1)
    return AppSettingDataSvc.getAllCategory().flatMap(({ id, name }) =>
      counts.has(id) ? { id, name, count: counts.get(id)! } : [],
    )
  })
  const items = computed((): ItemRecord[] => {
    const { text, category } = picker
    return itemDataSvc
      .searchItems(text)
      .filter((item) => isOffered(item) && (!category || item.categoryId === category))
  })

  // Shallow: a watched list of thousands is slow to draw from.
  const picker = shallowReactive({
    text: '',
    category: undefined as number | undefined,
    showCategories: true,
    get categories() {
      return categories.value
    },
    get items() {
      return items.value
    },

    /** Typing searches all items, whatever was shown. */
    searchFor(text: string): void {
      Object.assign(picker, { text, category: undefined, showCategories: false })
    },
    showCategory(category?: number): void {
      Object.assign(picker, { text: '', category, showCategories: false })
    },
    toggleView(): void {
      picker.category = undefined
      picker.showCategories = !picker.showCategories
    },
    itemOfScan(code: string): ItemRecord | undefined {
      const item = itemWithCode(code)
      return item && isOffered(item) ? item : undefined
    },
    /** The one item that a typed text names; the search box is free again then. */
    takeFound(): ItemRecord | undefined {
      const scanned = itemWithBarcode(picker.text)
      const found = scanned && isOffered(scanned) ? scanned : undefined
      const item = found ?? (picker.items.length === 1 ? picker.items[0] : undefined)
      if (item) picker.text = ''
      return item
    },
  })
  return picker
}
