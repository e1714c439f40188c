import { computed } from 'vue'
import type { ItemKit } from '@/documents/item'
import { moneyText } from '@/frame/writing/moneyText'
import { soldCategories } from '@/settings/categoryCounters'
import { rootState } from '@/state/rootState'
import type { ItemRecord } from '../itemRecords'
import { stockTile } from '../itemTile'
import { itemKitsDataSvc } from './itemKitsDataSvc'

/** What screens that sell offer: an item, or several of them under one name. */
export type Goods = ItemRecord | ItemKit

export const isKit = (goods: Goods): goods is ItemKit => 'itemKitItems' in goods

export const kitWord = (): string => (rootState.appType === 'restaurant' ? 'Combo' : 'ItemKit')

/** Among the categories of the goods, kits are one of their own. */
export const kitCategoryId = -1
export const goodsCategories = computed(() => {
  const count = itemKitsDataSvc.getAllItemKits().length
  const kits = { id: kitCategoryId, name: `${kitWord()}s`, count }
  return count ? [...soldCategories.value, kits] : soldCategories.value
})

/** Kits without a name are not ready yet. */
export function kitsFor(text: string): ItemKit[] {
  const wanted = text.toLowerCase()
  return itemKitsDataSvc
    .getAllItemKits()
    .filter(({ name, description }) => name && `${name}\n${description}`.toLowerCase().includes(wanted))
}

/** A kit is sold as its items are: at their prices of today. */
export const priceOf = (goods: Goods): number =>
  isKit(goods)
    ? itemKitsDataSvc
        .linesOfKit(goods)
        .reduce((sum, { itemPrice, itemQuant }) => sum + itemPrice * itemQuant, 0)
    : goods.priceInStock

export const goodsTile = (goods: Goods) =>
  isKit(goods)
    ? { price: moneyText(priceOf(goods)), stock: goods.description || kitWord(), isOut: false }
    : stockTile(goods)
