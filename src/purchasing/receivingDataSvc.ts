import { reactive } from 'vue'
import type { PurchaseState } from '@/documents/openPurchase'
import { newQueue } from '@/frame/inTurn'
import type { TappedGoods } from '@/sales/goodsUnderWay'
import { listen } from '@/state/events'
import { rootState } from '@/state/rootState'
import { orderList } from './placeorder/orderList'

/** The purchase as the server last sent it; empty before the first reply and after a checkout. */
export type CurrentPurchase = Partial<Omit<PurchaseState, 'amount_tendered'>> & {
  /** What stands in the amount field. */
  amount_tendered?: number | ''
}

export interface ServerReceiveDataClone {
  receiveData: CurrentPurchase
  noOfItemsInCart: number
  totalItems: number
  underWay: TappedGoods[]
  /** A payment waits for the changes before it. */
  isPaying?: boolean
  /** The time of the purchase is typed in: it stays while a supplier is chosen. */
  hasOtherTime?: boolean
}

const serverReceiveDataClone: ServerReceiveDataClone = reactive({
  receiveData: {},
  noOfItemsInCart: 0,
  totalItems: 0,
  underWay: [],
})

/** What is typed about a purchase before it is completed. */
export interface PurchaseDetails {
  // Absent until the server has told them: an emptied one stays empty.
  comment?: string
  checkNo?: string
  invoiceNumber?: string
  print_after_sale?: boolean
  /** Absent while another time than now is still to be typed. */
  purchaseDateTime?: Date | string
}

const paymentParams: PurchaseDetails = reactive({ purchaseDateTime: new Date() })

/** What is typed and chosen about a purchase ends with it. */
export function forgetPurchaseDetails(): void {
  Object.assign(paymentParams, { comment: undefined, checkNo: undefined, invoiceNumber: undefined })
  serverReceiveDataClone.hasOtherTime = false
  delete rootState.g_purchasePaymentType
}

/** The next employee begins with the own purchase and an empty order list, and a stored one that was being edited stays as it was. */
export function startReceivingDataSvc(): void {
  const forget = () => {
    Object.assign(serverReceiveDataClone, {
      receiveData: {},
      noOfItemsInCart: 0,
      totalItems: 0,
      underWay: [],
    })
    forgetPurchaseDetails()
    for (const value of ['receiving_id', 'editRecvCredit', 'editRecvTime'] as const) delete rootState[value]
    receivingDataSvc.inTurn = newQueue()
    orderList.clear()
  }
  listen('appLogOut', forget)
  listen('employeeLogginSuccess', forget)
}

/** A new one when an edit ends. */
let cart = {}

/** The records that purchases and order lists share: every getter hands out the one instance. */
export const receivingDataSvc = {
  /** Taken when something is chosen: what was meant for an edit that has ended lands in no other purchase. */
  sameCart(): () => boolean {
    const chosenFor = cart
    return () => cart === chosenFor
  },
  endCart: () => void (cart = {}),
  /** What changes the open purchase. */
  inTurn: newQueue(),
  getReceivingsCartDataStruct: () => serverReceiveDataClone,
  getpaymentParamsStruct: () => paymentParams,
}
