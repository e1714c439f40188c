import { salesServerApis, type SaleId } from '@/api/salesServerApis'
import type { SaleState } from '@/documents/openSale'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import { print2pdf } from './print2pdf'
import { printHelperSvc } from '@/printing/printHelperSvc'
import { receiptCommon } from '@/receipts/receiptCommon'
import { endEdit } from './currentSale'
import type { SaleScreen } from './saleScreen'

declare module './saleScreen' {
  interface SaleScreen extends ReceiptDialogs {}
}

/** What the customer gets to see; each shows the mirrored sale. */
export interface ReceiptDialogs {
  bReceiptOpen: boolean

  createReceiptModalInstance(): Promise<void>
  showReceipt(sale: SaleState): Promise<void>
  closeReceipt(): void
  /** For callers to come: the shown sale once more, on this machine's printer. */
  reprintReceipt(): void
  showInvoice(sale: SaleState): Promise<void>
  getInvoice(saleid: SaleId): void
  closeInvoice(): void
  /** Mails the sale that was just finished. */
  print2pdf(): void
}

export function receiptDialogs(scope: SaleScreen): ReceiptDialogs {
  const receipt = screenDialog(() => import('@/screens/Common/receipt.vue'), scope)
  const invoice = screenDialog(() => import('@/screens/Common/invoice.vue'), scope)

  return {
    bReceiptOpen: false,

    createReceiptModalInstance() {
      receiptCommon.receiptCommonFunc(scope)
      scope.bReceiptOpen = true
      return receipt.open()
    },
    showReceipt(sale) {
      scope.serverSalesDataClone.salesData = sale
      return scope.createReceiptModalInstance()
    },
    closeReceipt() {
      scope.resetPrescription()
      scope.bReceiptOpen = false
      if (scope.showPaymentCounter) return scope.closeCounterOrderReceipt()
      if (endEdit()) return
      void receipt.close()
      scope.clearSalesTxnData()
    },

    reprintReceipt: () => printHelperSvc.print({ ...(scope.sale as SaleState), print_after_sale: true }),

    showInvoice(sale) {
      scope.serverSalesDataClone.salesData = sale
      return invoice.open()
    },
    async getInvoice(saleid) {
      try {
        await scope.showInvoice((await salesServerApis.getInvoiceApi({ saleid })).data)
      } catch (error) {
        scope.handleError(error)
      }
    },
    closeInvoice: () => void invoice.close(),

    print2pdf() {
      if (scope.recipteDataAfterSales) void print2pdf(scope.recipteDataAfterSales)
    },
  }
}
