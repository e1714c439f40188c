/*
 * Plays broken connections against the practice shop and checks what becomes of open requests and
 * of the login. Requests are made to hang by a fetch that ends only through its abort signal, and
 * connections are broken by closing the engine under the socket or by calling its listeners. The
 * tests share one client, so those that use the socket first wait until it is connected.
 */
import { once } from 'node:events'
import { afterAll, afterEach, expect, it, vi } from 'vitest'
import { loginServerApis } from '@/api/loginServerApis'
import { startLineWatch } from '@/api/lineWatch'
import { salesServerApis } from '@/api/salesServerApis'
import { router } from '@/frame/navigation/navigation'
import { rootState } from '@/state/rootState'
import { usePracticeShop } from '@/testing/practiceShop'
import { kassaroSocktServr, startKassaroSocktServr } from './kassaroSocktServr'

/**
 * Fetch as it was before a spy took its place; the mocks below pass other requests on to it.
 */
const send = globalThis.fetch
afterEach(() => vi.restoreAllMocks())

const { shop } = usePracticeShop(startKassaroSocktServr)
afterAll(() => void kassaroSocktServr.socketServer!.disconnect())

it('stops waiting for a server that is gone without a word', async () => {
  const socket = kassaroSocktServr.socketServer!
  await vi.waitUntil(() => socket.connected)
  // Never answers, and rejects only when the request is aborted, with the reason of the abort.
  const noAnswer = (_: unknown, { signal }: RequestInit = {}) =>
    new Promise<never>((_, reject) => signal!.addEventListener('abort', () => reject(signal!.reason)))
  vi.spyOn(globalThis, 'fetch').mockImplementationOnce(noAnswer)
  const asked = loginServerApis.logOutApi()
  // The listeners are called directly, so the client sees a ping timeout without the test having
  // to wait for one.
  for (const hear of socket.listeners('disconnect')) hear('ping timeout')
  await expect(asked).rejects.toMatchObject({ status: 0 })
  expect(rootState.isKassaroServerAvailable).toBe(false)
})

it('asks again, past several dead connections, once a new one has reached the server', async () => {
  const socket = kassaroSocktServr.socketServer!
  await vi.waitUntil(() => socket.connected)
  // The first two sales requests hang (2 to 1, 1 to 0); the third finds 0, is sent and leaves -1.
  // A value below 0 therefore proves that a request got through.
  let dead = 2
  vi.spyOn(globalThis, 'fetch').mockImplementation((url, init) => {
    if (!String(url).includes('getSalesRestApi') || dead-- <= 0) return send(url, init)
    return new Promise<never>((_, reject) => {
      init!.signal!.addEventListener('abort', () => reject(init!.signal!.reason))
    })
  })
  const asked = salesServerApis.getSalesApi()
  // Closes the transport only, so the client reconnects by itself, which disconnect() would
  // prevent.
  socket.io.engine.close()
  expect(await asked).toHaveProperty('cart')
  expect(dead).toBeLessThan(0)
})

it('asks again where only the connection of a late answer has died', async () => {
  rootState.isLoggedIn = true
  startLineWatch()
  let dead = 1
  vi.spyOn(globalThis, 'fetch').mockImplementation((url, init) => {
    if (!String(url).includes('getSalesRestApi') || dead-- <= 0) return send(url, init)
    return new Promise<never>((_, reject) => {
      init!.signal!.addEventListener('abort', () => reject(init!.signal!.reason))
    })
  })
  expect(await salesServerApis.getSalesApi()).toHaveProperty('cart')
  // One request hung and exactly one more was sent: 1, 0, -1. The socket stayed up, so the server
  // still counts as available.
  expect([dead, rootState.isKassaroServerAvailable]).toEqual([-1, true])
})

it('asks the server after a gap in the connection, and leaves only when the login has ended', async () => {
  const opened = vi.spyOn(router, 'push').mockResolvedValue(undefined)
  const socket = kassaroSocktServr.socketServer!
  await vi.waitUntil(() => socket.connected)
  // A spy without an implementation: requests still reach the server and can be looked up.
  const asked = vi.spyOn(globalThis, 'fetch')
  async function breakOff() {
    // Without this the question asked after the previous break would be found again.
    asked.mockClear()
    socket.io.engine.close()
    await once(socket as never, 'connect')
    const question = () => asked.mock.calls.findIndex(([url]) => String(url).includes('getEmployeeId'))
    await vi.waitUntil(() => question() >= 0)
    // Waits for the server's answer, since the client decides about the login only after it.
    await asked.mock.results[question()]!.value
  }
  await breakOff()
  // Lets the client's reaction to the answer run first; otherwise the check that nothing happened
  // could pass too early.
  await new Promise((resolve) => setTimeout(resolve))
  expect([rootState.isLoggedIn, opened.mock.calls]).toEqual([true, []])

  // Sent past loginServerApis, so the session ends at the server while the client still believes
  // it is logged in.
  await fetch(`${shop().url}/login/logOutRestApi`, { method: 'POST', credentials: 'include' })
  await breakOff()
  await vi.waitUntil(() => !rootState.isLoggedIn)
  expect(opened.mock.lastCall?.[0]).toMatchObject({ name: 'app.login' })
  expect(rootState.whyLoginAgain).toBe('The connection was lost. Please log in again')
})
