/*
 * Saves and deletes item kits. A save turns the texts of the query into checked lines, adds up the
 * price from them and writes the whole record anew, for a new kit and a changed one alike.
 */
import type { ItemKit } from '@/documents/item'
import { money } from '@/sharedRules/roundOff'
import { Refusal } from '../failures'
import { amountFrom } from './amountFrom'
import { recordFrom } from './record'
import type { Handlers } from './request'

interface KitQuery {
  /** Empty for a new kit. */
  kit_id?: string
  kitname?: string
  kitDescp?: string
  /** One JSON text, several, or none. */
  'listofItems[]'?: string | string[]
}

interface KitLine {
  item_id: number
  itemPrice: number
  itemQuant: number
}

/**
 * Wrapping and flattening makes a list of one text as well as of several; without any, the kit has
 * no lines and costs 0.
 */
const linesOf = ({ 'listofItems[]': texts = [] }: KitQuery): KitLine[] =>
  [texts].flat().map((text) => {
    const { item_id, itemPrice, itemQuant } = recordFrom(text) as Record<keyof KitLine, unknown>
    const line = {
      item_id: Number(item_id),
      itemPrice: amountFrom(itemPrice) || 0,
      itemQuant: amountFrom(itemQuant),
    }
    // Written as a negation so that a quantity of NaN is refused, too. An unreadable price, by
    // contrast, has become 0 above.
    if (!line.item_id || !(line.itemQuant > 0)) throw new Refusal('Please enter a quantity for each item')
    return line
  })

export const kits: Handlers = {
  async 'item_kits/itemKitsSaveRestApi'({ shop, params }) {
    const query = params as KitQuery
    const { kit_id, kitname: name, kitDescp: description = '' } = query
    if (!name) throw new Refusal('Please enter a name')
    if (kit_id && !(await shop.maindb.get(`itemkit_${kit_id}`)))
      throw new Refusal('This kit is no longer there')
    const lines = linesOf(query)
    // Two pieces at 10 and one at 5.50 make 25.50.
    const price = money(lines.reduce((sum, { itemPrice, itemQuant }) => sum + itemPrice * itemQuant, 0))
    // An empty or missing `kit_id` gives 0 or NaN, and so a new number. It is drawn after the
    // checks: a refused kit uses none.
    const item_kit_id = Number(kit_id) || shop.registers.nextNumber('itemkit')
    const kit: ItemKit = {
      _id: `itemkit_${item_kit_id}`,
      item_kit_id,
      name,
      description,
      cost_price: price,
      total_cost_price: price,
      item_kit: { item_kit_id, name, description, itemKit_price: price },
      itemKitItems: lines.map(({ item_id, itemQuant }) => ({ item_id, quantity: itemQuant })),
    }
    shop.maindb.save(kit)
    return { message: 'Kit saved' }
  },

  async 'item_kits/deleteitemKitsRestApi'({ shop, params }) {
    const id = `itemkit_${(params as { item_kit_id: string }).item_kit_id}`
    if (!(await shop.maindb.get(id))) throw new Refusal('This kit is no longer there')
    shop.maindb.remove(id)
    return { message: 'Kit deleted' }
  },
}
