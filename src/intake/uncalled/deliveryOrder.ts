import type { Batch, ItemInfo } from '@/documents/item'
import type { Profile, Rate, Slab } from '@/documents/masters'
import type { Customer } from '@/documents/person'
import type { SettingsDocument } from '@/documents/settingsDocument'
import type { UniqueUnit } from '@/documents/stock'
import type { StoredDocument } from '@/documents/storedDocument'
import type { Payment, PercentEntry, SpotDiscount } from '@/documents/trade'

type FromItem = Pick<
  ItemInfo,
  | ('name' | 'hsn' | 'ItemType' | 'baseUnitId' | 'description' | 'bSPTaxInclusive' | 'bPPTaxInclusive')
  | ('hasBatchNumber' | 'bOTG' | 'hasExpiryDate' | 'is_serialized' | 'imeiCount')
>
type FromStock = Pick<
  Batch,
  'stockKey' | 'batchId' | 'unitsInfo' | 'attributeInfo' | 'skuName' | 'expiry' | 'mrp' | 'sellingPrice'
>

/** A line of a sale that is put together on the device. */
export interface SaleItem extends FromItem, FromStock, UniqueUnit {
  item_id: number
  /** Given once: a line that goes leaves a gap. */
  line: number
  quantity_purchased: number
  unitId: number
  unit: string
  /** Of one `unitId`. */
  purchasePrice: number
  discount_percent: number
  /** The line's share of a discount on the whole sale. */
  gDiscountPercent: number
  stock_name: string
  item_location: number
  origTaxesList: Rate[]
  purchaseTaxes: Rate[]
  slab?: Slab
  purchaseSlab?: Slab
  itemTaxList: PercentEntry[]
  chargesList: PercentEntry[]
  chargesTaxList: PercentEntry[]
}

export interface SaleDoc {
  sales_info: {
    /** The price profile. */
    pProfileId?: number | string
    /** Epoch milliseconds, as text. */
    sale_time: string
    customer_id?: string
    /** Login name. */
    employee_id: string
    comment: string
    round_off_method: string
    globalDiscountInfo: SpotDiscount
  }
  ui: {
    print_after_sale: boolean
    allSerialnumbers: string[]
    allIMEINumbers: string[]
    /** The highest line number given so far. */
    maxLine: number
  }
  fullInfo: {
    employeeFullName: string
    profile?: Profile
    customer?: Customer
    applicationSettings: SettingsDocument
  }
  payments: Payment[]
  sale_items: SaleItem[]
  bSuccess: boolean
  message: string
  sale_id: number
}

/** A delivery that carries its whole sale: "hd_" and its key. */
export interface HomeDeliveryOrder extends StoredDocument {
  /** Empty when it is new. */
  orderStatus: '' | 'completed'
  saleDoc: SaleDoc
}
