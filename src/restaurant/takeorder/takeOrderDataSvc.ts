import { reactive } from 'vue'
import type { SearchText } from '@/frame/finding/searchText'
import { salesDataSvc } from '@/sales/salesDataSvc'

const searchText: SearchText = reactive({ searchObj: { searchField: '' } })

/** What the screens of a table order share. The till has a search text of its own. */
export const takeOrderDataSvc = {
  getserverCart: salesDataSvc.getAllSaleData,
  getsearchText: () => searchText,
}
