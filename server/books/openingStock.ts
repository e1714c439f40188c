import type { OpeningStock } from '@/api/itemsServerApis'
import type { Batch, Item } from '@/documents/item'
import { noBatch } from '@/documents/stock'
import { asUnit, hasUniqueNumbers } from '@/sharedRules/uniqueUnits'
import type { Books, Seller } from './books'
import { addBatch } from './stock'

/** A variant's key tells its values: the till finds a scanned one by it. */
const variantKey = (attributeInfo: OpeningStock['attributeInfo']): string =>
  Object.entries(attributeInfo ?? {})
    .map((pair) => pair.join('_'))
    .join('_')

/** Two lines of one variant may come, each with stock of its own. */
function freeKey(lines: Item['batches'], variant: string, time: number): string {
  if (!variant) return String(time)
  return variant in lines ? `${variant}_${time}` : variant
}

const variantFields = ({ skuName = '', attributeInfo }: OpeningStock): Partial<Batch> => ({
  skuName,
  attributeInfo,
})

/** What a new item has in stock: one line, or one for each variant. */
export function addOpeningStock(books: Books, item_id: number, lines: OpeningStock[], user: Seller): void {
  const { info, batches } = books.get<Item>(`item_${item_id}`)
  const now = Date.now()
  lines.forEach((line, place) => {
    const time = now + place
    const units = hasUniqueNumbers(info) ? (line.uniqueDetails ?? []).map(asUnit) : undefined
    const batch = {
      stockKey: freeKey(batches, info.hasVariants ? variantKey(line.attributeInfo) : '', time),
      batchId: (info.hasBatchNumber && line.batchId?.trim()) || noBatch,
      quantity: units?.length ?? (Number(line.quantity) || 0),
      // What names no prices has those of the item.
      purchasePrice: Number(line.purchasePrice ?? info.purchasePrice) || 0,
      sellingPrice: Number(line.sellingPrice ?? info.sellingPrice) || 0,
      mrp: Number(line.mrp ?? info.mrp) || 0,
      discountId: Number(line.discountId) || 0,
      expiry: line.expiry || undefined,
      manufactureDate: line.manufactureDate || undefined,
      ...(info.hasVariants && variantFields(line)),
      uniqueDetails: units,
    }
    addBatch(books, item_id, batch, { time, user, comment: 'Opening stock' })
  })
}
