import { reactive } from 'vue'
import { receivingsServerApis } from '@/api/receivingsServerApis'
import type { Prices } from '@/documents/item'
import type { Attribute } from '@/documents/masters'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import { itemDataSvc } from '@/items/itemDataSvc'
import type { ItemRecord } from '@/items/itemRecords'
import { isWholeVariant, variantLineOf, type VariantEntry } from '@/items/variants'
import { masterOf } from '@/settings/AppSettingDataSvc'
import { isOfBatch, priceField } from './ownPrices'
import type { PurchaseScreen } from './purchaseScreen'

declare module './purchaseScreen' {
  interface PurchaseScreen extends PurchaseVariants {}
}

/** Goods in sizes, colours and the like: each combination is a line of its own. */
export interface PurchaseVariants {
  /** The item whose variants are bought. */
  ItemStruct?: ItemRecord
  readonly addedAttributes: Attribute[]
  /** The combination that is being typed. */
  newVal: VariantEntry
  readonly canAddVariant: boolean

  openItemAttributeModal(item: ItemRecord): void
  closeitemAttributeModal(): void
  addVariantToCart(): void
}

export function purchaseVariants(scope: PurchaseScreen): PurchaseVariants {
  const dialog = screenDialog(() => import('@/screens/Receivings/RecevingItemAttribut.vue'), scope)
  /** Those that the shop still has. */
  const attributeIds = () => scope.addedAttributes.map(({ id }) => id)

  /** The chosen combination as it stands in this purchase, or else in the shop: of several batches the typed one. */
  function known(): Prices | undefined {
    const { item_id, hasBatchNumber } = scope.ItemStruct!
    const { values, batchId, expiry } = scope.newVal
    const { batches = [] } = itemDataSvc.getBatchesByItemId(item_id) ?? {}
    const bought = scope.purchase.cart?.filter((line) => line.item_id === item_id) ?? []
    const chosen = [...batches, ...bought].filter(({ attributeInfo }) =>
      attributeIds().every((id) => String(attributeInfo?.[id]) === values[id]),
    )
    return chosen.findLast((line) => isOfBatch(line, { hasBatchNumber, batchId, expiry })) ?? chosen.at(-1)
  }

  /** What is new to the shop begins with the prices of the one before. */
  const nextEntry = ({ purchasePrice, mrp, sellingPrice }: Prices): VariantEntry =>
    reactive({
      purchasePrice,
      mrp: priceField(() => known()?.mrp ?? mrp),
      sellingPrice: priceField(() => known()?.sellingPrice ?? sellingPrice),
      values: {},
      quantity: 1,
    })

  return {
    get addedAttributes() {
      return (scope.ItemStruct?.attributes ?? []).flatMap((id) => masterOf('variant', id) ?? [])
    },
    newVal: { values: {} },
    get canAddVariant() {
      const { ItemStruct: item, newVal } = scope
      return !!item && !!newVal.quantity && isWholeVariant(newVal, attributeIds(), item)
    },

    openItemAttributeModal(item) {
      scope.ItemStruct = item
      scope.newVal = nextEntry(item)
      void dialog.open()
    },
    closeitemAttributeModal: () => void dialog.close(),

    addVariantToCart() {
      const { ItemStruct } = scope
      const { item_id: item } = ItemStruct!
      const { batchId, expiry, purchasePrice, mrp, sellingPrice, quantity, attributeInfo, skuName } =
        variantLineOf(scope.newVal, attributeIds())
      const variant = {
        ...ItemStruct,
        item,
        batchId: batchId || undefined,
        expiry: expiry ?? undefined,
        attributeInfo,
        skuName,
        purchasePrice,
        mrp,
        sellingPrice,
        quantity,
      }
      scope.newVal = nextEntry(scope.newVal)
      void scope.changePurchase(() => receivingsServerApis.addItem2ReceivingsCartApi(variant))
    },
  }
}
