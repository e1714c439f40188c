/*
 * Serves three kinds of page with one scope, told apart by the name of the current state: the
 * groups, the reports of one group, and a single report. Choosing a report opens the dialog for
 * its parameters, and from there reportService asks the shop. The answer comes back through
 * shownReports, which the getters read at each access, so a page follows what arrives later.
 */
import { go } from '@/frame/navigation/navigation'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import { shownReports } from '@/reports/shownReport'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { kassaroPHPAdapterApiSvc } from './kassaroPHPAdapterApiSvc'
import {
  isMenu,
  menuOf,
  menuTitles,
  remoteReports,
  reportOf,
  stateOf,
  type RemoteMenu,
  type RemoteReportKey,
} from './remoteReports'
import type { AskedField } from './remoteReportShapes'
import { reportService } from './reportService'

export type IotReportsScope = ReturnType<typeof iotReportsCntrlr>

/** The groups of reports, the list of each group, and the pages of the reports that the shop has sent. */
export function iotReportsCntrlr(screen: RootState) {
  const dialog = screenDialog(() => import('@/screens/iotTemplates/iotGetReportParams.vue'), screen)
  // Read once: the getters below stay with this page even when the current state has moved on.
  const state = rootState.currentState!
  // For example, 'app.iotReports' becomes 'iotReports'.
  const name = state.slice('app.'.length) as 'iotReports' | RemoteMenu | RemoteReportKey

  const scope = install(screen, {
    question: reportService.question,
    reportInputParms: reportService.initReportParams(),
    chooseRange: reportService.chooseRange,
    chooseDate: reportService.chooseDate,
    report2get: undefined as RemoteReportKey | undefined,
    /** Of the columns, where the screen is too narrow for all of them. */
    columnPage: 0,

    get shown() {
      return shownReports[state]
    },
    /** A report that came while its owner was busy. */
    get arrived() {
      // Undefined while nothing waits, so the page has nothing to offer.
      const { arrived } = reportService
      const report = arrived && shownReports[stateOf(arrived)]
      return report && { title: report.title, open: () => go(stateOf(arrived)) }
    },
    get DateRange() {
      return reportService.DateRange
    },
    get customersList() {
      return kassaroPHPAdapterApiSvc.getCustomersApi()
    },
    get EmployeeList() {
      return kassaroPHPAdapterApiSvc.getEmployeeApi()
    },

    menuTitle: isMenu(name) ? menuTitles[name] : 'Reports',
    menu: isMenu(name)
      ? Object.entries(remoteReports[name]).map(([key, { label }]) => ({
          label,
          open: (): Promise<void> => scope.openReportInputModal(key as RemoteReportKey),
        }))
      : Object.entries(menuTitles).map(([menu, label]) => ({
          label,
          open: (): Promise<void> => go(stateOf(menu as RemoteMenu)),
        })),

    async openReportInputModal(key: RemoteReportKey): Promise<void> {
      // Set before the dialog opens, because hasField and getThisReport take for granted that a
      // report is chosen.
      scope.report2get = key
      reportService.initReportParams()
      await dialog.open()
    },
    closeReportInputModal: () => void dialog.close(),
    hasField: (field: AskedField): boolean => reportOf(scope.report2get!).fields.includes(field),

    getThisReport(): void {
      void dialog.close()
      reportService.processAndShowThisReport(scope.reportInputParms, scope.report2get!)
    },
  })

  // Back leads one level up: from a report to its group, from a group to the list of groups.
  if (isMenu(name)) rootState.goBack = () => go('app.iotReports')
  else if (name !== 'iotReports') {
    rootState.goBack = () => go(stateOf(menuOf(name)))
    // The owner is looking at it now, so it need not be offered any longer.
    if (reportService.arrived === name) reportService.arrived = undefined
    // Without a report from the shop this page would be empty.
    if (!scope.shown) void go('app.iotReports')
  }
  return scope
}
