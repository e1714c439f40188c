import { nextTick, onScopeDispose, reactive, watch, type Directive } from 'vue'
import { topModal } from '../dialogs/modals'
import { topDialog } from '../dialogs/openDialogs'
import { openPopups } from '../dialogs/popups'

export type HotkeyName =
  | 'enter'
  | 'delete'
  | 'tab'
  | 'space'
  | 'alt'
  | 'escape'
  | 'arrowdown'
  | 'arrowup'
  | 'arrowleft'
  | 'arrowright'
  | 'plus'
  | 'equal'
  | 'minus'
  | 'd'
  | 'contextmenu'

export type HotkeyActions = { [name in HotkeyName]?: () => unknown }

export interface HotkeyHint {
  /** The keys as shown, such as "Ctrl + N". */
  key: string
  function: string
}

const actionsOf = new WeakMap<EventTarget, HotkeyActions>()

/** For callers to come: what a key does in a field: `<input v-hotkeys="{ enter: pickItem }">`. */
export const vHotkeys: Directive<HTMLElement, HotkeyActions> = (element, { value }) => {
  actionsOf.set(element, value)
}

const signNames: Record<string, HotkeyName> = { ' ': 'space', '+': 'plus', '=': 'equal', '-': 'minus' }
const onlyWithoutShift = ['enter', 'tab']
const replacesDefault = ['enter', 'tab', 'arrowdown', 'arrowup']

const get = (event: KeyboardEvent) => {
  const src = event.target as HTMLElement
  return {
    key: event.key.toLowerCase(),
    ctrl: event.ctrlKey,
    shift: event.shiftKey,
    alt: event.altKey,
    type: event.type,
    className: src.className,
    id: src.id,
    hidden: !!src.hidden,
    tag: src.tagName.toLowerCase(),
    previousElementSibling: src.previousElementSibling,
    nextElementSibling: src.nextElementSibling,
    parentElement: src.parentElement,
    uri: src.baseURI,
    src,
    keyCode: event.keyCode,
    index: [...(src.parentElement?.children ?? [])].indexOf(src) - 1,
  }
}

type KeyRecord = ReturnType<typeof get>

const maxStack = 3
const lastKeys: KeyRecord[] = []

const wait = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds))

const find = (selector: string): HTMLElement[] => [...document.querySelectorAll<HTMLElement>(selector)]

/** The element that a new rendering of the screen put in place of this one. */
function replacementOf(element: HTMLElement): HTMLElement | undefined {
  const { id, classList } = element
  const selector = [id && `#${CSS.escape(id)}`, classList[0] && `.${CSS.escape(classList[0])}`].join('')
  if (!selector) return undefined
  const found = find(selector)
  return found[Number(element.getAttribute('hotkey-index') ?? 1) - 1] ?? found[0]
}

/** A screen that is still being drawn refuses the focus for a while. */
async function trigger(
  element: HTMLElement | null | undefined,
  click = false,
  keepFocus = false,
): Promise<void> {
  for (let retry = 0; element && retry <= 80; retry++) {
    element.focus()
    if (document.activeElement === element) {
      if (click) element.click()
      if (keepFocus) element.focus()
      return
    }
    await wait(50)
    if (!element.isConnected) return trigger(replacementOf(element), click, keepFocus)
  }
}

const cheatSheet = reactive<{ hints?: HotkeyHint[] }>({})

/** Presses the button with this answer as soon as the key that asked for it is dealt with. */
function answerPopup(answer: boolean): boolean {
  const popup = openPopups.at(-1)
  if (!popup?.buttons.some((button) => button.answer === answer)) return false
  setTimeout(() => {
    if (openPopups.includes(popup)) popup.close(answer)
    document.getElementById('serchItemEle')?.focus()
  })
  return true
}

async function focusModal(): Promise<void> {
  await nextTick()
  const inside = (selector: string) => topDialog()?.querySelector<HTMLElement>(selector)
  await trigger(inside('.focusMe') ?? inside('input'))
}

/** For callers to come: keys of a screen that answer an open question. */
const popupKeys = {
  okPopupClicked: () => answerPopup(true),
  closepopupClicked: () => answerPopup(false),
  focusOnPopUp: () => hotKeyCommonFunc.triggerBySelector('dialog.popup button.main'),
}

/** Working the screens from the keyboard of a counter; each screen keeps its own table of keys. */
export const hotKeyCommonFunc = {
  get,

  /** Runs what the focused element itself does with this key; false when it does nothing. */
  elementKeyEvent(event: KeyboardEvent): boolean {
    const record = get(event)
    const name = signNames[record.key] ?? (record.key as HotkeyName)
    const action = actionsOf.get(record.src)?.[name]
    if (!action || (record.shift && onlyWithoutShift.includes(name))) return false
    if (replacesDefault.includes(name)) event.preventDefault()
    if (name === 'enter') hotKeyCommonFunc.stackHandle(event)
    action()
    return true
  },

  /** Notes a key, or forgets the last one. */
  stackHandle(event?: KeyboardEvent): KeyRecord[] {
    if (event) lastKeys.push(get(event))
    else lastKeys.pop()
    if (lastKeys.length > maxStack) lastKeys.shift()
    return lastKeys
  },
  /** For callers to come: the key before, or one further back. */
  getLast: (position = 0): KeyRecord | undefined => lastKeys.at(-1 - position),

  trigger,
  triggerBySelector: (selector: string, click = false) => trigger(find(selector)[0], click),

  /** For callers to come: opens the menu that a right click would open there. */
  triggerContextMenu(element: HTMLElement): void {
    element.focus()
    element.dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, cancelable: true }))
  },

  siblingByDistance(element: Element | null | undefined, distance: number, backwards = false) {
    const siblings = [...(element?.parentElement?.children ?? [])] as HTMLElement[]
    const position = siblings.indexOf(element as HTMLElement) + (backwards ? -distance : distance)
    return distance < 1 ? undefined : siblings[position]
  },

  /** Called by a controller: the listener and an open cheat sheet go when the screen is left. */
  addEventListener(
    element: HTMLElement,
    listener: (event: KeyboardEvent) => void,
    type: 'keydown' | 'keyup' = 'keydown',
  ): void {
    element.addEventListener(type, listener)
    watch(topModal, (modal) => modal && void focusModal())
    onScopeDispose(() => {
      element.removeEventListener(type, listener)
      hotKeyCommonFunc.closeCheatSheet()
    })
  },
  isModalActive: (): boolean => !!topModal(),

  cheatSheet,
  cheatsheetVisible: (): boolean => !!cheatSheet.hints,
  toggleCheatSheet(hints?: HotkeyHint[]): void {
    cheatSheet.hints = cheatSheet.hints ? undefined : hints
  },
  closeCheatSheet(): void {
    cheatSheet.hints = undefined
  },

  ...popupKeys,
}
