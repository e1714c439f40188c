/*
 * Lets the calendar screen be worked from the keyboard, with one listener on the document's body.
 * A key goes to the cheat sheet first, then is left alone while a popup or modal is open, then may
 * reset the search, and only after that runs a Ctrl shortcut or moves the focus. Shortcuts either
 * call the screen's own methods or focus elements by selector, so the ids and classes used here
 * must match the templates.
 */
import { nextTick } from 'vue'
import { isOnPhone } from '@/frame/deviceReady'
import { hotKeyCommonFunc, type HotkeyHint } from '@/frame/keys/hotKeyCommonFunc'
import { openPopups } from '@/frame/dialogs/popups'
import type { CalendarView } from './calendarPages'

export const calendarHints: HotkeyHint[] = [
  { key: 'Escape (Esc)', function: 'Cancel/ Reset/ Search' },
  { key: 'Ctrl + V', function: 'Month View' },
  { key: 'Ctrl + D', function: 'Date View' },
  { key: 'Ctrl + W', function: 'Week View' },
  { key: 'Ctrl + E', function: 'Select Employee' },
  { key: 'Ctrl + A', function: 'Type of Appointments' },
  { key: 'Ctrl + S', function: 'Search' },
  { key: 'Ctrl + N', function: 'New Appointment' },
  { key: 'KEY ', function: 'Navigate Days' },
  { key: 'Ctrl + Key Left', function: 'Previous Calendar Page' },
  { key: 'Ctrl + Key Right', function: 'Next Calendar Page' },
  { key: 'Ctrl + T', function: 'Today View' },
]

const focus = (selector: string) => void hotKeyCommonFunc.triggerBySelector(selector)
/** Ready for the next customer on the telephone. A phone would open its keyboard. */
export const focusSearch = () => isOnPhone() || focus('#search input')
const focusToday = () => focus('#calParent .day.today')

/** The element that many places further on among its neighbours. */
const neighbour = (element: HTMLElement, distance: number) =>
  hotKeyCommonFunc.siblingByDistance(element, Math.abs(distance), distance < 0)

const week = 7
/**
 * Steps count sibling elements, so up and down reach the same weekday only while the days of all
 * weeks are siblings, seven to a week.
 */
const steps: Record<string, number> = { arrowleft: -1, arrowright: 1, arrowup: -week, arrowdown: week }

/** True when the key moved the focus along the search results, or from day to day. */
function moveFocus(key: string, element: HTMLElement): boolean {
  if (element.matches('#search input') && key === 'arrowdown') {
    focus('#searchResult > *')
    return true
  }
  if (element.parentElement?.id === 'searchResult' && ['arrowup', 'arrowdown'].includes(key)) {
    const next = neighbour(element, key === 'arrowup' ? -1 : 1)
    // Up from the first result returns to the search field. Down from the last one goes nowhere,
    // but still counts as handled, so the page does not scroll.
    if (next) next.focus()
    else if (key === 'arrowup') focus('#search input')
    return true
  }
  const distance = steps[key]
  if (!distance || !element.matches('#calParent .day')) return false
  const next = neighbour(element, distance)
  // At the edge of the page the focus stays where it is, and the key is used up all the same.
  if (next?.matches('.day')) next.focus()
  return true
}

/** What the keys do on the screen. */
interface Calendar {
  search: { key: string }
  changeCalendarView(view: CalendarView): void
  turnPage(pages: number): void
  showToday(): void
  goToCreateAppointment(): Promise<void>
}

/** Working the calendar from a keyboard. Dialogs and questions know their own keys. */
export function listenToCalendarKeys(scope: Calendar): void {
  const withControl: Record<string, () => unknown> = {
    w: () => scope.changeCalendarView('week'),
    d: () => scope.changeCalendarView('day'),
    async v() {
      scope.changeCalendarView('month')
      // Vue draws the month's days only after this tick. Before it, there may be no cell of today
      // to focus.
      await nextTick()
      focusToday()
    },
    e: () => focus('#eventEmployee'),
    a: () => focus('#updateCalendar'),
    s: () => focus('#search input'),
    n: () => scope.goToCreateAppointment(),
    t: () => scope.showToday(),
    '0': focusToday,
    arrowright: () => scope.turnPage(1),
    arrowleft: () => scope.turnPage(-1),
  }

  hotKeyCommonFunc.addEventListener(document.body, (event) => {
    if (hotKeyCommonFunc.elementKeyEvent(event)) return
    const { key, ctrl, src } = hotKeyCommonFunc.get(event)
    if (ctrl && ['/', '?'].includes(key)) return hotKeyCommonFunc.toggleCheatSheet(calendarHints)
    // While the cheat sheet is open, it swallows the other keys, so that no shortcut acts on the
    // calendar behind it.
    if (hotKeyCommonFunc.cheatsheetVisible()) {
      if (['enter', 'escape'].includes(key)) hotKeyCommonFunc.closeCheatSheet()
      return event.preventDefault()
    }
    if (openPopups.length || hotKeyCommonFunc.isModalActive()) return
    if (key === 'escape') {
      scope.search.key = ''
      return void focusSearch()
    }
    // The shortcut is looked up first: Ctrl with the left arrow turns the page and does not also
    // move the focus by a day.
    const action = ctrl ? withControl[key] : undefined
    // Keys that mean nothing here keep their usual effect, such as typing or Ctrl + C. For the
    // others the browser's own action is stopped before ours runs, such as saving the page on Ctrl
    // + S.
    if (!action && !moveFocus(key, src)) return
    event.preventDefault()
    action?.()
  })
}
