import { salesServerApis, type SaleId } from '@/api/salesServerApis'
import type { SaleState } from '@/documents/openSale'
import { lastingDialog, makingRoom } from '@/frame/dialogs/lastingDialog'
import { clearFinished } from './currentSale'
import { mailInvoice } from './mailInvoice'
import { printHelperSvc } from '@/printing/printHelperSvc'
import { receiptCommon } from '@/receipts/receiptCommon'
import { createScope, install } from '@/state/scope'
import type { CurrentSale } from './salesDataSvc'
import type { SaleScreen } from './saleScreen'

declare module './saleScreen' {
  interface SaleScreen extends ReceiptDialogs {}
}

/** What the customer gets to see. */
export interface ReceiptDialogs {
  bReceiptOpen: boolean
  /** The sale is stored, and its receipt on the way: it makes room, with this screen or at once. */
  finishing: ReturnType<typeof makingRoom>

  /** By default that of the mirrored sale. */
  createReceiptModalInstance(sale?: CurrentSale): Promise<void>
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

/** A receipt is drawn from its own sale: the till may show the next one by now. */
export const paperOf = (scope: SaleScreen, salesData: CurrentSale) =>
  install(createScope(scope), {
    serverSalesDataClone: { salesData },
    tmpInvoiceCustomerDetails: { ...scope.tmpInvoiceCustomerDetails },
    newLoyaltyBalance: scope.newLoyaltyBalance,
    show_customersLoyality_remainder: scope.show_customersLoyality_remainder,
  })

export function receiptDialogs(scope: SaleScreen): ReceiptDialogs {
  const receipt = lastingDialog(() => import('@/screens/Common/receipt.vue'))
  const invoice = lastingDialog(() => import('@/screens/Common/invoice.vue'))

  return {
    bReceiptOpen: false,

    finishing: makingRoom(() => scope.makeRoom()),

    createReceiptModalInstance(sale = scope.sale) {
      const paper = paperOf(scope, sale)
      receiptCommon.receiptCommonFunc(paper)
      scope.bReceiptOpen = true
      return receipt.open(paper)
    },
    showReceipt: (sale) => scope.createReceiptModalInstance(sale),
    closeReceipt() {
      scope.bReceiptOpen = false
      receipt.close()
      if (!scope.finishing.goesOn()) return
      scope.resetPrescription()
      scope.clearSalesTxnData(clearFinished(scope))
    },

    reprintReceipt: () => printHelperSvc.print({ ...(scope.sale as SaleState), print_after_sale: true }),

    showInvoice: (sale) => invoice.open(paperOf(scope, sale)),
    async getInvoice(saleid) {
      try {
        await scope.showInvoice((await salesServerApis.getInvoiceApi({ saleid })).data)
      } catch (error) {
        scope.handleError(error)
      }
    },
    closeInvoice: () => invoice.close(),

    print2pdf() {
      if (scope.recipteDataAfterSales) void mailInvoice(scope.recipteDataAfterSales)
    },
  }
}
