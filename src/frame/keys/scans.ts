import { hasInjectionContext, inject, nextTick, onScopeDispose, provide, type InjectionKey } from 'vue'
import { beep } from './beep'
import { arrived } from '../navigation/navigation'
import { showPassingNotice } from '../dialogs/passingNotice'

/** A screen, or a dialog above it, and what a scanned code means there. */
interface Layer {
  take?: (code: string) => unknown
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
export function provideScanLayer(): { open(): void; close(): void } {
  const layer: Layer = {}
  provide(layerKey, layer)
  return {
    open: () => void dialogs.push(layer),
    close: () => void dialogs.splice(dialogs.indexOf(layer), 1),
  }
}

let nameOf = (code: string): string | undefined => code

/** People know their goods by name: whoever knows the goods says which one a code stands for. */
export function nameScansBy(find: typeof nameOf): void {
  nameOf = find
}

/** In sight and hearing: the goods are in one hand, the scanner is in the other. */
export function refuseScan(code: string, reason = 'answer this first'): void {
  beep()
  showPassingNotice(`${nameOf(code) ?? code} was scanned, but not added: ${reason}`, { isWarning: true })
}

/** A search that finds nobody may have been meant for the till. */
export function refuseGoods(code: string, reason: string): void {
  if (nameOf(code)) refuseScan(code, reason)
}

/** A screen that is on its way takes the code when it is there. */
let deliveries = Promise.resolve()
export function scanned(code: string): void {
  deliveries = deliveries.then(async () => {
    await arrived()
    await nextTick()
    const dialog = dialogs.at(-1)
    const { take } = dialog ?? screen
    const search = dialog ? null : document.querySelector<HTMLInputElement>('.search [data-codes]')
    if (take) take(code)
    else if (search) await searchFor(search, code)
    else refuseScan(code, dialog ? undefined : 'goods are not entered on this screen')
  })
}

type Field = HTMLInputElement | HTMLTextAreaElement
const isField = (target: unknown): target is Field =>
  target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement

/** As if it had been typed. */
export function fillIn(field: Field, text: string): void {
  field.value = text
  field.dispatchEvent(new Event('input', { bubbles: true }))
}

/** What Enter does after a typed text follows: a list picks the only one found, or says that it has none. */
async function searchFor(field: HTMLInputElement, code: string): Promise<void> {
  fillIn(field, code)
  await nextTick()
  field.dispatchEvent(new Event('search', { bubbles: true }))
}

/** For each character, in milliseconds: nobody's fingers keep that up for a whole code. */
const slowestScanner = 50
/** A busy machine may hold up a character that long; after more, something else begins. */
const longestGap = 250
const isCode = (text: string): boolean => /^(?=.*\d)\S{6,}$/.test(text)

let typed = ''
let firstKey = 0
let lastKey = -Infinity
/** The field in which the characters of a scan landed, and what stood there. */
let touched: { field: Field; text: string } | undefined

function noteCharacter({ key, target, timeStamp }: KeyboardEvent): void {
  typed += key
  if (typed.length > 1) return
  firstKey = timeStamp
  touched = isField(target) ? { field: target, text: target.value } : undefined
}

/** True when the keys were a scan, and it went where scans go. */
function takeScan(code: string): boolean {
  const field = touched?.field
  if (field?.matches('[data-codes]')) {
    if (touched!.text) fillIn(field, code)
    return !!field.form
  }
  // Where nobody sells, a field may be filled by a scanner; a button is never pressed by one.
  if (field && !screen.take && !dialogs.at(-1)?.take) return false
  if (field) {
    fillIn(field, touched!.text)
    field.select()
  }
  scanned(code)
  return true
}

function onKey(event: KeyboardEvent): void {
  const { key, timeStamp, repeat, ctrlKey, altKey, metaKey } = event
  if (key === 'Shift') return
  if (timeStamp - lastKey > longestGap) typed = ''
  lastKey = timeStamp
  if (key.length === 1 && !repeat && !ctrlKey && !altKey && !metaKey) return noteCharacter(event)
  const code = timeStamp - firstKey <= typed.length * slowestScanner ? typed : ''
  typed = ''
  if (key !== 'Enter' || !isCode(code) || !takeScan(code)) return
  event.preventDefault()
  event.stopImmediatePropagation()
}

/**
 * A scanner types a code within a few milliseconds a character, and ends it with Enter. It must press no button and fill
 * no field: it goes to whatever is open on top. What fingers type never gets here. Fields that want a code (`data-codes`)
 * keep it.
 */
export const startScans = (): void => window.addEventListener('keydown', onKey, { capture: true })
