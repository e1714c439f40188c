import { effectScope, type EffectScope } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { passingNotice } from '../dialogs/passingNotice'
import { nameScansBy, onScan, scanned, startScans } from './scans'

const take = vi.fn()
let screen: EffectScope
let clock = 0

startScans()
beforeEach(() => {
  take.mockReset()
  nameScansBy((code) => (code === '8910004' ? 'Tea 250 g' : undefined))
  screen = effectScope()
  screen.run(() => onScan(take))
  document.body.innerHTML = '<input id="amount" value="488.34" /><input id="code" data-codes value="te" />'
})
afterEach(() => screen.stop())

/** Every `gap` milliseconds a key; a field takes what no listener keeps from it. Returns whether Enter was left to it. */
function type(target: HTMLElement, text: string, gap: number): boolean {
  const press = (key: string) => {
    const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true })
    Object.defineProperty(event, 'timeStamp', { value: (clock += gap) })
    if (target.dispatchEvent(event) && key.length === 1 && target instanceof HTMLInputElement)
      target.value += key
    return !event.defaultPrevented
  }
  clock += 1000
  for (const key of text) press(key)
  return press('Enter')
}

const element = (selector: string) => document.querySelector<HTMLInputElement>(selector)!

it.each([
  ['a scanner', '8910004', 5, ['8910004'], '488.34'],
  ['fingers', '8910004', 80, [], '488.348910004'],
  ['a quick amount', '600', 5, [], '488.34600'],
  ['a quick name', 'Ramesh', 5, [], '488.34Ramesh'],
])('tells what %s types into an amount', async (_who, text, gap, codes, left) => {
  expect(type(element('#amount'), text, gap)).toBe(!codes.length)
  await vi.waitFor(() => expect(take.mock.calls.flat()).toEqual(codes))
  expect(element('#amount').value).toBe(left)
})

it('leaves a code to the field that wants one, in place of what stood there', () => {
  expect(type(element('#code'), '8910004', 5)).toBe(true)
  expect(element('#code').value).toBe('8910004')
  expect(take).not.toHaveBeenCalled()
})

it('refuses in sight what no screen takes', async () => {
  screen.stop()
  scanned('8910004')
  await vi.waitFor(() => expect(passingNotice.value?.text).toContain('Tea 250 g was scanned, but not added'))
})

it("looks a code up in the screen's search, wherever the focus is", async () => {
  screen.stop()
  document.body.innerHTML =
    '<div class="search"><input id="code" data-codes value="te" /></div><button></button>'
  const searched = vi.fn()
  element('.search').addEventListener('search', () => searched(element('#code').value))
  type(element('button'), '8910004', 5)
  await vi.waitFor(() => expect(searched).toHaveBeenCalledWith('8910004'))
})
