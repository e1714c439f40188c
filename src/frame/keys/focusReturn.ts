import { isOnPhone } from '../deviceReady'
import { entriesOf, isInSight, listOf, searchIn } from './listKeys'

/** Where the focus was, the newest last. */
const left: HTMLElement[] = []
const remembered = 8

/** The entry that took the place of one that is gone. */
function successorOf(entry: HTMLElement): () => HTMLElement | undefined {
  const list = listOf(entry)
  const place = list ? entriesOf(list).indexOf(entry) : -1
  return () => {
    if (!list || place < 0) return undefined
    const entries = entriesOf(list)
    return entries[place] ?? entries.at(-1)
  }
}

/** Safari leaves the focus on a button that has gone out of use. */
const isLost = (): boolean => !document.activeElement || document.activeElement.matches('body, :disabled')

const canTakeFocus = (element: HTMLElement): boolean =>
  element.isConnected && !element.matches(':disabled') && isInSight(element)

/** The browser lets the focus only into what stands in front. */
function giveBack(successor: () => HTMLElement | undefined): void {
  for (const page of document.querySelectorAll<HTMLElement>('dialog:modal, .screen')) {
    const before = left.toReversed().find((element) => page.contains(element) && canTakeFocus(element))
    const whole = page.querySelector('main') ?? page
    const next = searchIn(page) ?? successor() ?? before ?? whole
    if (next === whole) whole.tabIndex = -1
    next.focus({ preventScroll: true })
    if (!isLost()) return
  }
}

/** What has the focus, and what would take its place. */
let focused: { element: HTMLElement; successor: ReturnType<typeof successorOf> } | undefined

function onFocusIn({ target }: FocusEvent): void {
  if (target instanceof HTMLElement && !isOnPhone())
    focused = { element: target, successor: successorOf(target) }
}

function onFocusOut({ target, relatedTarget }: Pick<FocusEvent, 'target' | 'relatedTarget'>): void {
  if (!(target instanceof HTMLElement) || isOnPhone()) return
  const successor = focused?.element === target ? focused.successor : successorOf(target)
  focused = undefined
  left.push(target)
  if (left.length > remembered) left.shift()
  if (relatedTarget) return
  // What takes its place is drawn first, and may want the focus itself.
  requestAnimationFrame(() =>
    setTimeout(() => {
      // Somebody who clicked beside it, or went to another window, meant to.
      if (isLost() && !canTakeFocus(target)) giveBack(successor)
    }),
  )
}

/**
 * Before the dialog of a bill's line opens. It gives the focus back to where it was, and on the line's button the first
 * blank of the next name would open it again.
 */
export function returnToSearch(): void {
  if (!isOnPhone()) searchIn(document.activeElement?.closest('.screen'))?.focus()
}

/**
 * A button that vanishes or goes out of use takes the keyboard focus along. It returns to where the next thing is done: the
 * search box, or else what has taken the place of the button, or where the focus was before.
 */
export function startFocusReturn(): void {
  document.addEventListener('focusin', onFocusIn)
  document.addEventListener('focusout', onFocusOut)
  // Only Chromium says that the focus has gone with its element.
  new MutationObserver(() => {
    const target = focused?.element
    if (target && (!target.isConnected || target.matches(':disabled')))
      onFocusOut({ target, relatedTarget: null })
  }).observe(document, { subtree: true, childList: true, attributeFilter: ['disabled'] })
}
