import type { PercentEntry, Payment, PrescriptionDetails, WalkInCustomer, ServiceLine } from './trade'
import type { UniqueUnit } from './stock'

export type { PrescriptionDetails }

export interface TaxAmount extends PercentEntry {
  Amt: number
}

/** One line of a sale in progress. It names the stock line that it is sold from. */
export interface CartLine extends UniqueUnit, Omit<ServiceLine, 'ItemType'> {
  /** 1, 2, 3 … without gaps. */
  line: number
  item_id: number
  name: string
  skuName: string
  unit: string
  description: string
  /** Of one unit, with tax where the item's price includes it; 0 while it must still be asked for. */
  price: number
  /** Not every server says it. */
  bSPTaxInclusive?: boolean
  /** Negative in a return sale. */
  quantity: number
  /** Percent. */
  discount: number
  /** Price times quantity. */
  total: number
  discounted_price: number
  discounted_total: number
  stockKey: string
  imeiCount: number
  is_serialized: boolean
  isPrescriptionMandatory: boolean
  bOTG: boolean
  /** Unit cost without tax. */
  purchasePrice: number
  purchaseTax: number
  mrp: number
  expiry?: string
  // For the columns of invoices; "" where the goods have none
  item_number?: string
  hsn?: string
  batchId?: string
  amt4loyalty: number
  otg_price?: number
  itemTaxList: PercentEntry[]
  taxes: TaxAmount[]
}

/**
 * A sale as the server tells it: while it is open, when it is completed, and when it is printed again. Money has at
 * most two decimals.
 */
export interface SaleState {
  cart: CartLine[]
  payments: Payment[]
  /** Payment type to label. */
  payment_options: Record<string, string>
  payments_total: number
  payments_cover_total: 0 | 1
  /** Negative when overpaid. */
  amount_due: number
  amount_change?: number
  total: number
  subtotal: number
  discount: number
  discounted_subtotal: number
  tax_exclusive_subtotal: number
  totalTax: number
  taxes: Record<string, number>
  noTaxNoDiscountNoCharges: number
  totalNoSpotDiscount: number
  /** Stored sales name their kind of discount: the shop may have another one by now. */
  globalDiscountInfo: { percent: number; amt: number; discountMethod?: string; bPercent?: boolean }

  // Only with a registered customer
  customer?: string
  customer_id?: string
  phone_number?: string
  customerGSTIN?: string
  customer_isCreditAllowed?: boolean
  customer_credit_limit?: number

  bLocalTax: boolean
  /** Its presence makes a sale interstate. */
  shippingDetails?: { address: string; pin: string }
  state_name?: string
  mode: 'sale' | 'return'
  print_after_sale: boolean
  sales_invoice_number_enabled: boolean
  prescriptionDetails?: PrescriptionDetails
  /** False while an item needs a prescription that is missing. */
  bReadyForCheckout: boolean
  /** Only in the reply to what lowered the stock. */
  warning?: string | false
  wcInfo?: WalkInCustomer
  cheQueNo?: string
  comment?: string
  employee?: string

  // Of a completed or stored sale
  /** "POS 12" */
  sale_id?: string
  sale_time?: string
  transaction_time?: string
  invoice_number?: string
  invoice?: boolean
  receipt_title?: string
  /** It no longer counts. */
  bRejected?: boolean
  comments?: string
  barcode?: string
  tableNo?: number
  order_no?: number
  company_name?: string
  company_address?: string
  company_phone?: string
  cur_customersLoyality_value?: number
}
