import type { HttpReply } from '@/api/http'
import { popupButtons, showPopup } from '@/frame/popups'
import { loggerSvc } from '@/logging/loggerSvc'

export const tell = (text: string, title: string) => showPopup(title, text, popupButtons.close)

export const askToDelete = () => showPopup('Delete', 'Are you sure?', popupButtons.cancelOrOk)

let isSaving = false

/**
 * Sends a change to the server, and says so when it failed. What was changed comes back through the local databases. A
 * second press while the first is on its way sends nothing: customers would get a message twice.
 */
export async function saveRecord(send: () => Promise<HttpReply>): Promise<boolean> {
  if (isSaving) return false
  isSaving = true
  try {
    const { status, data } = await send()
    loggerSvc.info({ status, data })
    return true
  } catch {
    void tell('Failed', 'Error')
    return false
  } finally {
    isSaving = false
  }
}
