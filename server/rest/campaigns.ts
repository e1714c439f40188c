import {
  defaultTemplateTypes,
  type AutoReport,
  type Campaign,
  type CustomerMessage,
  type ScheduledCampaign,
  type TemplateType,
  type Timetable,
  type Visit,
  type Wisher,
} from '@/documents/campaigns'
import type { Customer } from '@/documents/person'
import { nextSendingTime } from '../crm/dueTimes'
import { sendCampaign, type Repeating } from '../crm/sendWhatIsDue'
import type { Shop } from '../data'
import { Refusal } from '../failures'
import { readSettings } from '../settings'
import { timeFrom } from '../shopTime'
import type { Doc } from '../store'
import type { Handler, Handlers } from './request'

/** A new record, or the stored one as a client had it. */
type Sent<T> = Partial<T> & Partial<Doc>

/** What a client may not say of a document. */
function fieldsOf<T>(sent: Sent<T>): Partial<T> {
  const { _id, _rev, _deleted, deleted, _attachments, ...fields } = sent as Record<string, unknown>
  return fields as Partial<T>
}

const isDeletion = ({ deleted, _deleted }: Partial<Doc> & { deleted?: string }) =>
  deleted === '1' || _deleted === true

async function find<T extends object>(
  { maindb }: Shop,
  type: string,
  { _id = '' }: Partial<Doc>,
): Promise<T & Doc> {
  const known = _id.startsWith(`${type}_`) ? await maindb.get<T & { deleted?: string }>(_id) : undefined
  if (!known || known.deleted === '1') throw new Refusal('This entry is no longer there')
  return known
}

const newId = ({ registers }: Shop, type: string) => `${type}_${registers.nextNumber(type)}`

const saved = { message: 'Saved' }
const deleted = { message: 'Deleted' }

/** What lists and the sending rely on, whatever a client sends. */
function checkMessage<T extends CustomerMessage>(fields: Partial<T>): void {
  if (!String(fields.message ?? '').trim()) throw new Refusal('Please enter a message')
  const { customers } = fields
  const areNamed = Array.isArray(customers) && customers.every((one) => one?._id?.startsWith?.('customer_'))
  if (!areNamed || !customers.length) throw new Refusal('Please choose the customers')
}

function checkTimetable({ dayOfWeekArr, timeOfDayArr }: Partial<Timetable>): void {
  const isDay = (day: unknown) => Number.isInteger(day) && Number(day) >= 0 && Number(day) <= 6
  if (!Array.isArray(dayOfWeekArr) || !dayOfWeekArr.every(isDay)) throw new Refusal('Please choose the days')
  const isTime = (time: string) => Number.isFinite(Date.parse(time))
  if (!Array.isArray(timeOfDayArr) || !timeOfDayArr.length || !timeOfDayArr.every(isTime))
    throw new Refusal('Please choose a time')
}

/** The message under the chosen type, or under a new one, unless it stands there already. */
async function keepAsTemplate(shop: Shop, record: CustomerMessage): Promise<void> {
  const { isTemplate, templateType, templateTypeName, message } = record
  if (!isTemplate) return
  const name = templateType?.name || templateTypeName?.trim() || 'custom'
  const types = await shop.maindb.all<TemplateType>('ct_')
  const known = types.find((type) => type.name === name && type.deleted !== '1')
  const type = known ?? { _id: newId(shop, 'ct'), name, templates: [] }
  if (type.templates.some((template) => template.message === message)) return
  shop.maindb.save({ ...type, templates: [...type.templates, { message }] } satisfies TemplateType)
}

async function saveCampaign(shop: Shop, _id: string, fields: Partial<Campaign>): Promise<void> {
  checkMessage(fields)
  const now = Date.now()
  const eventDateTime =
    fields.event_sheduled === '1'
      ? timeFrom(fields.eventDateTime, now)
      : nextSendingTime(now, await readSettings(shop))
  const campaign = { ...fields, _id, status: 'pending', eventDateTime } as Campaign
  await keepAsTemplate(shop, campaign)
  if (eventDateTime <= now) await sendCampaign(shop, campaign)
  else shop.maindb.save(campaign)
}

async function findUnsent(shop: Shop, sent: Sent<Campaign>): Promise<Campaign & Doc> {
  const campaign = await find<Campaign>(shop, 'cmp', sent)
  if (campaign.status !== 'pending') throw new Refusal('This campaign has been sent already')
  return campaign
}

/** Sent again and again. What was due before it was made, or switched on again, is not made up for. */
async function saveRepeating<T extends ScheduledCampaign | Wisher>(
  shop: Shop,
  type: string,
  sent: Sent<T>,
): Promise<void> {
  const before = sent._id ? await find<T & Repeating>(shop, type, sent) : undefined
  const fields = fieldsOf<T>(sent)
  checkMessage(fields)
  checkTimetable(fields)
  const isOn = fields.status !== 'completed'
  if (!before) await keepAsTemplate(shop, fields as CustomerMessage)
  shop.maindb.save({
    ...fields,
    _id: before?._id ?? newId(shop, type),
    status: isOn ? 'pending' : 'completed',
    sentUntil: isOn && before?.status === 'pending' ? before.sentUntil : Date.now(),
  } as Doc)
}

