import { nextTick } from 'vue'

const isFigure = (target: unknown): target is HTMLInputElement =>
  target instanceof HTMLInputElement && target.type === 'number' && !target.readOnly

/** What stood in the field with the focus when somebody last touched it. */
let known = ''
let isJustEntered = false

function enter({ target }: FocusEvent): void {
  isJustEntered = isFigure(target)
  if (!isFigure(target)) return
  known = target.value
  target.select()
}

/** The press that gave the focus would set the cursor; the next one may. */
function press({ target }: MouseEvent): void {
  if (isJustEntered && isFigure(target)) target.select()
  isJustEntered = false
}

/** An amount that arrived after the focus is replaced as well. */
function key({ target }: KeyboardEvent): void {
  if (isFigure(target) && target.value !== known) target.select()
}

/** Once the screen has followed, which may write ".7" as "0.7". */
async function note({ target }: Event): Promise<void> {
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
