import type { OnOff } from './settingsDocument'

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

/** The section of the settings that connects a shop with the app its customers use. Most shops have none. */
export interface CustomerAppSettings {
  apiUrl3: string
  /** `notices` is where the service sends what happens at its side; without it nobody listens. */
  endPoints: Record<CompanionEndPoint, string> & { notices?: string }
  bFetchNickNameFromServer?: OnOff
  /** Customers may get their invoices in the app. */
  bEnableNuvikInvoices?: OnOff
  /** Milliseconds. */
  saleMappingTimeOut?: number
  /** The most that the notice list holds. */
  sseMaxCount?: number
  sNuvikInvoiceSyncPath?: InvoiceFolders
  /** Of the last reset or update that the service accepted. */
  lastUpdatedTime?: number
}

/** All end with "/"; the others lie in the app's own folder in `ROOT`. */
export interface InvoiceFolders {
  ROOT: string
  'PENDING SYNC': string
  'NOT REGISTERED': string
  INFO: string
}
