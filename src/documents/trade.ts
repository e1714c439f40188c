import type { StoredDocument } from './storedDocument'
import type { UniqueUnit } from './stock'

/** A tax or a charge of a line. */
export interface PercentEntry {
  name: string
  percent: number
}

export interface Payment {
  payment_type: string
  payment_amount: number
  ref_no?: string
  /** The gift card, whose number in `ref_no` may change. */
  card_id?: string
  /** Of a later payment of an open bill: when, and the number of the credit payment. */
  date?: string
  payment_sale_id?: number
  payment_receiving_id?: number
}

/** Payment types that leave a bill open. */
export const saleOnCredit = 'Sale on credit'
export const purchaseOnCredit = 'Purchase On Credit'

export interface WalkInCustomer {
  name: string
  phone_number: string
}

export interface PrescriptionDetails {
  doctor?: string
  clinicName?: string
  patientName?: string
  PNumber?: string
  PDate?: string
}

export interface SpotDiscount {
  percent: number
  amt: number
  discountMethod: string
  /** False for one that was given as an amount. */
  bPercent?: boolean
}

/** Sums that every finished document keeps. */
interface Sums {
  quantity: number
  cost: number
  /** After discounts, without tax. */
  subtotal: number
  profit: number
  total: number
  /** Amount by name of the tax, their sum under "Total". */
  taxes: Record<string, number>
  /** By GST rate. */
  taxDetailed: Record<string, { taxable: number; total: number; taxes: Record<string, number> }>
}

interface Header extends Sums {
  invoicePrefix: string
  /** Login name. */
  employee_id: string
  employee: string
  GSTIN: string
  comment: string
  interState: boolean
  state_name: string
  round_off_method: string
}

export interface SaleHeader extends Header {
  /** "" for a walk-in customer. */
  customer_id: string
  customer: string
  wcInfo: WalkInCustomer
  globalDiscountInfo: SpotDiscount
  discount: number
}

/** When a service is given, and by whom. */
export interface AppointmentData {
  /** Date-times. */
  start: string
  end: string
  /** Login names. */
  employees: string[]
  title?: string
  status?: string
}

/** What the line of a sale has besides when its goods are a service with an appointment. */
export interface ServiceLine {
  ItemType?: 'Service'
  appointmentData?: AppointmentData
  /** Percent of the line's value, shared by those who serve. */
  employeeCommission?: number
}

export interface StoredSaleLine extends UniqueUnit, ServiceLine {
  line: number
  item_id: number
  name: string
  description: string
  unit: string
  stockKey: string
  quantity_purchased: number
  sellingPrice: number
  bSPTaxInclusive: boolean
  /** Unit cost without tax. */
  purchasePrice: number
  itemTaxList: PercentEntry[]
  chargesList: PercentEntry[]
  chargesTaxList: PercentEntry[]
  discount_percent: number
  /** The line's share of the spot discount. */
  gDiscountPercent: number
}

interface Trade extends StoredDocument {
  bRejected: boolean
  payments: Payment[]
}

export interface Sale extends Trade {
  sale_id: number
  status: string
  bReturned: boolean
  /** Ids of its returns. */
  mods: number[]
  sales_info: SaleHeader & {
    sale_id: number
    type: 1
    sale_time: number
    num: number
    invoiceCheckpoint: number
    checkNo: string
    bHomeDelivery: boolean
    deliveryCharge: number
    /** Credit that is still open. Returns do not lower it. */
    pending_amount: number
    /** Where the guests sat, and which of the table's orders it was. */
    tableNo?: number
    order_no?: number
    /** What the shop wrote on the bill in place of its number. */
    invoice_number?: string
    prescriptionDetails?: PrescriptionDetails
    /** Where the goods went, when that is in another state. */
    shippingDetails?: { address: string; pin: string }
  }
  sale_items: StoredSaleLine[]
}

interface ReturnHeader {
  id: number
  parentId: number
  type: 2
  time: number
  creditAmt: number
  /** What was kept of the goods' worth: it is not in the total. */
  returnCharge?: number
}

/** Amounts and quantities are positive. */
export interface SaleReturn extends Trade {
  id: number
  status: string
  info: SaleHeader & ReturnHeader
  items: StoredSaleLine[]
}

/** A discount on a whole purchase. */
export interface PurchaseDiscount {
  method: 'onTaxable' | 'onTotal'
  percent: number
  amount: number
  /** False for one that was given as an amount. */
  bPercent?: boolean
}

export interface PurchaseHeader extends Header {
  supplier_id: string
  supplier: string
  /** All payments as one text. */
  payment_type: string
  discount?: PurchaseDiscount
  percent: number
}

export interface StoredPurchaseLine {
  line: number
  item_id: number
  name: string
  unit: string
  stockKey: string
  quantity_purchased: number
  purchasePrice: number
  bPPTaxInclusive: boolean
  discount: number
  itemTaxList: PercentEntry[]
  sellingPrice: number
  /** Selling units in a purchase unit, on the day of the purchase. Older purchases don't tell it. */
  conversionFactor?: number
  /** The master that `discount` came from. */
  discountId?: number | ''
  uniqueDetails?: UniqueUnit[]
}

/** Its first key names the supplier. */
type SupplierStatus = { suppliers?: Record<string, object> }

export interface Purchase extends Trade {
  receiving_id: number
  status: SupplierStatus
  bReturned: boolean
  mods: number[]
  receivings_info: PurchaseHeader & {
    receiving_time: number
    num: number
    invoiceCheckpoint: number
    /** Of the supplier's bill. */
    invoice_number: string
    checkNo?: string
    pending_amount: number
  }
  receiving_items: StoredPurchaseLine[]
}

export interface PurchaseReturn extends Trade {
  id: number
  status: SupplierStatus
  info: PurchaseHeader & ReturnHeader
  items: StoredPurchaseLine[]
}
