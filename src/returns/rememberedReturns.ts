import { watch } from 'vue'
import { remembered } from '@/state/remembered'
import { salesReturnsDataSvc, type ReturnRecord } from './salesReturnsDataSvc'

/** No server knows of a return before it is completed. */
function keep(returnObj: ReturnRecord, place: string): void {
  const last = remembered<Partial<ReturnRecord>>(place)
  Object.assign(returnObj, last.read())
  watch(() => {
    const { returnData, salesId, customerInfo, paymentData, shop, isCompleting } = returnObj
    // What became of one that was sent, the server tells.
    const isOpen = returnData.returnArray.length > 0 && !isCompleting
    return isOpen ? JSON.stringify({ returnData, salesId, customerInfo, paymentData, shop }) : undefined
  }, last.write)
}

export function startRememberedReturns(): void {
  keep(salesReturnsDataSvc.salesReturnDataObj, 'salesReturn')
  keep(salesReturnsDataSvc.purchaseReturnDataObj, 'purchaseReturn')
}
