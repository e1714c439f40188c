/*
 * Finds the pending reports, campaigns, schedules and wishers whose time has come and hands them
 * on to be written. Reports go first and at any hour, the others only within the sending hours.
 * What repeats carries sentUntil, from which the next search for due times starts, and it is moved
 * forward before anything is sent. A campaign gets a new status instead, which takes it out of the
 * pending ones.
 */
import type { AutoReport, Campaign, ScheduledCampaign, Wisher } from '@/documents/campaigns'
import type { Shop } from '../data'
import type { Lookup } from '../storage/lookup'
import { readSettings } from '../settings'
import type { Doc } from '../storage/store'
import { everybodyIn } from '../rest/people'
import { dueTimes, greetedOn, isSentOn, nextSendingTime, timesOfDay } from './dueTimes'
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
  const settings = await readSettings(shop)
  // A campaign set for the night carries the time of the next sending hour.
  const time = nextSendingTime(Number(campaign.eventDateTime), settings)
  const reached = await sendMessage(shop, campaign, customers, time)
  shop.maindb.save({
    ...campaign,
    status: reached.size ? 'completed' : 'failed',
    customers: campaign.customers.map(({ _id }) => ({
      _id,
      status: reached.has(_id) ? 'completed' : 'failed',
    })),
  } satisfies Campaign)
}

/** Campaigns whose time has come, and the turns of what repeats. At night only the owner is written to. */
export async function sendWhatIsDue(shop: Shop, now: number): Promise<void> {
  const settings = await readSettings(shop)
  // Turns that were missed shrink to one message: if 09:00 and 12:00 are both due, sentUntil
  // becomes 12:00 and 12:00 is returned. With no turn due, nothing is saved.
  const takeTurns = (record: Repeating & Doc, times: number[]): number | undefined => {
    const last = times.at(-1)
    if (last) shop.maindb.save({ ...record, sentUntil: last })
    return last && nextSendingTime(last, settings)
  }

  for (const report of await shop.maindb.find(autoReports, 'pending')) {
    const due = dueTimes([reportTime], report.sentUntil, now, settings, 0)
    // Looking back 0 days leaves only today's reportTime, so a report missed yesterday is not made
    // up for.
    const time = isReportDay(report, now, settings) && due.at(-1)
    if (!time) continue
    shop.maindb.save({ ...report, sentUntil: time })
    await mailReport(shop, report, time)
  }
  // Nothing has been marked yet for what follows, so it is found again in the morning.
  if (nextSendingTime(now, settings) > now) return

  for (const campaign of await shop.maindb.find(campaigns, 'pending')) {
    if (Number(campaign.eventDateTime) <= now) await sendCampaign(shop, campaign)
  }
  for (const schedule of await shop.maindb.find(schedules, 'pending')) {
    const due = dueTimes(timesOfDay(schedule, settings), schedule.sentUntil, now, settings)
    const time = takeTurns(
      schedule,
      due.filter((time) => isSentOn(schedule, time, settings)),
    )
    if (time) await sendMessage(shop, schedule, await chosenCustomers(shop, schedule.customers), time)
  }
  for (const wisher of await shop.maindb.find(wishers, 'pending')) {
    const due = dueTimes(timesOfDay(wisher, settings), wisher.sentUntil, now, settings)
    const time = takeTurns(wisher, due)
    if (!time) continue
    const register = await everybodyIn(shop, 'customer')
    // The register is read once, so a customer found for two due times is the same object and
    // stays single in the set.
    const greeted = new Set(due.flatMap((time) => greetedOn(wisher, register, time, settings)))
    await sendMessage(shop, wisher, [...greeted], time)
  }
}
