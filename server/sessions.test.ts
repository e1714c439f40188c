// @vitest-environment node
import { afterEach, expect, it, vi } from 'vitest'
import { inTurn, Sessions, type User } from './sessions'

afterEach(() => void vi.useRealTimers())

const user = (name: string): User => ({ name, displayName: name, profile: '', rights: {} })

it('ends a session that was silent for twelve hours', () => {
  vi.useFakeTimers()
  const sessions = new Sessions()
  const tokens = [sessions.begin(user('ravi')), sessions.begin(user('admin'))]
  const hour = 3_600_000
  vi.advanceTimersByTime(11 * hour)
  // Being found counts as a request: at hour 13 ravi has been silent for two hours, admin for
  // thirteen.
  sessions.find(tokens[0])
  vi.advanceTimersByTime(2 * hour)
  // An ended token still yields a session, but a fresh one without a user that is not kept, hence
  // one in `all`.
  expect(tokens.map((token) => sessions.find(token).user?.name)).toEqual(['ravi', undefined])
  expect(sessions.all).toHaveLength(1)
})

it('ends all sessions of an employee at once, also for requests that are waiting', async () => {
  const sessions = new Sessions()
  const [phone, desk, other] = ['ravi', 'ravi', 'admin'].map((name) =>
    sessions.find(sessions.begin(user(name))),
  )
  // The handler runs in a later microtask, so endAllOf comes first and the handler finds no user.
  const waiting = inTurn(
    phone!,
    async () => {},
    async () => phone!.user,
  )
  sessions.endAllOf('ravi')
  expect(await waiting).toBeUndefined()
  expect([desk!.user, other!.user?.name]).toEqual([undefined, 'admin'])
})
