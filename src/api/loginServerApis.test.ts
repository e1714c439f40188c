/*
 * Runs the real login service on a stubbed `fetch` and checks what it leaves in `rootState`, which
 * events it raises and where it leads. Navigation is mocked, so the target screen is read from the
 * calls of `go`. Before each test the server address is fixed and the connection set to on-site.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { listen } from '@/state/events'
import { rootState } from '@/state/rootState'
import { configDataSvc } from './configDataSvc'
import { ACCESS_TYPE } from './serverRecords'
import { loginServerApis } from './loginServerApis'
import { go } from '@/frame/navigation/navigation'

vi.mock('@/frame/navigation/navigation')

const reply = (body: object) => vi.stubGlobal('fetch', async () => new Response(JSON.stringify(body)))
const rights = { sales: { viewOnMenu: true } }

beforeEach(() => {
  vi.spyOn(configDataSvc, 'from').mockReturnValue('http://192.0.2.20:3004/login')
  configDataSvc.setConnectionType(ACCESS_TYPE.ONSITE)
})

it('has the whole session ready before anybody hears of the login', async () => {
  reply({ user: { name: 'ravi', roles: [JSON.stringify(rights)], profile: '' } })
  // Copies the state at the moment of the event: values written only afterwards would be missing
  // from the copy.
  const heard = vi.fn(() => ({ ...rootState }))
  listen('employeeLogginSuccess', heard)
  expect(await loginServerApis.loginApi({ name: 'ravi' })).toBe(true)
  expect(heard.mock.results[0]!.value).toMatchObject({
    isLoggedIn: true,
    appType: 'pharmacy',
    restaurant: false,
    loggedInEmployeeId: 'ravi',
    userEntitlements: rights,
  })
})

// The first body fails when the name of the absent user is read, the second in `JSON.parse`; both
// come before the session is started, so neither writes anything.
it.each([
  ['without a user', { logon: 'true' }],
  ['whose rights are no JSON', { user: { name: 'ravi', roles: ['{'], profile: '' } }],
])('takes nothing from a reply %s', async (_, body) => {
  reply(body)
  const heard = vi.fn()
  listen('employeeLogginSuccess', heard)
  await expect(loginServerApis.loginApi({ name: 'ravi' })).rejects.toThrow()
  expect(heard).not.toHaveBeenCalled()
  expect(rootState.isLoggedIn ?? rootState.loggedInEmployeeId).toBeUndefined()
})

it('waits for a slow server, but not for ever: whoever gets no answer can try again', async () => {
  vi.useFakeTimers()
  const answerIn = (milliseconds: number) =>
    vi.stubGlobal('fetch', (_: string, { signal }: RequestInit) => {
      // The promise has to listen to the signal itself, as a real `fetch` does; otherwise the
      // abort after 30 seconds would go unnoticed and the late answer would still count.
      return new Promise<Response>((resolve, reject) => {
        const body = { user: { name: 'ravi', roles: [JSON.stringify(rights)], profile: '' } }
        setTimeout(() => resolve(new Response(JSON.stringify(body))), milliseconds)
        signal!.addEventListener('abort', () => reject(signal!.reason))
      })
    })
  const logIn = async () => {
    // The catch is attached before the clock moves, so the rejection at 30 seconds already has a
    // handler. An answer due after 60 seconds gives status 0, one after 20 gives true.
    const outcome = loginServerApis.loginApi({ name: 'ravi' }).catch(({ status }) => status)
    await vi.advanceTimersByTimeAsync(40_000)
    return outcome
  }
  answerIn(60_000)
  expect(await logIn()).toBe(0)
  answerIn(20_000)
  expect(await logIn()).toBe(true)
  vi.useRealTimers()
})

it.each([
  ['the login screen', ACCESS_TYPE.ONSITE, 'app.login'],
  ['the list of shops after a view without server', ACCESS_TYPE.OFFSITE, 'app.servers'],
] as const)('leads to %s after logout', async (_, accessType, state) => {
  configDataSvc.setConnectionType(accessType)
  await loginServerApis.doLogOut()
  // Looks at the latest call only, whatever calls the shared mock has kept from before.
  expect(go).toHaveBeenLastCalledWith(state)
})

it('shows visitors of a demonstration shop the login that was made for them', async () => {
  const visitor = { userName: 'demo7', password: 'a1b2' }
  reply(visitor)
  vi.spyOn(configDataSvc, 'isDemoApp').mockReturnValue(true)
  await loginServerApis.createDemoEmployee()
  // Nobody is logged in by this: the reply is just kept for the login screen.
  expect(rootState).toMatchObject({ demoUser: visitor, isDemoApp: true })
  expect(go).toHaveBeenLastCalledWith('app.login')
})
