import type { StoredDocument } from './storedDocument'

/** A counter order or home delivery that waits for its bill. The stored sale itself stays with the server. */
export interface OpenOrder extends StoredDocument {
  /** Of that sale. */
  sale_id: number
  customer_name: string
  totalItems: number
  /** Local time; lists show its last eight characters. */
  sale_time: string
  /** Lists are sorted by it. */
  name: string
}
