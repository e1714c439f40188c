import type { Item } from '@/documents/item'
import type { Shop } from '../data'
import type { Lookup } from '../storage/lookup'

/** Scanners and people write barcodes with or without the zeros in front. */
const asNumber = (text: string) => text.trim().replace(/^0+(?=.)/, '')

const byCode: Lookup<Item> = {
  type: 'item_',
  keysOf: ({ info }) => [
    info.item_number && `number ${asNumber(String(info.item_number))}`,
    info.uniqueItemCode && `code ${info.uniqueItemCode}`,
  ],
}

/** The item that a typed or scanned text means: by its barcode number, then by its own code. */
export async function itemWithCode({ maindb }: Shop, text: string): Promise<Item | undefined> {
  const [item] = await maindb.find(byCode, `number ${asNumber(text)}`)
  return item ?? (await maindb.find(byCode, `code ${text.trim()}`))[0]
}
