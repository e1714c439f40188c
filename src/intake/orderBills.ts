import type { SaleId } from '@/api/salesServerApis'
import type { SaleState } from '@/documents/openSale'
import type { CommonToolkit } from '@/frame/commonControllerValidationSvc'
import type { Template } from '@/frame/navigation/screen'
import { popupButtons, showPopup } from '@/frame/dialogs/popups'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import { refuseDuringEdit } from '@/sales/currentSale'
import { salesDataSvc } from '@/sales/salesDataSvc'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'

/** What differs between counter orders and deliveries. */
interface Channel {
  /** Makes an order the open sale of the server; it stays on its list until it is paid. */
  load(order: { sale_id: SaleId }): Promise<{ data?: SaleState }>
  /** It was only looked at, and is the open sale all the same. */
  looked(sale_id: SaleId): void
  /** Opens the till with it. */
  bill(sale_id: SaleId): unknown
  /** Shows it. */
  invoice: Template
}

const title = 'confirm Bill'

/** From a list of open orders to the bill of one, or to a look at it. */
export function installOrderBills<S extends RootState & CommonToolkit>(
  screen: S,
  { load, looked, bill, invoice }: Channel,
) {
  const dialog = screenDialog(invoice, screen)

  /** False when somebody else was quicker, or when a table's dishes go to the kitchen first. */
  async function open(sale_id: SaleId): Promise<boolean> {
    if ((await rootState.takeOrderCartInfo?.leaveOrder()) === false) return false
    return salesDataSvc.inTurn(async () => {
      try {
        const { data: sale } = await load({ sale_id })
        if (sale) salesDataSvc.openWith(sale)
        return !!sale
      } catch (error) {
        screen.handleError(error)
        return false
      }
    })
  }

  return install(screen, {
    serverSalesDataClone: salesDataSvc.getAllSaleData(),

    async confirm2Bill(sale_id: SaleId): Promise<void> {
      if (refuseDuringEdit(title)) return
      if (!(await showPopup(title, 'Bill these Items?', popupButtons.cancelOrOk))) return
      if (await open(sale_id)) await bill(sale_id)
    },

    async getRecipt4Delivery(sale_id: SaleId): Promise<void> {
      if (refuseDuringEdit(title)) return
      if (!(await open(sale_id))) return
      looked(sale_id)
      await dialog.open()
    },
    closeInvoice: () => dialog.close(),
  })
}
