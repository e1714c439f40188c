import type { Inventory } from '@/documents/stock'

/** A line below zero is a counting fault of its own and hides nothing of the others. */
export const onShelf = (stock: Inventory['stock'] = {}): number =>
  Object.values(stock).reduce((sum, { quantity }) => sum + Math.max(quantity, 0), 0)

/** Without a reorder level, an item is low when nothing is left. */
export const isLow = (quantity?: number, reorderLevel?: number): boolean =>
  quantity !== undefined && Number(quantity) <= Number(reorderLevel || 0)
