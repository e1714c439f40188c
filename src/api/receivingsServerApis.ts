import type { PurchaseCartLine, PurchaseState } from '@/documents/openPurchase'
import type { UniqueUnit } from '@/documents/stock'
import { endpoint, endpointWithReply, restClient } from './restClient'

/** The whole purchase after the change. A text in its place says why the server refused. */
export type PurchaseReply = PurchaseState | string

/** `item` is an item's id, or a text that is looked up as barcode number and item code. */
export interface AddPurchaseParams extends Partial<Omit<PurchaseCartLine, 'uniqueDetails'>> {
  item: number | string
  uniqueDetails?: UniqueUnit[]
}

/** Dates are dates while they are edited. */
export type EditedPurchaseLine = Omit<PurchaseCartLine, 'expiry' | 'manufactureDate'> & {
  expiry?: Date | string
  manufactureDate?: Date | string
}

export interface PurchasePayment {
  payment_type: string
  amount_tendered: number | ''
  ref_no?: string
  // Typed in the same form, and kept with the purchase
  comment?: string
  checkNo?: string
  invoiceNumber?: string
}

export interface CheckoutOfPurchase {
  comment: string
  /** Of the supplier's bill. */
  invoice_number: string
  checkNo: string
  /** The time of the purchase, twice. */
  purchaseDateTime: string
  timeStamp: string
  print_after_sale: boolean
  bLocalTax: boolean
  /** Names the stored purchase that this one replaces. */
  purchaseIdToEdit?: number | string
}

const plain = restClient('text', {
  addPaymentApi: endpoint<PurchasePayment, PurchaseReply>('POST', 'receivings/add_paymentRestApi', {
    once: 'cart',
  }),
  /** `payment_id` is the payment type. */
  deletePayment4ReceivingsApi: endpoint<{ payment_id: string }, PurchaseReply>(
    'GET',
    'receivings/delete_paymentRestApi',
    { once: 'cart' },
  ),
})

const outspoken = restClient('errorOrText', {
  onChangeReceivingsModeApi: endpoint<{ mode: string }, PurchaseReply>(
    'PUT',
    'receivings/changeModeRestApi',
    { once: 'cart' },
  ),
  getReceivingsApi: endpoint<void, PurchaseReply>('GET', 'receivings/getReceivingsRestApi'),
  addItem2ReceivingsCartApi: endpoint<AddPurchaseParams, PurchaseReply>(
    'PUT',
    'receivings/additem2ReceivingsRestApi',
    { once: 'cart' },
  ),
  /** With `warning` the edit is applied already. */
  saveRecvItemEditApi: endpoint<EditedPurchaseLine, PurchaseReply>('PUT', 'receivings/editRecvItemRestApi', {
    once: 'cart',
  }),
  /** `item` is the number of the cart line. */
  DeleteItemFromRecCartApi: endpoint<{ item: number }, PurchaseReply>(
    'POST',
    'receivings/DeleteItemFromCartRestApi',
    { once: 'cart' },
  ),
  cancelReceivingsApi: endpoint<void, PurchaseReply>('POST', 'receivings/cancelReceivingsRestApi', {
    once: 'cart',
  }),
  removeItemfromReceivingsCartApi: endpoint<AddPurchaseParams, PurchaseReply>(
    'PUT',
    'receivings/removeItemfromReceivingsRestApi',
    { once: 'cart' },
  ),
  completeReceiveApi: endpoint<CheckoutOfPurchase, PurchaseReply>(
    'PUT',
    'receivings/completeReceiveRestApi',
    { once: 'cart' },
  ),
  // For screens that set these before the checkout, which brings them anyway.
  setPrintAfterRecvApi: endpointWithReply<{ print_after_sale: boolean }, PurchaseState>(
    'GET',
    'receivings/set_print_after_saleRestApi',
  ),
  set_invoice_number_enabled4Recevings: endpointWithReply<
    { sales_invoice_number_enabled: boolean },
    PurchaseState
  >('GET', 'receivings/set_invoice_number_enabledRestApi'),
  setInvoiceNumber4Recevings: endpointWithReply<{ recevings_invoice_number: string }, PurchaseState>(
    'GET',
    'receivings/setInvoiceNumber4RecevingsRestApi',
  ),
  completeReturn: endpoint<object>('POST', 'receivings/completeReturn', {
    once: 'form',
    named: 'The return',
  }),
  /** By document id. */
  /** With `print_after_sale` it also comes out of the printer of the server's machine. */
  rePrintPurchase: endpoint<{ purchaseId: string; print_after_sale?: true }, PurchaseState>(
    'GET',
    'receivings/printPurchase',
  ),
  initEditPurchase: endpoint<{ receivingId: number | string }, PurchaseReply>(
    'PUT',
    'receivings/initEditPurchase',
    { once: 'cart' },
  ),
  /** A refusal may also come as a record with `error`. */
  rejectPurchaseByIdApi: endpoint<object, string | { error: unknown }>('PUT', 'receivings/rejectPurchase', {
    once: 'form',
  }),
  setGlobalDiscount: endpoint<{ params: Partial<PurchaseState['discount']> }, PurchaseReply>(
    'POST',
    'receivings/setGlobalDiscount',
    { once: 'cart' },
  ),
  setLocalTax: endpoint<{ params: { bLocalTax: boolean } }, PurchaseReply>('POST', 'receivings/setLocalTax', {
    once: 'cart',
  }),
})

/** The purchase that the server holds for this employee, and the stored ones. */
export const receivingsServerApis = { ...plain, ...outspoken }
