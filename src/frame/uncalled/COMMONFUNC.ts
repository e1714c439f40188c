import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { COMMONFUNC as called } from '../COMMONFUNC'
import { popupButtons, showPopup } from '../dialogs/popups'
import { pagingViewRep } from './numberedPaging'

interface CategoryItem {
  categoryId: number
  ItemType?: string
  subCategoryId?: number
  subCategory?: string
}

interface CategoryScreen<Item> extends RootState {
  itemList: Item[]
  selected_cat?: number
  selected_catName?: string
}

interface SubCategoryScreen {
  /** Their ids. */
  subCategorylistForEdit: number[]
  selectedCategoryId?: number
  removeCategory(position: number): void
}

interface Named {
  name: string
}

const pageSize = 20

/** The whole service, with what nobody calls yet. */
export const COMMONFUNC = {
  ...called,

  /** Numbered pages over the screen's rows. */
  pagingViewRep,

  /** Pages of twenty over the screen's `itemsList`. */
  pagingView<S extends RootState & { itemsList: unknown[] }>(scope: S) {
    const paged = install(scope, {
      currentPage: 0,
      pageSize,
      numberOfPages: () => Math.ceil(paged.itemsList.length / pageSize),
      previousPage() {
        if (paged.currentPage > 0) paged.currentPage--
      },
      nextPage() {
        if (paged.currentPage < paged.numberOfPages() - 1) paged.currentPage++
      },
    })
    return paged
  },

  /** Lists show their first `totalDisplayed` entries. */
  itemDisplayFunc<S extends RootState>(scope: S) {
    const list = install(scope, {
      totalDisplayed: pageSize,
      loadMore() {
        list.totalDisplayed += pageSize
      },
    })
    return list
  },

  /** The screen's items of one category, which becomes the selected one. */
  showCategoryItemsCommon<Item extends CategoryItem>(
    scope: CategoryScreen<Item>,
    categoryId: string | number,
    itemStore: { getCategoryById(id: number): Named | undefined },
    excludedType?: string,
  ): Item[] {
    const id = parseInt(String(categoryId), 10)
    scope.selected_cat = id
    scope.selected_catName = itemStore.getCategoryById(id)?.name ?? ''
    return scope.itemList.filter(
      (item) => item.categoryId === id && (!excludedType || item.ItemType !== excludedType),
    )
  },

  /**
   * The sub-categories that items of this category carry, each with the number of those items.
   */
  getCategorysSubCategory(
    categoryId: string | number,
    itemStore: { getAllItems(): CategoryItem[] },
  ): { id: number; name: string; itemCount: number }[] {
    const entries = new Map<number, { id: number; name: string; itemCount: number }>()
    for (const {
      categoryId: category,
      subCategoryId: id,
      subCategory: name = '',
    } of itemStore.getAllItems()) {
      if (!id || category !== Number(categoryId)) continue
      const entry = entries.get(id) ?? { id, name, itemCount: 0 }
      entry.itemCount++
      entries.set(id, entry)
    }
    return [...entries.values()]
  },

  /** A category's own list of sub-categories keeps those that its items have. */
  addSubCategoryForList(
    scope: SubCategoryScreen,
    { id }: { id: number },
    IsAdd: boolean,
    categoryId: string | number,
    itemStore: { getAllItems(): CategoryItem[] },
  ): void {
    if (IsAdd) return void scope.subCategorylistForEdit.push(id)
    const position = scope.subCategorylistForEdit.indexOf(id)
    if (position < 0) return
    scope.selectedCategoryId = Number(categoryId)
    const isUsed = COMMONFUNC.getCategorysSubCategory(categoryId, itemStore).some((used) => used.id === id)
    if (isUsed)
      void showPopup(
        { title: 'Alert', text: 'This Subcategory is used by some items in this category. Delete failed.' },
        popupButtons.ok,
      )
    else scope.removeCategory(position)
  },

  /** Whether a code is a listed item's. */
  preBarcodeSearch: (scope: { itemsList: { item_number?: string }[] }, code: string): boolean =>
    scope.itemsList.some((item) => item.item_number === code),

  /** The ids of chosen taxes. */
  formatTaxinput: <Id>(list?: { id: Id }[]): Id[] => list?.map(({ id }) => id) ?? [],

  /** Select boxes hold either an id or a record. */
  getIdFromObj: <Id extends string | number>(value: Id | { id: Id } | null | undefined): Id | 0 =>
    (typeof value === 'object' ? value?.id : value) || 0,

  /** How a number series for invoices is set up. */
  getInvoiceChecpointValue: (value: number) =>
    rootState.mergedConfigurationsData?.invoiceCheckpointValue?.filter((entry) => entry.value === value) ??
    [],
}
