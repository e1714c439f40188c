/** Marks the row of the field that has the keyboard focus; the row is the element around the field's own frame. */
const mark =
  (isOn: boolean) =>
  ({ target }: FocusEvent): void => {
    if (target instanceof Element && target.matches('input, select, textarea'))
      target.parentElement?.parentElement?.classList.toggle('inputOnFocus', isOn)
  }

/** A keyboard that opens, or a larger zoom, leaves less to see: what is being typed stays in sight. */
const keepInSight = () => {
  const field = document.activeElement
  if (field?.matches('input, select, textarea')) field.scrollIntoView({ block: 'nearest' })
}

/** Scrolling must not change an amount that has the focus. */
const keepFromWheel = ({ target }: WheelEvent) => {
  if (target instanceof HTMLInputElement && target.type === 'number') target.blur()
}

export function startFocusMark(): void {
  document.addEventListener('wheel', keepFromWheel, { passive: true })
  addEventListener('resize', keepInSight)
  document.addEventListener('focusin', mark(true))
  document.addEventListener('focusout', mark(false))
}
