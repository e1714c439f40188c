import { rightsHere, type UserEntitlements } from '@/documents/entitlements'
import type { Employee } from '@/documents/person'
import { dropPurchase, readPurchase } from '../carts/openPurchase'
import { parkIfNeeded } from '../carts/suspendedSales'
import { Refusal } from '../failures'
import type { User } from '../sessions'
import type { Shop } from '../data'
import type { Handlers, RestRequest } from './request'
import { checkHasAll, isAdministrator } from './rights'

async function userOf(shop: Shop, name: string): Promise<{ user: User; roles: string[] }> {
  const employee = await shop.users.get<Employee>(`org.couchdb.user:${name}`)
  if (!employee) throw new Refusal(wrongLogin, 401)
  const { first_name, last_name, profile, roles } = employee
  const displayName = `${first_name} ${last_name}`.trim()
  const tree = JSON.parse(roles[0] ?? '{}') as UserEntitlements
  const rights = isAdministrator(name, shop.appType) ? tree : rightsHere(tree, shop.appType)
  return { user: { name, displayName, profile, rights }, roles }
}

const wrongLogin = 'Wrong user name or password'

/** The name alone makes the administrator: only one of them makes or changes another. */
export function checkMayBe({ shop, user }: RestRequest, login: string): void {
  const isAdmin = (name: string) => isAdministrator(name, shop.appType)
  if (isAdmin(login) && !isAdmin(user.name)) throw new Refusal('Only the administrator can change this', 403)
}

/** Nobody changes the login of somebody who may do more. */
export async function checkMayChange(request: RestRequest, login: string): Promise<void> {
  const { shop, user } = request
  checkMayBe(request, login)
  checkHasAll(user, (await userOf(shop, login)).user.rights, shop.appType)
}

export function checkNew(password: unknown): string {
  if (typeof password !== 'string' || !password) throw new Refusal('Please type a new password')
  return password
}

/** Whoever came in with the old password is out at once, but for the one who changes it. */
export async function changePassword({ shop, session }: RestRequest, login: string, password: unknown) {
  await shop.registers.setPassword(login, checkNew(password))
  shop.afterwards(() => shop.sessions.endWhere((other) => other !== session && other.user?.name === login))
}

/** The shop's logins are those of another time now. Whoever brought that about stays in, if that time knows them. */
export async function endOldLogins({ shop, session, user: { name } }: RestRequest): Promise<void> {
  const known = await userOf(shop, name).catch(() => undefined)
  shop.afterwards(() => {
    shop.sessions.endWhere((other) => other !== session || !known)
    session.user = known?.user
  })
}

const nameFrom = ({ name, username }: Record<string, unknown>) => String(username || name || '').toLowerCase()

/** Costs far more time than all else that a login does, and changes nothing: no other request waits for it. */
export const provePassword = (shop: Shop, sent: object, address: string): Promise<string | undefined> => {
  const record = sent as Record<string, unknown>
  return shop.passwordChecks.prove(nameFrom(record), String(record.password ?? ''), address)
}

export const login: Handlers = {
  async 'login/loginRestApi'({ shop, session, params, proof, logIn }) {
    const record = params as Record<string, unknown>
    const typed = nameFrom(record)
    if (!shop.registers.isProof(typed, proof)) throw new Refusal(wrongLogin, 401)
    const { user, roles } = await userOf(shop, typed)
    // Somebody else takes over the browser: the sale of the one before waits.
    if (session.user?.name !== user.name) {
      await parkIfNeeded(shop, session.sale)
      // The same login may come twice, when its first answer was lost.
      session.sale = undefined
    }
    logIn(user, record.clientType as string | undefined)
    if ((await readPurchase(shop, typed)).edited) dropPurchase(shop, typed)
    return { user: { name: user.name, roles, profile: user.profile } }
  },

  'login/isLogedInRestApi': ({ session: { user } }) =>
    user && {
      logon: 'true',
      Employee: { person_id: user.name, profile: user.profile },
      subPermisssions: user.rights,
    },

  'login/logOutRestApi'({ logOut }) {
    logOut()
    return { message: 'Logged out' }
  },

  async 'login/changeAdminPassword'(request) {
    await checkMayChange(request, 'admin')
    await changePassword(request, 'admin', (request.params as Record<string, unknown>).password)
    return { message: 'Password changed' }
  },

  async 'login/resetPassword'(request) {
    const record = request.params as Record<string, unknown>
    const login = nameFrom(record)
    await checkMayChange(request, login)
    await changePassword(request, login, record.password)
    return { message: 'Password changed' }
  },
}
