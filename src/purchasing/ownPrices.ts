import { computed, reactive, ref } from 'vue'
import type { EditedPurchaseLine } from '@/api/receivingsServerApis'
import type { Batch, Prices } from '@/documents/item'
import { getStartOfDayDateFormat } from '@/frame/writing/shopDates'
import { itemDataSvc } from '@/items/itemDataSvc'
import { rootState } from '@/state/rootState'

type TypedBatch = Partial<Pick<EditedPurchaseLine, 'hasBatchNumber' | 'batchId' | 'expiry'>>

/** Without batch numbers the expiry keeps goods apart. */
export const isOfBatch = (
  goods: Partial<Pick<Batch, 'batchId' | 'expiry'>>,
  { hasBatchNumber, batchId, expiry }: TypedBatch,
): boolean =>
  hasBatchNumber
    ? goods.batchId === batchId?.trim()
    : getStartOfDayDateFormat(goods.expiry) === getStartOfDayDateFormat(expiry)

/** Until another one is typed, the goods' own. */
export function priceField(own: () => number | undefined) {
  const typed = ref<{ price?: number }>()
  return computed({
    get: () => (typed.value ? typed.value.price : own()),
    set: (price) => (typed.value = price === own() ? undefined : { price }),
  })
}

/** The prices in the form of a purchase line: those of the stock that its goods join, until others are typed. */
export function priceFields(line: EditedPurchaseLine) {
  const { item_id, attributeInfo = {}, mrp, sellingPrice } = line
  function own(): Prices {
    const item = itemDataSvc.getItemByItemId(item_id)
    const alike = item?.stockLines.batches.filter(({ attributeInfo: own }) =>
      Object.entries(attributeInfo).every(([id, value]) => `${own?.[id]}` === `${value}`),
    )
    const joined = alike?.find((batch) => isOfBatch(batch, line))
    const ofNew = (line.hasVariants && alike?.at(-1)) || item
    // Goods of a stored purchase take theirs along into a new batch.
    const before = alike?.find(({ stockKey }) => stockKey === line.stockKey)
    const isStored = line.stockKey ?? rootState.receiving_id
    return joined ?? before ?? (isStored ? undefined : ofNew) ?? { mrp, sellingPrice }
  }
  const prices = reactive({
    mrp: priceField(() => own().mrp),
    sellingPrice: priceField(() => own().sellingPrice),
  })
  // Where the server doesn't tell: nobody has typed any for a line that still lacks its batch.
  Object.assign(prices, line.typed ?? (line.batchId && { mrp, sellingPrice }))
  return prices
}
