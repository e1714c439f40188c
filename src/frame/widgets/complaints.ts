import { nextTick } from 'vue'

/** While somebody types, the page stays where it is, whatever their text makes of other fields. */
let isTyping = false

/** Opens the group (see `GroupList`) in which a field is hidden, and brings the field into sight. */
async function reveal(field: Element): Promise<void> {
  const group = field.closest('.group-body')
  if (group && !group.checkVisibility()) (group.previousElementSibling as HTMLElement).click()
  await nextTick()
  field.scrollIntoView({ block: 'center' })
}

/** The browser itself goes to the first value that a form lacks, unless that is out of sight. */
async function revealHidden(control: HTMLElement): Promise<void> {
  if (
    control.checkVisibility() ||
    control !== control.closest('form')?.querySelector(':invalid:not(fieldset)')
  )
    return
  await reveal(control)
  control.focus()
}

function showFirst(): void {
  const page = [...document.querySelectorAll('dialog[open]')].at(-1) ?? document
  const field = page.querySelector('.field.wrong')
  if (field) void reveal(field)
}

export const complaintAppeared = (): void => {
  if (!isTyping) showFirst()
}

/** What a form refuses may lie far below or above the button that was pressed. */
export function startComplaints(): void {
  const listen = (event: string, handler: (event: Event) => unknown) =>
    document.addEventListener(event, handler, true)
  listen('input', () => (isTyping = true))
  listen('click', () => (isTyping = false))
  listen('invalid', ({ target }) => revealHidden(target as HTMLElement))
  listen('submit', async () => {
    isTyping = false
    await nextTick()
    showFirst()
  })
}
