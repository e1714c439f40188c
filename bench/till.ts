import { loginServerApis } from '@/api/loginServerApis'
import { salesServerApis } from '@/api/salesServerApis'
import { kassaroPouchSvc } from '@/connection/kassaroPouchSvc'
import { go } from '@/frame/navigation/navigation'
import type { StateName } from '@/frame/navigation/navigationStates'
import { itemDataSvc } from '@/items/itemDataSvc'
import { rootState } from '@/state/rootState'
import { nextTick } from 'vue'

/**
 * What a domain measures, each under a name that says what a person waits for:
 *
 *   export default {
 *     'Items: a letter in the search box': { ...keyPressLimits, run: () => timed(() => typeInto('Search Item', 'a')) },
 *   } satisfies Measurements
 *
 * They run in the page of a till that holds the whole filled shop, with an administrator logged in.
 */
export type Measurements = Record<string, Measurement>

export interface Limits {
  /** Milliseconds that a fast processor may take. */
  limit?: number
  /** Milliseconds that a slowed one may take, as a phone would; six times `limit` by default. */
  phoneLimit?: number
}

export interface Measurement extends Limits {
  /** Resolves with milliseconds, so that a preparation need not count. */
  run: () => Promise<number>
}

export async function timed(work: () => unknown): Promise<number> {
  const start = performance.now()
  await work()
  return performance.now() - start
}

/** What has changed is on the page, laid out: only the drawing itself is left. */
export async function laidOut(): Promise<void> {
  await nextTick()
  void document.body.offsetHeight
}

/** Far more than anything here takes on a slowed page. */
const patience = 60_000

const nextTask = () => new Promise((resolve) => setTimeout(resolve))

/** A question that nobody answers must end the run, not hold it for ever. */
export async function until(isThere: () => unknown, pause: () => Promise<unknown> = nextTask): Promise<void> {
  const end = performance.now() + patience
  while (!isThere()) {
    if (performance.now() > end) {
      const front = document.querySelector<HTMLElement>('dialog:modal') ?? document.body
      throw new Error(`Waited in vain for ${isThere}. The page says: ${front.innerText.slice(0, 300)}`)
    }
    await pause()
  }
}

/** Until something of that selector stands on the page. */
export async function shown(selector: string): Promise<void> {
  await until(
    () => document.querySelector(selector),
    () => new Promise(requestAnimationFrame),
  )
  await laidOut()
}

export const mainDb = () => kassaroPouchSvc.getThisLocalPouchDB('maindb')!

/** Opens a screen anew, until something of that selector stands on it. */
export async function open(state: StateName, selector: string): Promise<void> {
  await go(state)
  await shown(selector)
}

function goInto(label: string): HTMLInputElement {
  const field = document.querySelector<HTMLInputElement>(`[aria-label="${label}"]`)
  if (!field) throw new Error(`No field is named ${label}`)
  field.focus()
  return field
}

/** Writes into the field with that label as a person does, until the screen has changed. */
export async function typeInto(label: string, text: string): Promise<void> {
  const field = goInto(label)
  field.value = text
  field.dispatchEvent(new Event('input', { bubbles: true }))
  await laidOut()
}

/** Within a frame; on a cheap phone, before anybody feels it. */
export const keyPressLimits = { limit: 16, phoneLimit: 50 }

/** Eight letters a second: a page that is still busy with the last one answers late. */
const timeBetweenKeys = 125

/**
 * When the screen has changed after a pause that has just begun, laid out. A timer alone would tell it only after the
 * browser has drawn. Undefined when nothing changes.
 */
const changeAfter = (pause: number, earliest: number): Promise<number | undefined> =>
  new Promise((resolve) => {
    const finish = (time?: number) => {
      observer.disconnect()
      resolve(time)
    }
    const observer = new MutationObserver(() => {
      if (performance.now() < earliest) return
      void document.body.offsetHeight
      finish(performance.now())
    })
    observer.observe(document.body, { subtree: true, childList: true, characterData: true, attributes: true })
    // It ends after the screen's own, which was begun before.
    setTimeout(finish, pause)
  })

/**
 * The slowest of several key presses on a screen that stands, one after the other, each until the page shows what it
 * found. A screen that waits for more to be typed is not slow: that `pause` does not count.
 */
export async function slowestKeyPress(label: string, texts: readonly string[], pause = 0): Promise<number> {
  goInto(label)
  await new Promise((resolve) => setTimeout(resolve, 1000))
  let slowest = 0
  let pressed = performance.now()
  for (const text of texts) {
    pressed = Math.max(pressed + timeBetweenKeys, performance.now())
    await new Promise((resolve) => setTimeout(resolve, pressed - performance.now()))
    const earliest = performance.now() + pause
    const typed = typeInto(label, text)
    const found = pause ? changeAfter(pause, earliest) : undefined
    await typed
    slowest = Math.max(slowest, performance.now() - pressed)
    slowest = Math.max(slowest, ((await found) ?? 0) - pressed - pause)
  }
  return slowest
}

export const openTill = () => open('app.sales', '#serchItemEle')

let codes = 0

/** The barcode of an item that goes into the cart without a question, each time of another one. */
export function plainCode(): string {
  const plain = itemDataSvc.getAllItems().filter(({ item_id, item_number, isPrescriptionMandatory }) => {
    const [batch, ...others] = itemDataSvc.getBatchesByItemId(item_id)?.batches ?? []
    const isFresh = !batch?.expiry || Date.parse(batch.expiry) > Date.now()
    return item_number?.length === 7 && batch && isFresh && !others.length && !isPrescriptionMandatory
  })
  return plain[7 * ++codes]!.item_number
}

const itemsOnBill = () => document.querySelector('.count')?.textContent

/** As a scanner does it, until the bill shows one more item. */
export async function scanAtTill(code: string): Promise<void> {
  const before = itemsOnBill()
  await typeInto('Search Item', code)
  document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
  await until(() => itemsOnBill() !== before)
  await laidOut()
}

/** At a till that has just started, from the login until its first scan stands on the bill. */
export async function timeUntilFirstScan(code: string): Promise<number> {
  await until(() => rootState.currentState === 'app.login')
  return timed(async () => {
    await logIn()
    await openTill()
    await scanAtTill(code)
  })
}

/** Whoever logs in next would be told of a sale that was left open, and nothing is scanned until they have read it. */
export async function cancelSale(): Promise<void> {
  await salesServerApis.cancelSalesApi()
  await openTill()
  await until(() => itemsOnBill() === '0')
}

export async function logIn(): Promise<void> {
  await loginServerApis.loginApi({ name: 'admin', password: 'admin123' })
  await loginServerApis.go2HomeScreen()
}
