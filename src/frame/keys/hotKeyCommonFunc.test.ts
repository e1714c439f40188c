/*
 * Drives the keyboard helpers on DOM elements under one shared `page`, attached before each test
 * and emptied after it. `inputWith` mounts an input with its actions through the `vHotkeys`
 * directive; `press` sends it a key and hands the same event to `elementKeyEvent`. Remembered keys
 * and open popups live in the imported modules, so they can outlast a test.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, h, render, withDirectives } from 'vue'
import { hotKeyCommonFunc, vHotkeys, type HotkeyActions } from './hotKeyCommonFunc'
import { popupButtons, showPopup } from '../dialogs/popups'

const page = document.createElement('main')

beforeEach(() => document.body.append(page))

afterEach(() => {
  render(null, page)
  page.innerHTML = ''
  vi.useRealTimers()
})

function inputWith(actions: HotkeyActions): HTMLInputElement {
  render(
    h(() => withDirectives(h('input'), [[vHotkeys, actions]])),
    page,
  )
  return page.querySelector('input')!
}

/** What the key did: whether an action ran, and whether the browser still does what it usually does. */
function press(element: Element, key: string, shiftKey = false) {
  // Dispatching only gives the event its target, as no listener calls the helper here. Without
  // `cancelable`, `preventDefault` would have no effect. In the result `elementKeyEvent` has to
  // come first, since it may prevent the default.
  const event = new KeyboardEvent('keydown', { key, shiftKey, cancelable: true })
  element.dispatchEvent(event)
  return [hotKeyCommonFunc.elementKeyEvent(event), !event.defaultPrevented]
}

// Shift holds back Enter and Tab alone: plus still runs, as many keyboards need Shift to type it.
it.each([
  ['Tab', false, [true, false]],
  ['Tab', true, [false, true]],
  ['Enter', true, [false, true]],
  [' ', false, [true, true]],
  ['ArrowDown', false, [true, false]],
  ['+', true, [true, true]],
  ['Escape', false, [false, true]],
])('"%s" with shift %s', (key, shift, done) => {
  const action = vi.fn()
  const input = inputWith({ enter: action, tab: action, space: action, arrowdown: action, plus: action })
  expect(press(input, key, shift)).toEqual(done)
  expect(action).toHaveBeenCalledTimes(done[0] ? 1 : 0)
})

// Each record copies the id at the time of the key, so one input can stand for four elements. The
// fourth press exceeds the limit of three and drops 'a'.
it('remembers the last three elements on which Enter did something', () => {
  const input = inputWith({ enter: () => {} })
  for (const id of ['a', 'b', 'c', 'd']) {
    input.id = id
    press(input, 'Enter')
  }
  expect([0, 1, 2, 3].map((position) => hotKeyCommonFunc.getLast(position)?.id)).toEqual([
    'd',
    'c',
    'b',
    undefined,
  ])
})

it('finds the element that a new rendering put in place of the one to focus', async () => {
  vi.useFakeTimers()
  const gone = Object.assign(document.createElement('input'), { className: 'row shown' })
  gone.setAttribute('hotkey-index', '2')
  // Runs up to its first wait of 50 ms before the markup below exists. `gone` was never attached,
  // so its first class `row` and its index 2 then pick the second button.
  void hotKeyCommonFunc.trigger(gone, true)
  page.innerHTML = '<button class="row">1</button><button class="row">2</button>'
  const clicked = vi.fn()
  page.lastElementChild!.addEventListener('click', clicked)
  await vi.advanceTimersByTimeAsync(50)
  expect(document.activeElement).toBe(page.lastElementChild)
  expect(clicked).toHaveBeenCalledTimes(1)
})

it('walks along the neighbours of an element', () => {
  page.innerHTML = '<i></i><b></b><u></u>'
  const [first, middle, last] = page.children
  expect(hotKeyCommonFunc.siblingByDistance(first, 2)).toBe(last)
  expect(hotKeyCommonFunc.siblingByDistance(middle, 1, true)).toBe(first)
  expect(hotKeyCommonFunc.siblingByDistance(middle, 2)).toBeUndefined()
  expect(hotKeyCommonFunc.siblingByDistance(middle, 0)).toBeUndefined()
})

it('forgets the keys and the cheat sheet of a screen that is left', () => {
  const listener = vi.fn()
  const screen = effectScope()
  screen.run(() => hotKeyCommonFunc.addEventListener(page, listener))
  hotKeyCommonFunc.toggleCheatSheet([{ key: 'Ctrl + N', function: 'New Appointment' }])
  expect(hotKeyCommonFunc.cheatsheetVisible()).toBe(true)
  screen.stop()
  page.dispatchEvent(new KeyboardEvent('keydown', { key: 'n' }))
  expect(listener).not.toHaveBeenCalled()
  expect(hotKeyCommonFunc.cheatsheetVisible()).toBe(false)
})

it('answers the popup on top, and only one that has such a button', async () => {
  expect(hotKeyCommonFunc.okPopupClicked()).toBe(false)
  const below = showPopup({ title: 'Message', text: 'Delete?' })
  const onTop = showPopup({ title: 'Error', text: 'No server' }, popupButtons.close)
  expect(hotKeyCommonFunc.closepopupClicked()).toBe(false)
  hotKeyCommonFunc.okPopupClicked()
  // The answer closes the popup in a timeout: until `onTop` settles, the next call would still
  // meet the upper popup, which has no button for false.
  await onTop
  hotKeyCommonFunc.closepopupClicked()
  await expect(below).resolves.toBe(false)
})
