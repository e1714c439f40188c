import { reactive } from 'vue'

// Only what the common toolkit needs so far; the other shared holders are being added here.
const searchText = reactive({ searchObj: { searchField: '' } })

export const salesDataSvc = { getSeachText: () => searchText }
