import type { LowStockRow } from '@/api/reportsServerApis'
import { itemDataSvc } from '@/items/itemDataSvc'
import { rootState } from '@/state/rootState'

/** An item that is to be ordered. */
export interface OrderEntry extends Omit<LowStockRow, 'quantity' | 'receiving_quantity'> {
  /** In stock, as the report told it. */
  quantity?: number
  /** To order, as it was typed. */
  receiving_quantity?: number | string
  checked?: boolean
}

declare module '@/state/rootState' {
  interface RootState {
    /** What is to be ordered: it lasts until the order is sent, or somebody else logs in. */
    OrderItems: OrderEntry[]
  }
}

rootState.OrderItems = []

/** Low items that are not wanted would come back with every screen. */
const removed = new Set<string>()

export const stockNow = ({ item_id, quantity }: OrderEntry): number =>
  (item_id === undefined ? undefined : itemDataSvc.getItemByItemId(item_id)?.quantity) ?? quantity ?? 0

const isZero = ({ receiving_quantity = 0 }: OrderEntry): boolean => Number(receiving_quantity) === 0

export const isOrdered = (entry: OrderEntry): boolean => !isZero(entry)

export const hasZeroQuantity = (entries: readonly OrderEntry[]): boolean => entries.some(isZero)

/** Names that are listed already are skipped. */
function add(entries: readonly OrderEntry[]): void {
  const listed = new Set(rootState.OrderItems.map(({ name }) => name))
  rootState.OrderItems.push(...entries.filter(({ name }) => !listed.has(name)))
}

export const orderList = {
  addLowStock: (rows: readonly LowStockRow[]): void => add(rows.filter(({ name }) => !removed.has(name))),

  addItem({ item_id, name }: { item_id: number; name: string }): void {
    removed.delete(name)
    add([{ item_id, name }])
  },

  remove(isUnwanted: (entry: OrderEntry) => boolean | undefined): void {
    rootState.OrderItems = rootState.OrderItems.filter((entry) => {
      if (isUnwanted(entry)) removed.add(entry.name)
      return !isUnwanted(entry)
    })
  },

  clear(): void {
    rootState.OrderItems = []
    removed.clear()
  },
}

/** In the order in which the items were listed; those without a quantity are left out. */
export function orderText(entries: readonly OrderEntry[]): string {
  const lines = entries
    .filter((entry) => !isZero(entry))
    .map(({ name, receiving_quantity }, index) => `\n${index + 1}) ${name}\t${receiving_quantity}`)
  return `Take Order of ${lines.join(',')}`
}
