/*
 * Keeps the payments by which a return is given back and completes the return. The payments live
 * in the return record, and the paid and due amounts are worked out from them whenever they are
 * read. Credit that is still open on the bill decides which type is proposed and how much of it is
 * offered. Completing prepares the receipt and the printout, sends the request, and only after its
 * success clears the record, shows the receipt and prints.
 */
import type { Payment } from '@/documents/trade'
import { go } from '@/frame/navigation/navigation'
import { money, roundOff } from '@/sharedRules/roundOff'
import { lastingDialog, makingRoom } from '@/frame/dialogs/lastingDialog'
import type { ReceiptContent } from '@/receipts/receiptContent'
import { rootState } from '@/state/rootState'
import type { ReturnLine } from './returnKinds'
import { returnPrint } from './printedReturn'
import { returnReceipt } from './returnReceipt'
import type { ReturnScreen } from './returnScreen'

/**
 * Declaration merging: the members of Refund become part of ReturnScreen, so the functions here
 * can reach each other through scope.
 */
declare module './returnScreen' {
  interface ReturnScreen extends Refund {}
}

/** How the value is given back, and the end of the return. */
export interface Refund {
  /** Payment type to label. */
  readonly paymentOptions: Record<string, string>
  payment_type: string
  readonly paymentsView: Payment[]
  readonly totalPaidAmount: number
  /** Still to be given back; below 0 when it is too much already. */
  readonly amount_due: number
  readonly isCompleting: boolean
  /** The return that was just completed. */
  finishedReturn?: ReceiptContent

  setDefaultPaymentType(): string
  /** What is offered to be given back by this type: of credit no more than is still open. */
  offeredAmount(type: string): number
  acceptPayment(type: string, amount: number, ref_no?: string): void
  deletePayment(type: string): void
  completePayments(comment: string): Promise<void>
  showrecipteForPrint(): void
  closerecipteForPrint(): void
}

const sumOf = (payments: Payment[]) =>
  roundOff(
    payments.reduce((sum, { payment_amount }) => sum + payment_amount, 0),
    'none',
  )

/** Under the names of a sale in progress. */
function returnedItem({ sellingPrice: price, quantity_purchased: quantity, ...line }: ReturnLine) {
  // The old names are taken out of the rest, so price and quantity go out under the new names
  // only. A percent that is missing or null is sent as 0.
  const { discount_percent = 0 } = line as { discount_percent?: number }
  return { ...line, quantity, price, discount: discount_percent || 0 }
}

export function refund(scope: ReturnScreen): Refund {
  const receipt = lastingDialog(() => import('@/screens/SalesReturns/returnsReceipt.vue'))
  const finishing = makingRoom()
  const defaultType = () => rootState.mergedConfigurationsData?.defaultPaymantTerms?.defaultPayTerm || 'Cash'

  const isOnCredit = ({ payment_type }: Payment) => payment_type === scope.returnKind.onCredit

  /** What the customer or the shop would still owe after the refund as far as it is entered. */
  const openCredit = () =>
    Math.max(money((scope.parent?.openCredit ?? 0) - sumOf(scope.paymentsView.filter(isOnCredit))), 0)

  function request(comment: string) {
    const { parent, paymentsView, returnKind, returnObj, salesReturnData } = scope
    const { state_name, round_off_method, interState } = parent!.info
    // The fields of the kind are spread last, so they would win over a field of the same name
    // above.
    return {
      payments: paymentsView,
      parentId: parent!.id,
      items: salesReturnData.returnArray.map(returnedItem),
      employee_id: '',
      comment,
      total: scope.returnTotal,
      creditAmt: sumOf(paymentsView.filter(isOnCredit)),
      state_name,
      round_off_method,
      interState,
      ...returnKind.ownFields(parent!.info, returnObj.customerInfo?.person_id ?? ''),
    }
  }

  return {
    get paymentOptions() {
      // The types become keys of an object, so a default type that is also among the configured
      // terms is offered once.
      const terms = rootState.mergedConfigurationsData?.paymentTerms?.value ?? []
      const types = [...terms, defaultType(), scope.returnKind.onCredit]
      return Object.fromEntries(types.map((type) => [type, type]))
    },
    payment_type: defaultType(),
    // Looked up in the record on each read, because deletePayment puts a new array there.
    get paymentsView() {
      return scope.returnObj.paymentData.paymentsViewTemp
    },
    get totalPaidAmount() {
      return sumOf(scope.paymentsView)
    },
    get amount_due() {
      return money(scope.returnTotal - scope.totalPaidAmount)
    },
    get isCompleting() {
      return scope.returnObj.isCompleting
    },

    /** What was bought on credit and is still owed is not paid out. */
    setDefaultPaymentType() {
      // Credit is proposed only if the bill itself was paid partly or wholly on credit and some of
      // that is still open after the rows entered so far.
      return scope.parent?.payments.some(isOnCredit) && openCredit() > 0
        ? scope.returnKind.onCredit
        : defaultType()
    },

    // With 100 due, 80 open on the bill and 50 of it already entered as credit, credit is offered
    // 30 and another type the full 100.
    offeredAmount: (type) =>
      type === scope.returnKind.onCredit ? Math.min(scope.amount_due, openCredit()) : scope.amount_due,

    acceptPayment(payment_type, amount, ref_no = '') {
      // There is one row for each type: 20 in cash followed by 30 in cash becomes a single row of
      // 50. That is why deletePayment can go by type alone.
      const row = scope.paymentsView.find((payment) => payment.payment_type === payment_type)
      if (row) row.payment_amount = money(row.payment_amount + amount)
      else scope.paymentsView.push({ payment_type, payment_amount: amount, ref_no })
      // The credit just entered lowers what is open. Once nothing is left, the selected type
      // changes to the default one.
      if (payment_type === scope.returnKind.onCredit) scope.payment_type = scope.setDefaultPaymentType()
    },
    deletePayment(type) {
      const { paymentData } = scope.returnObj
      paymentData.paymentsViewTemp = scope.paymentsView.filter(({ payment_type }) => payment_type !== type)
    },

    async completePayments(comment) {
      const { returnObj } = scope
      // Held for the comparison after the request: the record is reset only if it still contains
      // this very object.
      const { returnData } = returnObj
      // A second call while the request is under way does nothing. The flag is on the record,
      // where it also stops the unfinished return from being remembered.
      if (returnObj.isCompleting) return
      returnObj.isCompleting = true
      try {
        // Receipt and printout are made before the request, while the cart and payments they are
        // built from are still there. If either throws, nothing has been sent.
        const finished = returnReceipt(scope, comment)
        const print = returnPrint(scope, comment)
        await scope.returnKind.complete(request(comment))
        // Whoever left the screen may have found the next bill.
        if (returnObj.returnData === returnData) returnObj.resetData()
        scope.changeStep(scope.stateArray.returnCart)
        // The dialog is opened with the scope, so the finished return has to be there first.
        scope.finishedReturn = finished
        scope.showrecipteForPrint()
        print()
      } catch (error) {
        scope.handleError(error)
      } finally {
        // Cleared after a failure too, or the check at the top would turn away every further try.
        returnObj.isCompleting = false
      }
    },

    showrecipteForPrint: () => void receipt.open(scope),
    closerecipteForPrint() {
      receipt.close()
      if (finishing.goesOn()) void go('app.permitted_modules')
    },
  }
}
