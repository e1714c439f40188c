/** Whatever shows things to choose from, one beside or below the other. */
const lists = '.rows, .tiles, .floor, .modules, .side-menu, .chips, .bill, tbody, [role=menu]'
/** Lists that are one stop of the Tab key: nobody wants to go through all of their entries to get past them. */
const oneStop = '.tiles, .floor, .modules, .side-menu, .chips, .long, [role=menu]'
const entries = 'button:not(:disabled), [tabindex]'

/** What is `waiting` behind another view has its place on the page, but takes no focus. */
export const isInSight = (element: Element): boolean =>
  element.getClientRects().length > 0 && !element.closest('.waiting')
export const entriesOf = (list: Element): HTMLElement[] =>
  [...list.querySelectorAll<HTMLElement>(entries)].filter(isInSight)
export const listOf = (element: Element): Element | null => element.closest(lists)

const arrows: Record<string, readonly [x: number, y: number]> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
}

const centreOf = (element: Element): readonly [x: number, y: number] => {
  const { left, top, width, height } = element.getBoundingClientRect()
  return [left + width / 2, top + height / 2]
}

/** The one that lies nearest in a direction; what lies off the line counts double. */
function neighbour(
  from: Element,
  others: HTMLElement[],
  [x, y]: readonly [number, number],
): HTMLElement | undefined {
  const [left, top] = centreOf(from)
  const distances = others.map((other) => {
    const [otherLeft, otherTop] = centreOf(other)
    const along = (otherLeft - left) * x + (otherTop - top) * y
    const aside = Math.abs((otherLeft - left) * y) + Math.abs((otherTop - top) * x)
    return along > 1 ? along + 2 * aside : Infinity
  })
  const nearest = Math.min(...distances)
  return nearest < Infinity ? others[distances.indexOf(nearest)] : undefined
}

export const searchIn = (page: Element | null | undefined) =>
  page?.querySelector<HTMLElement>('.search > input:enabled') ?? undefined

/** A search box stands above the list that it narrows: Arrow Down leads into it. */
function firstFound(search: Element): HTMLElement | undefined {
  const page = search.closest('dialog, .screen')
  const found = page?.querySelectorAll<HTMLElement>(`.scroll :is(${entries})`) ?? []
  return [...found].find((entry) => isInSight(entry) && listOf(entry))
}

function goalOf(target: Element, key: string): HTMLElement | undefined {
  if (key === 'ArrowDown' && target.matches('.search > input')) return firstFound(target)
  const list = target.matches(entries) && listOf(target)
  if (!list) return undefined
  const next = neighbour(target, entriesOf(list), arrows[key]!)
  const leadsBack = !next && key === 'ArrowUp' && !list.matches('[role=menu]')
  return leadsBack ? searchIn(target.closest('dialog, .screen')) : next
}

function onKey(event: KeyboardEvent): void {
  const { key, target, shiftKey, ctrlKey, altKey, metaKey, defaultPrevented } = event
  if (!(target instanceof Element) || defaultPrevented || ctrlKey || altKey || metaKey) return
  const list = key === 'Tab' && target.matches(entries) && target.closest(oneStop)
  // The browser goes on from here, out of the list.
  if (list)
    return entriesOf(list)
      .at(shiftKey ? 0 : -1)
      ?.focus({ preventScroll: true })
  const goal = key in arrows ? goalOf(target, key) : undefined
  if (!goal) return
  event.preventDefault()
  goal.focus()
}

/** In every list the arrow keys lead from one entry to the next, and back to the search box above it. */
export const startListKeys = (): void => document.addEventListener('keydown', onKey)
