import { nextTick } from 'vue'

/** Also the number that a search box asks for. */
const isFigure = (target: unknown): target is HTMLInputElement =>
  target instanceof HTMLInputElement &&
  target.matches('[type=number], [type=search][inputmode=numeric]') &&
  !target.readOnly

/** What stood in the field with the focus when somebody last touched it. */
let known: string | undefined
let isJustEntered = false

function enter({ target }: FocusEvent): void {
  isJustEntered = isFigure(target)
  if (!isFigure(target)) return
  known = target.value
  target.select()
}

function selectUnknown(target: EventTarget | null): void {
  if (!isFigure(target) || target.value === known || target !== document.activeElement) return
  known = target.value
  target.select()
}

/**
 * The first press would set the cursor, also where the screen gave the focus before; the next one may. Browsers end an older
 * selection after the press, and a key may come sooner than the timer.
 */
function press({ target }: MouseEvent): void {
  if (!isFigure(target)) return
  if (isJustEntered) {
    known = undefined
    setTimeout(selectUnknown, 0, target)
  }
  isJustEntered = false
}

/** An amount that arrived after the focus is replaced as well. */
const key = ({ target }: KeyboardEvent): void => selectUnknown(target)

/** Once the screen has followed, which may write ".7" as "0.7". */
async function note({ target }: Event): Promise<void> {
  isJustEntered = false
  await nextTick()
  if (isFigure(target)) known = target.value
}

/** A figure that is touched is selected: what people type stands in place of it, never behind it. */
export function startFigures(): void {
  document.addEventListener('focusin', enter)
  document.addEventListener('click', press)
  document.addEventListener('keydown', key, { capture: true })
  document.addEventListener('input', note)
}
