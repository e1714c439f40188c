/*
 * Pages a list by number, with a window of up to ten page numbers for the paging bar. Only the
 * page, the rows per page and the complaint about a typed page are stored; the last page and the
 * window are worked out from `rData` whenever they are read, so they follow a list that grows or
 * shrinks. Page changes go through `setPage`, which also clears the complaint and the searched
 * page number.
 */
import type { RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import type { SearchText } from '../finding/searchText'

export interface PagedScreen extends RootState {
  /** The list being paged. */
  rData?: readonly unknown[]
  searchText: SearchText
}

export interface NumberedPaging {
  itemsPerPage: number
  /** Counted from 0, and shown counted from 1. */
  currentPage: number
  /** The last page of the window that the paging bar shows. */
  readonly currentMaxRange: number
  /** The last page of all; -1 for an empty list. */
  readonly totalPageCountInPagination: number
  /** The typed page `PageNo` does not exist. */
  NoPage: boolean
  /**
   * Set only while `NoPage` is true, as it was typed, counted from 1.
   */
  PageNo?: number
  selectRowNos(choice: string): void
  range(): number[]
  pageCount(): number
  prevPage(): void
  PaginationNextPage(): void
  DisablePrevPage(): 'disabled' | ''
  DisableNextPage(): 'disabled' | ''
  setPage(page: number): void
  setPageNo(keyCode: number, typed: string | number): void
}

/** Rows per page, by the value of their choice. */
export const rowChoices: Record<string, number> = { '': 10, '1': 25, '2': 50, '3': 100 }
const windowSize = 10
const enterKey = 13

export function pagingViewRep<S extends PagedScreen>(scope: S): S & NumberedPaging {
  const self = scope as S & NumberedPaging

  return install<S, NumberedPaging>(scope, {
    itemsPerPage: rowChoices['']!,
    currentPage: 0,
    NoPage: false,

    get currentMaxRange() {
      return self.range().at(-1) ?? 0
    },
    get totalPageCountInPagination() {
      return self.pageCount()
    },

    // The index of the last page, not a count: 95 rows at 10 per page give 10 - 1 = 9.
    pageCount: () => Math.ceil((self.rData?.length ?? 0) / self.itemsPerPage) - 1,

    range() {
      // Near the end the window stops moving: with last page 24 it starts at 15 at the latest.
      // Short lists give a negative start, which the filter trims.
      const start = Math.min(self.currentPage, self.pageCount() - windowSize + 1)
      return Array.from({ length: windowSize }, (_, place) => start + place).filter((page) => page >= 0)
    },

    // Takes the page as it is; callers keep it within range.
    setPage(page) {
      self.NoPage = false
      self.searchText.searchObj.pageNumber = ''
      self.currentPage = page
    },

    selectRowNos(choice) {
      const rows = rowChoices[choice]
      if (rows) self.itemsPerPage = rows
      self.setPage(rows ? 0 : self.currentPage)
    },

    prevPage: () => self.setPage(Math.max(self.currentPage - 1, 0)),
    PaginationNextPage: () =>
      self.setPage(self.currentPage < self.pageCount() ? self.currentPage + 1 : self.currentPage),
    DisablePrevPage: () => (self.currentPage === 0 ? 'disabled' : ''),
    DisableNextPage: () => (self.currentPage === self.pageCount() ? 'disabled' : ''),

    setPageNo(keyCode, typed) {
      if (keyCode !== enterKey) return
      const page = Number(typed) - 1
      // Written as a negated range so that NaN, which fails every comparison, counts as missing.
      self.NoPage = !(page >= 0 && page <= self.pageCount())
      self.PageNo = self.NoPage ? Number(typed) : undefined
      if (!self.NoPage) self.setPage(page)
    },
  })
}
