/*
 * Saves, deletes and finds loyalty cards, and stores the shop's one record of loyalty rules. A
 * card is checked in full (revision, number, value, duplicates, holder) before its single write,
 * so a refusal leaves the stored card as it was. Saving and deleting both look up the card by id
 * first.
 */
import { spareNumbers, type LoyaltyCard, type LoyaltyRules } from '@/documents/loyalty'
import type { Customer } from '@/documents/person'
import { money } from '@/sharedRules/roundOff'
import { findCard } from '../carts/giftCards'
import type { Shop } from '../data'
import { Refusal } from '../failures'
import type { Lookup } from '../storage/lookup'
import { timeFrom } from '../shopTime'
import type { Doc } from '../storage/store'
import { amountFrom } from './amountFrom'
import type { Handlers } from './request'

/** Clients send the card's own fields, or name its holder and value otherwise. */
interface SentCard extends Partial<LoyaltyCard> {
  customer?: string
  customersLoyalityvalue?: string | number
}

const byHolder: Lookup<LoyaltyCard> = {
  type: 'customersLoyality_',
  keysOf: ({ person_id }) => [person_id],
}

async function findById({ maindb }: Shop, id: unknown): Promise<LoyaltyCard> {
  const card = await maindb.get<LoyaltyCard>(`customersLoyality_${id}`)
  if (!card) throw new Refusal('This card is no longer there')
  return card
}

async function holderOf({ maindb }: Shop, person_id: string) {
  // A card may have no holder. Its names are then set to empty texts, which overwrite any that the
  // card had.
  if (!person_id) return { person_id, first_name: '', last_name: '' }
  const customer = await maindb.get<Customer>(`customer_${person_id}`)
  if (!customer || customer.deleted === '1') throw new Refusal('This customer is no longer there')
  return { person_id, first_name: customer.first_name, last_name: customer.last_name }
}

export const loyalty: Handlers = {
  async 'customersLoyality/createOrUpdateCustomersLoyality'({ shop, params }) {
    const sent = params as SentCard
    const before = sent.customersLoyality_id ? await findById(shop, sent.customersLoyality_id) : undefined
    // Money may have been taken off it since it was opened there.
    if (sent._rev && before && before._rev !== sent._rev) {
      throw new Refusal('This card was changed meanwhile: please open it again')
    }
    const number = String(sent.customersLoyality_number ?? '').trim()
    if (!number) throw new Refusal('Please enter a card number')
    const value = amountFrom(sent.customersLoyalityvalue ?? sent.value)
    // Put this way round, the test also refuses NaN, for which no comparison is true.
    if (!(value >= 0 && value < Infinity)) throw new Refusal('Please enter the value of the card')
    const other = await findCard(shop, number)
    // A card that keeps its own number finds itself here, which is no clash.
    if (other && other._id !== before?._id) throw new Refusal(`There is a card ${number} already`)
    // The first one that is not empty counts, so a request that names nobody keeps the stored
    // holder.
    const holder = String(sent.customer || sent.person_id || before?.person_id || '')
    const id = before?.customersLoyality_id ?? String(shop.registers.nextNumber('customersLoyality'))
    // Later entries win: stored fields first, the server's own last. The holder is looked up only
    // when it changes, so a card can still be saved after its customer was deleted. The value is
    // stored as text with two decimals: 50 becomes "50.00".
    shop.maindb.save({
      ...before,
      ...spareNumbers({ ...before, ...sent }),
      ...(holder !== before?.person_id && (await holderOf(shop, holder))),
      _id: `customersLoyality_${id}`,
      customersLoyality_id: id,
      customersLoyality_number: number,
      value: money(value).toFixed(2),
      record_time: String(Date.now()),
    })
    return { message: 'Card saved' }
  },

  async 'customersLoyality/delete'({ shop, params }) {
    const { customersLoyality_id } = params as Partial<LoyaltyCard>
    shop.maindb.remove((await findById(shop, customersLoyality_id))._id)
    return { message: 'Card deleted' }
  },

  async 'customersLoyality/customersLoyalityValue'({ shop, params }) {
    const { customer_id = '' } = params as { customer_id?: string }
    // Cards without a holder are filed under the empty key, so an empty customer_id must not reach
    // the lookup.
    return { customersLoyality: customer_id ? await shop.maindb.find(byHolder, customer_id) : [] }
  },

  'loyalty/save'({ shop, params }) {
    // Marks of deletion are taken out, so that they are not stored with the rules.
    const { _deleted, deleted, ...rules } = params as LoyaltyRules & Partial<Doc>
    for (const field of ['startDate', 'endDate'] as const) {
      if (!rules[field]) continue
      // NaN is falsy, so a date that cannot be read is refused on the next line. An empty date was
      // skipped above and is stored as it came.
      rules[field] = timeFrom(rules[field], NaN)
      if (!rules[field]) throw new Refusal('Please enter a valid date')
    }
    shop.maindb.save({ ...rules, _id: 'loyalty' })
    return { message: 'Saved' }
  },
}
