/*
 * Supplies the Items screen with its categories and items, and with the ways to search, scan and
 * delete. The lists are computed from the search text and the chosen category, so the methods
 * merely set those fields and the lists follow. What kind of search applies is kept in searchTypes
 * and not on the screen, so it outlives a single screen. Methods work through the shared screen,
 * which lets them reach dialogs and forms installed by other parts.
 */
import { computed, markRaw } from 'vue'
import { phone } from '@/platform/phone'
import { isAllowed } from '@/documents/entitlements'
import { stillInFront } from '@/frame/dialogs/modals'
import { showPopup } from '@/frame/dialogs/popups'
import { onScan } from '@/frame/keys/scans'
import { rootState } from '@/state/rootState'
import { itemsServerApis } from '@/api/itemsServerApis'
import { itemDataSvc } from './itemDataSvc'
import type { ItemRecord } from './itemRecords'
import { quoted, type ItemScreen } from './itemScreen'
import { itemWithBarcode } from './labels/readLabel'
import { filterCategories, itemsFor, searchByType, searchType, type SearchType } from './searchTypes'

export interface ShownCategory {
  id: number
  name: string
  itemCount: number
}

/** What the Items screen shows of the shop's goods, and how they are found. */
export interface ShownCatalogue {
  search: string
  showCategories: boolean
  /** The category whose items are shown; all without one. */
  selected_cat?: number
  readonly categories: ShownCategory[]
  readonly foundCategories: ShownCategory[]
  readonly foundItems: ItemRecord[]
  mayView: boolean
  mayCreate: boolean
  /** What became of a deletion. */
  CustDelMsg: string

  showCategoryView(): void
  showAllItems(): void
  /** Without a category, all. */
  showCategoryItems(categoryId?: number): void
  chooseSearch(type: SearchType): void
  /** Typing searches all items, whatever was shown, unless it is for a category. */
  searchFor(text: string): void
  /** An empty category is opened to put something in. */
  isToBeFilled(category: ShownCategory): boolean
  openCategory(category: ShownCategory): void
  scanForSearch(): Promise<void>
  showconfirm(itemId: number): Promise<void>
}

declare module './itemScreen' {
  interface ItemScreen extends ShownCatalogue {}
}

const messageDuration = 2000

/**
 * The keys of the category list are strings. They are turned into numbers because the items are
 * compared with the chosen category by strict equality.
 */
const categoriesById = (): ShownCategory[] =>
  Object.entries(itemDataSvc.getAllCategories().categoryList).map(([id, { name, itemCount }]) => ({
    id: Number(id),
    name,
    itemCount,
  }))

export function catalogue(screen: ItemScreen): ShownCatalogue {
  const categories = computed(categoriesById)
  const foundCategories = computed(() =>
    categories.value.filter((category) => filterCategories(category, screen.search)),
  )
  // The search comes first, then the category narrows its result. Only undefined means all
  // categories. The list is marked raw so that Vue does not make every record in it reactive.
  const found = computed(() => {
    const items = itemsFor(screen.search)
    const category = screen.selected_cat
    return markRaw(category === undefined ? items : items.filter(({ categoryId }) => categoryId === category))
  })
  // The first key press finds the items in their order.
  setTimeout(() => itemDataSvc.searchItems(''))
  onScan((code) => {
    // Among names and categories no code is found.
    if (['1', '4'].includes(searchType())) searchByType('0')
    screen.searchFor(code)
  })
  // Asked once while the screen is made: mayView and mayCreate do not follow a later change of the
  // rights.
  const may = (action: 'view' | 'create') => isAllowed(rootState.userEntitlements, 'items', action)

  return {
    search: '',
    showCategories: true,
    selected_cat: undefined,
    mayView: may('view'),
    mayCreate: may('create'),
    CustDelMsg: '',

    get categories() {
      return categories.value
    },
    get foundCategories() {
      return foundCategories.value
    },
    get foundItems() {
      return found.value
    },

    showCategoryView() {
      screen.showCategories = true
    },
    showAllItems() {
      screen.showCategories = false
      screen.selected_cat = undefined
    },
    showCategoryItems(categoryId) {
      screen.showCategories = false
      screen.selected_cat = categoryId
    },
    // The old text is emptied, as it was meant for another kind of search.
    chooseSearch(type) {
      searchByType(type)
      screen.search = ''
      if (type === '4') screen.showCategoryView()
    },
    // Goes through showAllItems so that a category chosen earlier is dropped; otherwise it would
    // go on hiding hits from other categories.
    searchFor(text) {
      screen.search = text
      if (searchType() === '4') screen.showCategoryView()
      else screen.showAllItems()
    },
    isToBeFilled: ({ itemCount }) => !itemCount && screen.mayCreate,
    // A category with a count of 0 opens the form for a new item in it, provided the user may
    // create items. Otherwise its list is shown, even when empty.
    openCategory(category) {
      if (screen.isToBeFilled(category)) void screen.addNewItem(category)
      else screen.showCategoryItems(category.id)
    },

    // One hit opens the item, several are listed, and none leads to the offer of a new item.
    // Without the right to do so, the code is simply searched for. A scan that yields nothing
    // leaves the search empty and stops.
    async scanForSearch() {
      screen.search = ''
      const barcode = await phone.scanBarcode()
      if (!barcode) return
      const found = itemDataSvc.searchItems(barcode, 'item_number')
      // The reading as a label is tried only if no item number matches.
      const item = found[0] ?? itemWithBarcode(barcode)
      if (!item && screen.mayCreate) return offerNewItem(screen, barcode)
      // The code 412 with one hit opens its item, and so does a label, where found is empty but an
      // item was read. The code 12, occurring in 412 and 123, has two hits and goes on to the
      // list.
      if (item && found.length < 2 && screen.mayView) return screen.showItemDetails(item)
      // Whatever was looked for before may not find barcodes.
      searchByType('0')
      screen.searchFor(barcode)
    },

    async showconfirm(itemId) {
      const question = 'Are you sure you want to delete this item name and details?'
      if (!(await showPopup({ title: 'DELETE', text: question }))) return
      // Noted before the request is sent. If the user has moved on to another dialog by the time
      // the reply comes, that one must stay open.
      const isInFront = stillInFront()
      try {
        const { message } = await itemsServerApis.deleteItemsApi({ item: { item_id: itemId } })
        if (isInFront()) screen.closeModals()
        screen.showFlashMessage(quoted(message), messageDuration, 'CustDelMsg')
      } catch (error) {
        screen.handleError(error)
      }
    },
  }
}

async function offerNewItem(screen: ItemScreen, barcode: string): Promise<void> {
  const question = `Item with this Barcode is not available in inventory, Do you want to add new item with barcode ${barcode}?`
  // The code is passed on so that the form starts with it; no category is given.
  if (await showPopup({ title: 'Warning', text: question })) await screen.addNewItem(undefined, barcode)
}
