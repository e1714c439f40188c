import { titleInFront } from '@/frame/dialogs/openDialogs'
import { whileUnanswered } from '@/frame/dialogs/whileUnanswered'
import { rootState } from '@/state/rootState'
import { sameLogin } from '@/state/sameLogin'
import { configDataSvc } from './configDataSvc'
import { request, type HttpMethod, type HttpReply } from './http'
import { inBackground } from './inBackground'
import { noteAnswer, withRequestId, type Once, type SentWish } from './requestId'

type FailedReply = HttpReply<{ error?: { message?: string }; message?: string } | undefined>

/** What a failed call rejects with; callers show it through `handleError`. */
const rejections = {
  /** The server's own words, as long as it has any. */
  text: (reply: FailedReply, operation: string): unknown =>
    reply.data?.error?.message ?? `Error While calling ${operation}(HTTP status${reply.status})`,
  error: (reply: FailedReply): unknown => reply.data?.error ?? reply,
  /** All that the server says of the error, as long as it says anything. */
  errorOrText: (reply: FailedReply, operation: string): unknown =>
    reply.data?.error ?? rejections.text(reply, operation),
  message: (reply: FailedReply): unknown => reply.data?.error?.message ?? reply.data?.message,
  body: (reply: FailedReply): unknown => reply.data,
  reply: (reply: FailedReply): unknown => reply,
}

export type FailureForm = keyof typeof rejections

interface Options<Sent> {
  /** For whatever moves money, goods or credit: however often it is sent or tapped, it happens once. */
  once?: Once<Sent>
  /** Nothing is done by it, or nothing more when it comes twice: true of every GET. */
  isRepeatable?: boolean
  /** Of this endpoint alone; otherwise what its table says. */
  rejectsWith?: FailureForm
  /** The operation named in the failure text, where it is not the member's own name. */
  operation?: string
  /** The field of the reply's body that is the result. */
  part?: string
  /**
   * It is asked for until the server answers, as long as the login lasts: only so is it known whether it was done. That
   * holds for every form; changes of the cart are looked at instead, unless they say so.
   */
  isInsisted?: boolean
  /** What people are told is still under way, where the title of its form is no name for it. */
  named?: string
  /** Milliseconds after which no answer is expected any more, however often it was asked for. */
  timeout?: number
  /** What the address ends with, for a call about the one record of that name. A text that is sent is only that. */
  nameOf?(sent: never): string
}

export interface Endpoint<Sent, Result> {
  method: HttpMethod
  key: string
  options: Options<Sent> & { wholeReply?: boolean }
  /** Never set: carries the types. */
  types?: (sent: Sent) => Result
}

/** An endpoint that resolves with the reply's body. GET sends its record as the query, the others as JSON. */
export const endpoint = <Sent = void, Result = unknown>(
  method: HttpMethod,
  key: string,
  options: Options<Sent> = {},
): Endpoint<Sent, Result> => ({ method, key, options })

/** An endpoint that resolves with the whole reply, for callers that read its status. */
export const endpointWithReply = <Sent = void, Body = unknown>(
  method: HttpMethod,
  key: string,
  options: Options<Sent> = {},
): Endpoint<Sent, HttpReply<Body>> => ({ method, key, options: { ...options, wholeReply: true } })

type Client<Table> = {
  [name in keyof Table]: Table[name] extends Endpoint<infer Sent, infer Result>
    ? (sent: Sent) => Promise<Result>
    : never
}

/**
 * One client for each module of the shop server, as a table:
 *
 *   export const expensesServerApis = restClient('reply', {
 *     saveExpense: endpoint<Expense>('PUT', 'expenses/saveExpense'),
 *   })
 *
 * What its members reject with is said once, before the table. A table names all that the module answers, also what no
 * screen asks for yet.
 */
