import type { Batch, BillOfMaterials, Item, ItemInfo, ProductionPlan, UnitsInfo } from '@/documents/item'
import type { UniqueUnit } from '@/documents/stock'
import { withoutNoise } from '@/sharedRules/roundOff'
import { endpoint, restClient } from './restClient'

/** One item as a flat row; all rows have the same fields in the same order. */
export type ItemRow = Record<string, unknown>

/** What a new item has in stock: one line, or one for each variant. */
export type OpeningStock = Pick<
  Batch,
  'batchId' | 'quantity' | 'purchasePrice' | 'sellingPrice' | 'mrp' | 'discountId'
> & {
  expiry: string | null
  manufactureDate?: string
  skuName?: string
  attributeInfo?: Batch['attributeInfo']
  uniqueDetails?: UniqueUnit[]
}

export type NewItem = Partial<ItemInfo> & { initialStock: OpeningStock[] }

/** `expiry` and `batch` tell of the one stock line of an item without batch numbers. */
export type ChangedItem = Partial<ItemInfo> & {
  item_id: number
  isUpdate: true
  stockKey?: string
  expiry?: string | null
  batch?: { manufactureDate: string | null }
}

export interface SavedItem {
  success: string
  item_id: number
  /** Nothing was written: the item of this id has the same name and barcode. */
  itemExists?: true
}

export interface StockChange {
  item_id: number
  stockKey?: string
  batchId: string
  /** Negative to take off; without it nothing changes. */
  newQuantity?: number
  comment: string
  /** Added, or taken off. */
  uniqueDetails?: UniqueUnit[]
  skuName?: string
}

export interface StockEntryLine {
  item_id: number
  stockKey: string
  batchId: string
  item_location?: Batch['item_location']
  skuName?: string
  baseUnitId: number
  unitId: number
  unitsInfo?: UnitsInfo
  quantity: number
}

export interface StockEntry {
  _id: null
  timeStamp: null
  employee_id: string
  /** True for wastage, false for stock that comes back. */
  bDecrement: boolean | null
  items: StockEntryLine[]
}

/** `null` takes the discount away. */
export type ChangedBatch = Omit<Partial<Batch>, 'discountId'> & { item_id: number; discountId: number | null }

/** A plan that was never stored has no id. */
export type SentPlan = Omit<ProductionPlan, '_id'> & { _id: string | null }

interface Told {
  message: string
}

/** True, or the message that says which number is taken. */
type Verdict = true | string

/** Which stock lines an amount is booked on hangs on what is there, and that changes when it is booked. */
const booked = ({ bDecrement, items }: StockEntry, form: string) => {
  const amounts = new Map<number, number>()
  for (const { item_id, quantity } of items)
    amounts.set(item_id, withoutNoise((amounts.get(item_id) ?? 0) + quantity))
  return [form, bDecrement, ...amounts]
}

/** Neither when it was sent nor what the ingredients cost by then. */
const planned = ({ _id, name, status, ppTimeStamp, bomList, ingredientList }: SentPlan, form: string) => [
  ...[form, _id, name, status, ppTimeStamp, bomList],
  ingredientList.map(({ item_id, unitId, quantity }) => [item_id, unitId, quantity]),
]

export const itemsServerApis = restClient('text', {
  createItemApi: endpoint<{ item: NewItem }, SavedItem>('POST', 'items/create', {
    rejectsWith: 'message',
    once: 'form',
  }),
  updateItemApi: endpoint<{ item: ChangedItem }, SavedItem>('PUT', 'items/update', {
    rejectsWith: 'message',
  }),
  deleteItemsApi: endpoint<{ item: Pick<Item, 'item_id'> }, Told>('DELETE', 'items/delete'),

  saveInventoryApi: endpoint<StockChange, Told>('PUT', 'items/saveInventoryRestApi', {
    rejectsWith: 'error',
    once: 'form',
  }),
  updateBatch: endpoint<{ item: ChangedBatch }, Told>('PUT', 'items/updateBatch', {
    rejectsWith: 'error',
  }),
  stockEntry: endpoint<StockEntry>('POST', 'items/stockEntry', {
    rejectsWith: 'error',
    once: booked,
    named: 'The stock entry',
  }),

  /** The serial number and IMEI numbers of one unit. */
  validateUniqueDetails: endpoint<{ uids: string[] }, Verdict>('POST', 'items/validateUniqueDetails', {
    isRepeatable: true,
  }),
  validateBulkUniqueDetails: endpoint<{ uids: UniqueUnit[] }, Verdict>(
    'POST',
    'items/validateBulkUniqueDetails',
    { operation: 'validateUniqueDetails', isRepeatable: true },
  ),

  /** Sets the bill of materials of a prepared item; with the item's id alone, removes it. */
  getAitemByDoc: endpoint<BillOfMaterials | Pick<BillOfMaterials, 'prepared_item_id'>>('POST', 'items/bom', {
    rejectsWith: 'error',
  }),
  updateProductionPlan: endpoint<SentPlan>('POST', 'items/updateProductionPlan', {
    once: planned,
    rejectsWith: 'error',
  }),
  approveProductionPlan: endpoint<SentPlan>('POST', 'items/approveProductionPlan', {
    rejectsWith: 'error',
    once: planned,
  }),
  deleteProductionPlan: endpoint<ProductionPlan>('POST', 'items/deleteProductionPlan', {
    rejectsWith: 'error',
  }),

  exportItems: endpoint<void, { items: ItemRow[] }>('PUT', 'items/export'),
  /** The header line of an item import. */
  exportItemsTemplate: endpoint<void, string>('GET', 'items/excel'),
})
