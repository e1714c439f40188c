import type { AutoReport, Campaign, ScheduledCampaign, Wisher } from '@/documents/campaigns'
import type { Shop } from '../data'
import type { Lookup } from '../lookup'
import { readSettings } from '../settings'
import type { Doc } from '../store'
import { dueTime, greetedOn, isSentOn, timesOfDay } from './dueTimes'
import { isReportDay, mailReport, reportTime } from './mailReport'
import { chosenCustomers, sendMessage, type Sender } from './sendMessage'

/** What the server notes on whatever repeats: everything due up to then has been sent. */
export interface Repeating {
  sentUntil: number
}

const byStatus = <T extends { status: string }>(type: string): Lookup<T> => ({
  type,
  keysOf: ({ status }) => [status],
})

const campaigns = byStatus<Campaign>('cmp_')
const schedules = byStatus<ScheduledCampaign & Repeating>('schedule_')
const autoReports = byStatus<AutoReport & Repeating>('autoReport_')
const wishers = byStatus<Wisher & Repeating>('wisher_')

export async function sendCampaign(shop: Sender, campaign: Campaign & Doc): Promise<void> {
  const customers = await chosenCustomers(shop, campaign.customers)
  const reached = await sendMessage(shop, campaign, customers, Number(campaign.eventDateTime))
  shop.maindb.save({
    ...campaign,
    status: reached.size ? 'completed' : 'failed',
    customers: campaign.customers.map(({ _id }) => ({
      _id,
      status: reached.has(_id) ? 'completed' : 'failed',
    })),
  } satisfies Campaign)
}

/** Campaigns whose time has come, and today's turn of what repeats. */
export async function sendWhatIsDue(shop: Shop, now: number): Promise<void> {
  const settings = await readSettings(shop)
  for (const campaign of await shop.maindb.find(campaigns, 'pending')) {
    if (Number(campaign.eventDateTime) <= now) await sendCampaign(shop, campaign)
  }

  const takeTurn = (record: Repeating & Doc, times: string[]): number | undefined => {
    const time = dueTime(times, record.sentUntil, now, settings)
    if (time) shop.maindb.save({ ...record, sentUntil: time })
    return time
  }
  for (const schedule of await shop.maindb.find(schedules, 'pending')) {
    const time = isSentOn(schedule, now, settings) && takeTurn(schedule, timesOfDay(schedule, settings))
    if (time) await sendMessage(shop, schedule, await chosenCustomers(shop, schedule.customers), time)
  }
  for (const wisher of await shop.maindb.find(wishers, 'pending')) {
    const time = takeTurn(wisher, timesOfDay(wisher, settings))
    if (!time) continue
    const customers = await chosenCustomers(shop, wisher.customers)
    await sendMessage(shop, wisher, greetedOn(wisher, customers, now, settings), time)
  }
  for (const report of await shop.maindb.find(autoReports, 'pending')) {
    const time = isReportDay(report, now, settings) && takeTurn(report, [reportTime])
    if (time) await mailReport(shop, report, time)
  }
}
