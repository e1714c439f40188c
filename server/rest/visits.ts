/*
 * Stores, changes and deletes visits to customers. After a visit is saved, its date is carried
 * over to the customers it names, as their lastTS. Deleting marks the visit and leaves lastTS as
 * it is.
 */
import type { Visit } from '@/documents/campaigns'
import type { Customer } from '@/documents/person'
import type { Shop } from '../data'
import { Refusal } from '../failures'
import type { Doc } from '../storage/store'
import { checkCustomers, deleted, fieldsOf, find, isDeletion, newId, saved, type Sent } from './crmRecords'
import type { Handlers } from './request'

/** Nobody visits in the future, and an older visit that is told later is not the last one. */
async function noteLastVisit(shop: Shop, { date, customers }: Partial<Visit>): Promise<void> {
  const time = Math.min(Date.parse(String(date)), Date.now())
  // A missing or unreadable date gives NaN, which Math.min passes on, so such a visit changes no
  // customer.
  if (!time) return
  const visitors = await shop.maindb.getMany<Customer>(customers!.map(({ _id }) => _id))
  // lastTS is a text of milliseconds, so it is compared as a number; a customer without one counts
  // as 0.
  const later = visitors.filter(({ lastTS }) => time > Number(lastTS ?? 0))
  shop.maindb.saveAll(later.map((customer) => ({ ...customer, lastTS: String(time) })))
}

export const visits: Handlers = {
  async 'crm/visit'({ shop, params }) {
    const sent = params as Sent<Visit>
    const before = sent._id ? await find<Visit>(shop, 'visit', sent) : undefined
    if (before && isDeletion(sent)) {
      shop.maindb.save({ ...before, deleted: '1' })
      return deleted
    }
    const visit = fieldsOf<Visit>(sent)
    checkCustomers(visit.customers)
    // Refused before saving, so no visit with an unreadable date is stored.
    if (visit.date && !Number.isFinite(Date.parse(visit.date))) throw new Refusal('Please enter a valid date')
    // A known visit keeps its _id and is replaced by the sent fields; otherwise a new id is drawn.
    shop.maindb.save({ ...visit, _id: before?._id ?? newId(shop, 'visit') } as Doc)
    await noteLastVisit(shop, visit)
    return saved
  },
}
