import type { StoredDocument } from './storedDocument'

type SpareFields = Record<`custom${1 | 2 | 3 | 4 | 5 | 6 | 7 | 8 | 9 | 10}`, number>

/** Ten numbers for the shop's own use; 0 where a card says nothing of them. */
export const spareNumbers = (card: Partial<SpareFields> = {}): SpareFields =>
  Object.fromEntries(
    Array.from({ length: 10 }, (_, index) => `custom${index + 1}` as keyof SpareFields).map((field) => [
      field,
      Number(card[field]) || 0,
    ]),
  ) as SpareFields

/** A card with money on it. The till takes it as "Gift Card". */
export interface LoyaltyCard extends StoredDocument, Partial<SpareFields> {
  customersLoyality_id: string
  /** The holder's customer key. */
  person_id: string
  customersLoyality_number: string
  /** An amount, as text. */
  value: string
  first_name?: string
  last_name?: string
  /** Of the last change, in milliseconds, as text. */
  record_time?: string
}

/** What a purchase between two amounts is worth. */
export interface PointBand {
  min: number
  max: number
  points?: number
}

/** One document for the whole shop. */
export interface LoyaltyRules extends StoredDocument {
  pointRuleArray?: PointBand[]
  /** What one point is worth in money, and from how many points on it is paid out. */
  redeemRule?: { value?: number; minPoints?: number }
  /** Points for each visit. */
  visitRule?: { points?: number }
  startDate?: number | string | Date
  endDate?: number | string | Date
}
