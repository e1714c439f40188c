import dayjs from 'dayjs'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { popupButtons, showPopup } from './dialogs/popups'
import { pagingViewRep } from './finding/numberedPaging'
import { utilsSvc } from './utilsSvc'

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

/** What an SMS template may name in capitals. */
export interface SmsValues {
  customer?: string
  amount?: string | number
  appointmentDate?: string | Date
  saleId?: string | number
}

/** A prepared item with its bill of materials; the items folder declares its fields. */
export interface BomRecord {}

let selectedBom: BomRecord | undefined
let selectedBomList: BomRecord[] | null = null

/** Small look-ups and list helpers that many screens share. */
export const COMMONFUNC = {
  /** For callers to come: numbered pages over the screen's rows. */
  pagingViewRep,

  /** For callers to come: pages of twenty over the screen's `itemsList`. */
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

  /** For callers to come: lists show their first `totalDisplayed` entries. */
  itemDisplayFunc<S extends RootState>(scope: S) {
    const list = install(scope, {
      totalDisplayed: pageSize,
      loadMore() {
        list.totalDisplayed += pageSize
      },
    })
    return list
  },

  /** For callers to come: the screen's items of one category, which becomes the selected one. */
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
   * For callers to come: the sub-categories that items of this category carry, each with the number of those items.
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

  /** For callers to come: a category's own list of sub-categories keeps those that its items have. */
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
        'Alert',
        'This Subcategory is used by some items in this category. Delete failed.',
        popupButtons.ok,
      )
    else scope.removeCategory(position)
  },

  /** For callers to come: whether a code is a listed item's. */
  preBarcodeSearch: (scope: { itemsList: { item_number?: string }[] }, code: string): boolean =>
    scope.itemsList.some((item) => item.item_number === code),

  /** For callers to come: the ids of chosen taxes. */
  formatTaxinput: <Id>(list?: { id: Id }[]): Id[] => list?.map(({ id }) => id) ?? [],

  /** For callers to come: select boxes hold either an id or a record. */
  getIdFromObj: <Id extends string | number>(value: Id | { id: Id } | null | undefined): Id | 0 =>
    (typeof value === 'object' ? value?.id : value) || 0,

  validateEmp: <Employee extends Named>(name: string, employees: Employee[]): Employee[] =>
    employees.filter((employee) => employee.name === name),

  /** For callers to come: how a number series for invoices is set up. */
  getInvoiceChecpointValue: (value: number) =>
    rootState.mergedConfigurationsData?.invoiceCheckpointValue?.filter((entry) => entry.value === value) ??
    [],

  /** From the list of bills of materials to their editor, which must not change the stored item. */
  setSelectedBom: (bom: BomRecord): void => void (selectedBom = utilsSvc.clone(bom)),
  getSelectedBom: () => selectedBom,

  /** From the list of bills of materials, or of plans, to the production plan; null clears it. */
  setSelectedBomListForPP: (boms: BomRecord[] | null): void => void (selectedBomList = boms),
  getSelectedBomListForPP: () => selectedBomList,

  /** One pass, so that a customer called "DATE" keeps the name. */
  getSMSMessage(template: string, { customer, amount, appointmentDate, saleId }: SmsValues): string {
    const { dateTime, ownersInfo } = rootState.mergedConfigurationsData ?? {}
    const words: Record<string, unknown> = {
      CUSTOMER: customer,
      AMOUNT: amount,
      DATE: appointmentDate && dayjs(appointmentDate).format(`${dateTime?.dateformat} HH:mm`),
      SALEID: saleId,
      COMPANY: ownersInfo?.company,
    }
    return template.replace(/\b(CUSTOMER|AMOUNT|DATE|SALEID|COMPANY)\b/g, (word) => String(words[word] ?? ''))
  },
}
