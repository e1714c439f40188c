import type { ItemInfo } from '@/documents/item'
import type { SavedItem } from './itemsServerApis'
import { endpoint, restClient } from './restClient'

/** One item of a kit, with its price when it was put in. */
export interface KitLine {
  item_id: number
  itemName: string
  itemPrice: number
  itemQuant: number
  /** Its price is typed at the till; kits take no such items. */
  OtgItem?: boolean
}

interface KitData {
  /** Empty for a new kit. */
  kit_id: number | string
  kitname: string
  kitDescp: string
  'listofItems[]': KitLine[]
}

interface Told {
  message: string
}

export const itemsKitsServerApis = restClient('text', {
  /** A new item for a kit, without any stock. */
  addItemApi: endpoint<Partial<ItemInfo>, SavedItem>('GET', 'items/saveItemRestApi', { once: 'form' }),
  addItemKitsApi: endpoint<KitData, Told>('GET', 'item_kits/itemKitsSaveRestApi', { once: 'form' }),
  deleteItemKitsApi: endpoint<{ item_kit_id: number | string }, Told>(
    'GET',
    'item_kits/deleteitemKitsRestApi',
  ),
})
