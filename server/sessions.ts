import { randomBytes } from 'node:crypto'
import type { OpenSale } from './carts/openSale'
import type { UserEntitlements } from '@/documents/entitlements'

export interface User {
  /** Login name. */
  name: string
  displayName: string
  profile: string
  rights: UserEntitlements
}

export interface Session {
  /** Absent before the login, and once the session has ended. */
  user?: User
  /** "MobileApp" or "DeskTopApp": a phone's receipts are printed by the server's machine. */
  clientType?: string
  /** Done when the request before has been answered. */
  lastTurn: Promise<unknown>
  lastRequest: number
  /** The name of the terminal that was registered from here. */
  terminal?: string
  /** The sale in progress. */
  sale?: OpenSale
}

const longestSilence = 12 * 60 * 60 * 1000

const newSession = (): Session => ({ lastTurn: Promise.resolve(), lastRequest: Date.now() })

export class Sessions {
  private readonly known = new Map<string, Session>()

  /** The session that a request belongs to; a new one, which nobody knows yet, before a login. */
  find(token = ''): Session {
    this.endWhere(({ lastRequest }) => lastRequest < Date.now() - longestSilence)
    const session = this.known.get(token) ?? newSession()
    session.lastRequest = Date.now()
    return session
  }

  /** Those that go on: whatever is in their carts is taken. */
  get all(): Session[] {
    return [...this.known.values()]
  }

  /** Returns the token that names the new session. */
  begin(user: User, clientType?: string): string {
    const token = randomBytes(24).toString('base64url')
    this.known.set(token, { ...newSession(), user, clientType })
    return token
  }

  /** At once: what these sessions have asked for and not got yet is refused. */
  endWhere(isMeant: (session: Session) => boolean): void {
    for (const [token, session] of this.known) {
      if (!isMeant(session)) continue
      this.known.delete(token)
      session.user = undefined
    }
  }

  /** For an employee who is deleted, or may no longer come in. */
  endAllOf = (login: string): void => this.endWhere(({ user }) => user?.name === login)
}

/**
 * Answers requests one after the other in the order in which they came, however long each takes to arrive whole.
 * `prepare` may run beside the request before; `handle` waits for it.
 */
export async function inTurn<T, R>(
  session: Session,
  prepare: () => Promise<T>,
  handle: (prepared: T) => Promise<R>,
): Promise<R> {
  const before = session.lastTurn
  const prepared = prepare()
  const turn = before.then(async () => handle(await prepared))
  session.lastTurn = turn.catch(() => undefined)
  prepared.catch(() => undefined)
  return turn
}
