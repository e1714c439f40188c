import type { Payment, WalkInCustomer } from './trade'
import type { Prices } from './item'
import type { TaxAmount } from './openSale'
import type { UniqueUnit } from './stock'

export interface PurchaseCartLine {
  line: number
  item_id: number
  name: string
  skuName: string
  unit: string
  /** Negative in mode "return". */
  quantity: number
  purchasePrice: number
  /** The purchase price, as invoices read it. */
  price: number
  receiving_quantity: number
  mrp: number
  sellingPrice: number
  batchId: string
  expiry?: string
  manufactureDate?: string
  discountId: number | ''
  /** Percent. */
  discount: number
  hasBatchNumber: boolean
  hasExpiryDate: boolean
  hasVariants: boolean
  is_serialized: boolean
  bOTG: boolean
  imeiCount: number
  uniqueDetails: UniqueUnit[]
  attributeInfo?: Record<string, number | string>
  itemTaxList: TaxAmount[]
  totalNoTaxNoDiscount: number
  /** While a discount is typed. */
  totalNoTaxWithDiscount?: number
  subTotal: number
  totalTaxPercent: number
  total: number
  totalNoGlobalDiscount: number
  /** False while a mandatory value is missing. */
  bReadyForCheckout: boolean

  // While the purchase is open; not every server tells these.
  /** Where a stored purchase has the goods; "" for new ones. */
  stockKey?: string
  /** The prices that somebody typed. */
  typed?: Partial<Prices>
}

/** A purchase as the server tells it: in progress, completed, and printed again. */
export interface PurchaseState {
  cart: PurchaseCartLine[]
  mode: 'receive' | 'return'

  // Only with a supplier
  supplier?: string | null
  supplier_id?: string
  supplier_isCreditAllowed?: boolean
  supplier_credit_limit?: number
  supplier_phone?: string
  supplier_email?: string
  supplierGSTIN?: string

  bLocalTax: boolean
  /** The supplier's state where it differs from the shop's. */
  state_name: string
  payments: Payment[]
  payment_options: Record<string, string>
  payments_total: number
  payments_cover_total: 0 | 1
  total: number
  amountDue: number
  totalNoGlobalDiscount: number
  totalNoTaxNoDiscount: number
  discount: {
    method: 'onTotal' | 'onTaxable'
    percent: number
    amount: number
    /** The percent was entered, not the amount. */
    bPercent: boolean
    value: number
  }
  taxes: Record<string, number>
  bReadyForCheckout: boolean
  /** Of an edit that is applied already. */
  warning?: string
  invoice_number?: string
  comment?: string
  checkNo?: string
  print_after_sale?: boolean
  receiving_time?: number | string
  wcInfo?: WalkInCustomer

  // Of a completed or stored purchase
  receiving_id?: number | string
  transaction_time?: string
  /** It no longer counts. */
  bRejected?: boolean
  employee?: string
  payment_type?: string
  invoiceNumber?: string
  amount_tendered?: number
}
