/*
 * Checks a sale that is about to be closed, sends it to the server, and shows and prints what
 * comes of it. A normal checkout asks first and sends once that is confirmed, while a quick cash
 * payment goes straight to its own request; both hand their request to scope.finishSale.
 * Everything is read from and written to the shared `scope`, so each step sees the sale as it
 * stands when that step runs.
 */
import { salesServerApis } from '@/api/salesServerApis'
import { isOn } from '@/documents/settingsDocument'
import { saleOnCredit } from '@/documents/trade'
import { moneyText } from '@/frame/writing/moneyText'
import { printHelperSvc } from '@/printing/printHelperSvc'
import { rootState } from '@/state/rootState'
import { checkoutDetailsOf, completionOf } from './checkout'
import { aboveTotalWithoutCash, changeOnCashOnly } from '@/credit/creditRules'
import { printKots } from './kitchenPrinters'
import type { SaleScreen } from './saleScreen'

/** The till's way from the last question to the receipt. */
export interface TillCheckout {
  confirmCompleteSale(): void
  completeSale(): unknown
}

const invalidCredit = 'Sale on credit should be less or equal to total payable amount'

export const tillCheckout = (
  scope: SaleScreen & TillCheckout,
): TillCheckout & Pick<SaleScreen, 'quickPayConfirmed' | 'afterCompleteSale'> => ({
  confirmCompleteSale() {
    if (!scope.knowsDestination()) return
    // Lines may have gone since it was paid.
    if (aboveTotalWithoutCash(scope.sale))
      return scope.showError({ title: 'Invalid Payment', text: changeOnCashOnly })
    scope.checkOutFlag = true
    scope.confirm(
      { title: 'Confirm Check Out', text: 'Are you sure you want to checkOut?' },
      scope.completeSale,
      scope.cancelCheckout,
    )
  },

  completeSale() {
    const { payments = [], total = 0 } = scope.sale
    const credit = payments.find(({ payment_type }) => payment_type === saleOnCredit)
    // Half a cent of slack absorbs floating-point remainders: with a total of 0.3, a credit of 0.1
    // + 0.2 passes, while 0.31 is refused.
    if (credit && credit.payment_amount > total + 0.005)
      return scope.showError({ title: 'Invalid Payment', text: invalidCredit })
    // When the payments do not cover the total, no request is made and finishSale gets a text in
    // place of the server's answer.
    return scope.finishSale(async () =>
      // What was scanned just before the payment may have been added after it.
      scope.sale.payments_cover_total
        ? salesServerApis.completeSaleApi(checkoutDetailsOf(scope))
        : `${moneyText(scope.sale.amount_due ?? 0)} is due now: please look at the sale again`,
    )
  },

  quickPayConfirmed: (amount_tendered) =>
    scope.finishSale(async () => {
      // Awaited first, because completionOf reads the scope only after this step is through.
      await scope.sellToOrderer()
      return salesServerApis.quickSaleApi({
        payment_type: 'Cash',
        amount_tendered,
        bQuickOrder: false,
        chequeNo: scope.tmpInvoiceCustomerDetails.chequeNo,
        ...completionOf(scope),
      })
    }),

  afterCompleteSale(sale) {
    scope.forgetLastSale()
    scope.recipteDataAfterSales = sale
    scope.syncServerResult(sale)
    scope.setReceiptFlags()
    void scope.createReceiptModalInstance(sale)
    if (sale.invoice) void scope.showInvoice(sale)
    // A sale without a real id is still shown by the calls above, but nothing below prints it.
    if (!sale.sale_id || sale.sale_id === 'POS -1') return
    printHelperSvc.print(sale)
    scope.print2pdf()
    if (isOn(rootState.mergedConfigurationsData?.kotPrinter.printKOTByDefault)) printKots(sale)
  },
})
