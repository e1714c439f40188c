/*
 * Joins the period of a request with the summary counted from its bills, where the kind of summary
 * also decides which bills are read.
 */
import {
  summaryKinds,
  summaryOf as summed,
  type Summary,
  type SummaryName,
} from '@/sharedRules/reports/summaries'
import type { Shop } from '../data'
import { sourceOf, type Asked, type ReportPeriod } from './bills'

export async function summaryOf(
  shop: Shop,
  name: SummaryName,
  asked: Asked,
): Promise<Summary & ReportPeriod> {
  const { source, ...period } = await sourceOf(shop, asked, summaryKinds[name])
  return { ...period, ...(await summed(name, source)) }
}
