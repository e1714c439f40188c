import type { CommonToolkit } from '@/frame/commonToolkit'
import { stillInFront } from '@/frame/dialogs/modals'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import { shopClockText } from '@/frame/writing/shopDates'
import { exportImportDataSvc } from '@/api/exportImportDataSvc'
import type { RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { personDates } from './personRules'

/** It may also say what was left out. */
const messageDuration = 6000

interface Files {
  /** Where the shop server takes them: a REST key, or a path. */
  importKey: string
  fileName: string
  people(): readonly object[]
}

/** Dates as days of the shop's calendar, in a form that spreadsheets leave alone. */
const withDays = (person: object): object =>
  Object.fromEntries(
    Object.entries(person).map(([name, value]) => [
      name,
      personDates.includes(name) ? shopClockText(value, 'YYYY-MM-DD[T10:00Z]') : value,
    ]),
  )

/** A register as a file for spreadsheets, and back. */
export function installPersonFiles<S extends RootState & CommonToolkit>(screen: S, files: Files) {
  const scope = install(screen, {
    importResultMsg: '',
    importColumns:
      'Its first line names the columns, as in an exported file: first_name, last_name, phone_number, email, birth_date (2026-12-31) and so on.',

    openImport: (): Promise<void> => dialog.open(),
    closeImportModal: (): Promise<void> => dialog.close(),

    /** The dialog stays open until the shop has taken the file: what it refuses can be mended and chosen again. */
    async uploadFile(text: string): Promise<void> {
      const isInFront = stillInFront()
      try {
        const { message } = (await exportImportDataSvc.uploadFile(text, files.importKey)) as {
          message: string
        }
        if (isInFront()) void dialog.close()
        scope.showFlashMessage(JSON.stringify(message), messageDuration, 'importResultMsg')
      } catch (error) {
        scope.handleError(error)
      }
    },

    exportFile: (): Promise<void> =>
      exportImportDataSvc
        .JSONToCSVConvertorEx(files.people().map(withDays), files.fileName)
        .catch(scope.handleError),
  })
  const dialog = screenDialog(() => import('@/screens/Common/importCsv.vue'), scope)
  return scope
}
