/*
 * Checks against the real router that a way on taken with goFromHere works only as long as its
 * screen is shown and not being left. The two late calls try it once with the next navigation
 * under way and once after that has arrived.
 */
import { expect, it } from 'vitest'
import { rootState } from '@/state/rootState'
import { go, goFromHere } from './navigation'

it('leads on from the screen that asked, and nowhere once somebody has left it or is leaving it', async () => {
  Object.assign(rootState, { isLoggedIn: true, userEntitlements: { owner: { value: true } } })
  await go('app.servers')
  // Nothing is being left here, so this one goes through; with a session the guard turns the login
  // into 'app.permitted_modules'.
  await goFromHere()('app.login')
  const fromHere = goFromHere()
  const leaving = go('app.servers')
  // Guards run in promise callbacks, so one turn of the event loop lets the router note where it
  // is going before the old way on is tried.
  await new Promise((resolve) => setTimeout(resolve))
  await fromHere('app.chooseapptype')
  await leaving
  // Now the entry number has moved on, which blocks the call although no navigation is pending any
  // more.
  await fromHere('app.chooseapptype')
  expect(rootState.currentState).toBe('app.servers')
})
