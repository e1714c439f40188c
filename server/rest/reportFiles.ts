/*
 * Works out a summary or detailed report, turns its rows into CSV text and keeps that text in the
 * shop's `reportFiles` store. Generating and listing answer with the id, title and time alone; the
 * text travels only with a download. Downloading and deleting both go through `find`, which
 * refuses an id that is not stored.
 */
import Papa from 'papaparse'
import type { ReportFile, ReportFileRequest } from '@/api/reportsServerApis'
import { isOn, type OnOff } from '@/documents/settingsDocument'
import { summaryKinds, type SummaryName } from '@/sharedRules/reports/summaries'
import type { Shop } from '../data'
import { Refusal } from '../failures'
import { detailedKinds, detailsOf, type DetailedName } from '../reports/details'
import { summaryOf } from '../reports/summaries'
import type { Doc } from '../storage/store'
import type { Handlers } from './request'

type Asked = Omit<ReportFileRequest, 'isDetailRep'> & { isDetailRep?: OnOff }

async function rowsOf(shop: Shop, { report, isDetailRep, ...asked }: Asked) {
  const isDetailed = isOn(isDetailRep)
  // `Object.hasOwn` lets only the listed names pass; a plain lookup would also accept inherited
  // ones such as `constructor`.
  if (!Object.hasOwn(isDetailed ? detailedKinds : summaryKinds, report))
    throw new Refusal(`There is no report "${report}"`)
  if (isDetailed) return detailsOf(shop, report as DetailedName, asked, true)
  const { title, rowName, rows } = await summaryOf(shop, report as SummaryName, asked)
  // The name of each row becomes a column headed by `rowName`, followed by one column for each
  // sum.
  return { title, rows: rows.map(({ name, sums }) => ({ [rowName]: name, ...sums })) }
}

const idOf = (id: unknown) => `report_${id}`

async function find({ reportFiles }: Shop, params: unknown): Promise<ReportFile & Doc> {
  const file = await reportFiles.get<ReportFile>(idOf((params as { id?: unknown }).id))
  if (!file) throw new Refusal('This report is no longer there')
  return file
}

/** Reports as files for a spreadsheet, with the figures of the moment at which they were asked for. */
export const reportFiles: Handlers = {
  async 'reports/generateReport'({ shop, params }): Promise<Omit<ReportFile, 'text'>> {
    const { title, rows } = await rowsOf(shop, params as Asked)
    const id = shop.registers.nextNumber('reportFile')
    const head = { id, title, time: Date.now() }
    // A tax that only some bills have is a column all the same.
    const fields = [...new Set(rows.flatMap((row) => Object.keys(row)))]
    // With `escapeFormulae`, Papa marks cells that begin like a formula, so that a spreadsheet
    // shows an item's or customer's name as text instead of calculating it.
    shop.reportFiles.save({
      _id: idOf(id),
      ...head,
      text: Papa.unparse({ fields, data: rows }, { escapeFormulae: true }),
    } as Doc)
    return head
  },

  async 'reports/getAllReports'({ shop }): Promise<Omit<ReportFile, 'text'>[]> {
    const files = await shop.reportFiles.all<ReportFile>()
    // The highest number, which is the latest report, comes first.
    return files.map(({ id, title, time }) => ({ id, title, time })).sort((one, other) => other.id - one.id)
  },

  async 'reports/downloadReport'({ shop, params }): Promise<ReportFile> {
    const { id, title, time, text } = await find(shop, params)
    return { id, title, time, text }
  },

  async 'reports/deleteReport'({ shop, params }) {
    // An unknown id is refused by `find` before anything is removed.
    shop.reportFiles.remove((await find(shop, params))._id)
    return { message: 'Report deleted' }
  },

  async 'reports/deleteAllReports'({ shop }) {
    await shop.reportFiles.replaceAll([])
    return { message: 'All reports deleted' }
  },
}
