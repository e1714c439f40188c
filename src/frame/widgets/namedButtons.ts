/*
 * Adds the name found in an entry to the label of its buttons, when mounted and after updates, and
 * remembers each button's own label so that names don't pile up.
 */
import type { Directive } from 'vue'

const names = 'b, .name, .names, .full-name, .grow'
const ownLabels = new WeakMap<Element, { own: string; full: string }>()

function nameButtons(entry: HTMLElement): void {
  const named = entry.querySelector(names) ?? entry.querySelector('td:not(:empty)')
  const name = named?.textContent?.trim()
  if (!name) return
  for (const button of entry.querySelectorAll('button')) {
    const shown = button.getAttribute('aria-label') ?? button.textContent?.trim() ?? ''
    const known = ownLabels.get(button)
    // A label still equal to what was set here gives way to the button's own: when Ramesh becomes
    // Suresh, "Delete Ramesh" turns into "Delete Suresh", not "Delete Ramesh Suresh". Any other
    // label counts as new.
    const own = shown === known?.full ? known.own : shown
    const full = own.includes(name) ? own : `${own} ${name}`
    if (full !== shown) button.setAttribute('aria-label', full)
    ownLabels.set(button, { own, full })
  }
}

/** Whose button it is: "Delete" is "Delete Ramesh" to those who don't see the row: `<tr v-named-buttons>`. */
export const vNamedButtons: Directive<HTMLElement> = { mounted: nameButtons, updated: nameButtons }
