import { receivingsServerApis } from '@/api/receivingsServerApis'
import { repeatOf } from '@/api/requestId'
import { salesServerApis } from '@/api/salesServerApis'
import { serverInUse } from '@/api/kassaroServerDetails'
import { moneyText } from '@/frame/moneyText'
import { popupButtons, showPopup } from '@/frame/popups'
import { listen } from '@/state/events'
import { rootState } from '@/state/rootState'

const kinds = {
  sale: { keys: /^sales\/(complete|quickSale)/, open: () => salesServerApis.getSalesApi() },
  purchase: { keys: /^receivings\/complete/, open: () => receivingsServerApis.getReceivingsApi() },
}

type Kind = keyof typeof kinds

/** A checkout to which no answer came. */
export interface LostCheckout {
  kind: Kind
  total: number
  employee?: string
  server?: string
  repeat(): Promise<unknown>
}

export function lostCheckout(kind: Kind, total = 0): LostCheckout | undefined {
  const repeat = repeatOf(kinds[kind].keys)
  const server = serverInUse.details?.kassaroServerUrl
  return repeat && { kind, total, employee: rootState.loggedInEmployeeId, server, repeat }
}

/**
 * The finished sale or purchase when the server stored it. To be asked only while nothing is open there: a server that
 * does not know the request would carry it out.
 */
export async function storedAnyway<State extends object>(lost?: LostCheckout): Promise<State | undefined> {
  const reply = await lost?.repeat().catch(() => undefined)
  return typeof reply === 'object' ? (reply as State) : undefined
}

let untold: LostCheckout | undefined

/** The server does not answer at all: what it has done is told after the next login. */
export const tellLater = (lost?: LostCheckout): void => void (untold = lost ?? untold)

async function tell(): Promise<void> {
  const lost = untold
  const isOwn = lost?.employee === rootState.loggedInEmployeeId
  if (!lost || !isOwn || lost.server !== serverInUse.details?.kassaroServerUrl) return
  const { kind, total } = lost
  const open = await kinds[kind].open().catch(() => undefined)
  if (typeof open !== 'object') return
  untold = undefined
  const isOpen = !!open.cart?.length
  const stored = isOpen ? undefined : await storedAnyway<{ sale_id?: string }>(lost)
  if (!stored && repeatOf(kinds[kind].keys)) return tellLater(lost)
  const what = `The last ${kind} of ${moneyText(total)}`
  const text = stored
    ? `${what} was stored before the connection broke${stored.sale_id ? `: ${stored.sale_id}` : ''}.`
    : isOpen
      ? `${what} was not stored: it is still open.`
      : `${what} was not stored. Please look into the detailed report before you enter it again.`
  void showPopup('Check Out', text, popupButtons.ok)
}

export const startLostCheckouts = (): void => void listen('employeeLogginSuccess', () => void tell())
