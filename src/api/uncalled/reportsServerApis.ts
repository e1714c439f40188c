import type { ReportFile, ReportFileHead, ReportFileRequest, TallyPeople } from '../reportsServerApis'
import { endpoint, endpointWithReply, restClient } from '../restClient'

type Message = { message: string }

/** Files of reports that the server keeps. */
export const reportsDownloadServerApis = restClient('error', {
  generateReport: endpoint<ReportFileRequest, ReportFileHead>('GET', 'reports/generateReport'),
  /** The newest first. */
  getAllReports: endpoint<void, ReportFileHead[]>('GET', 'reports/getAllReports'),
  deleteReport: endpoint<{ id: number }, Message>('GET', 'reports/deleteReport'),
  deleteAllReports: endpoint<void, Message>('GET', 'reports/deleteAllReports'),
  downloadReport: endpoint<{ id: number }, ReportFile>('GET', 'reports/downloadReport'),
})

/** Customers and suppliers for the shop's accounting package, and from it: its file of masters, as text. */
export const tallyServerApis = restClient('reply', {
  importToBrontel: endpointWithReply<{ xml: string }, TallyPeople>('POST', 'tally/convertTallyToBrontel'),
  exportFromBrontel: endpointWithReply<void, { xml: string }>('GET', 'tally/convertBrontelToTally'),
})
