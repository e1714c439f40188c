/*
 * Reads and changes the companion app's purchase orders, each call being passed on under a fixed
 * action name. The caller's promise is handed back as it is, so a failure is left to whoever
 * asked. Apart from that, one flag about the cart is kept in memory, shared by everything that
 * imports the module.
 */
import { getFormattedDateForQuery } from '@/frame/writing/shopDates'
import { nuvikCommonSvc } from './nuvikCommonSvc'

interface Period {
  status: string
  /** Whole days. */
  startDate: Date
  endDate: Date
}

/**
 * Called below without its object, so apiCaller must not depend on `this`.
 */
const { apiCaller } = nuvikCommonSvc

/**
 * Kept outside the exported object, so it changes only through setCartProcessed.
 */
let isInCart = false

/** What customers order from the shop in the companion app. */
export const purchaseOrderSvc = {
  getAllPurchaseOrders: ({ status, startDate, endDate }: Period) =>
    apiCaller('getAllPurchaseOrders', {
      status,
      startDate: getFormattedDateForQuery(startDate, -1),
      endDate: getFormattedDateForQuery(endDate, 1),
    }),
  getPurchaseOrderDetails: (purchaseOrderId: string) =>
    apiCaller('getPurchaseOrderDetails', { purchaseOrderId }),
  updateStatus: (purchaseOrderId: string, status: string) =>
    apiCaller('updatePurchaseOrderStatus', { status, purchaseOrderId }),
  /** The sale that came of it. */
  setPurchaseOrderStatusAndReference: (purchaseOrderId: string, status: string, transactionId: string) =>
    apiCaller('setPurchaseOrderStatusAndReference', { status, purchaseOrderId, transactionId }),
  clearPurchaseOrderStatusAndReference: (purchaseOrderId: string) =>
    apiCaller('clearPurchaseOrderStatusAndReference', { purchaseOrderId }),
  addCommentToPurchaseOrder: (purchaseOrderId: string, message: string) =>
    apiCaller('addCommentToPurchaseOrder', { purchaseOrderId, message }),

  /** Whether the cart holds what was ordered. */
  setCartProcessed: (isProcessed: boolean) => void (isInCart = isProcessed),
  isCartProcessed: () => isInCart,
}
