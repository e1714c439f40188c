/*
 * Registers and removes scannable bill codes by handing each request to the service's API caller.
 * A code that asks for money is checked for its amount before the client id is read and the call
 * is made.
 */
import { nuvikCommonSvc, type CompanionReply } from './nuvikCommonSvc'
import { needsAmount, refuse, type PaymentRequest } from './nuvikPaymentSvc'

export interface Scannable extends Partial<PaymentRequest> {
  /** It asks for the amount. */
  bRequestPay?: boolean
  paymentId?: string
}

/** Codes that customers scan for their bill. */
export const nuvikScanSvc = {
  addScannable({ nuvikNumber, bRequestPay, amount, orderId, paymentId }: Scannable): Promise<CompanionReply> {
    // An amount of 0 counts as missing, just like undefined. A code without bRequestPay may go out
    // with no amount.
    if (bRequestPay && !amount) refuse(needsAmount)
    const clientId = nuvikCommonSvc.getClientId()
    const scannable = { nuvikNumber, bRequestPay, amount, clientId, orderId, paymentId }
    return nuvikCommonSvc.apiCaller('addScannableSeller', scannable)
  },
  deleteScannable: (scannableDocId: string) =>
    nuvikCommonSvc.apiCaller('deleteScannableSeller', { scannableDocId }),
}
