import type { CartLine } from '@/documents/openSale'

/** By name, each with what it costs before discounts. */
export const linesOfBill = (cart: readonly CartLine[] = []): CartLine[] =>
  cart
    .map((line) => ({ ...line, discounted_total: line.price * line.quantity }))
    .sort((a, b) => a.name.localeCompare(b.name))
