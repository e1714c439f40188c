import { nextTick } from 'vue'

/** While somebody types, the page stays where it is, whatever their text makes of other fields. */
let isTyping = false

const showFirst = () => {
  const page = [...document.querySelectorAll('dialog[open]')].at(-1) ?? document
  page.querySelector('.field > .complaint')?.parentElement?.scrollIntoView({ block: 'center' })
}

export const complaintAppeared = (): void => {
  if (!isTyping) showFirst()
}

/** What a form refuses may lie far below or above the button that was pressed. */
export function startComplaints(): void {
  const listen = (event: string, handler: () => unknown) => document.addEventListener(event, handler, true)
  listen('input', () => (isTyping = true))
  listen('click', () => (isTyping = false))
  listen('submit', async () => {
    isTyping = false
    await nextTick()
    showFirst()
  })
}
