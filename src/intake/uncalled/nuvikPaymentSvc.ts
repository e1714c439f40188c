import { nuvikCommonSvc, type CompanionReply } from './nuvikCommonSvc'

export interface CompanionPayment {
  amount: number
  status: string
}

export interface PaidDocument {
  nuvikPaymentInfo?: CompanionPayment
}

export interface PaymentRequest {
  nuvikNumber?: string
  amount?: number
  orderId: string
}

export function refuse(message: string): never {
  nuvikCommonSvc.showErrorPopup(message)
  throw 'Missing Param'
}

export const needsAmount = 'Please Enter Nuvik Number and Amount to Request Money'

/**
 * Customers pay from the companion app; the shop asks for the money, and looks whether it came.
 */
export const nuvikPaymentSvc = {
  getPaymentInfo: (nuvikNumber: string, paymentId: string) =>
    nuvikCommonSvc.apiCaller<CompanionPayment>('getPaymentInfo', { nuvikNumber, paymentId }),
  getPaymentInfoOfOrder: (nuvikNumber: string, orderId: string) =>
    nuvikCommonSvc.apiCaller('getPaymentForOrder', { nuvikNumber, orderId }),

  getPaidAmountFromPayDoc: (payment?: CompanionPayment): number =>
    payment?.status === 'SUCCESS' ? payment.amount : 0,
  /** Orders and bills carry the payment that was made for them. */
  getPaymentInfoFromDoc(doc?: PaidDocument): CompanionPayment | undefined {
    if (!doc) throw 'Invalid doc'
    return doc.nuvikPaymentInfo
  },
  getPaidAmountFromOrderDoc: (doc?: PaidDocument): number =>
    nuvikPaymentSvc.getPaidAmountFromPayDoc(nuvikPaymentSvc.getPaymentInfoFromDoc(doc)),

  /** Answers with the id of the payment. */
  initPayment({ nuvikNumber, amount, orderId }: PaymentRequest): Promise<CompanionReply<string>> {
    if (!nuvikNumber || !amount) refuse(needsAmount)
    return nuvikCommonSvc.apiCaller<string>('initPaymentSeller', { nuvikNumber, amount, orderId })
  },
  cancelPayment(paymentId: string): Promise<CompanionReply> {
    if (!paymentId) refuse('Payment Id Not Given')
    return nuvikCommonSvc.apiCaller('cancelPaymentSeller', { paymentId })
  },
}
