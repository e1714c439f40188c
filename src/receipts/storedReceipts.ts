/*
 * Fetches a stored sale or purchase by its id, puts it on the screen's scope and opens the dialog
 * that shows it. Each kind has its own field and its own dialog. The data is stored before the
 * dialog opens, and a failure at either step goes to the scope's handleError instead of to the
 * caller.
 */
import { receivingsServerApis } from '@/api/receivingsServerApis'
import { salesServerApis } from '@/api/salesServerApis'
import type { PurchaseState } from '@/documents/openPurchase'
import type { SaleState } from '@/documents/openSale'
import type { CommonToolkit } from '@/frame/commonToolkit'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import { receiptCommon } from '@/receipts/receiptCommon'
import type { RootState } from '@/state/rootState'
import { install } from '@/state/scope'

/** Lets a screen that lists bills show the receipt of each. */
export function installStoredReceipts<S extends RootState & CommonToolkit>(screen: S) {
  const scope = install(screen, {
    serverSalesDataClone: { salesData: {} as Partial<SaleState> },
    serverReceiveDataClone: { receiveData: {} as Partial<PurchaseState> },

    /** Both take the id of a document. */
    async rePrintThisSaleReceipt(saleId: string): Promise<void> {
      try {
        scope.serverSalesDataClone = { salesData: await salesServerApis.rePrintSale({ saleId }) }
        // Gets the scope and not the sale, so the fetched sale has to be stored there first.
        receiptCommon.receiptCommonFunc(scope)
        await sale.open()
      } catch (error) {
        scope.handleError(error)
      }
    },
    async reprintPurchase(purchaseId: string): Promise<void> {
      try {
        const receiveData = await receivingsServerApis.rePrintPurchase({ purchaseId })
        scope.serverReceiveDataClone = { receiveData }
        await purchase.open()
      } catch (error) {
        scope.handleError(error)
      }
    },
    // Closes both dialogs, so the caller need not know which kind of receipt is open.
    closeReceipt(): void {
      void sale.close()
      void purchase.close()
    },
  })
  const sale = screenDialog(() => import('@/screens/Common/receipt.vue'), scope)
  const purchase = screenDialog(() => import('@/screens/Receivings/receiptReceivings.vue'), scope)
  return scope
}
