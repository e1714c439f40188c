/** Marks the row of the field that has the keyboard focus; the row is the element around the field's own frame. */
const mark =
  (isOn: boolean) =>
  ({ target }: FocusEvent): void => {
    if (target instanceof Element && target.matches('input, select, textarea'))
      target.parentElement?.parentElement?.classList.toggle('inputOnFocus', isOn)
  }

export function startFocusMark(): void {
  document.addEventListener('focusin', mark(true))
  document.addEventListener('focusout', mark(false))
}
