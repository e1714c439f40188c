import { randomBytes } from 'node:crypto'
import type { UserEntitlements } from '@/documents/entitlements'

export interface User {
  /** Login name. */
  name: string
  displayName: string
  profile: string
  rights: UserEntitlements
}

export interface Session {
  /** Absent until the login. */
  user?: User
  /** "MobileApp" or "DeskTopApp": a phone's receipts are printed by the server's machine. */
  clientType?: string
  /** Done when the request before has been answered. */
  lastTurn: Promise<unknown>
}

export class Sessions {
  private readonly known = new Map<string, Session>()

  find(token: string | undefined): Session {
    return (token && this.known.get(token)) || { lastTurn: Promise.resolve() }
  }

  /** Returns the token that names the new session. */
  open(session: Session): string {
    const token = randomBytes(24).toString('base64url')
    this.known.set(token, session)
    return token
  }

  end(session: Session): void {
    for (const [token, other] of this.known) if (other === session) this.known.delete(token)
  }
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
