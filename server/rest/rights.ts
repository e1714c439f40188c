import { Refusal } from '../failures'
import type { User } from '../sessions'

/** "items.create": one action of a module of the permission tree. "reports": anything in that module. */
export type Right = string

interface Entry {
  allowAll?: boolean
  viewOnMenu?: boolean
  [action: string]: unknown
}

function has(user: User, right: Right): boolean {
  const [module = '', action] = right.split('.')
  const entry = user.rights[module] as Entry | undefined
  if (!entry) return false
  if (!action) return !!(entry.allowAll || entry.viewOnMenu)
  return !!(entry.allowAll || (entry[action] as { allowed?: boolean } | undefined)?.allowed)
}

export function checkRight(user: User, rights: Right[]): void {
  if (rights.length && !rights.some((right) => has(user, right))) {
    throw new Refusal('You are not allowed to do this', 403)
  }
}
