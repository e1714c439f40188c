import { hasRight, type Right } from '@/documents/entitlements'
import { Refusal } from '../failures'
import type { User } from '../sessions'

export function checkRight(user: User, rights: Right[]): void {
  if (rights.length && !rights.some((right) => hasRight(user.rights, right))) {
    throw new Refusal('You are not allowed to do this', 403)
  }
}
