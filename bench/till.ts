import { loginServerApis } from '@/api/loginServerApis'
import { kassaroPouchSvc } from '@/connection/kassaroPouchSvc'
import { go } from '@/frame/navigation'
import type { StateName } from '@/frame/navigationStates'
import { nextTick } from 'vue'

/**
 * What a domain measures, each under a name that says what a person waits for:
 *
 *   export default {
 *     'Items: a letter in the search box': { limit: 16, run: () => timed(() => typeInto('Search Item', 'a')) },
 *   } satisfies Measurements
 *
 * They run in the page of a till that holds the whole filled shop, with an administrator logged in.
 */
export type Measurements = Record<string, Measurement>

export interface Measurement {
  /** Milliseconds that a fast processor may take. */
  limit?: number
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

export const mainDb = () => kassaroPouchSvc.getThisLocalPouchDB('maindb')!

/** Opens a screen anew, until something of that selector stands on it. */
export async function open(state: StateName, selector: string): Promise<void> {
  await go(state)
  while (!document.querySelector(selector)) await new Promise(requestAnimationFrame)
  await laidOut()
}

/** Writes into the field with that label as a person does, until the screen has changed. */
export async function typeInto(label: string, text: string): Promise<void> {
  const field = document.querySelector<HTMLInputElement>(`[aria-label="${label}"]`)
  if (!field) throw new Error(`No field is named ${label}`)
  field.value = text
  field.dispatchEvent(new Event('input', { bubbles: true }))
  await laidOut()
}

export async function logIn(): Promise<void> {
  await loginServerApis.loginApi({ name: 'admin', password: 'admin123' })
  await loginServerApis.go2HomeScreen()
}
