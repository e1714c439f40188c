import { popupButtons, showPopup } from '@/frame/dialogs/popups'
import { loggerSvc } from '@/logging/loggerSvc'
import { rootState } from '@/state/rootState'

/** An opening may fail once, while the browser clears its storage. */
const failuresOfRefusal = 3

const titleOfRefusal = 'This browser stores nothing'
const reasonOf = (error: unknown) => (error as Error).message || String(error)
const textOfRefusal = (
  error: unknown,
) => `The app keeps the shop's data in the browser's storage, which refuses it:
${reasonOf(error)}

Allow this page to store data, or use a window that is not private. Then load the page again.`

const titleOfLoss = 'The app has to be loaded again'
const textOfLoss = 'The device has cut it off from its storage. A sale that was begun is kept.'

/** The copies that this page has read before. One that never could be read has another fault, which loading again keeps. */
const readBefore = new Set<string>()
export const noteStorage = (copy: string): void => void readBefore.add(copy)

/** An iPhone that needs memory ends what keeps the storage; a page that was open then never reaches it again. */
async function loadAgain(): Promise<void> {
  if (rootState.isLoggedIn) await showPopup({ title: titleOfLoss, text: textOfLoss }, popupButtons.ok)
  location.reload()
}

/** For an opening that fails again and again. */
export function tellOfRefusedStorage(error: unknown, failures: number, copy: string): void {
  if (failures !== failuresOfRefusal) return
  if (readBefore.has(copy)) {
    readBefore.clear()
    isTold = true
    return void loadAgain()
  }
  if (isTold) return
  isTold = true
  void showPopup({ title: titleOfRefusal, text: textOfRefusal(error) }, popupButtons.ok)
}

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
  void showPopup({ title, text }, popupButtons.ok)
}
