import type { HttpReply } from '@/api/http'
import type { StoredDocument } from '@/documents/storedDocument'
import { stillInFront } from '@/frame/dialogs/modals'
import { popupButtons, showPopup, type TitledText } from '@/frame/dialogs/popups'
import { loggerSvc } from '@/logging/loggerSvc'

export const tell = (message: TitledText) => showPopup(message, popupButtons.close)

export const askToDelete = () => showPopup({ title: 'Delete', text: 'Are you sure?' })

/** Safe, because the server takes equal content for a repetition of what it has. */
const unanswered =
  'The shop server has not answered. What you sent may be done already; it is safe to send it again.'

/** The server's own words, as long as it has any. */
function reasonOf(failed: unknown): string {
  const { status, data } = (failed ?? {}) as Partial<HttpReply<{ error?: { message?: string } } | undefined>>
  if (!status) return unanswered
  const reason = data?.error?.message
  return reason ? `Failed: ${reason}` : 'Failed'
}

type Saved = Partial<StoredDocument>

/** What is on its way: the records, and of new ones the request itself. */
const saving = new Set<unknown>()
export const isSaving = (): boolean => saving.size > 0

/**
 * Sends a change to the server, and says so when it failed. What was changed comes back through the local databases. A
 * second press while the first is on its way sends nothing: customers would get a message twice. `closeForm` is called
 * once it is stored, unless another form is in front by then.
 */
export async function saveRecord<R extends object>(
  send: (record: R) => Promise<HttpReply>,
  record: R & Saved,
  closeForm?: () => unknown,
): Promise<boolean> {
  const wish = record._id ?? send
  if (saving.has(wish)) return false
  saving.add(wish)
  const isInFront = stillInFront()
  try {
    const { status, data } = await send(record)
    loggerSvc.info({ status, data })
    if (isInFront()) closeForm?.()
    return true
  } catch (failed) {
    void tell({ title: 'Error', text: reasonOf(failed) })
    return false
  } finally {
    saving.delete(wish)
  }
}

/** Two tills may have the same record open: what one of them wrote meanwhile is not lost to the other. */
export function isAsOpened({ _id, _rev }: Saved, stored?: StoredDocument): boolean {
  if (!_id || stored?._rev === _rev) return true
  void tell({ title: 'Error', text: 'This was changed meanwhile. Please look at it again' })
  return false
}
