import type { CartLine, PrescriptionDetails, SaleState } from '@/documents/openSale'
import type { UniqueUnit } from '@/documents/stock'
import type { Sale, WalkInCustomer } from '@/documents/trade'
import { endpoint, endpointWithReply, restClient } from './restClient'

/** The whole sale after the change. A text in its place says why the server refused. */
export type SaleReply = SaleState | string

export type SaleId = number | string

export interface Add2CartParams {
  /** An item's id, "KIT 4", or for a deletion the number of the cart line. */
  item: SaleId
  /** The batch or variant. */
  stockKey?: string
  uniqueDetails?: UniqueUnit
}

export interface PaymentParams {
  payment_type: string
  /** For "Gift Card" the number of the card, whose amount stands in `customersLoyalityAmt`. */
  amount_tendered: number | string
  customersLoyalityAmt?: number | string
  ref_no?: string
}

/** Names the stored sale that a completion replaces. */
export interface EditFields {
  saleIdToEdit?: SaleId
  invoiceCheckpoint?: SaleId
  num?: number
  prefix?: string
}

export interface Completion extends EditFields {
  /** The time of the sale. */
  timeStamp?: string
  print_after_sale?: boolean
  wcInfo?: WalkInCustomer
  comment?: string
  /** Of an interstate sale. */
  state_name?: string
  shippingDetails?: { address: string; pin: string }
}

export interface CheckoutDetails extends Completion {
  saleDateTime: string | Date
  invoiceCustomerName: string
  invoiceCustomerNumber: string
  comment: string
  chequeNo: string
}

export interface QuickSaleParams extends Completion {
  payment_type: 'Cash'
  amount_tendered: number
  bQuickOrder: boolean
  chequeNo?: string
  table_no?: SaleId
  order_no?: SaleId
}

export interface SuspendedSaleRow {
  sale_id: SaleId
  sale_time: string
  /** "" without a customer. */
  customer_id: string
  customer: string
  employee: string
  /** Not every server tells. */
  total?: number
  /** The names of its lines. */
  goods?: string[]
}

export interface TakingsRow {
  sale_id: SaleId
  /** "2026-05-01 10:00:00" */
  sale_time: string
  customer_name: string
  amount_due: number
}

export interface Takings {
  manageData?: TakingsRow[]
  rowtotal?: unknown
  paysummary?: unknown
}

/** The header of a stored sale, as far as it can be edited. */
export interface EditedSale {
  sale_id: SaleId
  sale_time?: string | number | null
  invoice_number?: string
  customer_id?: string
  employee_id?: string
  comment?: string
  sale_date?: string | number
  submit?: string
}

/** The reports send them along with a sale. */
type EmptyPurchaseFields = Partial<Record<'recv_id' | 'date' | 'supplier_id', ''>>

export interface SaleEditData {
  employees: { emp_id: string; emp_name: string }[]
  my_info: EditedSale
  selected_customer?: unknown
}

/** One entry for each item and tax. */
export interface ItemTax {
  item_id: number
  name: string
  percent: number
  Amt: number
}

type StoredSaleReply = { data: SaleState & { taxesData?: ItemTax[] } }
type Message = { message: string }

