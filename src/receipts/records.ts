import type { OnOff, SettingsDocument } from '@/documents/settingsDocument'

/** What the print pages are given, as far as they print it. */

/** Three switches are missing from a new shop's settings. */
export type InvoiceSettings = Omit<SettingsDocument['invoiceSettings'], 'bodyWidthPerc'> & {
  bodyWidthPerc: number | string
  showDoctor?: OnOff
  showBatchId?: OnOff
  showExpiryDate?: OnOff
}

export type TemplateSettings = Omit<SettingsDocument, 'invoiceSettings' | 'ownersInfo'> & {
  invoiceSettings: InvoiceSettings
  ownersInfo: Omit<SettingsDocument['ownersInfo'], 'emailPassword'> & { state?: string }
  appType?: string
  isFuelReceipt?: boolean
}

export interface Tax {
  name: string
  percent: number
  Amt: number
}

export interface Payment {
  payment_type: string
  payment_amount: number
}

export interface SaleLine {
  line: number
  name: string
  skuName?: string
  unit?: string
  price: number
  quantity: number
  /** Percent, without the line's share of a discount on the whole bill. */
  discount: number
  /** Price times quantity. */
  total: number
  taxes: Tax[]
  mrp?: number
  expiry?: string
  serialnumber?: string
  imeiNumbers?: string[]
  // Servers may add these.
  item_number?: string
  hsn?: string
  batchId?: string
  warranty?: string
}

export interface Sale {
  cart: SaleLine[]
  payments: Payment[]
  mode?: string
  sale_id?: string
  invoice_number?: string
  transaction_time?: string
  employee?: string
  tableNo?: string | number
  order_no?: string | number
  customer?: string
  phone_number?: string
  customerGSTIN?: string
  wcInfo?: { name?: string; phone_number?: string }
  shippingDetails?: { address?: string; pin?: string }
  state_name?: string
  prescriptionDetails?: { patientName?: string; doctor?: string }
  comments?: string
  /** Before taxes, charges and discounts. */
  noTaxNoDiscountNoCharges?: number
  /** Without taxes; charges included. */
  subtotal: number
  discount: number
  discounted_subtotal: number
  globalDiscountInfo?: { percent: number; amt: number }
  taxes: Record<string, number>
  total: number
  amount_change?: number
  cur_customersLoyality_value?: number
  print_after_sale?: OnOff
}

export interface PurchaseLine {
  line: number
  name: string
  skuName?: string
  unit?: string
  quantity: number
  purchasePrice: number
  mrp?: number
  batchId?: string
  expiry?: string
  discount: number
  itemTaxList: Tax[]
  subTotal: number
  total: number
}

export interface Purchase {
  cart: PurchaseLine[]
  payments: Payment[]
  mode?: string
  receiving_id?: string | number
  invoice_number?: string
  transaction_time?: string
  employee?: string
  supplier?: string | null
  supplierGSTIN?: string
  supplier_phone?: string
  supplier_email?: string
  state_name?: string
  comment?: string
  taxes: Record<string, number>
  total: number
  amountDue?: number
  print_after_sale?: OnOff
}

interface Person {
  first_name: string
  last_name?: string
}

export interface CreditPayment {
  paymentId?: string | number
  customer?: Person
  supplier?: Person
  employee?: string
  comment?: string
  /** Owed before this payment. */
  balanceCredit: number
  paidAmount: number
  currentCreditAmt: number
  /** Payment type → amount. */
  payments: Record<string, number>
  print_after_sale?: OnOff
}

/** Lines of a kitchen ticket count in `quantity_purchased`, those of a finished sale in `quantity`. */
export interface KotLine {
  name: string
  skuName?: string
  quantity_purchased?: number
  quantity?: number
}

export interface KotPrintInfo {
  kotInfo: { kot_items: KotLine[] }
  user?: string
  tableNo?: string | number
  order_no?: string | number
}

export type OrderBill = Pick<Sale, 'cart' | 'total' | 'tableNo' | 'order_no' | 'employee'>

export interface ProductionPlan {
  bomListReceiptData: { name: string; bomQuantity: number; bomUnitName?: string }[]
  /** A stored plan says `bomQuantity`, one that is being worked on `orderQuantity`. */
  ingListReceiptData: { name: string; bomQuantity?: number; orderQuantity?: number; ingUnitName?: string }[]
  ppModalData: { name?: string | null; ppTimeStamp?: number; status?: string | null }
}

export type BarcodeSettings = SettingsDocument['barcode'] & {
  barcodeType?: string
  paperWidth?: number | string
  bLimitCopyHandling?: OnOff
  /** Labels for each window. */
  nLimitCopy?: number | string
  designs?: { data: { key: string; label: string }[] }[]
  currentDesign?: number | string
}

/** The texts of one label by the names that the label designs use. */
export type Label = Record<string, unknown> & { barcode: string }

export interface LabelRequest {
  /** One entry for each label to print. */
  item: Label[]
  /** Places of the first sheet that are used up already. */
  offset?: number | string
  bulkBarcode?: boolean
  preview?: boolean
  print?: boolean
}
