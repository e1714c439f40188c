import {
  salesServerApis,
  type CheckoutDetails,
  type Completion,
  type EditFields,
  type SaleReply,
} from '@/api/salesServerApis'
import type { SaleState } from '@/documents/openSale'
import { isOn, type OnOff } from '@/documents/settingsDocument'
import { openPopups } from '@/frame/dialogs/popups'
import { whileUnanswered } from '@/frame/dialogs/whileUnanswered'
import { moneyText } from '@/frame/writing/moneyText'
import { isDayOver } from '@/frame/writing/shopDates'
import { rootState } from '@/state/rootState'
import { sameLogin } from '@/state/sameLogin'
import { cartUse, finishUse, type CartUse } from './cartUse'
import { lostCheckout, nothingToTell, storedAnyway, tellLater, onItsWay } from './lostCheckout'
import { stay } from './openCart'
import { notPaid } from './payments'
import { salesDataSvc, type CurrentSale } from './salesDataSvc'
import type { SaleScreen } from './saleScreen'

declare module '@/state/rootState' {
  interface RootState {
    /** What somebody chose for the receipt of a table's bill. */
    printsReceipt?: OnOff
  }
}

declare module './saleScreen' {
  interface SaleScreen extends Checkout {}
}

/** What every kind of checkout needs; how a sale is completed differs. */
export interface Checkout {
  /** The checkout question was asked: a second tap does nothing. */
  checkOutFlag: boolean
  /** Quick Pay was tapped: a second tap does nothing. */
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

  /** Once everything that was scanned is on the bill. A sum that nobody has seen, or that is not the total, is always asked about. */
  doQuickSale(amount: number): Promise<void>
  /**
   * Sends the request that completes the sale; `take`, by default `afterCompleteSale`, follows, or after a refusal the
   * buttons work again.
   */
  finishSale(request: () => Promise<SaleReply>, take?: (sale: SaleState) => unknown): Promise<void>
  setReceiptFlags(sale?: CurrentSale): void
}

const soldAlready =
  'This sale is no longer open: it was completed, though no answer came, or cancelled elsewhere. Please look into the detailed sales report before you sell it again.'

/** Names the stored sale that this one replaces. */
function editFields(): EditFields {
  const use = cartUse()
  if (use.is !== 'storedSale') return {}
  const { sale_id: saleIdToEdit, invoiceCheckpoint, num, prefix } = use.sale
  return { saleIdToEdit, invoiceCheckpoint, num, prefix }
}

/** Goes with every request that completes a sale. */
export function completionOf(scope: SaleScreen): Completion {
  // The cart may have been left open over night. On the same day a repetition must be the same request.
  if (isDayOver(scope.tmpInvoiceCustomerDetails.saleDateTime)) scope.takeSaleTime()
  const { saleDateTime, invoiceCustomerName, invoiceCustomerNumber, comment } =
    scope.tmpInvoiceCustomerDetails
  return {
    timeStamp: typeof saleDateTime === 'string' ? saleDateTime : saleDateTime.toISOString(),
    print_after_sale: isOn(scope.tmpObject.print_after_sale),
    wcInfo: { name: invoiceCustomerName, phone_number: invoiceCustomerNumber },
    comment,
    ...(scope.sale.bLocalTax === false && scope.dispatchAddress),
    ...editFields(),
  }
}

/** All that was typed about the sale. */
export const checkoutDetailsOf = (scope: SaleScreen): CheckoutDetails =>
  Object.assign(scope.tmpInvoiceCustomerDetails, completionOf(scope))

