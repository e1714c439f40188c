import { receivingsServerApis } from '@/api/receivingsServerApis'
import { repeatOf } from '@/api/requestId'
import { salesServerApis } from '@/api/salesServerApis'
import { serverInUse } from '@/api/kassaroServerDetails'
import { moneyText } from '@/frame/writing/moneyText'
import { openPopups, popupButtons, showPopup, type Popup } from '@/frame/dialogs/popups'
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
  /** What the person was told so far. */
  complaint?: Popup
  repeat(): Promise<unknown>
}

export function lostCheckout(kind: Kind, total = 0): LostCheckout | undefined {
  const repeat = repeatOf(kinds[kind].keys)
  const server = serverInUse.details?.kassaroServerUrl
  return (
    repeat && {
      kind,
      total,
      employee: rootState.loggedInEmployeeId,
      server,
      repeat,
      complaint: openPopups.at(-1),
    }
  )
}

/**
 * The finished sale or purchase when the server stored it. To be asked only while nothing is open there: a server that
 * does not know the request would carry it out.
 */
export async function storedAnyway<State extends object>(lost?: LostCheckout): Promise<State | undefined> {
  const reply = await lost?.repeat().catch(() => undefined)
  if (typeof reply !== 'object') return undefined
  if (lost?.complaint && openPopups.includes(lost.complaint)) lost.complaint.close()
  return reply as State
}

let untold: LostCheckout | undefined

/** The server does not answer at all: what it has done is told when it is there again, or after the next login. */
export const tellLater = (lost?: LostCheckout): void => void (untold = lost ?? untold)

export const hasLostCheckout = (): boolean => !!untold

/** A receipt has told it. */
export const nothingToTell = (): void => void (untold = undefined)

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

export function startLostCheckouts(): void {
  listen('employeeLogginSuccess', () => void tell())
  listen('backInTouch', () => void tell())
}
