import { reactive } from 'vue'
import type { Person } from '@/documents/person'
import type { Payment } from '@/documents/trade'
import type { ReturnLine, ReturnParent, ReturnTotals } from './returnKinds'
import { salesReturnsHelperSvc } from './salesReturnsHelperSvc'

export interface ReturnData {
  /** The bill that goods come back against, or nothing. */
  resp: ReturnParent[]
  /** What comes back: copies of its lines. */
  returnArray: ReturnLine[]
  comment?: string
  /** `charges`: what the shop keeps. */
  newCart?: ReturnTotals & { charges: number }
}

/** How the value is given back, one row for each type. */
export interface PaymentData {
  paymentsViewTemp: Payment[]
}

const noReturn = (): ReturnData => ({ resp: [], returnArray: [] })
const noPayment = (): PaymentData => ({ paymentsViewTemp: [] })

/** A return in progress. It stays when its screen is left. */
const returnDataClass = () =>
  reactive({
    returnData: noReturn(),
    /** The number by which its bill was found. */
    salesId: '',
    /** The customer or supplier, as long as the register has them. */
    customerInfo: undefined as Person | undefined,
    paymentData: noPayment(),
    /** It is on its way to the server, from whichever screen. */
    isCompleting: false,
    /** The shop whose bill it is. */
    shop: '',

    resetPaymentData() {
      this.paymentData = noPayment()
    },
    resetData() {
      this.returnData = noReturn()
      this.salesId = ''
      this.customerInfo = undefined
      this.resetPaymentData()
    },
  })

export type ReturnRecord = ReturnType<typeof returnDataClass>

export const salesReturnsDataSvc = {
  salesReturnDataObj: returnDataClass(),
  purchaseReturnDataObj: returnDataClass(),

  /** For callers to come: a sale with what has come back of it. */
  getSaleDataById: salesReturnsHelperSvc.getSalesDetails,
  /** For callers to come: a purchase with what went back of it. */
  getPurchaseDataById: salesReturnsHelperSvc.getPurchaseDetails,
}
