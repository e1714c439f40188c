/*
 * Opens every state of the navigation table on a seeded pharmacy and gathers all faults, so that
 * one run names every broken screen. Services, local databases and the login come first, then
 * `open` mounts one screen after the other. Vue's errors and warnings and the names that no scope
 * knows end up in the same set. Only the login is answered, so the screens have to do with local
 * data.
 */
import { flushPromises } from '@vue/test-utils'
import { afterEach, expect, it, vi } from 'vitest'
import { createApp, defineComponent, h } from 'vue'
import { administrator } from '../../server/seed/employees'
import { startingShop } from '../../server/seed'
import { loginServerApis } from '@/api/loginServerApis'
import { AppCntrlr } from '@/home/AppCntrlr'
import { screenOfState } from '@/frame/navigation/navigation'
import { navigationStates, type StateName } from '@/frame/navigation/navigationStates'
import { provideScope } from '@/frame/navigation/screen'
import { rootState, type RootState } from '@/state/rootState'
import { startServices } from '@/startServices'
import { createScope } from '@/state/scope'
import { openLocalDatabases } from '@/testing/localDatabases'

/** Of each kind a few: enough for every list to have rows. */
function fewOfEach(documents: { _id: string }[]) {
  // The kind is what stands before the first underscore: of item_1 to item_4, the last is left
  // out.
  const counts: Record<string, number> = {}
  return documents.filter(({ _id }) => {
    const kind = _id.split('_')[0]!
    counts[kind] = (counts[kind] ?? 0) + 1
    return !_id.startsWith('_design') && counts[kind] <= 3
  })
}

/** What a screen's scope does not have is looked for in the frame's: this one notes what is not there either. */
const reporting = (frame: RootState, missing: Set<string>): RootState =>
  new Proxy(frame, {
    get(members, name, receiver) {
      // `in` lets a member pass that exists but is undefined. Names with `__v` are Vue's own
      // probes.
      if (typeof name === 'string' && !name.startsWith('__v') && !(name in members)) missing.add(name)
      return Reflect.get(members, name, receiver)
    },
  })

async function open(state: StateName): Promise<string[]> {
  const found = new Set<string>()
  rootState.currentState = state
  const screen = await screenOfState(state)
  const frame = defineComponent(() => {
    provideScope(reporting(AppCntrlr(createScope(rootState)), found))
    return () => h(screen)
  })
  const app = createApp(frame)
  // Both handlers have to be in place before mounting, or faults from the set-up would miss the
  // set.
  app.config.errorHandler = (error) => found.add(String(error))
  app.config.warnHandler = (text) => found.add(text)
  const page = document.createElement('div')
  app.mount(page)
  // Lets settled promises run their course, so that faults after an await are still noted before
  // the page goes.
  await flushPromises()
  if (page.textContent?.includes('could not be shown')) found.add('is broken')
  app.unmount()
  return [...found]
}

/** A server that lets everybody in, and never answers again. */
const answer = (url: string | URL | Request) =>
  String(url).includes('login')
    ? Promise.resolve(Response.json({ user: administrator('pharmacy') }))
    : new Promise<never>(() => {})

// The stub is global and would otherwise stay in place after the test.
afterEach(() => vi.unstubAllGlobals())

it('opens every screen with a template that fits its controller', async () => {
  // Comes before the services start, so that none of their requests goes out to a real server.
  vi.stubGlobal('fetch', answer)
  startServices()
  const { maindb, coredb, users } = startingShop('pharmacy')
  await openLocalDatabases({ maindb: fewOfEach(maindb), coredb, _users: users })
  await loginServerApis.loginApi({ name: 'admin' })
  const faults: Record<string, string[]> = {}
  for (const state of Object.keys(navigationStates) as StateName[]) {
    // One at a time, because every screen shares `rootState` and its current state.
    const found = await open(state)
    if (found.length) faults[state] = found
  }
  expect(faults).toEqual({})
})
