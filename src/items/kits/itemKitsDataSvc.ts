import { reactive } from 'vue'
import { itemsKitsServerApis, type KitLine } from '@/api/itemsKitsServerApis'
import { createLiveCollection, documentOf } from '@/databases/liveCollection'
import { pouchChangesEventHelper } from '@/databases/pouchChangesEventHelper'
import type { ItemKit } from '@/documents/item'
import { isDayOver } from '@/frame/writing/shopDates'
import { inSellingOrder } from '@/sharedRules/batchOrder'
import { itemDataSvc } from '../itemDataSvc'
import type { ItemRecord } from '../itemRecords'

/** A kit while it is put together. */
export interface KitForm {
  /** Empty for a new kit. */
  itemkits_id: number | string
  itemkitsname: string
  description: string
}

const itemsKitsCollection = createLiveCollection<ItemKit>()

/** By item id. It outlives the kit screen: items are picked for it on the Items screen. */
const working = reactive({ itemKitList: {} as Record<number, KitLine> })

const lineOf = (item: ItemRecord, itemQuant: number): KitLine => ({
  item_id: item.item_id,
  itemName: item.name,
  /** Of the stock line that the server sells so many from. */
  get itemPrice() {
    const [next] = inSellingOrder(item.stockLines.batches, isDayOver, this.itemQuant)
    return next?.sellingPrice ?? item.sellingPrice
  },
  itemQuant,
  OtgItem: false,
})

/** The shop's kits, each a set of items under one name, and the one that is being put together. */
export const itemKitsDataSvc = {
  getAllItemKits: () => itemsKitsCollection.collection,
  /** By document id. */
  getItemKitsCollectionItemByKitId: (id: string) => documentOf(itemsKitsCollection, id),

  /** What is in a stored kit, at today's prices. Items that are gone are left out. */
  linesOfKit: ({ itemKitItems }: Pick<ItemKit, 'itemKitItems'>): KitLine[] =>
    (itemKitItems ?? []).flatMap(({ item_id, quantity }) => {
      const item = itemDataSvc.getItemByItemId(item_id)
      return item ? lineOf(item, quantity) : []
    }),

  itemKitListStruct: () => working.itemKitList,
  reInItItemKitListStruct(): void {
    working.itemKitList = {}
  },
  editItemKitList(lines: KitLine[]): void {
    working.itemKitList = Object.fromEntries(lines.map((line) => [line.item_id, line]))
  },

  addthisItem2ItemKit(item: ItemRecord): void {
    const line = working.itemKitList[item.item_id]
    if (line) line.itemQuant++
    else working.itemKitList[item.item_id] = lineOf(item, 1)
  },
  addMoreQuqntity(line: KitLine): void {
    line.itemQuant++
  },
  reduceMoreQuqntity(line: KitLine): void {
    if (line.itemQuant > 1) line.itemQuant--
    else itemKitsDataSvc.removeFromItemKits(line)
  },
  removeFromItemKits({ item_id }: KitLine): void {
    delete working.itemKitList[item_id]
  },

  /** What was stored comes back through the local databases. */
  saveItemKits: ({ itemkits_id, itemkitsname, description }: KitForm) =>
    itemsKitsServerApis.addItemKitsApi({
      kit_id: itemkits_id,
      kitname: itemkitsname,
      kitDescp: description,
      'listofItems[]': Object.values(working.itemKitList),
    }),
  deleteItemKits: (item_kit_id: ItemKit['item_kit_id']) =>
    itemsKitsServerApis.deleteItemKitsApi({ item_kit_id }),
}

export function startItemKitsDataSvc(): void {
  pouchChangesEventHelper.initCollection({ allConfigs: { itemkit: itemsKitsCollection } })
}
