import { showPopup } from './popups'

type Control = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement

const isBox = (control: Control): control is HTMLInputElement =>
  control instanceof HTMLInputElement && /checkbox|radio/.test(control.type)

const valueOf = (control: Control): unknown => (isBox(control) ? control.checked : control.value)

const question = 'You will lose your changes, Do you want to proceed'

/** Asks before changes go, if there are any. */
export const mayLose = async (isChanged: boolean): Promise<boolean> =>
  !isChanged || !!(await showPopup({ title: 'Warning', text: question }))

/**
 * For a form that takes a while to fill: `note` hears of each control that gets the focus, and of each that changes: in
 * Safari a tap gives a box no focus.
 */
export function askBeforeLoss() {
  const before = new Map<Control, unknown>()
  return {
    note({ target, type }: Event): void {
      const control = target as Control
      if (!control.matches('input, textarea, select') || before.has(control)) return
      if (type !== 'change') before.set(control, valueOf(control))
      else if (isBox(control)) before.set(control, !control.checked)
    },
    /** Buttons change a form, too: whoever has such ones says whether they did. */
    mayClose: (isOtherwiseChanged = false): Promise<boolean> =>
      mayLose(isOtherwiseChanged || [...before].some(([control, value]) => valueOf(control) !== value)),
  }
}
