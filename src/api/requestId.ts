import { formInFront } from '@/frame/dialogs/modals'
import type { HttpMethod, HttpReply } from './http'
import { shallowReactive } from 'vue'

/**
 * What is one wish, said in an endpoint's table; a repetition of it is sent under the same `request_id`, and the server
 * answers that instead of doing it again.
 *
 * - `'form'`: what a person has filled in. The same content, sent again before an answer came, is the same wish, until the
 *   form is opened anew.
 * - `'cart'`: a change of the sale or purchase that the server holds. As soon as any answer tells how that stands now,
 *   the next tap is a new wish.
 * - A function picks what the person has typed, for forms that send records along which change by themselves. It is given
 *   the mark of the form, too: without that, the same content is the same wish in a form that was opened anew.
 */
export type Once<Sent> = 'form' | 'cart' | ((sent: Sent, form: string) => unknown)

/** All that is needed to ask for its answer again. */
export interface SentWish {
  method: HttpMethod
  key: string
  id: string
}

interface Wish extends SentWish {
  content: string
  isCart: boolean
}

/** By the endpoint's key; forms by their content, too: of ten messages each may have got no answer. */
const unanswered = shallowReactive(new Map<string, Wish>())

/** `crypto.randomUUID` is missing on pages that come over plain HTTP from another machine. */
export const newRequestId = () =>
  Array.from(crypto.getRandomValues(new Uint8Array(16)), (byte) => byte.toString(16).padStart(2, '0')).join(
    '',
  )

/** What is sent. */
export function withRequestId(method: HttpMethod, key: string, once: Once<never>, sent: unknown): unknown {
  // Bare lists have no place for it; they say how something is to be, and do no harm when they come twice.
  if (Array.isArray(sent)) return sent
  const isCart = once === 'cart'
  const form = formInFront()
  const wished = typeof once === 'function' ? once(sent as never, form) : [isCart || form, sent]
  const content = JSON.stringify(wished)
  const wish = isCart ? key : `${key} ${content}`
  const before = unanswered.get(wish)
  const { request_id } = (sent ?? {}) as { request_id?: string }
  const id = request_id ?? (before?.content === content ? before.id : newRequestId())
  unanswered.set(wish, { method, key, id, content, isCart })
  return { ...(sent as object | undefined), request_id: id }
}

/** Whether somebody sees now what is in the cart. Servers are asked for much else meanwhile, unseen. */
function showsCart(data: unknown): boolean {
  const { cart, data: inner } = (data ?? {}) as { cart?: unknown; data?: unknown }
  return !!cart || (!!inner && showsCart(inner))
}

/**
 * To be told of every reply. A server that failed, that has forgotten the login or whose answer got lost may have done
 * what was asked or not.
 */
export function noteAnswer({ status, data }: HttpReply, sent: unknown): void {
  if (status === 0 || status === 401 || status >= 500) return
  const { request_id } = (sent ?? {}) as { request_id?: string }
  const isCartSeen = showsCart(data)
  for (const [key, { id, isCart }] of unanswered)
    if (id === request_id || (isCart && isCartSeen)) unanswered.delete(key)
}

/** The last request of these that got no answer yet. */
export function unansweredWish(keys: RegExp): SentWish | undefined {
  const wish = [...unanswered.values()].findLast(({ key }) => keys.test(key))
  return wish && { method: wish.method, key: wish.key, id: wish.id }
}
