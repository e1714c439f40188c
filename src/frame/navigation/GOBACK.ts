import { rootState } from '@/state/rootState'
import { onHardwareBack } from '@/platform/phone'
import { topDialog } from '../dialogs/openDialogs'
import { go, showServers } from './navigation'

export const GOBACK = {
  /** From this screen, back leads to the home module list. */
  backButtonHandle(): void {
    rootState.goBack = () => go('app.permitted_modules')
  },
}

/**
 * Closes what lies on top; else the phone's button does the same as the one in the header. Without a session it leads
 * to the other shops.
 */
function goBackOnPhone(): void {
  const dialog = topDialog()
  if (dialog) pressEscapeOn(dialog)
  else void (rootState.isLoggedIn ? rootState.goBack(true) : showServers())
}

function pressEscapeOn(dialog: HTMLDialogElement): void {
  if (dialog.dispatchEvent(new Event('cancel', { cancelable: true }))) dialog.close()
}

/** One listener for the whole run: one for each screen would answer a single press several times. */
export const startGOBACK = (): void => onHardwareBack(goBackOnPhone)
