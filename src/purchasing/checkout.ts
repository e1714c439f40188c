/*
 * Takes a purchase from the last question to its papers, and then clears the screen for the next
 * one. The confirmed question leads to completeReceive, whose answer goes on to
 * afterCompleteReceive; when that does not succeed, lookAgain reads the purchase from the server
 * and decides by its cart. The three flags are shared with the rest of the screen, which does not
 * reload the purchase on a regained connection while one of them is set. Closing the last open
 * paper starts the clearing.
 */
import { receivingsServerApis, type CheckoutOfPurchase } from '@/api/receivingsServerApis'
import type { PurchaseState } from '@/documents/openPurchase'
import { purchaseOnCredit } from '@/documents/trade'
import { markup } from '@/frame/writing/markup'
import { isDayOver } from '@/frame/writing/shopDates'
import { lastingDialog, makingRoom } from '@/frame/dialogs/lastingDialog'
import { whileUnanswered } from '@/frame/dialogs/whileUnanswered'
import { printHelperSvc } from '@/printing/printHelperSvc'
import { lostCheckout, nothingToTell, storedAnyway, tellLater, onItsWay } from '@/sales/lostCheckout'
import { rootState } from '@/state/rootState'
import { createScope, install } from '@/state/scope'
import type { PurchaseScreen } from './purchaseScreen'
import { receivingDataSvc } from './receivingDataSvc'

declare module './purchaseScreen' {
  interface PurchaseScreen extends PurchaseCheckout {}
}

/** From the last question to the receipt. */
export interface PurchaseCheckout {
  /** The checkout question was asked: it is not asked again until a payment is taken back. */
  checkOutFlag: boolean
  /** The purchase was made at another time than now, which is typed in. */
  readonly editDateAndTime: boolean
  showReceipt: boolean
  /** It lies under the receipt. */
  showInvoice: boolean
  /** Paid by cheque: its number is asked for. */
  readonly enableCheckNoField: boolean
  readonly hasPurchaseTime: boolean

  setEditDateAndTime(isOn: boolean): void
  confirmCompleteReceive(): void
  completeReceive(): Promise<void>
  afterCompleteReceive(purchase: PurchaseState): Promise<void>
  closeReceipt(): void
  /** For callers to come: a purchase once more, on this machine's printer. */
  reprintReceipt(purchase: PurchaseState): void
  closeInvoice(): void
}

const question = markup`Are you sure you want to submit this Transaction? <br> This Can't be Undone`
const boughtAlready =
  'This purchase is no longer open: it was completed, though no answer came, or cancelled elsewhere. Please look into the detailed receivings report before you enter it again.'
const invalidCredit = 'Purchase on credit should be less or equal to total payable amount'

