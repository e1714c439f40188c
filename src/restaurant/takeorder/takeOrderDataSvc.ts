import { reactive } from 'vue'
import type { SearchText } from '@/frame/finding/searchText'
import type { ServerSalesDataClone } from '@/sales/salesDataSvc'

const emptyCart = (): ServerSalesDataClone => ({
  salesData: {},
  noOfItemsInCart: 0,
  totalItems: 0,
  underWay: [],
})

const serverCart = reactive(emptyCart())
const searchText: SearchText = reactive({ searchObj: { searchField: '' } })

/** What the screens of a table order share. The till has a mirror and a search text of its own. */
export const takeOrderDataSvc = {
  getserverCart: () => serverCart,
  getsearchText: () => searchText,
  emptyCart: () => void Object.assign(serverCart, emptyCart()),
}
