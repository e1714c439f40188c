import { popupButtons, showPopup } from '@/frame/dialogs/popups'
import { loggerSvc } from '@/logging/loggerSvc'

const title = 'Storage is full'
const text = `The shop's data does not fit on this device. Delete what you no longer need on it, such as pictures or apps.
The rest of the data then arrives by itself.`

export const isStorageFull = (error: unknown): boolean => (error as Error).name === 'QuotaExceededError'

let isTold = false

/** Once is enough: the pull tries again every few seconds. */
export function tellOfFullStorage(): void {
  if (isTold) return
  isTold = true
  loggerSvc.error(title)
  void showPopup(title, text, popupButtons.ok)
}
