/*
 * Builds the floor screen: the tables sorted by number and narrowed by the search text, and a
 * dialog with the orders of the one that was opened. The common members are installed first and
 * those written here stand in their place, so a deleted order ends in this deleteTableOrderSuccs,
 * which also closes the dialog. Of the open table only the id is kept, and its record is looked up
 * at each read.
 */
import { computed } from 'vue'
import { isOnPhone } from '@/frame/deviceReady'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import { customerDataSvc } from '@/people/customerDataSvc'
import type { RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { restaurantControllerCommonSvc } from './restaurantControllerCommonSvc'
import { restaurantDataSvc } from './restaurantDataSvc'
import type { OrderRecord, TableRecord } from './tableRecord'

export type RestaurantScope = ReturnType<typeof RestaurantCntrlr>

/** The floor: every table, and what goes on there. */
export function RestaurantCntrlr(screen: RootState) {
  const common = restaurantControllerCommonSvc.getRestaurantCommonfunctions(screen)
  const details = screenDialog(() => import('@/screens/Restaurant/tablesdetails.vue'), common)

  // toSorted makes a copy, so the shared list keeps its own order.
  const byNumber = computed(() =>
    restaurantDataSvc.gettablesData().toSorted((a, b) => a.table_no - b.table_no),
  )
  const found = computed(() => {
    // The scope is declared further down, so this must not be read before install has returned.
    const text = scope.searchText.searchObj.searchField.trim()
    // Empty text occurs in every number and finds all tables; "1" finds 1, 10 and 21.
    return byNumber.value.filter(({ table_no }) => String(table_no).includes(text))
  })

  const scope = install(common, {
    /** Those that the search text finds. */
    get tablesData(): readonly TableRecord[] {
      return found.value
    },

    /** The document of the table whose orders are open. */
    openTable: '',
    get thisTable(): TableRecord | undefined {
      return restaurantDataSvc.getItemCollectionItemById(scope.openTable)
    },
    takeOrder4ThisTable({ _id }: TableRecord) {
      scope.openTable = _id
      void details.open()
    },
    /** Enter: the table of that number, or the only one in which it occurs. */
    openSearchedTable() {
      const text = scope.searchText.searchObj.searchField.trim()
      // With tables 1, 10 and 12, "1" opens table 1 as an exact match and "0" opens 10 as the only
      // hit. With 10 and 12 alone, "1" is ambiguous and opens nothing.
      const [first, another] = found.value
      const table =
        found.value.find(({ table_no }) => String(table_no) === text) ?? (another ? undefined : first)
      if (text && table) scope.takeOrder4ThisTable(table)
    },
    customerOf: ({ customer_id }: OrderRecord) => customerDataSvc.getCustomerName(customer_id),
    thisTableOrderDetailsclose: () => void details.close(),

    deleteTableOrderSuccs() {
      scope.thisTableOrderDetailsclose()
      scope.resetFocusToSearch()
    },
    resetFocusToSearch() {
      if (!isOnPhone()) document.querySelector<HTMLElement>('.search .input')?.focus()
    },
  })
  return scope
}
