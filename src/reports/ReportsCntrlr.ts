import { installCommonToolkit } from '@/frame/commonControllerValidationSvc'
import { loadingOverlay } from '@/frame/loadingOverlay'
import { go } from '@/frame/navigation'
import { screenDialog } from '@/frame/screenDialog'
import { customerDataSvc } from '@/people/customerDataSvc'
import { employeeDataSvc } from '@/people/employeeDataSvc'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { dateRanges } from './dateRanges'
import { newReportForm, paramsOf, takeRange } from './reportForm'
import {
  familyTitles,
  reportKinds,
  reportsOf,
  type ReportFamily,
  type ReportKey,
  type ReportKind,
} from './reportKinds'
import { shownReports } from './shownReport'

export type ReportsScope = ReturnType<typeof ReportsCntrlr>

interface MenuEntry {
  label: string
  open(): unknown
}

/** The Reports screen, the list of each family, and the screens of the finished reports. */
export function ReportsCntrlr(screen: RootState) {
  const dialog = screenDialog('Reports/reportInputParams', screen)
  const state = rootState.currentState!
  const family = state.slice('app.'.length) as ReportFamily

  const scope = install(installCommonToolkit(screen), {
    RepoStruct: newReportForm(),
    DateRange: dateRanges(),
    whichReport: undefined as ReportKey | undefined,
    /** Where the screen is too narrow for all columns, the second half of them is shown. */
    showFull: false,

    get shown() {
      return shownReports[state]
    },
    get customersList() {
      return customerDataSvc.getAllCustomers()
    },
    get EmployeeList() {
      return employeeDataSvc.getEmployeesByName()
    },

    menuTitle: familyTitles[family] ?? 'Reports',

    get menu(): MenuEntry[] {
      if (family in familyTitles)
        return reportsOf(family).map(({ key, label }) => ({
          label,
          open: () => (reportKinds[key].fields ? scope.openReportInputModal(key) : show(key)),
        }))
      return (Object.keys(familyTitles) as ReportFamily[]).map((family) => ({
        label: familyTitles[family],
        open: () => go(`app.${family}`),
      }))
    },

    async openReportInputModal(key: ReportKey): Promise<void> {
      scope.whichReport = key
      scope.RepoStruct.rangeFormat = true
      scope.RepoStruct.Range = scope.DateRange[0]!.date
      await dialog.open()
    },
    closeReportInputModal: () => void dialog.close(),

    showFullTab: (show: boolean) => void (scope.showFull = show),

    async getThisReport(): Promise<void> {
      takeRange(scope.RepoStruct)
      void dialog.close()
      await show(scope.whichReport!)
    },
  })

  async function show(key: ReportKey): Promise<void> {
    const { state, fields = [], run }: ReportKind = reportKinds[key]
    loadingOverlay.showNotice('')
    try {
      shownReports[state] = await run(paramsOf(scope.RepoStruct, fields), loadingOverlay.showDone)
      await go(state)
    } catch (error) {
      scope.handleError(error)
    } finally {
      loadingOverlay.hideNotice()
    }
  }
  return scope
}
