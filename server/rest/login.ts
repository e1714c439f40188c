import { dropPurchase, readPurchase } from '../carts/openPurchase'
import { Refusal } from '../failures'
import type { User } from '../sessions'
import type { Shop } from '../data'
import type { Handlers } from './request'

/** An employee's document in `_users`, as far as the server reads it. */
export interface Employee {
  name: string
  first_name: string
  last_name: string
  profile: string
  /** The first entry is the permission tree as JSON text. */
  roles: string[]
}

async function userOf(shop: Shop, name: string): Promise<{ user: User; roles: string[] }> {
  const employee = await shop.users.get<Employee>(`org.couchdb.user:${name}`)
  if (!employee) throw new Refusal('Wrong user name or password', 401)
  const { first_name, last_name, profile, roles } = employee
  const displayName = `${first_name} ${last_name}`.trim()
  return { user: { name, displayName, profile, rights: JSON.parse(roles[0] ?? '{}') }, roles }
}

/** Whoever may change employees may not become the administrator that way. */
export function checkMayChange(login: string, { name }: User): void {
  if (login === 'admin' && name !== 'admin') throw new Refusal('Only the administrator can change this', 403)
}

export function checkNew(password: unknown): string {
  if (typeof password !== 'string' || !password) throw new Refusal('Please type a new password')
  return password
}

export const login: Handlers = {
  async 'login/loginRestApi'({ shop, params, logIn }) {
    const { name, username, password, clientType } = params as Record<string, unknown>
    const typed = String(username || name || '').toLowerCase()
    if (!(await shop.registers.isPassword(typed, String(password ?? '')))) {
      throw new Refusal('Wrong user name or password', 401)
    }
    const { user, roles } = await userOf(shop, typed)
    logIn(user, clientType as string | undefined)
    if ((await readPurchase(shop, typed)).edited) dropPurchase(shop, typed)
    return { user: { name: user.name, roles, profile: user.profile } }
  },

  'login/logOutRestApi'({ logOut }) {
    logOut()
    return { message: 'Logged out' }
  },

  async 'login/changeAdminPassword'({ shop, user, params }) {
    checkMayChange('admin', user)
    const { password } = params as Record<string, unknown>
    await shop.registers.setPassword('admin', checkNew(password))
    return { message: 'Password changed' }
  },

  async 'login/resetPassword'({ shop, user, params }) {
    const { name, username, password } = params as Record<string, unknown>
    const login = String(username || name || '').toLowerCase()
    checkMayChange(login, user)
    await userOf(shop, login)
    await shop.registers.setPassword(login, checkNew(password))
    return { message: 'Password changed' }
  },
}
