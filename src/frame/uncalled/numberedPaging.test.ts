/*
 * Checks numbered paging first on the scope alone, then through the row of buttons that shows it.
 * The usual list has 95 entries, which at 10 per page makes pages 0 to 9, shown as 1 to 10.
 * Methods and `currentPage` count from 0, typed numbers from 1.
 */
import { mount } from '@vue/test-utils'
import { beforeEach, describe, expect, it } from 'vitest'
import { defineComponent, h } from 'vue'
import { rootState } from '@/state/rootState'
import { createScope, install } from '@/state/scope'
import { provideScope } from '../navigation/screen'
import { pagingViewRep } from './numberedPaging'
import NumericPaginationRow from './numericPaginationRow.vue'

const screenWith = (entries: number) => {
  const rData = Array.from({ length: entries }, (_, id) => ({ id }))
  const searchText = { searchObj: { searchField: '', pageNumber: '3' as string | number } }
  return pagingViewRep(install(createScope(rootState), { rData, searchText }))
}
let scope = screenWith(95)

beforeEach(() => {
  scope = screenWith(95)
})

// With 250 entries the last page is 24, so on page 20 the window of ten is held back to 15 to 24.
// With 40 entries it would start at -6, and the pages below 0 are dropped, leaving 0 to 3.
it.each([
  [250, 20, 15, 24],
  [250, 5, 5, 14],
  [40, 2, 0, 3],
  [95, 0, 0, 9],
])('of %i entries on page %i the bar shows %i to %i', (entries, page, first, last) => {
  const paged = screenWith(entries)
  paged.setPage(page)
  expect([paged.range()[0], paged.currentMaxRange]).toEqual([first, last])
})

it('has nowhere to go in an empty list', () => {
  const empty = screenWith(0)
  expect(empty.range()).toEqual([])
  expect(empty.totalPageCountInPagination).toBe(-1)
  empty.PaginationNextPage()
  empty.prevPage()
  expect(empty.currentPage).toBe(0)
  expect([empty.DisablePrevPage(), empty.DisableNextPage()]).toEqual(['disabled', ''])
})

it('turns pages up to the last and back to the first', () => {
  scope.setPage(8)
  scope.PaginationNextPage()
  // Already on the last page, 9, so this second step changes nothing.
  scope.PaginationNextPage()
  expect([scope.currentPage, scope.DisableNextPage()]).toEqual([9, 'disabled'])
  scope.prevPage()
  expect(scope.currentPage).toBe(8)
  // The scope began with '3' here; turning a page empties it.
  expect(scope.searchText.searchObj.pageNumber).toBe('')
})

describe('a typed page number', () => {
  // "10" is the last page, 9. "x" becomes NaN and counts as missing, while key 65 is not Enter and
  // leaves everything alone.
  it.each([
    [13, '10', 9, false],
    [13, '11', 0, true],
    [13, '0', 0, true],
    [13, 'x', 0, true],
    [65, '10', 0, false],
  ])('key %i after "%s" leads to page %i', (key, typed, page, isMissing) => {
    scope.setPageNo(key, typed)
    expect([scope.currentPage, scope.NoPage]).toEqual([page, isMissing])
  })
})

it('returns to the first page when the rows per page change', () => {
  scope.setPage(7)
  // No such choice exists, so both the rows and the page stay.
  scope.selectRowNos('9')
  expect([scope.itemsPerPage, scope.currentPage]).toEqual([10, 7])
  scope.selectRowNos('1')
  expect([scope.itemsPerPage, scope.currentPage]).toEqual([25, 0])
})

it('is turned by a row of buttons, which says when a typed page is none', async () => {
  const screen = defineComponent(() => {
    provideScope(scope)
    return () => h(NumericPaginationRow)
  })
  const row = mount(screen)
  await row.get('input').setValue('11')
  await row.get('input').trigger('keydown', { key: 'Enter' })
  expect(row.text()).toContain("Page number 11 does't exist.")
  // Page 11 was refused and the list stayed on its first page, so Next leads to the second and
  // takes the complaint away.
  await row.get('[title=Next]').trigger('click')
  expect(row.get('[aria-current]').text()).toBe('2')
  expect(row.find('[role=alert]').exists()).toBe(false)
})
