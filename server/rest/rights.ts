import type { AppType } from '@/platform/APPCONFIG'
import {
  hasRight,
  lackingRight,
  rightsHere,
  sellers,
  type Right,
  type UserEntitlements,
} from '@/documents/entitlements'
import type { Payment } from '@/documents/trade'
import type { OpenSale } from '../carts/openSale'
import { Refusal } from '../failures'
import { profiles } from '../permissions'
import type { User } from '../sessions'

const refusal = 'You are not allowed to do this'

export function checkRight(user: User, rights: Right[]): void {
  if (rights.length && !rights.some((right) => hasRight(user.rights, right))) throw new Refusal(refusal, 403)
}

/** Whoever only corrects stored bills has no hand in the money of a new sale or an order. */
export function checkMayBePaid(user: User, { edited }: OpenSale): void {
  if (!edited) checkRight(user, sellers)
}

/** Payments leave with the order or the suspended sale that they were taken for: that is cancelling them. */
export function checkMayDrop(user: User, payments: readonly Payment[] = []): void {
  if (payments.length) checkRight(user, sellers)
}

export const isAdministrator = (name: string, appType: AppType): boolean =>
  name === 'admin' || name === `admin_${appType}`

/** Nobody gives rights that they do not have, nor reaches them through somebody else's login. */
export function checkHasAll({ name, rights }: User, wanted: UserEntitlements, appType: AppType): void {
  if (isAdministrator(name, appType)) return
  const lacking = lackingRight(rights, rightsHere(wanted, appType))
  if (lacking) throw new Refusal(`You do not have the right "${lacking.replace('.*', '')}" yourself`, 403)
}

/** For what gives the shop's logins other passwords: whoever does that could come in as anybody. */
export const checkMayDoAll = (user: User, appType: AppType): void =>
  checkHasAll(user, profiles.adminProfile!, appType)
