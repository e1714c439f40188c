import { salesServerApis, type SaleId } from '@/api/salesServerApis'
import type { SaleState } from '@/documents/openSale'
import { screenDialog } from '@/frame/screenDialog'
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
  showInvoice(sale: SaleState): Promise<void>
  getInvoice(saleid: SaleId): void
  closeInvoice(): void
}

export function receiptDialogs(scope: SaleScreen): ReceiptDialogs {
  const receipt = screenDialog('Common/receipt', scope, () => scope.closeReceipt())
  const invoice = screenDialog('Common/invoice', scope, () => scope.closeInvoice())

  return {
    bReceiptOpen: false,

    createReceiptModalInstance() {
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
  }
}
