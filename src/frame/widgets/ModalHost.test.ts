/*
 * Mounts dialogs and popups in their hosts and checks what a user meets there: the back button,
 * stacked dialogs, typed values, the Enter key and logging out. Open modals and popups are kept in
 * lists outside the components, so a test has to close or remove its own before the next one
 * begins.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { afterEach, expect, it, vi } from 'vitest'
import { h, nextTick } from 'vue'
import { rootState } from '@/state/rootState'
import { createScope, install } from '@/state/scope'
import { startGOBACK } from '../navigation/GOBACK'
import { createModal, topModal } from '../dialogs/modals'
import { openPopups, popupButtons, showPopup } from '../dialogs/popups'
import AppDialog from './AppDialog.vue'
import DialogPage from './DialogPage.vue'
import ModalHost from './ModalHost.vue'
import PopupHost from './PopupHost.vue'

afterEach(() => vi.unstubAllGlobals())

it("does what the close sign does when a phone's back button is pressed: it asks about a half-filled form", async () => {
  let press = () => {}
  // The stub keeps the listener that `startGOBACK` registers, so it has to be in place first;
  // calling `press` is then the phone's back button.
  vi.stubGlobal('phoneShell', { onBackButton: (listener: () => void) => (press = listener) })
  startGOBACK()
  const closed = vi.fn()
  const form = () => h(DialogPage, { title: 'Item', guarded: true, onClose: closed }, () => h('input'))
  const host = mount(() => h(AppDialog, form), { attachTo: document.body })
  const backButton = async () => {
    press()
    await flushPromises()
    // How often the form was told to close, and how many questions are open.
    return [closed.mock.calls.length, openPopups.length]
  }

  // A file chooser that is closed without a choice says so in the same way.
  host.find('dialog *').element.dispatchEvent(new Event('cancel', { bubbles: true }))
  expect(closed).not.toHaveBeenCalled()

  await host.find('input').trigger('focusin')
  // An untouched form closes at once. `closed` is only a spy, so the form stays mounted for the
  // next steps.
  expect(await backButton()).toEqual([1, 0])
  await host.find('input').setValue('Tea')
  // With "Tea" typed the count of closings stays at 1 and a question opens instead; answering it
  // with true brings the second closing.
  expect(await backButton()).toEqual([1, 1])
  openPopups[0]!.close(true)
  await flushPromises()
  expect(closed).toHaveBeenCalledTimes(2)
  host.unmount()
})

it('leaves open dialogs in their place when another one opens above them, also the second time', async () => {
  const made = () => createModal(() => import('@/screens/Common/notAvailable.vue'), rootState)
  // The dialog to be shown on top is created first, so the order of creation is the opposite of
  // the order of opening.
  const [upper, lower] = [await made(), await made()]
  const host = mount(ModalHost, { attachTo: document.body })
  // A browser closes an open dialog that is moved in the page.
  const moved = vi.spyOn(Element.prototype, 'insertBefore')
  // The second round shows both again after they were hidden, when an order left over from the
  // first could matter.
  for (const _ of [1, 2]) {
    lower.show()
    await nextTick()
    const { element } = host.find('dialog')
    // Forgets the insertions made while the lower dialog opened, so only those caused by the upper
    // one are judged.
    moved.mockClear()
    upper.show()
    await nextTick()
    expect([host.findAll('dialog').length, topModal()?.id]).toEqual([2, upper.id])
    expect(moved.mock.calls.filter(([node]) => node === element)).toEqual([])
    upper.hide()
    lower.hide()
    await nextTick()
  }
  for (const modal of [upper, lower]) modal.remove()
  host.unmount()
})

it('hands what is typed in a dialog to its screen', async () => {
  const screen = install(createScope(rootState), { rangeFormat: true, reservationBetween: {}, DateRange: [] })
  const modal = await createModal(() => import('@/screens/Reservations/reservationbetween.vue'), screen)
  modal.show()
  const host = mount(ModalHost)
  await host.findAll('input[type=radio]')[1]!.setValue()
  // The second radio button writes to the very scope that was passed to `createModal`.
  expect(screen.rangeFormat).toBe(false)
  modal.remove()
  host.unmount()
})

it('is not answered by the Enter that opened it, even if held down', async () => {
  void showPopup({ title: 'Error', text: 'Already added' }, popupButtons.close)
  const host = mount(PopupHost, { attachTo: document.body })
  const button = host.find('button').element
  /** False when the browser is told not to press the button. */
  const press = (type: string, repeat = false) =>
    button.dispatchEvent(new KeyboardEvent(type, { key: 'Enter', bubbles: true, cancelable: true, repeat }))

  // No key went down since the popup opened, so this keypress belongs to the Enter that opened it.
  // A repeated keydown is the same key still held; only a fresh one lets the next keypress
  // through.
  expect(press('keypress')).toBe(false)
  press('keydown', true)
  expect(press('keypress')).toBe(false)
  press('keydown')
  expect(press('keypress')).toBe(true)
  host.find('button').element.click()
  host.unmount()
})

it('goes with the employee who was asked', async () => {
  rootState.isLoggedIn = true
  const host = mount(PopupHost)
  const answer = showPopup({ title: 'DELETE', text: 'Are you sure?' })
  rootState.isLoggedIn = false
  // Logging out settles the question with undefined, neither yes nor no, so the waiting caller is
  // not left hanging.
  expect(await answer).toBeUndefined()
  host.unmount()
})
