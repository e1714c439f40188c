import { endpoint, restClient } from './restClient'

/** One item as a flat row; all rows have the same fields in the same order. */
export type ItemRow = Record<string, unknown>

export const itemsServerApis = restClient('text', {
  exportItems: endpoint<void, { items: ItemRow[] }>('PUT', 'items/export'),
  /** The header line of an item import. */
  exportItemsTemplate: endpoint<void, string>('GET', 'items/excel'),
})
