/*
 * Lets the till put the open sale aside on the server, list what waits there, and take a sale back
 * into the cart or delete it. Each step calls the next through `scope`, so the confirming methods
 * ask and the plain ones act. Putting aside and taking back both end in `syncServerResult`, which
 * gives the till the server's sale. The object keeps the listed rows, one guard for suspending,
 * and the id of the sale being taken back.
 */
import { salesServerApis, type SaleId, type SuspendedSaleRow } from '@/api/salesServerApis'
import { isOn } from '@/documents/settingsDocument'
import { showPopup } from '@/frame/dialogs/popups'
import { whileUnanswered } from '@/frame/dialogs/whileUnanswered'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import { oneAtATime } from '@/frame/inTurn'
import { rootState } from '@/state/rootState'
import { backToItems } from './currentSale'
import { cartUse, setCartUse } from './cartUse'
import { putAside } from './freeCart'
import { askToDeleteSale } from './givenUp'
import { useCartFor } from './openCart'
import type { SaleScreen } from './saleScreen'
import { isUniqueLine } from './uniqueUnits'

/**
 * Merges these members into `SaleScreen`, so that `scope.suspendSale()` and the others are typed
 * without an import cycle at run time.
 */
declare module './saleScreen' {
  interface SaleScreen extends SuspendedSales {}
}

/** Sales that wait on the server while somebody else is served. Every till can go on with them. */
export interface SuspendedSales {
  /** As last listed, the newest first. */
  suspendedSalesList: SuspendedSaleRow[]

  suspendSaleConfirm(): Promise<void>
  /**
   * Asks nothing and checks nothing: the refusals are in `suspendSaleConfirm`.
   */
  suspendSale(): void
  openSuspendedSales(): Promise<void>
  getSuspendedSalesSuccs(list: SuspendedSaleRow[]): void
  closeSusSales(): void
  showSuspendedOptions(sale: SuspendedSaleRow): Promise<void>
  confirmUnsuspendSale(sale_id: SaleId): Promise<void>
  unSuspendSale(sale_id: SaleId): Promise<void>
  confirmDeleteSuspendedSale(sale_id: SaleId): Promise<void>
  deleteSuspendedSale(sale_id: SaleId): Promise<void>
}

const units = 'Sale With Unique Items Cannot be suspended , You want to cancel the sale?'
const underWay = 'The sale is still on its way to the server. It is put aside as soon as that answers.'
const editFirst = 'A stored sale is being edited. Finish or cancel the edit first.'
const orderInHand = 'An order is being billed. Finish or cancel that first: it stays on its list.'

/**
 * Cancel carries no answer, so `showSuspendedOptions` can tell it from `false`, which means
 * delete.
 */
const whatToDo = [
  { text: 'Cancel' },
  { text: 'Delete Sale', answer: false },
  { text: 'Unsuspend Sale', answer: true, isMain: true },
]

export function suspendedSales(scope: SaleScreen): SuspendedSales {
  const list = screenDialog(() => import('@/screens/Sales/suspendedSales.vue'), scope)
  // Made once per screen, because a guard made within `suspendSale` would know nothing of the tap
  // before.
  const suspendOnce = oneAtATime()
  let opening: SaleId | undefined

  return {
    suspendedSalesList: [],

    async suspendSaleConfirm() {
      // An appointment goes back to its place, with what was changed.
      const use = cartUse()
      if (use.is === 'storedSale') return scope.showAlert({ title: 'Suspend Sale', text: editFirst })
      if (use.is === 'orderBill' && use.kind !== 'appointment')
        return scope.showAlert({ title: 'Suspend Sale', text: orderInHand })
      // Such a sale is never suspended here: yes clears the cart, no leaves it, and both end the
      // method.
      if (scope.sale.cart?.some(isUniqueLine)) {
        if (await showPopup({ title: 'Warning', text: units })) void scope.clearCart()
        return
      }
      // With `easyProcess` on, `isAsked` is false and the popup is skipped.
      const isAsked = !isOn(rootState.mergedConfigurationsData?.easyProcess.value)
      if (
        !isAsked ||
        (await showPopup({ title: 'Suspend Sale', text: 'Are you sure you want to Suspend this Sale?' }))
      )
        scope.suspendSale()
    },

    suspendSale() {
      // Comes first, so that a discount typed but not yet sent is put aside with the sale.
      scope.applyTypedDiscount()
      void suspendOnce(() =>
        scope.changeSale(
          () => whileUnanswered(underWay, putAside()),
          (newSale) => {
            setCartUse()
            scope.syncServerResult(newSale)
            void backToItems()
          },
        ),
      )
    },

    async openSuspendedSales() {
      try {
        scope.getSuspendedSalesSuccs(await salesServerApis.allSuspendedSalesApi())
      } catch (error) {
        scope.handleError(error)
      }
    },
    getSuspendedSalesSuccs(sales) {
      // `toSorted` leaves the given array alone. Times 1, 3, 2 become 3, 2, 1.
      scope.suspendedSalesList = sales.toSorted((a, b) => (a.sale_time < b.sale_time ? 1 : -1))
      void list.open()
    },
    closeSusSales: () => void list.close(),

    async showSuspendedOptions({ sale_id, customer }) {
      const answer = await showPopup(
        { title: 'Manage Suspended Sales', text: `${sale_id} ${customer}` },
        whatToDo,
      )
      if (answer) void scope.confirmUnsuspendSale(sale_id)
      else if (answer === false) void scope.confirmDeleteSuspendedSale(sale_id)
    },

    async confirmUnsuspendSale(sale_id) {
      if (await showPopup({ title: 'Unsuspend sale', text: 'Are you sure you want to Unnsuspend the sale?' }))
        await scope.unSuspendSale(sale_id)
    },
    async unSuspendSale(suspended_sale_id) {
      // Tapped again while its answer is late, it would be put aside under another number, and not found.
      if (suspended_sale_id === opening) return
      opening = suspended_sale_id
      // At once: a question about the next tap on the list would be taken for another wish.
      scope.closeSusSales()
      try {
        // Passed on uncalled, so the request starts only when `useCartFor` calls it.
        const load = () => salesServerApis.unSuspendSalesApi({ suspended_sale_id })
        // A falsy result ends it here with the till's sale untouched, though `finally` still runs.
        if (!(await useCartFor({ is: 'counterSale' }, load))) return
        scope.forgetLastSale()
        scope.syncServerResult(scope.sale)
      } finally {
        // Another sale may have been tapped meanwhile. If 7 is loading and 9 is tapped, `opening`
        // is 9, and the end of 7 must not clear it.
        if (opening === suspended_sale_id) opening = undefined
      }
    },

    async confirmDeleteSuspendedSale(sale_id) {
      if (
        await askToDeleteSale({ title: 'Confirmation', text: 'Are you sure of deleting this sale?' }, sale_id)
      )
        await scope.deleteSuspendedSale(sale_id)
    },
    async deleteSuspendedSale(suspended_sale_id) {
      try {
        await salesServerApis.deleteSuspendedSale({ suspended_sale_id })
        // Only after the server has answered: a failed deletion keeps its row.
        scope.suspendedSalesList = scope.suspendedSalesList.filter(
          ({ sale_id }) => sale_id !== suspended_sale_id,
        )
      } catch (error) {
        scope.handleError(error)
      }
    },
  }
}
