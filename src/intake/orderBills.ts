import type { SaleId } from '@/api/salesServerApis'
import { inBackground } from '@/api/inBackground'
import { untilAnswered } from '@/api/untilAnswered'
import type { SaleState } from '@/documents/openSale'
import type { CommonToolkit } from '@/frame/commonToolkit'
import { go } from '@/frame/navigation/navigation'
import type { StateName } from '@/frame/navigation/navigationStates'
import type { Template } from '@/frame/navigation/screen'
import { showPopup } from '@/frame/dialogs/popups'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import type { OrderKind } from '@/sales/cartUse'
import { freeCart } from '@/sales/freeCart'
import { askToDeleteSale } from '@/sales/givenUp'
import { useCartFor } from '@/sales/openCart'
import { salesDataSvc } from '@/sales/salesDataSvc'
import type { RootState } from '@/state/rootState'
import { install } from '@/state/scope'

/** What differs between counter orders and deliveries. */
interface Channel {
  /** Makes an order the open sale of the server; it stays on its list until it is paid. */
  load(order: { sale_id: SaleId }): Promise<{ data?: SaleState }>
  kind: OrderKind
  /** Where its bill opens. */
  till: StateName
  /** Takes one off the list that nobody wants any more; what it held is free again. */
  remove(sale_id: SaleId): Promise<unknown>
  /** Shows it. */
  invoice: Template
}

/** From a list of open orders to the bill of one, or to a look at it. */
export function installOrderBills<S extends RootState & CommonToolkit>(
  screen: S,
  { load, kind, till, remove, invoice }: Channel,
) {
  const dialog = screenDialog(invoice, screen)

  const open = (sale_id: SaleId) =>
    useCartFor({ is: 'orderBill', kind, sale_id }, async () => (await load({ sale_id })).data ?? '')

  return install(screen, {
    serverSalesDataClone: salesDataSvc.getAllSaleData(),

    async confirm2Bill(sale_id: SaleId): Promise<void> {
      const isMeant = await showPopup({ title: 'confirm Bill', text: 'Bill these Items?' })
      if (isMeant && (await open(sale_id))) await go(till)
    },

    async confirmDeleteOrder(sale_id: SaleId): Promise<void> {
      if (
        !(await askToDeleteSale({ title: 'Confirm', text: 'Are you sure of deleting this order?' }, sale_id))
      )
        return
      await remove(sale_id).catch(screen.handleError)
    },

    /** Only the open cart tells what an order comes to. That is free again at once: nobody must be sold into it. */
    async getRecipt4Delivery(sale_id: SaleId): Promise<void> {
      if (!(await open(sale_id))) return
      const { salesData } = salesDataSvc.getAllSaleData()
      Object.assign(screen, { serverSalesDataClone: { salesData } })
      void salesDataSvc.inTurn(() => untilAnswered(() => inBackground(freeCart))).catch(screen.handleError)
      await dialog.open()
    },
    closeInvoice: () => dialog.close(),
  })
}
