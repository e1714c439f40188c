/*
 * Turns a command from an owner's phone into the data to send back. A 'get' path picks one of the
 * shop's lists, a 'reports' path the day's sales or a written report. Before a written report
 * runs, the employee it asks for is turned into a login name.
 */
import type { Employee } from '@/documents/person'
import type { Shop } from '../data'
import type { Asked } from '../reports/bills'
import { summaryOf } from '../reports/summaries'
import { writtenReports } from '../reports/written'
import { readSettings } from '../settings'
import { printedDay } from '../shopTime'
import { remoteLists } from './lists'

/** What an owner's phone asks for. */
export interface OwnersCommand {
  cmd: 'get' | 'reports'
  path: string
  prms: Asked | ''
}

async function todaysSales(shop: Shop): Promise<object[]> {
  const { rows, totals } = await summaryOf(shop, 'days', {})
  const settings = await readSettings(shop)
  const sale_date = printedDay(Date.now(), settings)
  // A day without sales has no row, so the quantity falls back to 0.
  return [{ sale_date, quantity_purchased: rows[0]?.sums.quantity ?? 0, ...totals }]
}

/** Phones name an employee by the id, or by whatever their owner typed. */
async function loginOf({ users }: Shop, wanted: unknown): Promise<string> {
  const text = String(wanted).trim().toLowerCase()
  const all = await users.all<Employee>('org.couchdb.user:')
  const isMeant = ({ person_id, name, first_name, last_name }: Employee) =>
    [person_id, name, first_name, `${first_name} ${last_name}`].some((own) => own?.toLowerCase() === text)
  // If nobody matches, the text itself is used, trimmed and in lower case.
  return all.find(isMeant)?.name ?? text
}

async function report(shop: Shop, name: keyof typeof writtenReports, asked: Asked): Promise<object> {
  const emp = asked.emp ? await loginOf(shop, asked.emp) : undefined
  return writtenReports[name](shop, { ...asked, emp })
}

/** Nothing for a command that no shop knows. */
export async function answerOf(shop: Shop, { cmd, path, prms }: OwnersCommand): Promise<unknown> {
  // Only the table's own keys count: a path like 'toString' gives undefined, not an inherited
  // function.
  if (cmd === 'get') return Object.hasOwn(remoteLists, path) ? remoteLists[path]!(shop) : undefined
  if (cmd !== 'reports') return undefined
  if (path === 'todaysSalesummary') return todaysSales(shop)
  if (Object.hasOwn(writtenReports, path))
    return report(shop, path as keyof typeof writtenReports, prms || {})
  return undefined
}
