/*
 * Plays a keyboard with a made-up clock to check how a scanner is told from fingers, and where a
 * scanned code ends up. `type` sends keydown events past the window listeners, adds to the field
 * what they let through and closes with Enter. Each test starts with a screen scope in which
 * `take` receives codes; stopping that scope leaves the screen without a taker. Delivery is queued
 * and asynchronous, so the tests wait for its results.
 */
import { effectScope, type EffectScope } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { passingNotice } from '../dialogs/passingNotice'
import { fillIn, nameScansBy, onScan, startScans } from './scans'

const take = vi.fn()
let screen: EffectScope
/**
 * Moves only forward, across tests too: the scans module keeps the time of the last key, and a
 * reset would make the next pause negative.
 */
let clock = 0

startScans()
beforeEach(() => {
  take.mockReset()
  nameScansBy((code) => (/^0*8910004$/.test(code) ? 'Tea 250 g' : undefined))
  screen = effectScope()
  screen.run(() => onScan(take))
  document.body.innerHTML = '<input id="amount" value="488.34" /><input id="code" data-codes value="te" />'
})
afterEach(() => screen.stop())

/** Every `gap` milliseconds a key; a field takes what no listener keeps from it. Returns whether Enter was left to it. */
function type(target: HTMLElement, text: string, gap: number, byHand = ''): boolean {
  const press = (key: string) => {
    const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true })
    Object.defineProperty(event, 'timeStamp', { value: (clock += gap) })
    if (target.dispatchEvent(event) && key.length === 1 && target instanceof HTMLInputElement)
      target.value += key
    return !event.defaultPrevented
  }
  clock += 1000
  for (const key of byHand) {
    press(key)
    clock += 200
  }
  for (const key of text) press(key)
  return press('Enter')
}

const element = (selector: string) => document.querySelector<HTMLInputElement>(selector)!

// Seven characters may take 350 ms: at 5 ms each the scanner needs 35, at 80 ms the fingers need
// 560. `600` is shorter than the six characters a code must have, and `Ramesh` has no digit.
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

it('goes on after a scan that failed', async () => {
  take.mockImplementationOnce(() => {
    throw new Error('Broken')
  })
  for (const code of ['8910004', '8910005']) type(element('#amount'), code, 5)
  await vi.waitFor(() => expect(take.mock.calls.flat()).toEqual(['8910004', '8910005']))
})

// The keys of `1200` come 205 ms apart, under the 250 that would clear the text, so `12008910004`
// is collected as one. `008910004`, `08910004` and `8910004` are all fast enough and name the tea;
// the last one is taken, so both zeros stay in the amount.
it.each(['5', '1200'])('leaves %s, typed just before a scan, in its field', async (byHand) => {
  expect(type(element('#amount'), '8910004', 5, byHand)).toBe(false)
  await vi.waitFor(() => expect(take).toHaveBeenCalledWith('8910004'))
  expect(element('#amount').value).toBe(`488.34${byHand}`)
})

it('keeps an amount that an answer brings in the middle of a scan', async () => {
  const amount = element('#amount')
  const press = async (key: string) => {
    const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true })
    Object.defineProperty(event, 'timeStamp', { value: (clock += 5) })
    if (!amount.dispatchEvent(event) || key === 'Enter') return
    fillIn(amount, amount.value + key)
    // Gives `noteInput` time to record the field's value, which the next key compares: 488.348910
    // against 58 shows that an answer came in between.
    await new Promise((resolve) => setTimeout(resolve))
  }
  clock += 1000
  for (const key of '8910') await press(key)
  amount.value = '58'
  for (const key of ['0', '0', '4', 'Enter']) await press(key)
  expect(amount.value).toBe('58')
})

it('leaves a code to the field that wants one, in place of what stood there, but goods to the bill', async () => {
  expect(type(element('#code'), 'B-2077', 5)).toBe(false)
  expect(element('#code').value).toBe('B-2077')
  expect(take).not.toHaveBeenCalled()
  type(element('#code'), '8910004', 5)
  await vi.waitFor(() => expect(take).toHaveBeenCalledWith('8910004'))
  expect(element('#code').value).toBe('B-2077')
})

const refusal = (reason: string) => `Tea 250 g was scanned, but not added: ${reason}`
const found = '<div class="search"><input id="code" data-codes value="te" /></div>'

it.each([
  ['a form', '', '8 1', refusal('goods are not entered on this screen')],
  ['a form that asks for a new code', '<input id="code" data-codes="goods" />', '8 1 ', refusal('goods are')],
  [
    'one whose code is known',
    '<input id="code" data-codes="goods" value="77" />',
    '8 1 77',
    refusal('goods are'),
  ],
  ['a search', found, '8 1 8910004', undefined],
  ['a search that finds nothing', found, '8 1 te', refusal('nothing here has this number')],
])('leaves every field of %s as it was', async (where, codes, left, refused) => {
  // With no taker left, `deliver` tries a search field, then an empty code field if the code names
  // no goods, and otherwise refuses.
  screen.stop()
  passingNotice.value = undefined
  document.body.innerHTML = `<input id="guests" value="8" /><select><option>0<option selected>1<option>8</select>${codes}`
  const searched = vi.fn((event: Event) => where.endsWith('nothing') && event.preventDefault())
  document.body.addEventListener('search', searched, { once: true })
  const values = () =>
    [...document.querySelectorAll('input, select')].map((field) => (field as HTMLInputElement).value)

  expect(type(element('#guests'), '8910004', 5)).toBe(false)
  await vi.waitFor(() => expect(values().join(' ')).toBe(left))
  await vi.waitFor(() => expect(passingNotice.value?.text ?? '').toContain(refused ?? ''))
  expect(!!passingNotice.value).toBe(!!refused)
  expect(searched).toHaveBeenCalledTimes(codes === found ? 1 : 0)
  // In the cases without a search the `once` listener has not run and would stay on the body.
  document.body.removeEventListener('search', searched)
})

// Nine quick characters with digits would pass for a code, so only the field's type keeps them
// back.
it('never tells a password that was typed quickly', () => {
  document.body.innerHTML = '<input type="password" />'
  expect(type(element('input'), 'secret123', 5)).toBe(true)
  expect(take).not.toHaveBeenCalled()
})
