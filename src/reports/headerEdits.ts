/*
 * Loads the header of a stored sale or purchase into a form, sends back what was edited, or
 * deletes the bill after a question. Sales and purchases have matching sets of methods and share
 * the list of employees and the check for the latest request. A form closes after the server has
 * answered without error; a failure is shown and leaves it open.
 */
import { reportsServerApis, type EditedPurchase } from '@/api/reportsServerApis'
import { salesServerApis, type EditedSale, type SaleEditData, type SaleId } from '@/api/salesServerApis'
import type { CommonToolkit } from '@/frame/commonToolkit'
import { showPopup } from '@/frame/dialogs/popups'
import { stillInFront } from '@/frame/dialogs/modals'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import { showingErrors } from '@/frame/dialogs/showingErrors'
import { lastOnly } from '@/frame/inTurn'
import { customerDataSvc } from '@/people/customerDataSvc'
import { supplierDataSvc } from '@/people/supplierDataSvc'
import type { RootState } from '@/state/rootState'
import { install } from '@/state/scope'

/** The headers of stored sales and purchases: who, with which number and comment. */
export function installHeaderEdits<S extends RootState & CommonToolkit>(screen: S) {
  // Takes a function because the scope is not there yet at this point.
  const orError = showingErrors(() => scope)
  /** The last one asked for: its form must not become another's while somebody types there. */
  const asked = lastOnly()
  // Resolves to the user's answer; both deletions stop unless it is a yes.
  const mayDelete = (id: unknown) =>
    showPopup({ title: 'Delete', text: `Delete ${id}? It is gone for good.` })

  const scope = install(screen, {
    salesInfo: undefined as EditedSale | undefined,
    recvInfo: undefined as EditedPurchase | undefined,
    employees: [] as SaleEditData['employees'],
    get customersList() {
      return customerDataSvc.getCustomersByName()
    },
    get suppliersList() {
      return supplierDataSvc.getAllSuppliers()
    },

    openSalesEdit: orError(async (saleid: SaleId) => {
      // Sales and purchases share this check, so asking for a purchase also drops the answer for a
      // sale asked for earlier.
      const isLast = asked()
      const { data } = await salesServerApis.getSaleEditApi({ saleid })
      if (!isLast()) return
      Object.assign(scope, { employees: data.employees, salesInfo: data.my_info })
      await sale.open()
    }),
    closeSalesEdit: () => void sale.close(),
    saveEditSales: orError(async (edited: EditedSale) => {
      const { sale_id, sale_time, invoice_number, customer_id, employee_id, comment } = edited
      // Noted before the request. If the user has moved on to another dialog by the time the
      // answer comes, that one must not be closed in its place.
      const isInFront = stillInFront()
      // Missing or null fields are sent as empty strings, and those that belong to a purchase are
      // sent empty as well.
      await salesServerApis.saveEditSalesApi({
        sale_id,
        sale_date: sale_time ?? '',
        invoice_number: invoice_number ?? '',
        customer_id: customer_id ?? '',
        employee_id: employee_id ?? '',
        comment: comment ?? '',
        recv_id: '',
        date: '',
        supplier_id: '',
        submit: 'Submit',
      })
      if (isInFront()) scope.closeSalesEdit()
    }),
    deleteSale: orError(async (edited: EditedSale) => {
      if (!(await mayDelete(`sale ${edited.sale_id}`))) return
      // Noted after the question is answered, so that it refers to the form and not to the popup
      // over it.
      const isInFront = stillInFront()
      await salesServerApis.deleteSalesApi(edited)
      if (isInFront()) scope.closeSalesEdit()
    }),

    openRecvEdit: orError(async (recv_id: number) => {
      const isLast = asked()
      const { data } = await reportsServerApis.getRecvEditApi({ recv_id })
      if (!isLast()) return
      Object.assign(scope, { employees: data.employees, recvInfo: data.my_info })
      await purchase.open()
    }),
    closeRecvEdit: () => void purchase.close(),
    saveEditReceivings: orError(async (edited: EditedPurchase) => {
      // The server gets the id and the time under other names; the remaining fields go along
      // unchanged.
      const { receiving_id: recv_id, receiving_time: date, ...fields } = edited
      const isInFront = stillInFront()
      await reportsServerApis.saveEditRecvApi({ ...fields, recv_id, date, submit: 'Submit' })
      if (isInFront()) scope.closeRecvEdit()
    }),
    deleteRecv: orError(async (edited: EditedPurchase) => {
      if (!(await mayDelete(`purchase ${edited.receiving_id}`))) return
      const isInFront = stillInFront()
      await reportsServerApis.deleteRecvApi(edited)
      if (isInFront()) scope.closeRecvEdit()
    }),
  })
  // Made last because the dialogs need the finished scope. The methods above reach them when they
  // are called, by which time both exist.
  const sale = screenDialog(() => import('@/screens/Reports/saleEdit.vue'), scope)
  const purchase = screenDialog(() => import('@/screens/Reports/RecevingsEdit.vue'), scope)
  return scope
}
