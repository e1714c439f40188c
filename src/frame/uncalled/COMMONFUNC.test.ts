/*
 * Runs the list, paging and id helpers on small hand-made scopes and stores. The category tests
 * share one set of items: one call filters a screen's own list, others count sub-categories
 * through the store, and that count decides whether a sub-category may leave its list.
 */
import { expect, it } from 'vitest'
import { rootState } from '@/state/rootState'
import { createScope, install } from '@/state/scope'
import { COMMONFUNC } from './COMMONFUNC'
import { openPopups } from '../dialogs/popups'
import { dataUtilsSvc } from './dataUtilsSvc'
import { helperSvc } from './helperSvc'

/**
 * The third item has no ItemType, so excluding "Ingredient" keeps it, while its sub-category 0
 * counts as none and stays out of the counts.
 */
const items = [
  { categoryId: 12, ItemType: 'Normal', subCategoryId: 3, subCategory: 'Syrups' },
  { categoryId: 12, ItemType: 'Ingredient', subCategoryId: 3, subCategory: 'Syrups' },
  { categoryId: 12, subCategoryId: 0 },
  { categoryId: 13, ItemType: 'Normal', subCategoryId: 4, subCategory: 'Drops' },
]
const itemStore = {
  getAllItems: () => items,
  getCategoryById: (id: number) => (id === 12 ? { name: 'Medicine' } : undefined),
}

it('shows the items of a category, known to the masters or not', () => {
  const scope = install(createScope(rootState), { itemList: items, selected_cat: 0, selected_catName: '' })
  expect(COMMONFUNC.showCategoryItemsCommon(scope, '12', itemStore, 'Ingredient')).toEqual([
    items[0],
    items[2],
  ])
  expect(scope).toMatchObject({ selected_cat: 12, selected_catName: 'Medicine' })
  expect(COMMONFUNC.showCategoryItemsCommon(scope, 13, itemStore)).toEqual([items[3]])
  expect(scope.selected_catName).toBe('')
})

it('counts the items of each sub-category', () =>
  expect(COMMONFUNC.getCategorysSubCategory('12', itemStore)).toEqual([
    { id: 3, name: 'Syrups', itemCount: 2 },
  ]))

it('keeps a sub-category on the list of its category while items have it', () => {
  // One array serves as the scope's list and as what removeCategory splices, so each call sees
  // what the one before it left. Items of category 12 use 3, which stays and raises the alert; 4
  // is used only in category 13 and goes; 5 is not listed, so nothing happens.
  const list = [3, 4]
  const scope = {
    subCategorylistForEdit: list,
    removeCategory: (place: number) => void list.splice(place, 1),
  }
  for (const id of [3, 4, 5]) COMMONFUNC.addSubCategoryForList(scope, { id }, false, '12', itemStore)
  expect(list).toEqual([3])
  // The splice also empties the shared list of popups, so that this alert does not stay behind.
  expect(openPopups.splice(0)).toMatchObject([{ title: 'Alert' }])
})

it('pages a list by twenty', () => {
  // 41 rows make ceil(41 / 20) = 3 pages, counted from 0, so five turns forward stop at 2 and five
  // back at 0.
  const paged = COMMONFUNC.pagingView(install(createScope(rootState), { itemsList: Array(41).fill(0) }))
  for (let turn = 0; turn < 5; turn++) paged.nextPage()
  expect([paged.numberOfPages(), paged.currentPage]).toEqual([3, 2])
  for (let turn = 0; turn < 5; turn++) paged.previousPage()
  expect(paged.currentPage).toBe(0)
})

it.each([
  [0, 0],
  ['', 0],
  [null, 0],
  [{ id: 5 }, 5],
  ['5', '5'],
])('the id of %j is %j', (value, id) => expect(COMMONFUNC.getIdFromObj<string | number>(value)).toBe(id))

it('tells empty values from plain records with content', () =>
  expect([undefined, {}, [1], new Date(), { id: 0 }].map(helperSvc.isEmptyObject)).toEqual([
    true,
    true,
    true,
    true,
    false,
  ]))

it('removes keys by their value', () => {
  const item = { rack: 0, name: 'Syrup', brand: '' }
  helperSvc.deleteIfNotNull('rack', item)
  helperSvc.deleteIfNotNull('name', item)
  helperSvc.deleteIfNoValue('brand', item)
  expect(item).toEqual({ rack: 0 })
})

it('takes ids without a type as their own', () =>
  expect(['category_4', 'stateCodes', '_design/campaign'].map(dataUtilsSvc.getDocType)).toEqual([
    'category',
    'stateCodes',
    '_design/campaign',
  ]))
