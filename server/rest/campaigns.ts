/*
 * Takes in the messages a shop sends to its customers: single campaigns, repeated schedules and
 * wishes for an occasion. Each request is checked first, then stored under a new or known id, and
 * its text may be kept as a template for later. A single campaign goes out at once if the time
 * allows it and otherwise waits as pending; the repeated ones are only stored here, with the state
 * that says from when sending counts.
 */
import {
  isDaysBefore,
  type Campaign,
  type CustomerMessage,
  type ScheduledCampaign,
  type TemplateType,
  type Timetable,
  type Wisher,
} from '@/documents/campaigns'
import { nextSendingTime } from '../crm/dueTimes'
import { sendCampaign, type Repeating } from '../crm/sendWhatIsDue'
import type { Shop } from '../data'
import { Refusal } from '../failures'
import { readSettings } from '../settings'
import { onShopClock, timeFrom } from '../shopTime'
import type { Doc } from '../storage/store'
import { checkCustomers, deleted, fieldsOf, find, newId, saved, switched, type Sent } from './crmRecords'
import type { Handler, Handlers } from './request'

/** What lists and the sending rely on, whatever a client sends. */
function checkMessage({ message }: Partial<CustomerMessage>): void {
  if (!String(message ?? '').trim()) throw new Refusal('Please enter a message')
}

function checkTimetable({ dayOfWeekArr, timeOfDayArr }: Partial<Timetable>): void {
  // Days have to be real numbers from 0 to 6: the text "1" is refused, since `Number.isInteger`
  // doesn't convert.
  const isDay = (day: unknown) => Number.isInteger(day) && Number(day) >= 0 && Number(day) <= 6
  if (!Array.isArray(dayOfWeekArr) || !dayOfWeekArr.every(isDay)) throw new Refusal('Please choose the days')
  const isTime = (time: string) => Number.isFinite(Date.parse(time))
  // `every` is true for an empty list, so the length has to be checked separately for at least one
  // time to be there.
  if (!Array.isArray(timeOfDayArr) || !timeOfDayArr.length || !timeOfDayArr.every(isTime))
    throw new Refusal('Please choose a time')
}

/** The message under the chosen type, or under a new one, unless it stands there already. */
async function keepAsTemplate(shop: Shop, record: CustomerMessage): Promise<void> {
  const { isTemplate, templateType, templateTypeName, message } = record
  if (!isTemplate) return
  // A chosen type goes before a typed name, and a name of blanks alone falls through to "custom".
  const name = templateType?.name || templateTypeName?.trim() || 'custom'
  const types = await shop.maindb.all<TemplateType>('ct_')
  // A deleted type is not revived: the same name then gets a new record with a number of its own.
  const known = types.find((type) => type.name === name && type.deleted !== '1')
  const type = known ?? { _id: newId(shop, 'ct'), name, templates: [] }
  if (type.templates.some((template) => template.message === message)) return
  shop.maindb.save({ ...type, templates: [...type.templates, { message }] } satisfies TemplateType)
}

async function saveCampaign(shop: Shop, _id: string, fields: Partial<Campaign>): Promise<void> {
  checkMessage(fields)
  checkCustomers(fields.customers)
  const now = Date.now()
  const next = nextSendingTime(now, await readSettings(shop))
  // Without a schedule of its own, a campaign takes the next sending time.
  const eventDateTime = fields.event_sheduled === '1' ? timeFrom(fields.eventDateTime, now) : next
  // Status and time stand after the sent fields, so a client can't store a campaign as sent
  // already.
  const campaign = { ...fields, _id, status: 'pending', eventDateTime } as Campaign
  // Sending at once needs both: the next sending time is this very moment, and the campaign is
  // due. One planned for tomorrow is saved even if sending is possible now, and one that is due
  // waits if the next sending time is later.
  if (next === now && eventDateTime <= now) await sendCampaign(shop, campaign)
  else shop.maindb.save(campaign)
}

async function findUnsent(shop: Shop, sent: Sent<Campaign>): Promise<Campaign & Doc> {
  const campaign = await find<Campaign>(shop, 'cmp', sent)
  // Changing and deleting both pass through here, so a campaign that is no longer pending can be
  // neither altered nor removed.
  if (campaign.status !== 'pending') throw new Refusal('This campaign has been sent already')
  return campaign
}

async function saveRepeating<T extends ScheduledCampaign | Wisher>(
  shop: Shop,
  type: string,
  sent: Sent<T>,
): Promise<void> {
  const before = sent._id ? await find<T & Repeating>(shop, type, sent) : undefined
  const fields = fieldsOf<T>(sent)
  checkMessage(fields)
  checkTimetable(fields)
  // Only the first save can add a template; later edits of the same record leave the templates
  // alone.
  if (!before) await keepAsTemplate(shop, fields as CustomerMessage)
  shop.maindb.save({
    ...fields,
    _id: before?._id ?? newId(shop, type),
    ...switched(before, fields.status),
  } as Doc)
}

async function checkDays(shop: Shop, { startDate, endDate }: Partial<ScheduledCampaign>): Promise<void> {
  const [start, end] = [startDate, endDate].map((date) => Date.parse(String(date)))
  if (!Number.isFinite(start) || !Number.isFinite(end))
    throw new Refusal('Please choose the first and last day')
  const settings = await readSettings(shop)
  // Calendar days on the shop's clock are compared, not moments: a start at 15:00 and an end at
  // 09:00 on the same day are accepted as a schedule of one day.
  if (onShopClock(end!, settings).isBefore(onShopClock(start!, settings), 'day'))
    throw new Refusal('The last day comes before the first')
}

function checkOccasion({ type, daysBefore }: Partial<Wisher>): void {
  if (type !== 'birth_date' && type !== 'anniversary') throw new Refusal('Please choose the occasion')
  if (!isDaysBefore(daysBefore)) throw new Refusal('Please enter the days before')
}

/**
 * Serves creating and updating alike, because `saveRepeating` decides by the `_id`. The checks
 * come first, so a refused schedule stores nothing.
 */
const schedule: Handler = async ({ shop, params }) => {
  const sent = params as Sent<ScheduledCampaign>
  await checkDays(shop, sent)
  checkCustomers(sent.customers)
  await saveRepeating(shop, 'schedule', sent)
  return saved
}

export const campaigns: Handlers = {
  async 'crm/create'({ shop, params }) {
    const fields = fieldsOf(params as Sent<Campaign>)
    await saveCampaign(shop, newId(shop, 'cmp'), fields)
    // This follows the save, so a campaign that was refused leaves no template behind.
    await keepAsTemplate(shop, fields as CustomerMessage)
    return saved
  },

  async 'crm/update'({ shop, params }) {
    const { _id } = await findUnsent(shop, params as Sent<Campaign>)
    // The sent fields replace the stored ones as a whole: only the id is carried over from the
    // stored campaign.
    await saveCampaign(shop, _id, fieldsOf(params as Sent<Campaign>))
    return saved
  },

  async 'crm/delete'({ shop, params }) {
    const campaign = await findUnsent(shop, params as Sent<Campaign>)
    shop.maindb.save({ ...campaign, deleted: '1' })
    return deleted
  },

  'crm/createSchedule': schedule,
  'crm/updateSchedule': schedule,

  async 'crm/wisher'({ shop, params }) {
    const sent = params as Sent<Wisher>
    checkOccasion(sent)
    // The days may arrive as text and are stored as a number, "3" as 3.
    await saveRepeating(shop, 'wisher', { ...sent, daysBefore: Number(sent.daysBefore) })
    return saved
  },
}
