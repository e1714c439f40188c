import { nextTick } from 'vue'
import { topDialog } from '../dialogs/openDialogs'

/** While somebody types, the page stays where it is, whatever their text makes of other fields. */
let isTyping = false

/** The closed group that hides a field (see `GroupList`). */
function hidingGroup(field: Element): HTMLElement | undefined {
  const group = field.closest<HTMLElement>('.group-body')
  return group?.style.display === 'none' ? group : undefined
}

async function reveal(field: Element): Promise<void> {
  const head = hidingGroup(field)?.previousElementSibling as HTMLElement | undefined
  head?.click()
  await nextTick()
  field.scrollIntoView({ block: 'center' })
}

/** The browser itself goes to the first value that a form lacks, unless that is hidden. */
async function revealHidden(control: HTMLElement): Promise<void> {
  const first = control.closest('form')?.querySelector(':invalid:not(fieldset)')
  if (control !== first || !hidingGroup(control)) return
  await reveal(control)
  control.focus()
}

function showFirst(): void {
  const page = topDialog() ?? document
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
