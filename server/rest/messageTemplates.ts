/*
 * Creates, changes and deletes the types under which message templates are kept. One handler
 * serves all of it and tells a deletion by the record that was sent. Default types can be neither
 * renamed nor deleted, and a deletion only marks the record.
 */
import { defaultTemplateTypes, type TemplateType } from '@/documents/campaigns'
import type { Shop } from '../data'
import { Refusal } from '../failures'
import type { Doc } from '../storage/store'
import { deleted, fieldsOf, find, isDeletion, newId, saved, type Sent } from './crmRecords'
import type { Handlers } from './request'

async function saveTemplateType(shop: Shop, sent: Sent<TemplateType>): Promise<void> {
  const before = sent._id ? await find<TemplateType>(shop, 'ct', sent) : undefined
  const name = String(sent.name ?? '').trim()
  if (!name) throw new Refusal('Please enter a name')
  // The other fields of a default type, its templates among them, may still change.
  if (before && before.name !== name && defaultTemplateTypes.includes(before.name))
    throw new Refusal(`${before.name} keeps its name`)
  // The type itself is left out, so it can be saved under its own name. Deleted types leave their
  // names free.
  const others = (await shop.maindb.all<TemplateType>('ct_')).filter(({ _id }) => _id !== before?._id)
  if (others.some((other) => other.name === name && other.deleted !== '1'))
    throw new Refusal(`${name} already exists`)
  // One template may come without a list around it: flat() makes a list of either form, and of
  // none an empty one. Templates with a blank message are dropped.
  const templates = [sent.templates ?? []].flat().filter((template) => String(template?.message ?? '').trim())
  shop.maindb.save({ ...fieldsOf(sent), _id: before?._id ?? newId(shop, 'ct'), name, templates } as Doc)
}

export const messageTemplates: Handlers = {
  async 'crm/crmTemplate'({ shop, params }) {
    const sent = params as Sent<TemplateType>
    if (!isDeletion(sent)) {
      await saveTemplateType(shop, sent)
      return saved
    }
    const type = await find<TemplateType>(shop, 'ct', sent)
    if (defaultTemplateTypes.includes(type.name)) throw new Refusal(`${type.name} cannot be deleted`)
    shop.maindb.save({ ...type, deleted: '1' })
    return deleted
  },
}
