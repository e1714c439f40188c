import type { Batch } from '@/documents/item'
import { isDayOver } from '@/frame/writing/shopDates'

export const isExpired = ({ expiry }: Pick<Batch, 'expiry'>): boolean => isDayOver(expiry)

type SoldBatch = Pick<Batch, 'expiry' | 'quantity'>

const rankOf = (batch: SoldBatch): number => {
  if (batch.quantity <= 0) return 2
  return isExpired(batch) ? 1 : 0
}
const timeOf = ({ expiry }: SoldBatch): number => (expiry ? Date.parse(expiry) : Infinity)

/** As they are to be sold: what expires first goes first, then what has expired, and what is empty last. */
export const inSellingOrder = <B extends SoldBatch>(batches: readonly B[]): B[] =>
  batches.toSorted(
    (a, b) => rankOf(a) - rankOf(b) || (timeOf(a) < timeOf(b) ? -1 : Number(timeOf(a) > timeOf(b))),
  )
