import { showPassingNotice } from '@/frame/dialogs/passingNotice'
import { openPopups, popupButtons, showPopup } from '@/frame/dialogs/popups'
import { loggerSvc } from '@/logging/loggerSvc'

const title = 'Not printed'

/**
 * Told on the machine that prints: whoever sent the job may stand elsewhere. All jobs share one message, which stays until
 * somebody has read it.
 */
export function tellUnprinted(job: string, why: string): void {
  const sentence = `${job} was not printed: ${why}.`
  loggerSvc.error(sentence)
  const told = openPopups.find((popup) => popup.title === title)
  if (told) told.text = `${String(told.text)}\n${sentence}`
  else void showPopup({ title, text: sentence }, popupButtons.ok)
}

/** Some shops use no paper: nobody has to close anything. */
export function tellPrinterUnset(job: string): void {
  const sentence = `${job} was not printed: no printer is set for it.`
  loggerSvc.warn(sentence)
  showPassingNotice(sentence, { isWarning: true })
}

/** False when the job cannot go there, which is told. */
export function hasPrinter(job: string, printer: string, installed: readonly string[]): boolean {
  if (installed.includes(printer)) return true
  if (printer) tellUnprinted(job, `this computer has no printer "${printer}"`)
  else tellPrinterUnset(job)
  return false
}
