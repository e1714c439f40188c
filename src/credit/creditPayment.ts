/*
 * Adds to a screen the taking of a payment for chosen open bills. Rows are gathered by type of
 * payment, their sum is held against what the shared account says is to be paid, and the request
 * is then sent and its answer turned into the data of the receipt. The sender is shared by all
 * screens that install this, so one payment at a time is under way. Once the receipt data is
 * there, leaving the screen loses nothing.
 */
import { isOn } from '@/documents/settingsDocument'
import type { Payment } from '@/documents/trade'
import { messageOf } from '@/frame/writing/errorMessage'
import { go } from '@/frame/navigation/navigation'
import { shopClock } from '@/frame/writing/shopClock'
import { getFormattedDateTimeForReportDisplay } from '@/frame/writing/shopDates'
import { popupButtons, showPopup, type TitledText } from '@/frame/dialogs/popups'
import { lastingDialog, makingRoom } from '@/frame/dialogs/lastingDialog'
import { printHelperSvc } from '@/printing/printHelperSvc'
import type { PrintedCreditPayment } from '@/receipts/records'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { money } from '@/sharedRules/roundOff'
import { paymentsControllerCommonSvc as account } from './paymentsControllerCommonSvc'

const tooMuch = 'Payment more then credit amount is not allowed, please pay exact amount and try again!'

const shopTimeNow = () => getFormattedDateTimeForReportDisplay(shopClock.now())
const underWay = 'The last payment is still on its way to the server. Please wait for its receipt.'

/** The screen whose payment has no answer yet. */
let sender: RootState | undefined

const tell = (message: TitledText) => void showPopup(message, popupButtons.close)

/** Takes what is paid for the chosen bills, and gives the receipt for it. */
export function installCreditPayment<S extends RootState>(screen: S) {
  const finishing = makingRoom()
  const receipt = lastingDialog(() => import('@/screens/Payments/creditPaymentReceipt.vue'))

  // The receipt of what was sent comes wherever people are.
  rootState.wouldLose = () => scope.paymentsView.length > 0 && sender !== screen && !scope.creditPaymentData

  const scope = install(screen, {
    /** One row for each payment type. */
    paymentsView: [] as Payment[],
    comment: '',
    creditPaymentData: undefined as PrintedCreditPayment | undefined,
    print_after_sale: isOn(rootState.mergedConfigurationsData?.invoiceSettings.printReceiptByDefault),

    get totalPaidAmount(): number {
      // Rounded, because sums of decimals drift: 0.1 and 0.2 would not compare as 0.3.
      return money(scope.paymentsView.reduce((sum, { payment_amount }) => sum + payment_amount, 0))
    },
    get amount_due(): number {
      // Below zero when the rows exceed the chosen bills: 100 to pay and 100.01 entered gives
      // -0.01.
      return money(account.payingAmount - scope.totalPaidAmount)
    },

    acceptPayment(payment_type: string, payment_amount: number, ref_no = ''): void {
      // Each type keeps to one row. The request is keyed by type, so a second row of the same type
      // would overwrite the first there.
      const same = scope.paymentsView.find((payment) => payment.payment_type === payment_type)
      if (same) same.payment_amount = money(same.payment_amount + payment_amount)
      else scope.paymentsView.push({ payment_type, payment_amount, ref_no })
    },
    deletePayment(type: string): void {
      scope.paymentsView = scope.paymentsView.filter(({ payment_type }) => payment_type !== type)
    },

    gotToCreditPayments(comment: string): Promise<void> | void {
      // Exactly the amount passes, and so does less, which pays a part.
      if (scope.totalPaidAmount > account.payingAmount) return tell({ title: 'ERROR', text: tooMuch })
      return scope.confirmCompletePayment(comment)
    },

    async confirmCompletePayment(comment: string): Promise<void> {
      // Enter is quicker than the overlay that covers the screen.
      if (sender === screen && rootState.isKassaroServerAvailable) return
      // Reached from another screen too, since whoever sent first holds the place until the answer
      // is in.
      if (sender) return tell({ title: 'Check Out', text: underWay })
      // Taken before the first await, so that a second call in the meantime already finds it.
      sender = screen
      // Read before the request goes out. The account and the rows can change during the wait, and
      // the receipt has to tell what was sent.
      const { currentView, person, selectedBills: pendingTransactions } = account
      const { pendingAmount: balanceCredit = 0 } = account.paymentResp
      const { paymentsView, print_after_sale, totalPaidAmount: paidAmount } = scope
      const payments = Object.fromEntries(
        paymentsView.map(({ payment_type, payment_amount }) => [payment_type, payment_amount]),
      )
      // The key becomes customerId or supplierId, depending on the side whose bills are shown.
      const whose = { [`${currentView.who}Id`]: person?.person_id }
      try {
        const request = { payments, paymentsView, pendingTransactions, comment, print_after_sale }
        const reply = await currentView.pay({ ...whose, ...request })
        // A refusal leaves the rows as they are, so they can be corrected and sent again.
        if (reply.error !== undefined) return tell({ title: 'ERROR', text: reply.error })
        const { employee, paymentId, transaction_time = shopTimeNow() } = reply
        // Set before the receipt opens, which draws on it. With 500 open and 200 paid, 300 is left
        // as the current credit.
        scope.creditPaymentData = {
          ...whose,
          [currentView.who]: person,
          employee,
          comment,
          payments,
          paymentId,
          transaction_time,
          balanceCredit,
          paidAmount,
          currentCreditAmt: money(balanceCredit - paidAmount),
        }
        await receipt.open(scope)
        if (print_after_sale) scope.reprintCreditReceipt()
      } catch (error) {
        tell({ title: 'ERROR', text: messageOf(error) })
      } finally {
        // Runs after a refusal or an error as well; a sender left standing would block each later
        // payment.
        sender = undefined
      }
    },

    /** The shown receipt, as often as it is asked for. */
    reprintCreditReceipt(): void {
      // Without a finished payment there is nothing to print. The flag goes onto a copy and leaves
      // the kept receipt as it was.
      if (scope.creditPaymentData)
        printHelperSvc.printCreditReceipt({ ...scope.creditPaymentData, print_after_sale: 1 })
    },

    closeCreditPaymentReceiptModal(): void {
      receipt.close()
      if (finishing.goesOn()) void go('app.payments')
    },
  })
  return scope
}
