import type { Batch } from '@/documents/item'

type SoldBatch = Pick<Batch, 'expiry' | 'quantity'>

const timeOf = ({ expiry }: SoldBatch): number => (expiry ? Date.parse(expiry) : Infinity)

/**
 * As they are to be sold: what expires first goes first, then what holds less than is wanted, then what has expired, and
 * what is empty last.
 */
export function inSellingOrder<B extends SoldBatch>(
  batches: readonly B[],
  isDayOver: (expiry: Batch['expiry']) => boolean,
  wanted = 0,
): B[] {
  const rankOf = ({ quantity, expiry }: SoldBatch): number => {
    if (isDayOver(expiry)) return quantity > 0 ? 2 : 4
    return quantity > 0 ? Number(quantity < wanted) : 3
  }
  return batches.toSorted(
    (a, b) => rankOf(a) - rankOf(b) || (timeOf(a) < timeOf(b) ? -1 : Number(timeOf(a) > timeOf(b))),
  )
}

/** The stock lines that hold something; all of them when everything is sold out. */
export function linesInStock(batches: Batch[]): Batch[] {
  const held = batches.filter(({ quantity }) => quantity > 0)
  return held.length ? held : batches
}
