import type { StoredDocument } from './storedDocument'

/** One piece with numbers of its own. Numbers are texts: zeros in front belong to them. */
export interface UniqueUnit {
  /** "" for none. */
  serialnumber: string
  imeiNumbers: string[]
}

/** What a stock line without a batch number is called. */
export const noBatch = 'XXXX-99-ZZ'

export interface StockedUnit {
  itemAvailable: boolean
  sold: boolean
  info: UniqueUnit
}

export interface StockLine {
  /** May be negative. */
  quantity: number
  /** Only where units have numbers of their own. */
  uniqueDetails?: Record<string, StockedUnit>
}

export interface Movement {
  trans_date: string
  /** Login name. */
  trans_user: string
  /** "POS …": sold through the till, or taken back. */
  trans_comment: string
  /** Negative for stock that goes out. */
  trans_inventory: number
  trans_batchId: string
  trans_skuName: string
  trans_stockKey: string
}

/** The live stock of one item, with its whole history. */
export interface Inventory extends StoredDocument {
  quantity: number
  info?: { reorderLevel?: number }
  /** By `stockKey`. */
  stock: Record<string, StockLine>
  transactions: Record<string, Movement>
}
