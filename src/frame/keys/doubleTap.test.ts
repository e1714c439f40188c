/*
 * Sends made-up clicks to buttons that vanish or stay, and counts those that still reach a
 * listener.
 */
import { expect, it } from 'vitest'
import { startDoubleTaps } from './doubleTap'

it('lets a second tap answer nothing that came under the finger', () => {
  startDoubleTaps()
  document.body.innerHTML = '<button id="ok"></button><button id="table"></button>'
  const [ok, table] = ['ok', 'table'].map((id) => document.getElementById(id)!) as [HTMLElement, HTMLElement]
  let opened = 0
  table.addEventListener('click', () => (opened += 1))
  const tap = (on: HTMLElement, clientX: number, more: PointerEventInit = {}) =>
    on.dispatchEvent(
      new PointerEvent('click', { bubbles: true, cancelable: true, pointerType: 'touch', clientX, ...more }),
    )

  tap(ok, 100)
  tap(table, 104)
  expect(opened, 'both are still there: two buttons were meant').toBe(1)
  // This stays the tap to compare with, since swallowed ones don't replace it: 104 is 4 pixels
  // away, 200 is 100.
  tap(ok, 100)
  ok.remove()
  tap(table, 104)
  tap(table, 104, { pointerType: 'mouse', detail: 2 })
  expect(opened).toBe(1)
  tap(table, 200)
  expect(opened, 'somewhere else').toBe(2)

  // The clone brings no listeners along, so `left` counts only its own taps.
  const back = table.cloneNode() as HTMLElement
  for (const button of [table, back]) button.className = 'back'
  tap(table, 200)
  table.replaceWith(back)
  let left = 0
  back.addEventListener('click', () => (left += 1))
  tap(back, 200)
  expect(left, 'one screen further back').toBe(1)
})
