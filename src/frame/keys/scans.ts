import { hasInjectionContext, inject, nextTick, onScopeDispose, provide, type InjectionKey } from 'vue'
import { loggerSvc } from '@/logging/loggerSvc'
import { beep } from './beep'
import { newQueue } from '../inTurn'
import { arrived } from '../navigation/navigation'
import { passingNotice, showPassingNotice } from '../dialogs/passingNotice'

/** A screen, or a dialog above it, and what a scanned code means there. */
interface Layer {
  take?: (code: string) => unknown
  /** Its part of the page; none for the screen. */
  dialog?: HTMLElement
}

const screen: Layer = {}
const dialogs: Layer[] = []
const layerKey: InjectionKey<Layer> = Symbol('layer')

/**
 * What a scanned code means on this screen, or in this dialog, wherever the focus is. Called by a controller, or by the
 * template of a dialog. What opens above it without a word of its own refuses scans.
 */
export function onScan(take: (code: string) => unknown): void {
  const layer = hasInjectionContext() ? inject(layerKey, screen) : screen
  layer.take = take
  onScopeDispose(() => {
    if (layer.take === take) delete layer.take
  })
}

/** Each dialog is a layer of its own, from when it opens until it closes. */
export function provideScanLayer(): { open(dialog: HTMLElement): void; close(): void } {
  const layer: Layer = {}
  provide(layerKey, layer)
  return {
    open(dialog) {
      layer.dialog = dialog
      dialogs.push(layer)
    },
    close: () => void dialogs.splice(dialogs.indexOf(layer), 1),
  }
}

/** Whether what lies below the dialog on top takes codes itself. */
export const takesScansBelow = (): boolean => !!(dialogs.at(-2) ?? screen).take

let nameOf = (code: string): string | undefined => code

/** People know their goods by name: whoever knows the goods says which one a code stands for. */
export function nameScansBy(find: typeof nameOf): void {
  nameOf = find
}

/** In sight and hearing: the goods are in one hand, the scanner is in the other. */
export function warnAloud(text: string): void {
  beep()
  showPassingNotice(text, { isWarning: true })
}

const refusalOf = (code: string): string => `${nameOf(code) ?? code} was scanned, but not added`

export const refuseScan = (code: string, reason = 'answer this first'): void =>
  warnAloud(`${refusalOf(code)}: ${reason}`)

/** Scanned again, it may be added: nobody should read then that it was not. */
function forgetRefusal(code: string): void {
  if (passingNotice.value?.text.startsWith(refusalOf(code))) passingNotice.value = undefined
}

/** For numbers of other things, such as cards: goods belong on a bill. True when it was refused. */
export function refuseGoods(code: string, reason: string): boolean {
  const isGoods = !!nameOf(code)
  if (isGoods) refuseScan(code, reason)
  return isGoods
}

/** A screen that is on its way takes the code when it is there. */
async function deliver(code: string): Promise<void> {
  await arrived()
  await nextTick()
  forgetRefusal(code)
  const { take, dialog } = dialogs.at(-1) ?? screen
  const field = (dialog ?? document).querySelector<HTMLInputElement>(codeField)
  if (take) take(code)
  else if (field?.closest('.search')) await searchFor(field, code)
  else if (field && !field.value && !nameOf(code)) fillIn(field, code)
  else refuseScan(code, dialog ? undefined : 'goods are not entered on this screen')
}

const inTurn = newQueue()
export function scanned(code: string): void {
  inTurn(() => deliver(code)).catch(loggerSvc.error)
}

type TextField = HTMLInputElement | HTMLTextAreaElement

const codeField = '[data-codes]:not(:disabled, [readonly])'

/** Goods are on their way to a bill, unless the field asks for theirs. */
const accepts = (field: HTMLElement, code: string): boolean =>
  field.dataset.codes === 'goods' || !nameOf(code)

/** As if it had been typed. */
export function fillIn(field: TextField, text: string): void {
  field.value = text
  field.dispatchEvent(new Event('input', { bubbles: true }))
}

/**
 * What Enter does after a typed text follows: a list picks the only one found. Where nothing is found, the search says
 * so by preventing it.
 */
async function searchFor(field: HTMLInputElement, code: string): Promise<void> {
  const before = field.value
  fillIn(field, code)
  await nextTick()
  if (field.dispatchEvent(new Event('search', { bubbles: true, cancelable: true }))) return
  fillIn(field, before)
  refuseScan(code, 'nothing here has this number')
}

