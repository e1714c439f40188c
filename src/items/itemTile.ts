import { moneyText } from '@/frame/writing/moneyText'
import { rootState } from '@/state/rootState'
import type { ItemRecord } from './itemRecords'

/** What a tile tells of an item that is chosen for a cart. */
export function stockTile({ priceInStock, quantity = 0, ItemType }: ItemRecord) {
  const isPrepared = rootState.appType === 'restaurant' && ItemType === 'Prepared'
  return {
    price: moneyText(priceInStock),
    stock: isPrepared ? 'Prepared Item' : `Stock:${quantity}`,
    isOut: !isPrepared && quantity <= 0,
  }
}
