/*
 * Measures the Items screen and its search, the lookup of scanned codes, and the work of taking in
 * one more item. The last runs on a list and a finder made for it, so the shop's own items stay
 * untouched. Lookups and additions are too short to time singly: many are timed together and
 * divided by their number.
 */
import { applyChange, createLiveCollection, documentOf } from '@/databases/liveCollection'
import type { Item } from '@/documents/item'
import { go } from '@/frame/navigation/navigation'
import { itemDataSvc } from '@/items/itemDataSvc'
import { ItemFinder } from '@/items/itemFinder'
import { ItemRecord } from '@/items/itemRecords'
import { keyPressLimits, open, slowestKeyPress, timed, type Measurements } from '../till'

const openItems = () => open('app.items', '.tile')

const typed = ['p', 'pa', 'par', 'para', 'par', '8', '89', '890', 't', 'ta', 'tab']

async function scan(): Promise<number> {
  // Takes every twentieth item, so 20,000 items give the codes of 1,000; the empty array drops the
  // others.
  const codes = itemDataSvc.getAllItems().flatMap(({ item_number }, place) => (place % 20 ? [] : item_number))
  itemDataSvc.searchItems('')
  return (await timed(() => codes.forEach((code) => itemDataSvc.getItemByBarcodeNumber(code)))) / codes.length
}

/** As the store takes an item in when so many are there. */
async function addTo(held: number): Promise<number> {
  const list = createLiveCollection<ItemRecord>()
  const finder = new ItemFinder<ItemRecord>()
  const add = (item_id: number) => {
    const id = `item_${item_id}`
    const doc = new ItemRecord({ _id: id, item_id, info: { name: id, item_number: String(item_id) } } as Item)
    applyChange({ id, doc }, list)
    // The finder takes the document as the list holds it, so applyChange has to come first.
    finder.add(documentOf(list, id)!)
  }
  for (let id = 0; id < held; id++) add(id)
  // The list grows while it is timed, from 100 to 1,100 or from 20,000 to 21,000, and the result
  // is the mean over that growth.
  const more = Array.from({ length: 1000 }, (_, index) => held + index)
  return (await timed(() => more.forEach(add))) / more.length
}

export default {
  'The Items screen, until its first tiles': {
    limit: 200,
    run: async () => {
      await go('app.permitted_modules')
      return timed(openItems)
    },
  },
  'A key press in its search, the slowest of eleven': {
    ...keyPressLimits,
    run: async () => {
      await openItems()
      return slowestKeyPress('Search Item', typed)
    },
  },
  'A scanned code': { limit: 0.1, run: scan },
  'One more item beside 100': { run: () => addTo(100) },
  'One more item beside 20,000': { limit: 0.1, run: () => addTo(20_000) },
} satisfies Measurements
