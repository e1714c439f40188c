import type { Session, User } from '../sessions'
import type { Shop } from '../data'
import type { Method, RestKey } from './keys'

export interface RestRequest {
  shop: Shop
  session: Session
  /** Who asks. Only a login, the question whether there is one, or a logout after its end, has nobody. */
  user: User
  method: Method
  /** The query of a GET, the body of everything else. */
  params: unknown
  /** What follows the key in the path: a login name at `employees/`. */
  name: string
  /** Of the password that came with a login. */
  proof?: string
  /** Makes this session the user's, and tells the browser. */
  logIn(user: User, clientType?: string): void
  logOut(): void
}

/** Answers with what the client gets as JSON, or throws a `Refusal`. No other request is handled meanwhile. */
export type Handler = (request: RestRequest) => unknown

export type Handlers = Partial<Record<RestKey, Handler>>
