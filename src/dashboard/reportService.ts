import dayjs from 'dayjs'
import { reactive } from 'vue'
import { go } from '@/frame/navigation/navigation'
import { shopClock } from '@/frame/writing/shopClock'
import { momentInShop } from '@/frame/writing/shopZone'
import { topModal } from '@/frame/dialogs/modals'
import { showPassingNotice } from '@/frame/dialogs/passingNotice'
import { moduleOf } from '@/frame/navigation/screenGroups'
import { rootState } from '@/state/rootState'
import { shownReports } from '@/reports/shownReport'
import { kassaroPHPAdapterApiSvc } from './kassaroPHPAdapterApiSvc'
import { reportOf, stateOf, type RemoteReportKey } from './remoteReports'
import { shopQuestion } from './shopQuestion'

/** What the parameter dialog edits and the shop server gets, for all reports alike. */
export interface ReportInputParms {
  start_date: Date
  end_date: Date
  excel: '0' | '1'
  stock: 'all' | '1'
  item_count: 'all'
  rec_type: 'all' | 'receiving' | 'returns' | 'requisitions'
  /** Percent. */
  dis: string
  sale_type: 'all' | 'sales' | 'returns'
  /** A named period: its first and last moment, joined by "/". */
  Range?: string
  /** `person_id` */
  customer?: string
  /** `person_id`, or what the owner typed. */
  emp?: string
}

const newParms = (): ReportInputParms => ({
  start_date: new Date(shopClock.now()),
  end_date: new Date(shopClock.now()),
  excel: '0',
  stock: '1',
  item_count: 'all',
  rec_type: 'all',
  dis: '0',
  sale_type: 'all',
})

function take(answer: Record<string, unknown>): void {
  const key = reportService.showReport!
  const state = stateOf(key)
  const hasData = Object.keys(answer).length > 0
  shownReports[state] = hasData ? reportOf(key).shown(answer) : undefined
  if (!hasData) return showPassingNotice('Your shop has no data for this report')
  // Whoever went on to something else, a sale or the next report, is not called away from it.
  const isAmongReports = moduleOf(rootState.currentState) === moduleOf(state)
  if (isAmongReports && !topModal()) return void go(state)
  reportService.arrived = key
  // The list of reports offers it, too. What lies behind an open dialog cannot be pressed.
  const offer = topModal() ? undefined : { text: 'Open', does: () => void go(state) }
  showPassingNotice(`${shownReports[state]!.title} has arrived`, { offer })
}

/** A year of a large shop takes its server a while. */
const question = shopQuestion(take, { patience: 60, once: true })

/** The reports that an owner asks the shop for from afar. */
export const reportService = reactive({
  question,
  showReport: undefined as RemoteReportKey | undefined,
  /** Came while its owner was busy, and was not looked at yet. */
  arrived: undefined as RemoteReportKey | undefined,
  /** Kept from one report to the next. */
  reportInputParms: undefined as ReportInputParms | undefined,
  DateRange: kassaroPHPAdapterApiSvc.getDateRangeApi(),

  /** Named periods move on with the days, a chosen one too. */
  initReportParams(): ReportInputParms {
    const parms = (reportService.reportInputParms ??= newParms())
    const chosen = reportService.DateRange.find(({ date }) => date === parms.Range)?.label
    reportService.DateRange = kassaroPHPAdapterApiSvc.getDateRangeApi()
    if (chosen) reportService.chooseRange(reportService.DateRange.find(({ label }) => label === chosen)?.date)
    return parms
  },

  chooseRange(range: string | undefined): void {
    const parms = reportService.reportInputParms!
    parms.Range = range
    if (!range) return
    const [start, end] = range.split('/')
    parms.start_date = momentInShop(dayjs(start).toDate())
    // The beginning of its last day, as if that had been picked.
    parms.end_date = momentInShop(dayjs(end).startOf('day').toDate())
  },

  chooseDate(edge: 'start_date' | 'end_date', day: Date): void {
    Object.assign(reportService.reportInputParms!, { [edge]: day, Range: undefined })
  },

  processAndShowThisReport(prms: ReportInputParms, key: RemoteReportKey): void {
    reportService.showReport = key
    question.ask({ cmd: 'reports', path: reportOf(key).path, prms: { ...prms } })
  },
})
