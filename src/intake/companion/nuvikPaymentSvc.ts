/*
 * Puts the shop's payment requests and scannable codes to the companion service. Missing input is
 * refused before anything is sent, with a popup and a throw; whatever passes goes out through the
 * shared api caller, whose reply is handed back as it comes.
 */
import { nuvikCommonSvc, type CompanionReply } from './nuvikCommonSvc'

export interface CompanionPayment {
  amount: number
  status: string
}

export interface PaymentRequest {
  nuvikNumber?: string
  amount?: number
  orderId: string
}

export interface Scannable extends Partial<PaymentRequest> {
  /** It asks for the amount. */
  bRequestPay?: boolean
  paymentId?: string
}

/**
 * It throws while the request is still being put together, so a caller meets an exception and not
 * a rejected promise.
 */
function refuse(message: string): never {
  nuvikCommonSvc.showErrorPopup(message)
  throw 'Missing Param'
}

const needsAmount = 'Please Enter Nuvik Number and Amount to Request Money'

/** Customers pay from the companion app; the shop asks for the money, and looks whether it came. */
export const nuvikPaymentSvc = {
  getPaymentInfo: (nuvikNumber: string, paymentId: string) =>
    nuvikCommonSvc.apiCaller<CompanionPayment>('getPaymentInfo', { nuvikNumber, paymentId }),
  getPaymentInfoOfOrder: (nuvikNumber: string, orderId: string) =>
    nuvikCommonSvc.apiCaller('getPaymentForOrder', { nuvikNumber, orderId }),

  // What is not yet a success counts as nothing: 250 with the status 'PENDING' gives 0, and so
  // does a missing payment.
  getPaidAmountFromPayDoc: (payment?: CompanionPayment): number =>
    payment?.status === 'SUCCESS' ? payment.amount : 0,

  /** Answers with the id of the payment. */
  initPayment({ nuvikNumber, amount, orderId }: PaymentRequest): Promise<CompanionReply<string>> {
    // An amount of 0 is refused like a missing one.
    if (!nuvikNumber || !amount) refuse(needsAmount)
    return nuvikCommonSvc.apiCaller<string>('initPaymentSeller', { nuvikNumber, amount, orderId })
  },
  cancelPayment(paymentId: string): Promise<CompanionReply> {
    if (!paymentId) refuse('Payment Id Not Given')
    return nuvikCommonSvc.apiCaller('cancelPaymentSeller', { paymentId })
  },

  /** A code that customers scan for their bill. */
  addScannable({ nuvikNumber, bRequestPay, amount, orderId, paymentId }: Scannable): Promise<CompanionReply> {
    // A code that does not ask for money may go out without an amount.
    if (bRequestPay && !amount) refuse(needsAmount)
    const clientId = nuvikCommonSvc.getDeviceId()
    const scannable = { nuvikNumber, bRequestPay, amount, clientId, orderId, paymentId }
    return nuvikCommonSvc.apiCaller('addScannableSeller', scannable)
  },
  deleteScannable: (scannableDocId: string) =>
    nuvikCommonSvc.apiCaller('deleteScannableSeller', { scannableDocId }),
}
