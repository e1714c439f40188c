/*
 * Adds payment by the customer's own app to a selling screen: ask for an amount, look whether it
 * was paid, cancel. The id in nuvikPaymentId ties these together. A successful request sets it, a
 * successful cancellation empties it, and while it is set no further request goes out. The till's
 * addPayment is wrapped so that the id travels with one payment as its reference.
 */
import { COMMONFUNC } from '@/frame/uncalled/COMMONFUNC'
import { messageOf } from '@/frame/writing/errorMessage'
import { showPopup } from '@/frame/dialogs/popups'
import { itemDataSvc } from '@/items/itemDataSvc'
import { loggerSvc } from '@/logging/loggerSvc'
import type { SaleScreen } from '@/sales/saleScreen'
import { install } from '@/state/scope'
import { nuvikCommonSvc } from './nuvikCommonSvc'
import { nuvikPaymentSvc } from './nuvikPaymentSvc'

const notPaid = 'No Payment has been made yet. Please Ask Customer to Pay using Brontel App.'

/**
 * Lets a selling screen ask for the bill's amount in the customer's own app. The till asks
 * whether it came, nobody else.
 */
export function salesCommonFuncExt(till: SaleScreen) {
  const showError = (error: unknown) => nuvikCommonSvc.showErrorPopup(messageOf(error))
  /** A second tap must not ask the customer for the money twice. */
  let isAsking = false

  // The id is emptied only after the service has answered. If the call fails, the error is logged
  // and the id stays, so the request still counts as in force and can be cancelled again.
  async function cancel(): Promise<void> {
    try {
      await nuvikPaymentSvc.cancelPayment(scope.nuvikPaymentId)
      scope.payment_type = 'Cash'
      scope.nuvikPaymentId = ''
      nuvikCommonSvc.showSuccessPopup('Payment Cancelled Succesfully')
    } catch (error) {
      loggerSvc.error(error)
    }
  }

  // Taken before the install below, so that the wrapper calls the till's own addPayment and not
  // itself.
  const { addPayment } = till

  const scope = install(till, {
    /** The customer's number in the companion app. */
    nuvikId: '',
    /** The request in force. */
    nuvikPaymentId: '',
    /** Goes with one payment. What is paid otherwise after it has no part in the request. */
    get ref_no(): string {
      // With the request pay-1 and no payment bearing it, this gives pay-1. Once the sale has a
      // payment with that reference it gives an empty string, so a cash payment added next goes
      // without it.
      const { nuvikPaymentId, sale } = scope
      return sale.payments?.some(({ ref_no }) => ref_no === nuvikPaymentId) ? '' : nuvikPaymentId
    },
    addPayment: ((type, amount, cardNumber, cardAmount, refNo = scope.ref_no) =>
      addPayment(type, amount, cardNumber, cardAmount, refNo)) satisfies SaleScreen['addPayment'],
    /** The customer's code has to be scanned first. */
    bRequestNuvikPay: false,

    async requestBrontelPayment(bAllowScan = false): Promise<string | undefined> {
      // The id covers a request that was answered, isAsking one that is still on its way.
      if (scope.nuvikPaymentId || isAsking) return undefined
      const { nuvikId: nuvikNumber, paymntAmt } = scope
      const amount = paymntAmt.value
      scope.bRequestNuvikPay = false
      // The order of the cases matters: a missing number is an error unless scanning is allowed,
      // then the amount is checked, and only with an amount does a missing number lead to the
      // scan.
      if (!nuvikNumber && !bAllowScan) showError('Please Enter Nuvik Number to Request Money')
      else if (!amount) showError('Please Enter Amount to Request Money')
      else if (!nuvikNumber) scope.bRequestNuvikPay = true
      else {
        isAsking = true
        try {
          const request = { nuvikNumber, amount, orderId: String(Date.now()) }
          scope.nuvikPaymentId = (await nuvikPaymentSvc.initPayment(request)).data
          return scope.nuvikPaymentId
        } catch (error) {
          showError(error)
        } finally {
          // Also after a failure, or no further request could be made on this screen.
          isAsking = false
        }
      }
      return undefined
    },
    unsetRequestNuvikPay(): void {
      scope.bRequestNuvikPay = false
    },

    async getPaidAmountForBrontelApp(): Promise<void> {
      const { nuvikId, nuvikPaymentId } = scope
      if (!nuvikId || !nuvikPaymentId) return showError('Missing Params')
      try {
        const { data } = await nuvikPaymentSvc.getPaymentInfo(nuvikId, nuvikPaymentId)
        const paid = nuvikPaymentSvc.getPaidAmountFromPayDoc(data)
        // Nothing paid leaves amount_tendered as it was.
        if (!paid) return showError(notPaid)
        // This adds no payment. It fills in the amount, and the reference is attached when
        // addPayment is called.
        scope.sale.amount_tendered = paid
        nuvikCommonSvc.showSuccessPopup(`${paid} has been Paid Successfully using Brontel App`)
      } catch (error) {
        showError(error)
      }
    },

    async cancelRequestedNuvikPayment(): Promise<void> {
      if (await showPopup({ title: 'Cancel', text: 'Sure to Cancel the Requested Payment ?' })) await cancel()
    },
    /** Of the category whose items are shown. */
    subCategoriesForCategory: [] as ReturnType<typeof COMMONFUNC.getCategorysSubCategory>,
    showSubCategoryOfCategory(categoryId: string | number): void {
      scope.showCategoryItems(Number(categoryId))
      scope.subCategoriesForCategory = COMMONFUNC.getCategorysSubCategory(categoryId, itemDataSvc)
    },

    // Unlike cancelRequestedNuvikPayment this asks no question, and it also drops a pending wish
    // to scan. Without a request in force the service is not called.
    async cancelBrontelPayments(): Promise<void> {
      scope.bRequestNuvikPay = false
      if (scope.nuvikPaymentId) await cancel()
    },
  })
  return scope
}
