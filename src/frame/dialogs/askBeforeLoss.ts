import { onScopeDispose } from 'vue'
import { showPopup } from './popups'

type Control = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement

const isBox = (control: Control): control is HTMLInputElement =>
  control instanceof HTMLInputElement && /checkbox|radio/.test(control.type)

const valueOf = (control: Control): unknown => (isBox(control) ? control.checked : control.value)

const question = 'You will lose your changes, Do you want to proceed'

/** Asks before changes go, if there are any. */
export const mayLose = async (isChanged: boolean): Promise<boolean> =>
  !isChanged || !!(await showPopup({ title: 'Warning', text: question }))

/** Tells what would be lost with each form that is open above the screen. */
const openForms = new Set<() => boolean>()

/** For the browser's own buttons, which lead away from below them. */
export const wouldLoseForm = (): boolean => [...openForms].some((isChanged) => isChanged())
export const giveUpForms = (): void => openForms.clear()

/**
 * For a form that takes a while to fill: `note` hears of each control that gets the focus, and of each that changes: in
 * Safari a tap gives a box no focus. `isGuarded` says whether it matters, `isOtherwiseChanged` what buttons have done.
 */
export function askBeforeLoss(isGuarded: () => boolean, isOtherwiseChanged: () => boolean) {
  const before = new Map<Control, unknown>()
  const isChanged = () =>
    isGuarded() &&
    (isOtherwiseChanged() || [...before].some(([control, value]) => valueOf(control) !== value))
  openForms.add(isChanged)
  onScopeDispose(() => openForms.delete(isChanged))
  return {
    note({ target, type }: Event): void {
      const control = target as Control
      if (!control.matches('input, textarea, select') || before.has(control)) return
      if (type !== 'change') before.set(control, valueOf(control))
      else if (isBox(control)) before.set(control, !control.checked)
    },
    mayClose: (): Promise<boolean> => mayLose(isChanged()),
  }
}
