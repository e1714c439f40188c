import type { CartLine, SaleState } from '@/documents/openSale'
import type { PurchaseCartLine, PurchaseState } from '@/documents/openPurchase'
import type { Person } from '@/documents/person'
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

/** Lines and sales as they are printed: old ones may lack what newer ones carry. */
export type PrintedSaleLine = Pick<
  CartLine,
  'line' | 'name' | 'price' | 'quantity' | 'discount' | 'total' | 'taxes'
> &
  Partial<CartLine> & {
    // Servers may add it.
    warranty?: string
  }

/** What is kept of the value of goods that come back. */
interface ReturnCharge {
  returnCharge?: number
}

export type PrintedSale = Pick<
  SaleState,
  'payments' | 'subtotal' | 'discount' | 'discounted_subtotal' | 'taxes' | 'total'
> &
  Partial<Omit<SaleState, 'cart'>> & { cart: PrintedSaleLine[] } & ReturnCharge

export type PrintedPurchaseLine = Pick<
  PurchaseCartLine,
  'line' | 'name' | 'quantity' | 'purchasePrice' | 'discount' | 'itemTaxList' | 'subTotal' | 'total'
> &
  Partial<PurchaseCartLine>

export type PrintedPurchase = Pick<PurchaseState, 'payments' | 'taxes' | 'total'> &
  Partial<Omit<PurchaseState, 'cart'>> & { cart: PrintedPurchaseLine[] } & ReturnCharge

export interface PrintedCreditPayment {
  paymentId?: string | number
  transaction_time?: string
  customerId?: string
  supplierId?: string
  customer?: Partial<Person>
  supplier?: Partial<Person>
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
  item_id?: number
  name: string
  skuName?: string
  quantity_purchased?: number
  quantity?: number
}

/** Tills fill it for their own sales; for tables and order counters the server does, and pushes `printKotReceipt`. */
export interface KotPrintInfo {
  kotInfo: { kot_items: KotLine[] }
  user?: string
  tableNo?: string | number
  order_no?: string | number
  /** Of a changed ticket: when it was sent first. The kitchen has dishes of it already. */
  kotSaleTime?: string
}

/** Names every field, if only to say that there is none: so a misspelt one is missed. */
type Whole<Paper> = { [Field in keyof Required<Paper>]: Paper[Field] }

/** What the server has its own machine print, by the names under which it asks. */
export interface PrintJobs {
  printSalesReceipt: SaleState
  printPurchaseReceipt: PurchaseState
  printCreditReceipt: Whole<PrintedCreditPayment>
  printKotReceipt: Whole<KotPrintInfo>
}

export type OrderBill = Pick<PrintedSale, 'cart' | 'total' | 'tableNo' | 'order_no' | 'employee'> &
  Partial<PrintedSale>

export interface PrintedPlan {
  bomListReceiptData: { name: string; bomQuantity: number; bomUnitName?: string }[]
  /** A stored plan says `bomQuantity`, one that is being worked on `orderQuantity`. */
  ingListReceiptData: { name: string; bomQuantity?: number; orderQuantity?: number; ingUnitName?: string }[]
  ppModalData: { name?: string | null; ppTimeStamp?: number; status?: string | null }
}

export type BarcodeSettings = SettingsDocument['barcode'] & {
  /** Labels are printed. */
  enable?: OnOff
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
