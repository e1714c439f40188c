/*
 * Starts a replica whose every request fails and checks that the repeated failure reaches the log
 * a single time.
 */
import 'fake-indexeddb/auto'
import { afterEach, expect, it, vi } from 'vitest'
import { loggerSvc } from '@/logging/loggerSvc'
import { rootState } from '@/state/rootState'
import { Replica } from './replica'

afterEach(() => vi.unstubAllGlobals())

it('writes an outage into the log once, however often it asks in vain', async () => {
  const log = vi.spyOn(loggerSvc, 'error').mockImplementation(() => {})
  const ask = vi.fn(() => Promise.reject(new TypeError('Failed to fetch')))
  vi.stubGlobal('fetch', ask)
  // Must be set before the constructor runs, because the replica keeps a reference to this object
  // from then on.
  rootState.databaseProgress = {}
  const source = { couchUrl: 'http://shop/maindb', couchInfo: { username: '', password: '' } }
  const replica = new Replica('unreachable', 'maindb', source)
  void replica.start()
  await vi.waitFor(() => expect(ask.mock.calls.length).toBeGreaterThan(2), 10_000)
  // Equal errors less than a minute apart count as one outage.
  expect(log).toHaveBeenCalledOnce()
  await replica.close()
})
