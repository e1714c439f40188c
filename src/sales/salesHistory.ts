/*
 * Lists the recent sales, shows or prints their receipts, and edits or deletes a stored one. Calls
 * to the server run inside orError, so a failure ends the remaining steps. Whatever changes stored
 * sales ends by fetching the takings again, and TakingsSuccs hands these to both rootState and the
 * shared mirror. Members call each other through the scope, so a screen's own replacement is used.
 */
import {
  salesServerApis,
  type EditedSale,
  type SaleEditData,
  type SaleId,
  type Takings,
  type TakingsRow,
} from '@/api/salesServerApis'
import { lastOnly } from '@/frame/inTurn'
import { go } from '@/frame/navigation/navigation'
import { stillInFront } from '@/frame/dialogs/modals'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import { showingErrors } from '@/frame/dialogs/showingErrors'
import { customerDataSvc } from '@/people/customerDataSvc'
import { rootState } from '@/state/rootState'
import { salesDataSvc } from './salesDataSvc'
import type { SaleScreen } from './saleScreen'

declare module '@/state/rootState' {
  interface RootState {
    salesHistory?: TakingsRow[]
    /** For callers to come: what each kind of payment brought. */
    paySumm?: unknown
  }
}

declare module './saleScreen' {
  interface SaleScreen extends SalesHistory {}
}

/** The shop's recent sales: their receipts, and the header of a stored one. */
export interface SalesHistory {
  /** The header being edited. */
  salesInfo?: EditedSale
  employees: SaleEditData['employees']
  readonly customersList: ReturnType<typeof customerDataSvc.getCustomersByName>
  historyMessage: string

  getTakings(): Promise<void>
  TakingsSuccs(takings: Takings): void
  resetSales(): Promise<void>
  showReceiprforSale(saleid: SaleId): Promise<void>
  printShow(saleid: SaleId): Promise<void>

  openSalesEdit(saleid: SaleId): Promise<void>
  closeSalesEdit(): void
  saveEditSales(sale: EditedSale): Promise<void>
  deleteSale(sale: EditedSale): Promise<void>
}

const messageDuration = 2000

export function salesHistory(scope: SaleScreen): SalesHistory {
  const edit = screenDialog(() => import('@/screens/Reports/saleEdit.vue'), scope)

  const orError = showingErrors(() => scope)
  /** The last one asked for is shown: its form must not become another's while somebody types there. */
  const asked = lastOnly()

  // Shared by saving and deleting. If the change is rejected, nothing below it runs: the form
  // stays open with what was typed, and the list is not fetched again.
  const changeStored = async (change: () => Promise<{ message: string }>) => {
    // Has to be taken before the request: the answer may come when something else is in front, and
    // then nothing is closed.
    const isInFront = stillInFront()
    const { message } = await change()
    scope.showFlashMessage(message, messageDuration, 'historyMessage')
    if (isInFront()) scope.closeSalesEdit()
    await scope.getTakings()
  }

  return {
    employees: [],
    // A getter, so the customers are asked for at each reading and not fixed when the screen is
    // made.
    get customersList() {
      return customerDataSvc.getCustomersByName()
    },
    historyMessage: '',

    getTakings: orError(async () => {
      const takings = await salesServerApis.getTakingsApi()
      // An answer that arrives after the screen was left is dropped; TakingsSuccs would otherwise
      // navigate back to the list.
      if (!scope.isLeft) scope.TakingsSuccs(takings)
    }),
    TakingsSuccs({ manageData, paysummary }) {
      rootState.salesHistory = scope.serverSalesDataClone.salesHistory = manageData
      rootState.paySumm = scope.serverSalesDataClone.payment_summary = paysummary
      // After an edit or a deletion the list is usually showing already, and then only its rows
      // are replaced.
      if (rootState.currentState !== 'app.managesales') void go('app.managesales')
    },
    resetSales: orError(async () => {
      await salesServerApis.resetWholeSaleApi()
      await scope.getTakings()
    }),

    showReceiprforSale: orError(async (saleid) => {
      const { data } = await salesServerApis.getReceiptApi({ saleid })
      // Taxes come as one list for the whole sale and are dealt out by item_id before the receipt
      // is shown. Two lines of one item both get all rows of that item; without taxesData each
      // line gets an empty list.
      for (const line of data.cart)
        line.taxes = (data.taxesData ?? []).filter(({ item_id }) => item_id === line.item_id)
      await scope.showReceipt(data)
    }),
    printShow: orError((saleid) => salesServerApis.printReceiptApi({ saleid })),

    openSalesEdit: orError(async (saleid) => {
      const isLast = asked()
      const { data } = await salesServerApis.getSaleEditApi({ saleid })
      // If sale 5 and then sale 8 is asked for, a late answer for 5 stops here and leaves the form
      // of 8 alone.
      if (!isLast()) return
      // Both are set before the dialog opens, so the form starts with the data of the sale asked
      // for.
      scope.employees = data.employees
      scope.salesInfo = data.my_info
      await edit.open()
    }),
    closeSalesEdit: () => void edit.close(),
    saveEditSales: orError((sale) => changeStored(() => salesDataSvc.saveEditSales(sale))),
    deleteSale: orError((sale) => changeStored(() => salesServerApis.deleteSalesApi(sale))),
  }
}
