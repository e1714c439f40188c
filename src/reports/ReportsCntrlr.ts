/*
 * Serves one navigation state, be it the menu, the list of a family or a finished report. Choices
 * in the input form become parameters, the report is computed under the overlay and stored under
 * its own state, and then that state is navigated to, where another controller reads it. The
 * stored report carries a function that computes it again with the same parameters, used when its
 * bills or the local copy of the databases change.
 */
import { installCommonToolkit } from '@/frame/commonToolkit'
import { copyStage, renewWithCopy } from '@/databases/pastSales'
import { loadingOverlay } from '@/frame/dialogs/loadingOverlay'
import { go, goFromHere } from '@/frame/navigation/navigation'
import { moduleOf } from '@/frame/navigation/screenGroups'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import { employeeDataSvc } from '@/people/employeeDataSvc'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { dateRanges } from './dateRanges'
import type { TransactionRow } from '@/sharedRules/reports/billLists'
import { newReportForm, paramsOf, takeRange } from './reportForm'
import {
  familyTitles,
  reportKinds,
  reportsOf,
  type ReportFamily,
  type ReportKey,
  type ReportKind,
} from './reportKinds'
import { exportReport, installReportFiles } from './reportFiles'
import { shownReports } from './shownReport'
import { installTransactionActions, onChangeOf } from './transactionActions'

export type ReportsScope = ReturnType<typeof ReportsCntrlr>

interface MenuEntry {
  label: string
  open(): unknown
}

/** The Reports screen, the list of each family, and the screens of the finished reports. */
export function ReportsCntrlr(screen: RootState) {
  const dialog = screenDialog(() => import('@/screens/Reports/reportInputParams.vue'), screen)
  // Read once: the controller keeps to this state even when the current one moves on.
  const state = rootState.currentState!
  // "app.summaryrep" gives "summaryrep". A state that is no family falls back to the title
  // "Reports" and a menu of all families.
  const family = state.slice('app.'.length) as ReportFamily

  // Looked up at each call, because a renewal replaces the stored report and its rows.
  const listed = () => (shownReports[state]?.rows ?? []) as TransactionRow[]
  const host = installReportFiles(
    installTransactionActions(installCommonToolkit(screen), listed),
    () => shownReports[state],
  )

  const scope = install(host, {
    RepoStruct: newReportForm(),
    DateRange: dateRanges(),
    whichReport: undefined as ReportKey | undefined,
    /** Of the columns, where the screen is too narrow for all of them. */
    columnPage: 0,

    get shown() {
      return shownReports[state]
    },
    get EmployeeList() {
      return employeeDataSvc.getEmployeesByName()
    },

    menuTitle: familyTitles[family] ?? 'Reports',

    get menu(): MenuEntry[] {
      if (family in familyTitles)
        return reportsOf(family).map(({ key, label }) => ({
          label,
          // A report without fields has nothing to ask and runs at once.
          open: () => (reportKinds[key].fields ? scope.openReportInputModal(key) : show(key)),
        }))
      return (Object.keys(familyTitles) as ReportFamily[]).map((family) => ({
        label: familyTitles[family],
        open: () => go(`app.${family}`),
      }))
    },

    async openReportInputModal(key: ReportKey): Promise<void> {
      scope.whichReport = key
      // Worked out again at each opening, since a screen left open overnight would offer the days
      // of yesterday.
      scope.DateRange = dateRanges()
      scope.RepoStruct.rangeFormat = true
      scope.RepoStruct.Range = scope.DateRange[0]!.date
      await dialog.open()
    },
    closeReportInputModal: () => void dialog.close(),

    async getThisReport(): Promise<void> {
      takeRange(scope.RepoStruct)
      void dialog.close()
      await show(scope.whichReport!)
    },

    /** Under a progress bar. */
    async compute(work: () => Promise<void>): Promise<boolean> {
      loadingOverlay.showNotice('')
      try {
        await work()
        return true
      } catch (error) {
        scope.handleError(error)
        return false
      } finally {
        loadingOverlay.hideNotice()
      }
    },
  })

  async function show(key: ReportKey): Promise<void> {
    // Taken before the computing starts, so that it belongs to the screen where the report was
    // asked for.
    const go = goFromHere()
    const { state, fields = [], run }: ReportKind = reportKinds[key]
    const params = paramsOf(scope.RepoStruct, fields)
    const renew = async () => {
      // Noted before the run. If the copy changes during it, the report keeps the older stage and
      // is not mistaken for one made from the newer copy.
      const stage = copyStage()
      // Stored after the run has succeeded, so a failed renewal leaves the earlier report in
      // place.
      shownReports[state] = { ...(await run(params, loadingOverlay.showDone)), stage, renew }
    }
    // The error has been shown by then, and the user stays on the form's screen.
    if (!(await scope.compute(renew))) return
    if (fields.includes('excel') && scope.RepoStruct.excel === '1') await exportReport(shownReports[state]!)
    await go(state)
  }

  renewWithCopy(
    () => scope.shown?.stage,
    () => void scope.compute(scope.shown!.renew!),
  )
  const { shown } = scope
  if (shown?.hasTransactions) {
    const renew = () => void scope.compute(scope.shown!.renew!)
    onChangeOf(listed, renew)
    // Back from the till, where one of them was edited.
    if (moduleOf(rootState.previousState) !== 'Reports') renew()
  }
  return scope
}
