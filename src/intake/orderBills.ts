import type { SaleId } from '@/api/salesServerApis'
import type { SaleState } from '@/documents/openSale'
import type { CommonToolkit } from '@/frame/commonControllerValidationSvc'
import { goFromHere } from '@/frame/navigation/navigation'
import type { StateName } from '@/frame/navigation/navigationStates'
import type { Template } from '@/frame/navigation/screen'
import { popupButtons, showPopup } from '@/frame/dialogs/popups'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import { askToDelete, mayLeaveBill } from '@/sales/givenUp'
import { openInTurn } from '@/sales/openInTurn'
import { serveOrder, type OrderHandOver } from '@/sales/orderHandOver'
import { refuseDuringEdit } from '@/sales/currentSale'
import { salesDataSvc } from '@/sales/salesDataSvc'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'

/** What differs between counter orders and deliveries. */
interface Channel {
  /** Makes an order the open sale of the server; it stays on its list until it is paid. */
  load(order: { sale_id: SaleId }): Promise<{ data?: SaleState }>
  /** It was only looked at, and is the open sale all the same. */
  looked(sale_id: SaleId): OrderHandOver
  billed(sale_id: SaleId): OrderHandOver
  /** Where its bill opens. */
  till: StateName
  /** Takes one off the list that nobody wants any more; what it held is free again. */
  remove(sale_id: SaleId): Promise<unknown>
  /** Shows it. */
  invoice: Template
}

const title = 'confirm Bill'

/** From a list of open orders to the bill of one, or to a look at it. */
export function installOrderBills<S extends RootState & CommonToolkit>(
  screen: S,
  { load, looked, billed, till, remove, invoice }: Channel,
) {
  const dialog = screenDialog(invoice, screen)

  /** False when somebody else was quicker, or when somebody wants to finish first what is open. */
  async function open(order: OrderHandOver): Promise<boolean> {
    const sale_id = order.Saleid4counterOrder ?? order.deliverySaleid!
    const isOpen = [rootState.Saleid4counterOrder, rootState.deliverySaleid].includes(sale_id)
    if (!isOpen && !(await mayLeaveBill(title))) return false
    if ((await rootState.takeOrderCartInfo?.leaveOrder()) === false) return false
    try {
      return await openInTurn(
        async () => (await load({ sale_id })).data,
        (sale) => {
          // Of a bill that was open already, the server has kept the changes.
          const billAsOpened = (isOpen && rootState.billAsOpened) || structuredClone(sale)
          salesDataSvc.openWith(sale)
          serveOrder({ ...order, billAsOpened })
        },
        isOpen,
      )
    } catch (error) {
      screen.handleError(error)
      return false
    }
  }

  return install(screen, {
    serverSalesDataClone: salesDataSvc.getAllSaleData(),

    async confirm2Bill(sale_id: SaleId): Promise<void> {
      if (refuseDuringEdit(title)) return
      const go = goFromHere()
      if (!(await showPopup(title, 'Bill these Items?', popupButtons.cancelOrOk))) return
      if (await open(billed(sale_id))) await go(till)
    },

    async confirmDeleteOrder(sale_id: SaleId): Promise<void> {
      if (!(await askToDelete('Confirm', 'Are you sure of deleting this order?', sale_id))) return
      await remove(sale_id).catch(screen.handleError)
    },

    async getRecipt4Delivery(sale_id: SaleId): Promise<void> {
      if (refuseDuringEdit(title)) return
      if (await open(looked(sale_id))) await dialog.open()
    },
    closeInvoice: () => dialog.close(),
  })
}