export function checkout(scope: SaleScreen): Checkout {
  /** Answers get lost, and other tabs share the sale: the till may show what is no longer so. */
  function lookAgain(use: CartUse, take: (sale: SaleState) => unknown): Promise<void> {
    const lost = lostCheckout('sale', scope.sale.total)
    return salesDataSvc.inTurn(async () => {
      // What people have gone on to may have opened first.
      if (use !== cartUse()) return tellLater(lost)
      const sale = await salesServerApis.getSalesApi().catch(() => undefined)
      if (typeof sale !== 'object') return tellLater(lost)
      if (sale.cart?.length) return scope.syncServerResult(sale)
      finishUse(use)
      const stored = await storedAnyway<SaleState>(lost)
      if (stored) {
        scope.isReceiptMode = true
        take(stored)
        return scope.finishing.finish()
      }
      // The server begins a new cart when it has stored the sale, whether its answer arrives or not.
      scope.forgetLastSale()
      scope.clearSalesTxnData()
      scope.showAlert({ title: 'Check Out', text: soldAlready })
    })
  }

  return {
    checkOutFlag: false,
    isQuickPaying: false,
    isReceiptMode: false,
    tmpObject: {
      get print_after_sale() {
        const { printReceiptByDefault = false } = rootState.mergedConfigurationsData?.invoiceSettings ?? {}
        return rootState.printsReceipt ?? printReceiptByDefault
      },
      set print_after_sale(prints) {
        rootState.printsReceipt = prints
      },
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

    async doQuickSale(amount) {
      if (scope.takesTypedDiscount()) return
      const seen = scope.sale.amount_due
      scope.isQuickPaying = true
      await salesDataSvc.inTurn(async () => {})
      // What was scanned last may have brought a question, or needs a price.
      if (openPopups.length || scope.OTGItem || scope.isLeft) return scope.cancelCheckout()
      if (scope.sale.bReadyForCheckout === false) {
        scope.cancelCheckout()
        return scope.showError({ title: 'warning', text: 'Please add the prescription details' })
      }
      if (!scope.knowsDestination()) return scope.cancelCheckout()
      const [question, title] = ['Confirm quick payment', 'Confirmation']
      const { amount_due: due = 0, payments_total: paid } = scope.sale
      if (due === (seen ?? 0) && !paid)
        return scope.confirm(
          { title, text: question },
          () => scope.quickPayConfirmed(amount),
          scope.cancelCheckout,
        )
      const rest = paid ? ` is due, ${moneyText(paid)} is paid already` : ''
      const isWanted = await scope.ask({ title, text: `${question}: ${moneyText(due)}${rest}` })
      if (isWanted) void scope.quickPayConfirmed(due)
      else scope.cancelCheckout()
    },

    async finishSale(request, take = scope.afterCompleteSale) {
      stay()
      scope.isReceiptMode = true
      const hadGoods = !!scope.sale.cart?.length
      const [use, isSameLogin, isSameCart] = [cartUse(), sameLogin(), salesDataSvc.sameCart()]
      let finished: SaleState | undefined
      const change = scope.changeSale(
        async () => {
          // What was tapped before may have sent it, or put it aside.
          if (use !== cartUse() && cartUse().is !== 'finished') return notPaid
          // Whoever left the screen and came back can ask for it twice.
          if (hadGoods && !scope.sale.cart?.length) return salesServerApis.getSalesApi()
          const reply = await scope.payIfOpen(request)
          if (typeof reply === 'object') {
            finished = reply
            finishUse(use)
          }
          return reply
        },
        (sale) => finished || scope.syncServerResult(sale),
      )
      const isDone = await whileUnanswered(onItsWay('sale', scope.sale.total), change)
      // The next login hears what became of it.
      if (!isSameLogin()) return
      // Its receipt is for whoever sold it, whatever is served by now.
      if (finished) {
        take(finished)
        scope.finishing.finish()
        nothingToTell()
      }
      if (isDone) return
      scope.isReceiptMode = false
      scope.cancelCheckout()
      if (!isSameCart()) return scope.showError({ text: notPaid })
      if (scope.sale.cart?.length) await lookAgain(use, take)
    },

    setReceiptFlags({ payments } = scope.sale) {
      const types = (payments ?? []).map(({ payment_type }) => payment_type)
      scope.only_sale_check = types.length > 0 && types.every((type) => type === 'Cheque')
      scope.show_customersLoyality_remainder = types.includes('Gift Card')
    },
  }
}
