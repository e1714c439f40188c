import type { PurchaseCartLine, PurchaseState } from '@/documents/openPurchase'
import type { ItemType } from '@/documents/item'
import type { Payment, Purchase, StoredPurchaseLine } from '@/documents/trade'
import type { TypedPrices } from '../books/purchasedPrices'
import type { Shop } from '../data'
import type { Doc } from '../storage/store'

/** A line as it will be stored, with what its stock line needs and the purchase screens show. */
export type OpenPurchaseLine = StoredPurchaseLine &
  Pick<
    PurchaseCartLine,
    | 'skuName'
    | 'attributeInfo'
    | 'mrp'
    | 'batchId'
    | 'expiry'
    | 'manufactureDate'
    | 'discountId'
    | 'hasBatchNumber'
    | 'hasExpiryDate'
    | 'hasVariants'
    | 'is_serialized'
    | 'bOTG'
    | 'imeiCount'
  > & {
    ItemType: ItemType
    /** Prices that somebody typed here: the others are what they were when the line was added. */
    typed?: TypedPrices
    /** Somebody said that it costs nothing. */
    isFree?: boolean
  }

/** What the server keeps of an employee's purchase in progress. */
export interface OpenPurchase {
  lines: OpenPurchaseLine[]
  payments: Payment[]
  mode: PurchaseState['mode']
  /** "" for none. */
  supplier_id: string
  bLocalTax: boolean
  discount: Pick<PurchaseState['discount'], 'method' | 'percent' | 'bPercent' | 'value'>
  invoice_number?: string
  comment?: string
  checkNo?: string
  print_after_sale?: boolean
  /** The stored purchase that this one replaces, as it was loaded. */
  edited?: Purchase
}

export const newPurchase = (): OpenPurchase => ({
  lines: [],
  payments: [],
  mode: 'receive',
  supplier_id: '',
  bLocalTax: true,
  discount: { method: 'onTotal', percent: 0, bPercent: true, value: 0 },
})

interface KeptPurchase extends Doc {
  purchase: OpenPurchase
}

/** It belongs to the employee, not to a session, and outlives both client and server. */
const idOf = (login: string) => `purchase_${login}`

export const readPurchase = async ({ carts }: Shop, login: string): Promise<OpenPurchase> =>
  (await carts.get<KeptPurchase>(idOf(login)))?.purchase ?? newPurchase()

export const keepPurchase = ({ carts }: Shop, login: string, purchase: OpenPurchase): void =>
  carts.save<[KeptPurchase]>({ _id: idOf(login), purchase })

export const dropPurchase = ({ carts }: Shop, login: string): void => carts.remove(idOf(login))
