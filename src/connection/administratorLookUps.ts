import { APPCONFIG } from '@/platform/APPCONFIG'
import { loggerSvc } from '@/logging/loggerSvc'
import type { ShopDatabase } from '@/databases/shopDatabase'
import { listen } from '@/state/events'
import { databaseSet, getServerConfig, isSetOpen } from './databaseSet'

interface Administrator {
  APP_TYPE?: string
  name?: string
  username?: string
  securityQuestion1?: object
  securityQuestion2?: object
  passwordHasToBeChanged?: boolean
  isSecurityQuestAnswered?: boolean
}

/** `isShared`: the server's first administrator is the one of this app type, too. */
type Found = Administrator & { isShared: boolean }

/** Asked of the server itself, since the local copy of its users may not have arrived yet. */
async function findAdministrator(users: Pick<ShopDatabase, 'get'>): Promise<Found> {
  const appName = getServerConfig()!.appName
  const first = await users.get<Administrator>('org.couchdb.user:admin')
  if (first.APP_TYPE === appName) return { ...first, isShared: true }
  return { ...(await users.get<Administrator>(`org.couchdb.user:admin_${appName}`)), isShared: false }
}

/** Calls back at once when databases are open, else after each opening; never while the server is out of reach. */
function lookUp<Answer>(
  answerOf: (administrator: Found | undefined) => Answer,
  callback: (answer: Answer) => void,
): void {
  const run = async () => {
    const users = databaseSet.getThisRemotePouchDB('_users')
    if (!users) return
    const administrator = await findAdministrator(users).catch((error) => loggerSvc.error(error))
    callback(answerOf(administrator ?? undefined))
  }
  if (isSetOpen()) void run()
  else listen('pouchSvcInitDone', () => void run())
}

/** What the login screen asks about the shop's administrator. */
export const administratorLookUps = {
  /** For callers to come: the administrator asks for a new password. */
  forgotPassowrd: (
    callback: (answer: { userName: string; securityQuestion1: object; securityQuestion2: object }) => void,
  ): void =>
    lookUp(
      (admin) => ({
        userName: (!admin?.isShared && admin?.name) || 'admin',
        securityQuestion1: admin?.securityQuestion1 ?? {},
        securityQuestion2: admin?.securityQuestion2 ?? {},
      }),
      callback,
    ),

  /** For callers to come: a password that came with the shop is to be changed first. */
  checkIfAdminPasswordHasToBeChanged: (
    callback: (answer: { bSecure: boolean; bChange: boolean; userName: string }) => void,
  ): void =>
    lookUp((admin) => {
      const bChange = !!admin?.passwordHasToBeChanged
      const bSecure = !!admin?.isSecurityQuestAnswered
      const hasOwnName = !admin?.isShared && (bChange || !bSecure)
      return { bChange, bSecure, userName: (hasOwnName && admin?.username) || 'admin' }
    }, callback),

  /** The password is a setting of the demo build. */
  getDemoLoginUserCreds: (callback: (answer: { userName: string; password: string }) => void): void =>
    lookUp(
      (admin) => ({
        userName: admin?.username ?? 'admin',
        password: APPCONFIG.demoLogin?.password ?? '',
      }),
      callback,
    ),
}