/** For each character, in milliseconds: nobody's fingers keep that up for a whole code. */
const slowestScanner = 50
/** A busy machine may hold up a character that long; after more, something else begins. */
const longestGap = 250
const isCode = (text: string): boolean => /^(?=.*\d)\S{6,}$/.test(text)

/** A key after a pause: with it, a scan may have begun. */
interface Start {
  /** How many characters came before it. */
  at: number
  time: number
  /** The control in which the characters of a scan landed, and how it becomes what it was. */
  touched?: { control: Element; restore(): void; look?(): void }
}

let typed = ''
let starts: Start[] = []
let lastKey = -Infinity

const isTextField = (control: unknown): control is TextField =>
  control instanceof HTMLInputElement || control instanceof HTMLTextAreaElement

/** What the last key left in a field, once the screen has followed it. */
let left: { field: TextField; value: string } | undefined
async function noteInput({ target: field }: Event): Promise<void> {
  await nextTick()
  if (isTextField(field)) left = { field, value: field.value }
}

function touch(control: unknown): Start['touched'] {
  if (control instanceof HTMLSelectElement) {
    const { selectedIndex } = control
    const restore = () => {
      if (control.selectedIndex === selectedIndex) return
      control.selectedIndex = selectedIndex
      control.dispatchEvent(new Event('change', { bubbles: true }))
    }
    return { control, restore }
  }
  if (!isTextField(control)) return undefined
  let { value } = control
  /** An answer may bring another amount in the middle of a scan: that is the one to keep. */
  const look = () => {
    if (left?.field === control && left.value !== control.value) ({ value } = control)
  }
  const restore = () => {
    fillIn(control, value)
    control.select()
  }
  return { control, restore, look }
}

/**
 * Fingers may have typed just before the scanner did. A pause alone does not tell, as a busy machine makes some too: what
 * begins after one is the code where it stands for an article and the whole does not.
 */
function codeBefore(end: number): { code: string; touched: Start['touched'] } | undefined {
  const codes = starts
    .filter(({ at, time }) => end - time <= (typed.length - at) * slowestScanner)
    .map(({ at, touched }) => ({ code: typed.slice(at), touched }))
    .filter(({ code }) => isCode(code))
  const article = codes.map(({ code }) => nameOf(code)).find(Boolean)
  // An amount may end with zeros, and with zeros before it a code is still the same article's.
  return article ? codes.findLast(({ code }) => nameOf(code) === article) : codes[0]
}

function takeScan(code: string, touched: Start['touched']): void {
  touched?.restore()
  const field = touched?.control as HTMLInputElement | undefined
  if (field?.matches(codeField) && !field.closest('.search') && accepts(field, code)) fillIn(field, code)
  else scanned(code)
}

/** A quick hand, or a badge: no word of it is for the eyes and ears of others. */
const isSecret = (touched: Start['touched']): boolean => !!touched?.control.matches('[type=password]')

function onKey(event: KeyboardEvent): void {
  const { key, target, timeStamp, repeat, ctrlKey, altKey, metaKey } = event
  if (key === 'Shift') return
  const pause = timeStamp - lastKey
  lastKey = timeStamp
  if (pause > longestGap) typed = ''
  if (!typed) starts = []
  for (const { touched } of starts) touched?.look?.()
  if (key.length === 1 && !repeat && !ctrlKey && !altKey && !metaKey) {
    if (!typed || pause > slowestScanner)
      starts.push({ at: typed.length, time: timeStamp, touched: touch(target) })
    typed += key
    return
  }
  const scan = key === 'Enter' ? codeBefore(timeStamp) : undefined
  typed = ''
  if (!scan || isSecret(scan.touched)) return
  event.preventDefault()
  event.stopImmediatePropagation()
  takeScan(scan.code, scan.touched)
}

/**
 * A scanner types a code within a few milliseconds a character, and ends it with Enter. It presses no button, sends no
 * form and fills no field but those for codes (`data-codes`, with "goods" where an article's own number is asked for): it goes to whatever is open on top, or is refused aloud.
 * What fingers type never gets here.
 */
export function startScans(): void {
  window.addEventListener('keydown', onKey, { capture: true })
  window.addEventListener('input', noteInput)
}
