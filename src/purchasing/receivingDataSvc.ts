import { reactive } from 'vue'
import type { PurchaseState } from '@/documents/openPurchase'

/** The purchase as the server last sent it; empty before the first reply and after a checkout. */
export type CurrentPurchase = Partial<Omit<PurchaseState, 'amount_tendered'>> & {
  /** What stands in the amount field. */
  amount_tendered?: number | ''
}

export interface ServerReceiveDataClone {
  receiveData: CurrentPurchase
  noOfItemsInCart: number
  totalItems: number
}

const serverReceiveDataClone: ServerReceiveDataClone = reactive({
  receiveData: {},
  noOfItemsInCart: 0,
  totalItems: 0,
})

/** What is typed about a purchase before it is completed. */
export interface PurchaseDetails {
  comment: string
  checkNo: string
  invoiceNumber: string
  purchaseDateTime: Date | string
  print_after_sale: boolean
}

const paymentParams: PurchaseDetails = reactive({
  comment: '',
  checkNo: '',
  invoiceNumber: '',
  purchaseDateTime: new Date(),
  print_after_sale: false,
})

/** The records that purchases and order lists share: every getter hands out the one instance. */
export const receivingDataSvc = {
  getReceivingsCartDataStruct: () => serverReceiveDataClone,
  getpaymentParamsStruct: () => paymentParams,
}
