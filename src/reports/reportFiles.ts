/*
 * Takes the report on the screen out of the app, as a CSV file, on paper or by mail. File and mail
 * share the same rows, built from raw values, while paper gets the formatted texts of the screen.
 * The methods are installed on a screen and ask `shown` when they are called, so they work on the
 * report that is there at that moment.
 */
import { commonServerApis } from '@/api/commonServerApis'
import { messageOf } from '@/frame/writing/errorMessage'
import type { CommonToolkit } from '@/frame/commonToolkit'
import { showPrompt } from '@/frame/dialogs/popups'
import { cellText } from '@/frame/widgets/tableColumns'
import { exportImportDataSvc } from '@/api/exportImportDataSvc'
import { printHelperSvc } from '@/printing/printHelperSvc'
import { mailSender } from '@/receipts/mailSender'
import { withoutNoise } from '@/sharedRules/roundOff'
import type { RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import type { ReportRow, ShownReport } from './shownReport'

/**
 * Numbers stay numbers, without currency or other formatting, so that a spreadsheet can add them
 * up. Null and undefined become an empty cell.
 */
function fileCell({ value }: ShownReport['columns'][number], row: ReportRow): unknown {
  const figure = value(row)
  return typeof figure === 'number' ? withoutNoise(figure) : (figure ?? '')
}

/**
 * A report may bring other columns and rows for its file than for the screen. Cells are keyed by
 * column title, so two columns of one title would leave a single cell.
 */
function fileRows(report: ShownReport): object[] {
  const { columns, rows } = report.forFile?.() ?? report
  return rows.map((row) => Object.fromEntries(columns.map((column) => [column.title, fileCell(column, row)])))
}

export const exportReport = (report: ShownReport): Promise<void> =>
  exportImportDataSvc.JSONToCSVConvertor(fileRows(report), report.title || 'Report', true)

/** The server wraps its words for the user into JSON inside the failure's text. */
function reasonOf(failure: unknown): string {
  const text = (failure as { error?: { message?: string } } | undefined)?.error?.message
  try {
    // No text, text that is not JSON and JSON without `error` all throw here. The catch then gives
    // the raw text, or the general message if there is none.
    return JSON.parse(text!).error.message
  } catch {
    return text || messageOf(failure)
  }
}

/** A shown report as a file, and by mail. */
export function installReportFiles<S extends RootState & CommonToolkit>(
  screen: S,
  shown: () => ShownReport | undefined,
) {
  const scope = install(screen, {
    // A report must be on the screen, as in the methods below that use `shown()!`.
    exportThisReport: () => exportReport(shown()!),

    /** For callers to come: the shown report on paper, as it stands on the screen. */
    printReport(): void {
      const { title, start, end, sums, columns, rows } = shown()!
      const cells = (row: ReportRow) =>
        columns.map((column) => [column.title, cellText(column, column.value(row))])
      printHelperSvc.printReport(
        { title, start, end, ...sums },
        rows.map((row) => Object.fromEntries(cells(row))),
      )
    },

    async emailThisReport(): Promise<void> {
      const email = await showPrompt(
        { title: 'Enter Destination E-mail Id', text: '' },
        { placeholder: 'Enter Email Id', okText: 'Set Email Id' },
      )
      // Undefined ends it silently. An empty answer goes on, so that `emailReport` can say what is
      // missing.
      if (email !== undefined) await scope.emailReport(email.trim())
    },

    async emailReport(email: string): Promise<void> {
      if (!email)
        return scope.showError({ text: 'Unable to send email as destination email address is not provided' })
      const report = shown()!
      // The file name falls back on the title, and a report without a period sends empty texts for
      // its dates.
      const { title, fileName = `${title}.csv`, start = '', end = '' } = report
      try {
        const { data } = await commonServerApis.sendEmailApi({
          email,
          data: fileRows(report),
          title: fileName,
          subject: `Kassaro POS :${title}`,
          type: 'reports',
          ownerInfo: mailSender(),
          reportParams: { start, end, title },
        })
        // A request that succeeds can still list refused addresses. A single one is enough to show
        // the error in place of the success message.
        if (data.rejected.length) scope.showError({ text: `Email not sent to ${data.rejected.join(', ')}` })
        else scope.showAlert({ title: 'Success', text: `Email sent to ${email}` })
      } catch (failure) {
        scope.showError({ text: reasonOf(failure) })
      }
    },
  })
  return scope
}