function checkDays({ startDate, endDate }: Partial<ScheduledCampaign>): void {
  const [start, end] = [startDate, endDate].map((date) => Date.parse(String(date)))
  if (!Number.isFinite(start) || !Number.isFinite(end))
    throw new Refusal('Please choose the first and last day')
}

function checkOccasion({ type, daysBefore }: Partial<Wisher>): void {
  if (type !== 'birth_date' && type !== 'anniversary') throw new Refusal('Please choose the occasion')
  if (!(Number(daysBefore) >= 0 && Number(daysBefore) <= 366))
    throw new Refusal('Please enter the days before')
}

const schedule: Handler = async ({ shop, params }) => {
  const sent = params as Sent<ScheduledCampaign>
  checkDays(sent)
  await saveRepeating(shop, 'schedule', sent)
  return saved
}

async function saveTemplateType(shop: Shop, sent: Sent<TemplateType>): Promise<void> {
  const before = sent._id ? await find<TemplateType>(shop, 'ct', sent) : undefined
  const name = String(sent.name ?? '').trim()
  if (!name) throw new Refusal('Please enter a name')
  if (before && before.name !== name && defaultTemplateTypes.includes(before.name))
    throw new Refusal(`${before.name} keeps its name`)
  const others = (await shop.maindb.all<TemplateType>('ct_')).filter(({ _id }) => _id !== before?._id)
  if (others.some((other) => other.name === name && other.deleted !== '1'))
    throw new Refusal(`${name} already exists`)
  const templates = [sent.templates ?? []].flat().filter((template) => String(template?.message ?? '').trim())
  shop.maindb.save({ ...fieldsOf(sent), _id: before?._id ?? newId(shop, 'ct'), name, templates } as Doc)
}

/** Nobody visits in the future, and an older visit that is told later is not the last one. */
async function noteLastVisit(shop: Shop, { date, customers }: Partial<Visit>): Promise<void> {
  const time = Math.min(Date.parse(String(date)), Date.now())
  if (!time) return
  const visitors = await shop.maindb.getMany<Customer>(customers!.map(({ _id }) => _id))
  const later = visitors.filter(({ lastTS }) => time > Number(lastTS ?? 0))
  shop.maindb.saveAll(later.map((customer) => ({ ...customer, lastTS: String(time) })))
}

export const campaigns: Handlers = {
  async 'crm/create'({ shop, params }) {
    await saveCampaign(shop, newId(shop, 'cmp'), fieldsOf(params as Sent<Campaign>))
    return saved
  },

  async 'crm/update'({ shop, params }) {
    const { _id } = await findUnsent(shop, params as Sent<Campaign>)
    await saveCampaign(shop, _id, fieldsOf(params as Sent<Campaign>))
    return saved
  },

  async 'crm/delete'({ shop, params }) {
    const campaign = await findUnsent(shop, params as Sent<Campaign>)
    shop.maindb.save({ ...campaign, deleted: '1' })
    return deleted
  },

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

  async 'crm/visit'({ shop, params }) {
    const sent = params as Sent<Visit>
    const before = sent._id ? await find<Visit>(shop, 'visit', sent) : undefined
    if (before && isDeletion(sent)) {
      shop.maindb.save({ ...before, deleted: '1' })
      return deleted
    }
    const visit = fieldsOf<Visit>(sent)
    if (!Array.isArray(visit.customers) || !visit.customers.length)
      throw new Refusal('Please select the customers')
    if (visit.date && !Number.isFinite(Date.parse(visit.date))) throw new Refusal('Please enter a valid date')
    shop.maindb.save({ ...visit, _id: before?._id ?? newId(shop, 'visit') } as Doc)
    await noteLastVisit(shop, visit)
    return saved
  },

  'crm/createSchedule': schedule,
  'crm/updateSchedule': schedule,

  async 'crm/wisher'({ shop, params }) {
    const sent = params as Sent<Wisher>
    checkOccasion(sent)
    await saveRepeating(shop, 'wisher', { ...sent, daysBefore: Number(sent.daysBefore) })
    return saved
  },

  async 'crm/autoReporter'({ shop, params }) {
    const sent = params as Sent<AutoReport>
    const before = sent._id ? await find<AutoReport>(shop, 'autoReport', sent) : undefined
    const mark = before && isDeletion(sent) ? { deleted: '1' } : {}
    const report = { ...fieldsOf(sent), _id: before?._id ?? newId(shop, 'autoReport'), ...mark }
    shop.maindb.save(report)
    return saved
  },
}
