import { reactive } from 'vue'
import { receivingsServerApis } from '@/api/receivingsServerApis'
import type { Batch, Prices } from '@/documents/item'
import type { Attribute } from '@/documents/masters'
import type { PurchaseCartLine } from '@/documents/openPurchase'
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

  /** That of the chosen combination, as typed in this purchase, or else in the shop: of several batches the typed one's. */
  function known(price: 'mrp' | 'sellingPrice'): number | undefined {
    const { item_id, hasBatchNumber } = scope.ItemStruct!
    const { values, batchId, expiry } = scope.newVal
    const { batches = [] } = itemDataSvc.getBatchesByItemId(item_id) ?? {}
    const isTyped = ({ typed }: PurchaseCartLine) => !typed || price in typed
    const isChosen = ({ attributeInfo }: Pick<Batch, 'attributeInfo'>) =>
      attributeIds().every((id) => String(attributeInfo?.[id]) === values[id])
    const inShop = batches.filter(isChosen)
    const bought = scope.purchase.cart?.filter((line) => line.item_id === item_id && isChosen(line)) ?? []
    // A price that nobody typed is that of today, not of the moment when the line was added.
    const ofToday = (inShop.at(-1) ?? scope.ItemStruct!)[price]
    const asOffered = bought.filter((line) => !isTyped(line)).map((line) => ({ ...line, [price]: ofToday }))
    const chosen = [...asOffered, ...inShop, ...bought.filter(isTyped)]
    const ofBatch = chosen.findLast((line) => isOfBatch(line, { hasBatchNumber, batchId, expiry }))
    return (ofBatch ?? chosen.at(-1))?.[price]
  }

  /** What is new to the shop begins with the prices that were typed last, or those of the item. */
  let ofNew: Prices
  const nextEntry = (): VariantEntry =>
    reactive({
      purchasePrice: ofNew.purchasePrice,
      mrp: priceField(() => known('mrp') ?? ofNew.mrp),
      sellingPrice: priceField(() => known('sellingPrice') ?? ofNew.sellingPrice),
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
      ofNew = item
      scope.newVal = nextEntry()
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
      ofNew = {
        // What comes after free goods is paid.
        purchasePrice: purchasePrice || ofNew.purchasePrice,
        mrp: mrp === known('mrp') ? ofNew.mrp : mrp,
        sellingPrice: sellingPrice === known('sellingPrice') ? ofNew.sellingPrice : sellingPrice,
      }
      scope.newVal = nextEntry()
      void scope.changePurchase(() => receivingsServerApis.addItem2ReceivingsCartApi(variant))
    },
  }
}
