import { reactive } from 'vue'

export interface SearchText {
  searchObj: { searchField: string; pageNumber?: number | string }
}

/** What stands in the search box. All screens share one record, and each empties it when it opens. */
export const searchText: SearchText = reactive({ searchObj: { searchField: '' } })
