import { raise } from '@/state/events'
import { rootState } from '@/state/rootState'
import { shopClock } from '@/frame/writing/shopClock'
import { isShopServerCall, timestampMarker } from './timestampMarker'
import type { HttpReply, HttpRequest } from './httpMessages'

export type { HttpMethod, HttpReply, HttpRequest } from './httpMessages'

const jsonHeader = { 'Content-Type': 'application/json;charset=utf-8' }

declare module '@/state/events' {
  interface AppEvents {
    /** The shop server no longer knows who is asking. */
    loginEnded: void
  }
}

export async function request<T>(config: HttpRequest): Promise<HttpReply<T>> {
  // Each login brings its own: a late answer says nothing about the next one.
  const { userEntitlements } = rootState
  timestampMarker.request(config)
  const reply = await send<T>(config)
  if (reply.status >= 200 && reply.status < 300) return timestampMarker.response(reply)
  if (reply.status === 401 && isShopServerCall(config) && userEntitlements === rootState.userEntitlements)
    raise('loginEnded')
  throw timestampMarker.responseError(reply)
}

/** A request that the shop server has not answered in full. */
interface Wait {
  end: AbortController
  since: number
  isRepeatable?: boolean
  /** Its answer has begun to arrive. */
  isAnswering?: boolean
}

const waits = new Set<Wait>()

/** A shop server that lost its power never says so: whoever waits for it learns here that no answer will come. */
export function endWaiting(): void {
  for (const { end } of waits) end.abort()
}

const timeOfGrace = 4000

/**
 * A connection that died while the device slept says nothing either. When a new one has reached the server, what was
 * asked before has some seconds left. Where that is only guessed, a long answer that is arriving goes on.
 */
export function endWaitingSoon({ since = performance.now(), isGuess = false } = {}): void {
  setTimeout(() => {
    for (const wait of waits)
      if (wait.isRepeatable && wait.since <= since && !(isGuess && wait.isAnswering)) wait.end.abort(outlived)
  }, timeOfGrace)
}

const outlived = new Error('The connection was dead')

/** For a question about the connection itself: that it fails says nothing of the server. */
export function briefly(milliseconds: number): AbortSignal {
  const end = new AbortController()
  setTimeout(() => end.abort(outlived), milliseconds)
  return end.signal
}

async function send<T>(config: HttpRequest): Promise<HttpReply<T>> {
  const noReply = { status: 0, statusText: '', data: undefined as T, config }
  if (!config.url) return noReply
  const wait: Wait = {
    end: new AbortController(),
    since: performance.now(),
    isRepeatable: config.isRepeatable,
  }
  const signal = config.signal ?? wait.end.signal
  const timer = config.timeout && setTimeout(() => wait.end.abort(), config.timeout)
  if (isShopServerCall(config)) waits.add(wait)
  try {
    const reply = await fetch(withQuery(config.url, config.params), {
      method: config.method,
      credentials: config.withoutCookies ? 'omit' : 'include',
      signal,
      ...bodyOf(config),
    })
    wait.isAnswering = true
    const { status, statusText } = reply
    if (isShopServerCall(config)) shopClock.follow(reply.headers.get('Date'))
    return { status, statusText, data: parsed(await reply.text()) as T, config }
  } catch {
    return { ...noReply, isOutlived: signal.reason === outlived }
  } finally {
    clearTimeout(timer)
    waits.delete(wait)
  }
}

function bodyOf({ method, data, headers }: HttpRequest): RequestInit {
  if (data instanceof FormData) return { body: data, headers }
  const json = data !== undefined || method === 'DELETE'
  return {
    body: data === undefined ? undefined : JSON.stringify(data),
    headers: json ? { ...jsonHeader, ...headers } : headers,
  }
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}

/** Unset fields are left out, lists repeat their name, records travel as JSON. */
function withQuery(url: string, params: object = {}): string {
  const query = new URLSearchParams()
  for (const [name, value] of Object.entries(params)) {
    for (const entry of Array.isArray(value) ? value : [value]) {
      if (entry !== undefined && entry !== null) query.append(name, queryText(entry))
    }
  }
  const text = query.toString()
  return text ? `${url}${url.includes('?') ? '&' : '?'}${text}` : url
}

function queryText(value: unknown): string {
  if (value instanceof Date) return value.toISOString()
  return typeof value === 'object' ? JSON.stringify(value) : String(value)
}

/** Nobody knows whether the server has done what it was asked for. */
export const isUnanswered = (error: unknown): boolean =>
  (error as Partial<HttpReply> | undefined)?.status === 0 || String(error).endsWith('(HTTP status0)')