const plain = restClient('text', {
  addCustomer2SaleApi: endpoint<{ customer_id?: string }, SaleReply>(
    'POST',
    'sales/addCustomer2SaleRestApi',
    { once: 'cart' },
  ),
  addEmployee2SaleRestApi: endpoint<{ employee_id: string }>('POST', 'sales/addEmployee2SaleRestApi', {
    once: 'cart',
  }),
  removeItemfromCartApi: endpoint<Add2CartParams, SaleReply>('POST', 'sales/removeitemRestApi', {
    once: 'cart',
  }),
  /** Of the open sale, by name. */
  getTaxesInfoApi: endpoint<void, Pick<SaleState, 'taxes'>>('GET', 'sales/getCartTaxes'),
  cancelSalesApi: endpoint<void, SaleReply>('POST', 'sales/cancel_saleRestApi', {
    once: 'cart',
    isInsisted: true,
  }),
  addPaymentApi: endpoint<PaymentParams, SaleReply>('POST', 'sales/add_paymentRestApi', { once: 'cart' }),
  /** With what was typed for the checkout. */
  suspendSalesApi: endpoint<Pick<Completion, 'comment' | 'wcInfo'> | void, SaleReply>(
    'PUT',
    'sales/suspendSaleRestApi',
    {
      once: 'cart',
      isInsisted: true,
    },
  ),
  setPrintAfterSaleApi: endpointWithReply<{ sales_print_after_sale: boolean }>(
    'POST',
    'sales/setPrintAfterSaleRestApi',
  ),
  setInvoiceNumberEnabledApi: endpointWithReply<{ sales_invoice_number_enabled: boolean }>(
    'POST',
    'sales/setInvoiceNumberEnabledRestApi',
  ),
  setInvoiceNumberApi: endpointWithReply<{ sales_invoice_number: string }>(
    'GET',
    'sales/setInvoiceNumberRestApi',
  ),
  addItem2CartApi: endpoint<Add2CartParams, SaleReply>('POST', 'sales/additemRestApi', { once: 'cart' }),
  saveDeliveryRetailApi: endpoint<{ customer_id: string }, SaleReply>(
    'POST',
    'sales/saveDeliveryRetailRestApi',
    { once: 'cart', isInsisted: true },
  ),
  saveOrder4PaymentcounterOrderApi: endpoint<{ customer_id: string }, SaleReply>(
    'GET',
    'sales/saveTwoTerminalOdersRestApi',
    { once: 'cart', isInsisted: true },
  ),
  completeSaleApi: endpoint<CheckoutDetails | object, SaleReply>('POST', 'sales/completeSaleRestApi', {
    once: 'cart',
  }),
  resetWholeSaleApi: endpointWithReply('GET', 'sales/deleteWholeSaleRestApi'),
  getTakingsApi: endpoint<void, Takings>('GET', 'sales/manageRestApi'),
  completeDeliverySaleApi: endpoint<CheckoutDetails & { sale_id: SaleId }, SaleReply>(
    'GET',
    'sales/completeDeliverySaleApiRestApi',
    { once: 'cart' },
  ),
  completeSale4CounterOrderApi: endpoint<CheckoutDetails & { sale_id: SaleId }, SaleReply>(
    'GET',
    'sales/completeSale4TwoTerminalRestApi',
    { once: 'cart' },
  ),
  /** `payment_id` is the payment type. */
  deletePayment4SalesApi: endpoint<{ payment_id: string }, SaleReply>('GET', 'sales/delete_paymentRestApi', {
    once: 'cart',
  }),
  getReceiptApi: endpoint<{ saleid: SaleId }, StoredSaleReply>('GET', 'sales/receiptRestApi'),
  printReceiptApi: endpoint<{ saleid: SaleId }, StoredSaleReply>('GET', 'sales/printReceiptApi'),
  getInvoiceApi: endpoint<{ saleid: SaleId }, StoredSaleReply>('GET', 'sales/invoiceRestApi'),
  allSuspendedSalesApi: endpoint<void, SuspendedSaleRow[]>('GET', 'sales/allSuspendedSalesRestApi'),
  unSuspendSalesApi: endpoint<{ suspended_sale_id: SaleId }, SaleReply>(
    'POST',
    'sales/unsuspendSaleRestApi',
    { once: 'cart' },
  ),
  unsuspendCounterOrderApi: endpoint<{ sale_id: SaleId }, { data?: SaleState }>(
    'GET',
    'sales/unsuspendOrders4TwoTerminalRestApi',
    { once: 'cart' },
  ),
  getSaleEditApi: endpoint<{ saleid: SaleId }, { data: SaleEditData }>('GET', 'sales/getEditRestApi'),
  saveEditSalesApi: endpoint<EditedSale & EmptyPurchaseFields, Message>('GET', 'sales/saveEditSalesRestApi'),
  deleteSalesApi: endpoint<EditedSale, Message>('GET', 'sales/deleteSaleRestApi'),
  onChangeSaleModeApi: endpoint<{ mode: string; stock_location?: string }, SaleReply>(
    'PUT',
    'sales/changeModeRestApi',
    { once: 'cart' },
  ),
  addPrescription2SalesApi: endpoint<{ prescriptionDetails: PrescriptionDetails }>(
    'POST',
    'sales/addPrescription2SalesApi',
    { once: 'cart' },
  ),
})

const outspoken = restClient('errorOrText', {
  getSalesApi: endpoint<void, SaleReply>('GET', 'sales/getSalesRestApi'),
  /** The one cart call that resolves with the whole reply. */
  saveItemEditApi: endpointWithReply<CartLine | CartLine[], SaleState>('POST', 'sales/editItemRestApi', {
    once: 'cart',
  }),
  DeleteItemFromCartApi: endpoint<Add2CartParams, SaleReply>('POST', 'sales/DeleteItemFromCartRestApi', {
    once: 'cart',
  }),
  /** As its receipt shows it. */
  getSaleDataByIdApi: endpoint<{ sale_id: SaleId }, SaleState>('GET', 'sales/getSaleByIdApi'),
  rePrintSale: endpoint<{ saleId: string }, SaleState>('GET', 'sales/printSaleRestApi'),
  /** Document ids, each under its position. */
  multipleReprint: endpoint<Record<number, string>, SaleState[]>('GET', 'sales/printMultipleSaleRestApi'),
  setGlobalDiscount: endpoint<{ value: number; bPercent: boolean }, SaleReply>(
    'POST',
    'sales/setGlobalDiscount',
    { once: 'cart' },
  ),
  setLocalTax: endpoint<{ bLocalTax: boolean }>('POST', 'sales/setLocalTax', { once: 'cart' }),
  completeReturn: endpoint<object>('POST', 'sales/completeReturn', { once: 'form', named: 'The return' }),
  quickSaleApi: endpoint<QuickSaleParams, SaleReply>('POST', 'sales/quickSaleRestApi', { once: 'cart' }),
  deleteSaleByIdApi: endpoint<{ sale_id: SaleId }>('DELETE', 'sales/deleteSale', { once: 'form' }),
  deletePurchaseByIdApi: endpoint<{ receivings_id: SaleId }>('DELETE', 'receivings/deletePurchase', {
    once: 'form',
  }),
  /** As the shop keeps it. */
  getSalesDocForUpdate: endpoint<{ sale_id: SaleId }, Sale>('GET', 'sales/getSaleDocByID'),
  initEditSale: endpoint<{ saleId: SaleId } & EditFields, SaleReply>('PUT', 'sales/initSalesEdit', {
    once: 'cart',
  }),
  /** A refusal may also come as a record with `error`. */
  rejectSaleByIdApi: endpoint<object, string | { error: unknown }>('PUT', 'sales/rejectSale', {
    once: 'form',
  }),
  deleteSuspendedSale: endpoint<{ suspended_sale_id: SaleId }>('DELETE', 'sales/deleteSuspendedSale', {
    once: 'form',
  }),
})

/** The sale that the server holds for this session, and the stored ones. */
export const salesServerApis = { ...plain, ...outspoken }
