/*
 * Checks what each move of the navigation stack leaves on it and which screen it opens. The stack
 * belongs to the module and outlives a test, so it is rebuilt as root, a, b before each one, and
 * `go` is a mock that records openings without navigating.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { rootState } from '@/state/rootState'
import { navHandler } from './navHandler'
import { go } from '../navigation/navigation'

vi.mock('../navigation/navigation', () => ({ go: vi.fn() }))

const [root, a, b, c, d] = ['app.promo', 'app.items', 'app.sales', 'app.cart', 'app.payment'] as const

const silently = { changeState: false }

/** Read through the service itself, from the top down. */
function stack(): string[] {
  // Reading empties the stack down to its root, so this comes last in a test. The pops are silent
  // and add no calls to `go`.
  const names: string[] = []
  for (let name = navHandler.getCurrentState(); name; name = navHandler.getCurrentState()) {
    names.unshift(name)
    // `pop` never removes the root; without this exit the loop would not end.
    if (!navHandler.getPreviousState()) break
    navHandler.pop(silently)
  }
  return names
}

beforeEach(() => {
  navHandler.setRoot(root)
  for (const state of [a, b]) navHandler.push(state, silently)
  vi.mocked(go).mockClear()
})

// Each row gives the move, the stack it leaves and the state opened last. `popTillAndPush` cuts a
// itself away as well, unless `exclude` puts it back beneath d.
describe.each([
  ['push', () => navHandler.push(c), [root, a, b, c], c],
  ['a silent push', () => navHandler.push(c, silently), [root, a, b, c], undefined],
  ['pop', () => navHandler.pop(), [root, a], a],
  ['popAndPush', () => navHandler.popAndPush(c), [root, a, c], c],
  ['popTillAndPush', () => navHandler.popTillAndPush(a, d, {}), [root, d], d],
  ['popTillAndPush beside', () => navHandler.popTillAndPush(a, d, { exclude: true }), [root, a, d], d],
  ['popAllAndPush', () => navHandler.popAllAndPush(c), [root, c], c],
  ['goToRoot', () => navHandler.goToRoot(), [root], root],
  ['goBackTo', () => navHandler.goBackTo(a), [root, a], a],
  ['goBackTo an unknown state', () => navHandler.goBackTo(d), [root, a, b], b],
  ['setRootAndGo', () => navHandler.setRootAndGo(c), [c], c],
])('%s', (_name, step, left, opened) => {
  it(`leaves ${left} and opens ${opened}`, () => {
    step()
    expect(vi.mocked(go).mock.lastCall?.[0]).toBe(opened)
    expect(stack()).toEqual(left)
  })
})

it('offers no step back from the root', () => {
  navHandler.pop()
  expect(rootState.enableBack).toBe(true)
  navHandler.pop()
  // Only the root is left by now, so this third pop opens nothing and `go` stays at two calls.
  navHandler.pop()
  expect(rootState.enableBack).toBe(false)
  expect(go).toHaveBeenCalledTimes(2)
})

it('returns to the check point until the stack is cleared', () => {
  const complaint = vi.spyOn(console, 'error').mockImplementation(() => {})
  navHandler.setCheckPoint(a)
  navHandler.goBackToCheckPoint()
  expect(go).toHaveBeenCalledExactlyOnceWith(a, {})
  // Clearing the stack forgets the check point too, so the next return only complains.
  navHandler.popAllAndPush(c)
  navHandler.goBackToCheckPoint()
  expect(complaint).toHaveBeenCalledWith('no checkpoint set yet')
})
