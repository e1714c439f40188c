import { salesServerApis, type EditFields, type QuickSaleParams, type SaleReply } from '@/api/salesServerApis'
import type { SaleState } from '@/documents/openSale'
import { isOn, type OnOff } from '@/documents/settingsDocument'
import { saleOnCredit } from '@/documents/trade'
import { printHelperSvc } from '@/printing/printHelperSvc'
import { rootState } from '@/state/rootState'
import { changeOnCashOnly, isAboveTotalWithoutCash } from './creditRules'
import { printKots } from './kitchenTickets'
import type { SaleScreen } from './saleScreen'

declare module './saleScreen' {
  interface SaleScreen extends Checkout {}
}

/** From the last question to the receipt. */
export interface Checkout {
  /** The checkout question was asked: a second tap does nothing. */
  checkOutFlag: boolean
  /** The same for Quick Pay. */
  isQuickPaying: boolean
  /** The mirrored sale is finished, or about to be. */
  isReceiptMode: boolean
  /** What is printed without being asked for. */
  tmpObject: { print_after_sale: OnOff }
  recipteDataAfterSales?: SaleState
  /** Read by the receipts: all paid by cheque; paid with a gift card, whose balance is shown. */
  only_sale_check: boolean
  show_customersLoyality_remainder: boolean

  /** The bill's amount can be paid in cash with one tap. */
  readonly canQuickPay: boolean
  /** True while the checkout must wait. */
  isCheckoutEnable(): boolean

  confirmCompleteSale(): void
  completeSale(): unknown
  doQuickSale(amount: number): void
  quickPayConfirmed(amount: number): unknown
  afterCompleteSale(sale: SaleState): void
  setReceiptFlags(): void
}

const invalidCredit = 'Sale on credit should be less or equal to total payable amount'
const noAddress = 'Please fill address detail in address tab and try again. '

const soldAlready =
  'This sale is no longer open: it was completed, though no answer came, or cancelled elsewhere. Please look into the detailed sales report before you sell it again.'

/** Names the stored sale that this one replaces. */
function editFields(): EditFields {
  const { editSalesInfo, sale_id } = rootState
  if (!editSalesInfo || !sale_id) return {}
  const { sale_id: saleIdToEdit, invoiceCheckpoint, num, prefix } = editSalesInfo
  return { saleIdToEdit, invoiceCheckpoint, num, prefix }
}

export function checkout(scope: SaleScreen): Checkout {
  function completion() {
    const { saleDateTime, invoiceCustomerName, invoiceCustomerNumber } = scope.tmpInvoiceCustomerDetails
    return {
      timeStamp: typeof saleDateTime === 'string' ? saleDateTime : saleDateTime.toISOString(),
      print_after_sale: isOn(scope.tmpObject.print_after_sale),
      wcInfo: { name: invoiceCustomerName, phone_number: invoiceCustomerNumber },
      ...editFields(),
    }
  }

  /** After a refusal the buttons work again. */
  async function complete(request: () => Promise<SaleReply>): Promise<void> {
    const hadLines = !!scope.sale.cart?.length
    scope.isReceiptMode = true
    if (await scope.changeSale(request, scope.afterCompleteSale)) return
    scope.isReceiptMode = false
    scope.cancelCheckout()
    if (hadLines) await lookAgain()
  }

  /** Answers get lost, and other tabs share the sale: the till may show what is no longer so. */
  async function lookAgain(): Promise<void> {
    const sale = await salesServerApis.getSalesApi().catch(() => undefined)
    if (typeof sale !== 'object') return
    if (sale.cart?.length) return scope.syncServerResult(sale)
    // The server begins a new cart when it has stored the sale, whether its answer arrives or not.
    scope.resetCheckoutDetails()
    scope.resetAddress()
    scope.clearSalesTxnData()
    scope.showAlertPopup('Check Out', soldAlready)
  }

  return {
    checkOutFlag: false,
    isQuickPaying: false,
    isReceiptMode: false,
    tmpObject: {
      print_after_sale: rootState.mergedConfigurationsData?.invoiceSettings.printReceiptByDefault ?? false,
    },
    only_sale_check: true,
    show_customersLoyality_remainder: false,

    get canQuickPay() {
      const { value } = scope.paymntAmt
      const { bReadyForCheckout, amount_due = 0 } = scope.sale
      return value > 0 && value >= amount_due && bReadyForCheckout !== false && !scope.isQuickPaying
    },
    isCheckoutEnable() {
      const { saleDateTime, chequeNo } = scope.tmpInvoiceCustomerDetails
      const lacksCheque = scope.enableCheckNoField && !chequeNo
      return !scope.sale.payments_cover_total || scope.checkOutFlag || !saleDateTime || lacksCheque
    },

    confirmCompleteSale() {
      if (scope.sale.bLocalTax === false && !rootState.sales_address?.state_name)
        return scope.confirmPopup(noAddress, 'Error:Interstate sale')
      // Lines may have gone since it was paid.
      const { payments = [], total = 0 } = scope.sale
      if (isAboveTotalWithoutCash({ payments, total }))
        return scope.showErrorPopUp(changeOnCashOnly, 'Invalid Payment')
      scope.checkOutFlag = true
      scope.confirmPopup(
        'Are you sure you want to checkOut?',
        'Confirm Check Out',
        scope.completeSale,
        scope.cancelCheckout,
      )
    },

    completeSale() {
      const { payments = [], total = 0, bLocalTax } = scope.sale
      const credit = payments.find(({ payment_type }) => payment_type === saleOnCredit)
      if (credit && credit.payment_amount > total + 0.005)
        return scope.showErrorPopUp(invalidCredit, 'Invalid Payment')
      const details = Object.assign(scope.tmpInvoiceCustomerDetails, completion(), {
        state_name: bLocalTax === false ? rootState.sales_address?.state_name : undefined,
      })
      return complete(() => salesServerApis.completeSaleApi(details))
    },

    doQuickSale(amount) {
      if (scope.sale.bReadyForCheckout === false)
        return scope.showErrorPopUp('Please add the prescription details', 'warning')
      scope.isQuickPaying = true
      scope.confirmPopup(
        'Confirm quick payment',
        'Confirmation',
        () => scope.quickPayConfirmed(amount),
        scope.cancelCheckout,
      )
    },

    quickPayConfirmed(amount_tendered) {
      const quickSale: QuickSaleParams = {
        payment_type: 'Cash',
        amount_tendered,
        bQuickOrder: false,
        ...completion(),
      }
      return complete(() => salesServerApis.quickSaleApi(quickSale))
    },

    afterCompleteSale(sale) {
      scope.resetCheckoutDetails()
      scope.resetAddress()
      scope.recipteDataAfterSales = sale
      scope.syncServerResult(sale)
      scope.setReceiptFlags()
      void scope.createReceiptModalInstance()
      if (sale.invoice) void scope.showInvoice(sale)
      if (!sale.sale_id || sale.sale_id === 'POS -1') return
      printHelperSvc.print(sale)
      scope.print2pdf()
      if (isOn(rootState.mergedConfigurationsData?.kotPrinter.printKOTByDefault)) printKots(sale)
    },

    setReceiptFlags() {
      const types = (scope.sale.payments ?? []).map(({ payment_type }) => payment_type)
      scope.only_sale_check = types.length > 0 && types.every((type) => type === 'Cheque')
      scope.show_customersLoyality_remainder = types.includes('Gift Card')
    },
  }
}
