export type HttpMethod = 'GET' | 'POST' | 'PUT' | 'DELETE'

export interface HttpRequest {
  method: HttpMethod
  /** Absent when the address book knows none: the request then fails like any other. */
  url?: string
  params?: object
  data?: unknown
  headers?: Record<string, string>
  /** Milliseconds; none by default. */
  timeout?: number
  /** Ends the request, in place of the timeout. */
  signal?: AbortSignal
  /** It may be asked twice: a connection that seems to be dead is given up for another one. */
  isRepeatable?: boolean
  /** The shop server wants its session cookie; foreign services refuse requests that carry any. */
  withoutCookies?: boolean
}

/** A failed request rejects with the same record; status 0 means that no reply came. */
export interface HttpReply<T = unknown> {
  status: number
  statusText: string
  data: T
  config: HttpRequest
  /** The server answered others meanwhile: only the connection was dead. */
  isOutlived?: boolean
}
