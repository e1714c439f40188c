/*
 * Checks the toolkit that a screen gets, from a fresh scope through to the popups it opens. The
 * tests call its methods and then read the app-wide list of open popups, closing the newest where
 * an answer is needed. That list and the server flag are shared between the tests, so both are set
 * back before each one.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import type { SettingsDocument } from '@/documents/settingsDocument'
import { rootState } from '@/state/rootState'
import { createScope, install } from '@/state/scope'
import { installCommonToolkit } from './commonToolkit'
import { markup, popupHtml } from './writing/markup'
import { openPopups } from './dialogs/popups'

vi.mock('./navigation/navigation')

const screen = () => installCommonToolkit(createScope(rootState))
const setEasyMode = (value: boolean) => {
  rootState.mergedConfigurationsData = { easyProcess: { value } } as SettingsDocument
}
const shown = () => openPopups.at(-1)
/**
 * One turn of waiting is enough: `ask` hands on the popup's own promise, and closing queues its
 * callbacks ahead of this continuation.
 */
const answer = async (value?: boolean) => {
  shown()!.close(value)
  await Promise.resolve()
}

beforeEach(() => {
  // Emptied in place, because the popups and the toolkit work on this same array.
  openPopups.splice(0)
  rootState.isKassaroServerAvailable = true
})

// An empty message counts as missing, so the second row falls through to the reply's text.
it.each([
  ['the message of the error', { message: 'Taken', data: { message: 'other' } }, 'Taken'],
  ['the message of the reply behind it', { message: '', data: { message: 'No such item' } }, 'No such item'],
  ['a plain text', 'Error While calling x(HTTP status500)', 'Error While calling x(HTTP status500)'],
  ['an error without words', { data: {} }, 'Unknown message'],
  ['no error at all', undefined, 'Unknown message'],
])('handleError shows %s and lets the form be sent again', (_, error, text) => {
  const scope = screen()
  scope.elementAddCall = true
  scope.handleError(error)
  expect(scope.elementAddCall).toBe(false)
  expect(shown()).toMatchObject({ title: 'Error', text })
})

it('says "Offline" once, whatever went wrong while the server is away', () => {
  rootState.isKassaroServerAvailable = false
  // Each text comes from a new screen, yet the second finds the Offline title in the shared list
  // and opens nothing.
  for (const text of ['Taken', 'No such item']) screen().showErrorPopUp(text, 'Items')
  expect(openPopups).toMatchObject([{ title: 'Offline', text: 'Server is not Connected' }])
})

it('shows errors through the popup that the screen defined last', () => {
  const own = vi.fn()
  // `handleError` looks the method up on the scope when it runs, so the later definition is
  // reached.
  install(screen(), { showErrorPopUp: own }).handleError('Taken')
  expect(own).toHaveBeenCalledWith('Taken')
})

it('takes the texts one by one too, each popup in its own order', () => {
  const scope = screen()
  scope.showErrorPopUp('Taken', 'Items')
  scope.showAlertPopup('Items', 'Taken')
  scope.confirmPopup('Taken', 'Items')
  const popup = { title: 'Items', text: 'Taken' }
  expect(openPopups).toMatchObject([popup, popup, popup])
})

it('asks before it goes on, and in Easy Mode answers by itself', async () => {
  const scope = screen()
  const [yes, no] = [vi.fn(), vi.fn()]
  scope.confirmPopup('', '', yes, no)
  expect(shown()).toMatchObject({ title: 'Message', text: 'No Message' })
  expect(scope.isPopupOpen).toBe(true)
  await answer(false)
  expect([yes.mock.calls.length, no.mock.calls.length, scope.isPopupOpen]).toEqual([0, 1, false])

  // Easy Mode has to come second: the root state keeps it, and with it on no question opens.
  setEasyMode(true)
  scope.confirmPopup('Delete?', '', yes, no)
  expect(yes).toHaveBeenCalledWith(true)
  expect([openPopups.length, scope.isPopupOpen]).toEqual([0, false])
})

it('keeps markup out of what people typed', () => {
  const name = '<img src=x onerror=alert(1)>\n'
  expect(popupHtml(markup`<b>${name}</b>`)).toBe('<b>&lt;img src=x onerror=alert(1)&gt;<br></b>')
  expect(popupHtml(name)).not.toContain('<img')
})

it('shows a message for its own time, also after another one', () => {
  vi.useFakeTimers()
  const scope = install(screen(), { result: '' })
  scope.showFlashMessage('First', 2000, 'result')
  // The first text would go at 2000 ms. The second, set at 1500, cancels that timer and runs until
  // 3500, so it still stands at 3499.
  vi.advanceTimersByTime(1500)
  scope.showFlashMessage('Second', 2000, 'result')
  vi.advanceTimersByTime(1999)
  expect(scope.result).toBe('Second')
  vi.advanceTimersByTime(1)
  expect(scope.result).toBe('')
  vi.useRealTimers()
})