export function restClient<Table extends object>(rejectsWith: FailureForm, table: Table): Client<Table> {
  const members = Object.entries(table as Record<string, Endpoint<unknown, unknown>>).map(
    ([name, { method, key, options }]) => [
      name,
      (sent?: unknown) => call(name, method, key, { rejectsWith, ...options }, sent),
    ],
  )
  return Object.fromEntries(members) as Client<Table>
}

/** A browser may hold several dead connections, and offer one after the other. */
const mostRepeats = 3
const patienceWithDead = 5000
const pause = 1000

const underWay = (what: string) =>
  `${what} is still on its way to the server. It is sent until that answers: please do not enter it again.`

/**
 * Asks once more for an answer that got lost: of what is marked `once` the server has kept it, or does now what never
 * reached it. Where only the connection was dead, whatever is repeatable comes again, too.
 */
async function insist<Reply>(
  ask: (timeout: number | undefined, isLast: boolean) => Promise<Reply>,
  isOnce: boolean,
  isRepeatable: boolean,
  isInsisted = false,
): Promise<Reply> {
  let isServerThere = false
  const isSameLogin = sameLogin()
  for (let repeats = 0; ; repeats++) {
    try {
      // The last one may take its time: the connections were not dead then, but the answer is slow.
      const isLast = repeats >= mostRepeats
      const askNow = () => ask(isServerThere && !isLast ? patienceWithDead : undefined, isLast)
      // People go on meanwhile.
      return await (isInsisted && repeats ? inBackground(askNow) : askNow())
    } catch (reply) {
      const { status, isOutlived } = reply as HttpReply
      isServerThere ||= !!isOutlived
      const mayRepeat = isServerThere ? isRepeatable && repeats < mostRepeats : isOnce && !repeats
      if (status || !isSameLogin() || !(mayRepeat || isInsisted)) throw reply
      if (!mayRepeat) await new Promise((resolve) => setTimeout(resolve, pause))
    }
  }
}

async function call(
  name: string,
  method: HttpMethod,
  key: string,
  options: Endpoint<unknown, unknown>['options'] & { rejectsWith: FailureForm },
  sent?: unknown,
): Promise<unknown> {
  const { rejectsWith, operation = name, wholeReply, part, nameOf, once, timeout } = options
  const isForm = !!once && once !== 'cart'
  const { isInsisted = isForm, named = `“${titleInFront()}”` } = options
  const isSeen = isForm && !rootState.disableRestApiLoading
  const body = once ? withRequestId(method, key, once, sent) : sent
  const record =
    method === 'GET' ? { params: body as object } : { data: typeof body === 'string' ? undefined : body }
  const address = configDataSvc.from(key)
  const url = address && nameOf ? `${address}/${encodeURIComponent(nameOf(sent as never))}` : address
  // Without its server a shop is only looked at.
  const mayInsist = isInsisted && !!url && !!rootState.isLoggedIn && configDataSvc.isOnSiteAccess()
  const { isRepeatable = !!once || method === 'GET' } = options
  const end = timeout && performance.now() + timeout
  const ask = (patience = end && end - performance.now(), isLast: boolean) =>
    request({ method, url, timeout: patience, isRepeatable: !isLast && isRepeatable, ...record })
  try {
    const answer = insist(ask, !!once, isRepeatable, mayInsist)
    const reply = await (isSeen ? whileUnanswered(underWay(named), answer) : answer)
    noteAnswer(reply, body)
    if (wholeReply) return reply
    return part ? (reply.data as Record<string, unknown>)[part] : reply.data
  } catch (failed) {
    noteAnswer(failed as FailedReply, body)
    throw rejections[rejectsWith](failed as FailedReply, operation)
  }
}

/**
 * The answer to a request that the server has carried out. It is asked for without what was wished: a server that does not
 * know it refuses. Only what is made of the open cart alone would be done: to be asked while that is empty, or
 * would be refused as unpaid.
 */
export const answerTo = ({ method, key, id }: SentWish): Promise<unknown> =>
  call(key, method, key, { rejectsWith: 'text', once: 'cart' }, { request_id: id })
