/*
 * Drives the phone's back button through its whole order of precedence in one run: first the back
 * action of the screen, then the dialog on top, then the servers once nobody is logged in. The
 * steps build on each other, because rootState, the open dialogs and the call counts of the mocks
 * carry over from one press to the next.
 */
import { expect, it, vi } from 'vitest'
import { rootState } from '@/state/rootState'
import { closeDialog, openDialog } from '../dialogs/openDialogs'
import { GOBACK, startGOBACK } from './GOBACK'
import { go, showServers } from './navigation'

// Vitest lifts this above the imports, so GOBACK already gets the spies and no router is set up.
vi.mock('./navigation', () => ({ go: vi.fn(), showServers: vi.fn() }))

it('answers one press of the phone once, on the top of what is shown, and after logout with the shops', () => {
  let press = () => {}
  vi.stubGlobal('phoneShell', { onBackButton: (listener: () => void) => (press = listener) })
  startGOBACK()
  rootState.isLoggedIn = true
  // Entered twice like a screen that is opened again: goBack is only replaced, so one press still
  // gives one call.
  GOBACK.backButtonHandle()
  GOBACK.backButtonHandle()

  press()
  expect(go).toHaveBeenCalledExactlyOnceWith('app.permitted_modules')

  // The one opened last stands first in the document, so the order of opening has to decide and
  // not the place in the page.
  document.body.innerHTML = '<dialog></dialog><dialog></dialog>'
  const [newest, oldest] = document.querySelectorAll('dialog')
  for (const dialog of [oldest!, newest!]) openDialog(dialog)
  const closed: Element[] = []
  // A cancel event does not bubble, so the body hears of it only in the capture phase.
  document.body.addEventListener('cancel', (event) => closed.push(event.target as Element), true)
  press()
  expect(closed).toEqual([newest])
  // Nobody prevented the cancel event, so the newest was closed as well and only the oldest is
  // still open.
  expect(document.querySelectorAll('dialog[open]'), 'a dialog that does not mind').toHaveLength(1)

  for (const dialog of [oldest!, newest!]) closeDialog(dialog)
  rootState.isLoggedIn = false
  press()
  // Still the one call of the first press: neither the press on a dialog nor the one after logout
  // went through goBack.
  expect(go).toHaveBeenCalledTimes(1)
  expect(showServers).toHaveBeenCalledOnce()
  vi.unstubAllGlobals()
})