export function purchaseCheckout(scope: PurchaseScreen): PurchaseCheckout {
  const receipt = lastingDialog(() => import('@/screens/Receivings/receiptReceivings.vue'))
  const invoice = lastingDialog(() => import('@/screens/Receivings/invoiceReceivings.vue'))
  const finishing = makingRoom(() => scope.makeRoom())

  /** Once both papers have been read. */
  function beginAnew() {
    // Closing either paper comes here with its own flag already lowered. With an invoice number,
    // the first paper closed changes nothing and the second one clears; without a number,
    // showInvoice was never raised and closing the receipt is enough.
    if (!scope.showReceipt && !scope.showInvoice && finishing.goesOn()) scope.clearSalesTxnData()
  }

  function completion(): CheckoutOfPurchase {
    // The purchase may have been left open over night.
    if (isDayOver(scope.paymentParams.purchaseDateTime)) scope.takeTime()
    const { invoiceNumber = '', comment = '', checkNo = '', print_after_sale = false } = scope.paymentParams
    // confirmCompleteReceive lets nobody through without a time; toISOString would throw on an
    // invalid date.
    const time = new Date(scope.paymentParams.purchaseDateTime!).toISOString()
    return {
      comment,
      invoice_number: invoiceNumber,
      checkNo,
      print_after_sale,
      purchaseDateTime: time,
      timeStamp: time,
      bLocalTax: scope.purchase.bLocalTax ?? true,
      purchaseIdToEdit: rootState.receiving_id || undefined,
    }
  }

  /** The purchase may be stored though no answer came. */
  async function lookAgain(): Promise<void> {
    // The total and the edited purchase are noted before anything is awaited, because both may
    // have changed by the time the server has answered.
    const lost = lostCheckout('purchase', scope.purchase.total)
    const { receiving_id: edited } = rootState
    const look = () => receivingsServerApis.getReceivingsApi().catch(() => undefined)
    const purchase = await receivingDataSvc.inTurn(look)
    scope.checkOutFlag = false
    // The edit has ended elsewhere, which was told.
    if (edited && !rootState.receiving_id) return
    // A failed read or a plain text reply does not show whether the purchase was stored.
    if (typeof purchase !== 'object') return tellLater(lost)
    // Lines in the cart mean that the purchase is still open: it is shown again, and with
    // checkOutFlag lowered it can be checked out once more.
    if (purchase.cart?.length) return scope.syncServerResult(purchase)
    // An empty cart fits a stored purchase as well as a cancelled one. If the stored one is found,
    // it goes on to its papers as if the answer had come.
    const stored = await storedAnyway<PurchaseState>(lost)
    if (stored) return scope.afterCompleteReceive(stored)
    scope.forgetDetails()
    scope.clearSalesTxnData()
    scope.showAlert({ title: 'Check Out', text: boughtAlready })
  }

  return {
    checkOutFlag: false,
    showReceipt: false,
    showInvoice: false,
    // One cheque among several payments is enough. Without any, takeDetails empties the cheque
    // number.
    get enableCheckNoField() {
      return !!scope.purchase.payments?.some(({ payment_type }) => payment_type === 'Cheque')
    },
    get editDateAndTime() {
      return !!scope.serverReceiveDataClone.hasOtherTime
    },
    get hasPurchaseTime() {
      return !!scope.paymentParams.purchaseDateTime
    },

    setEditDateAndTime(isOn) {
      // Set first, because takeTime does nothing while another time is to be typed. Switching it
      // on empties the time, which blocks the checkout until one is entered.
      scope.serverReceiveDataClone.hasOtherTime = isOn
      if (isOn) scope.paymentParams.purchaseDateTime = undefined
      else scope.takeTime()
    },

    confirmCompleteReceive() {
      // takesTypedDiscount stands last because it may send the discount to the server; it must not
      // run when the checkout is turned back anyway.
      if (!scope.hasPurchaseTime || scope.checkOutFlag || scope.takesTypedDiscount()) return
      scope.checkOutFlag = true
      scope.confirm({ title: 'Confirm Check Out', text: question }, scope.completeReceive, () => {
        scope.checkOutFlag = false
      })
    },

    async completeReceive() {
      const { payments = [], total = 0 } = scope.purchase
      const isAboveTotal = payments.some(
        ({ payment_type, payment_amount }) =>
          payment_type === purchaseOnCredit && payment_amount > total + 0.005,
      )
      // Half a cent is left for rounding: at a total of 100, credit of 100.004 passes and 100.01
      // is refused.
      if (isAboveTotal) return scope.showError({ title: 'Invalid Payment', text: invalidCredit })
      // completion() runs when the request is made, so it reads the details and the time as they
      // are then.
      const request = () => receivingsServerApis.completeReceiveApi(completion())
      const change = scope.changeWithoutTaxes(request, scope.afterCompleteReceive)
      if (await whileUnanswered(onItsWay('purchase', total), change)) nothingToTell()
      else await lookAgain()
    },

    async afterCompleteReceive(purchase) {
      scope.serverReceiveDataClone.receiveData = purchase
      printHelperSvc.printReceiveReciept(purchase)
      scope.forgetDetails()
      // Both flags are set before the first paper opens, so that closing one cannot clear the
      // purchase while the other is still to be read.
      scope.showReceipt = true
      // The receipt is on top.
      scope.showInvoice = !!purchase.invoice_number
      // The next purchase takes its place on the screen, not on the papers.
      const paper = install(createScope(scope), { serverReceiveDataClone: { receiveData: purchase } })
      finishing.finish()
      if (scope.showInvoice) await invoice.open(paper)
      await receipt.open(paper)
    },

    closeReceipt() {
      scope.showReceipt = false
      receipt.close()
      beginAnew()
    },
    reprintReceipt: (purchase) => printHelperSvc.printReceiveReciept({ ...purchase, print_after_sale: true }),
    closeInvoice() {
      scope.showInvoice = false
      invoice.close()
      beginAnew()
    },
  }
}
