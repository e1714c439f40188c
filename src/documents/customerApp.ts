/** What the companion app's service is asked; the settings say how it calls each. */
export type CompanionEndPoint =
  | 'getNickName'
  | 'isShopRunning'
  | 'suspendShop'
  | 'resumeShop'
  | 'hardResetData'
  | 'updateData'
  | 'getPaymentInfo'
  | 'getPaymentForOrder'
  | 'initPaymentSeller'
  | 'cancelPaymentSeller'
  | 'updatePdfInvoice'
  | 'addScannableSeller'
  | 'deleteScannableSeller'
  | 'getAllPurchaseOrders'
  | 'updatePurchaseOrderStatus'
  | 'setPurchaseOrderStatusAndReference'
  | 'getPurchaseOrderDetails'
  | 'clearPurchaseOrderStatusAndReference'
  | 'addCommentToPurchaseOrder'

/** All end with "/"; the others lie in the app's own folder in `ROOT`. */
export interface InvoiceFolders {
  ROOT: string
  'PENDING SYNC': string
  'NOT REGISTERED': string
  INFO: string
}
