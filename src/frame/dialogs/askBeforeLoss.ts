import { popupButtons, showPopup } from './popups'

type Control = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement

const valueOf = (control: Control): unknown =>
  control instanceof HTMLInputElement && /checkbox|radio/.test(control.type) ? control.checked : control.value

const question = 'You will lose your changes, Do you want to proceed'

/** For a form that takes a while to fill: `note` hears of each control that gets the focus. */
export function askBeforeLoss() {
  const before = new Map<Control, unknown>()
  return {
    note({ target }: Event): void {
      const control = target as Control
      if (control.matches('input, textarea, select') && !before.has(control))
        before.set(control, valueOf(control))
    },
    async mayClose(): Promise<boolean> {
      const isChanged = [...before].some(([control, value]) => valueOf(control) !== value)
      return !isChanged || !!(await showPopup('Warning', question, popupButtons.cancelOrOk))
    },
  }
}
