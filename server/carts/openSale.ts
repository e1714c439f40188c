import type { CartLine, PrescriptionDetails, SaleState } from '@/documents/openSale'
import type { StoredDocument } from '@/documents/storedDocument'
import type { Payment, Sale, StoredSaleLine, WalkInCustomer } from '@/documents/trade'
import type { Seller } from '../books/books'

/** A line as it will be stored, with what the till shows of it besides. */
export type OpenLine = StoredSaleLine &
  Pick<
    CartLine,
    | 'skuName'
    | 'mrp'
    | 'expiry'
    | 'item_number'
    | 'hsn'
    | 'batchId'
    | 'imeiCount'
    | 'is_serialized'
    | 'isPrescriptionMandatory'
    | 'bOTG'
    | 'purchaseTax'
    | 'otg_price'
  >

/** What the server keeps of a sale in progress; the state that tills get is worked out from it. */
export interface OpenSale {
  lines: OpenLine[]
  payments: Payment[]
  /** "" for a walk-in customer. */
  customer_id: string
  employee: Seller
  /** Percent off the whole bill. */
  spotDiscount: number
  /** What is taken off the whole bill, where it was given as an amount: that stays when lines change. */
  spotAmount?: number
  bLocalTax: boolean
  mode: SaleState['mode']
  /** Undefined until somebody chose. */
  printAfterSale?: boolean
  sales_invoice_number_enabled: boolean
  invoice_number?: string
  prescriptionDetails?: PrescriptionDetails
  wcInfo?: WalkInCustomer
  comment?: string
  cheQueNo?: string
  shippingDetails?: SaleState['shippingDetails']
  state_name?: string
  /** The stored sale that this one replaces, as it was loaded. */
  edited?: Sale
  /** The open order that is being billed. */
  order?: LoadedOrder
  /** What was loaded of a table: all tickets of its bill, or the one that is being changed. */
  tickets?: LoadedTickets
}

export interface LoadedOrder {
  /** Of the document that keeps it. */
  _id: string
  /** How often it had been changed. */
  edits: number
}

export interface LoadedTickets {
  table_no: number
  order_no: number
  isBill: boolean
  /** Whom the order was for, as far as this sale knows. */
  customer_id: string
  /** The documents that keep them, and how often each had been changed. */
  versions: Record<string, number>
}

export const newSale = ({ name, displayName }: Seller): OpenSale => ({
  lines: [],
  payments: [],
  customer_id: '',
  employee: { name, displayName },
  spotDiscount: 0,
  bLocalTax: true,
  mode: 'sale',
  sales_invoice_number_enabled: false,
})

/** A parked sale. Orders that wait for their bill are of the same type, with another `status`. */
export interface SuspendedSale extends StoredDocument {
  sale_id: number
  status: string
  sales_items: OpenLine[]
  /** How often it was changed; payments change nothing of it. */
  edits?: number
  sales_info: Omit<OpenSale, 'lines'> & { customer: string; sale_time: number }
}
