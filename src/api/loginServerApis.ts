import { listen, raise } from '@/state/events'
import { rootState } from '@/state/rootState'
import { APPCONFIG } from '@/platform/APPCONFIG'
import { hasSeveralKinds } from '@/platform/build'
import { configDataSvc } from './configDataSvc'
import { hasRestaurant, rightsHere, type UserEntitlements } from '@/documents/entitlements'
import { go, showLogin } from '@/frame/navigation/navigation'
import { endpoint, restClient } from './restClient'

declare module '@/state/rootState' {
  interface RootState {
    appType?: string
    setType?: string
    /** True for restaurants and lodgings. */
    restaurant?: boolean
    RunLocation?: string
    hideMenuAfterLout?: boolean
    loggedInEmployeeId?: string
    userEntitlements?: UserEntitlements
    userRole?: string
    /** Shown above the login until it is done. */
    whyLoginAgain?: string
    demoUser?: Partial<DemoUser>
    isDemoApp?: boolean
  }
}

declare module '@/state/events' {
  interface AppEvents {
    employeeLogginSuccess: void
    appLogOut: void
    /** For callers to come: whoever raises it has the login open again. */
    reconnectKassaroServer: void
  }
}

interface DemoUser {
  userName: string
  password: string
}

export interface LoginData {
  name?: string
  username?: string
  password?: string
  clientType?: string
}

interface LoginReply {
  user: { name: string; roles: string[]; profile: string }
}

/** Empty while the server knows of no login. */
type SessionReply =
  | { logon: 'true'; Employee: { person_id: string; profile?: string }; subPermisssions: UserEntitlements }
  | { logon?: undefined }

export const whyLoginAgain = {
  ended: 'Your login has ended. Please log in again',
  lost: 'The connection was lost. Please log in again',
  replaced: 'Somebody else has logged in with this browser. Please log in again',
}

/** A slow server may take ten seconds, and as long for the question whether this page may ask. */
const patience = 30_000

const { login, newDemoEmployee, ...requests } = restClient('reply', {
  // Whoever is not let in cannot do anything else: the wait has an end, also where nothing tells of a dead line.
  login: endpoint<LoginData, LoginReply>('POST', 'login/loginRestApi', {
    isRepeatable: true,
    timeout: patience,
  }),
  newDemoEmployee: endpoint<void, DemoUser>('POST', 'demoApp/createDemoEmployee'),
  isLogedInApi: endpoint<void, SessionReply>('GET', 'login/isLogedInRestApi'),
  logOutApi: endpoint('POST', 'login/logOutRestApi', { isRepeatable: true }),
  changeAdminPassword: endpoint<object>('POST', 'login/changeAdminPassword', { rejectsWith: 'message' }),
  resetPassword: endpoint<object>('POST', 'login/resetPassword', { rejectsWith: 'message' }),
})

/** All tabs of a browser have one login: what another one sells would be booked on whoever came last. */
const tabs = new BroadcastChannel('login')

/** Everything is read before anything is written: a reply that makes no sense leaves the session as it was. */
function startSession(name: string, rights: UserEntitlements, profile?: string): void {
  const appType = configDataSvc.getAppName()
  const session = {
    loggedInEmployeeId: name,
    userEntitlements: rightsHere(rights, appType),
    userRole: profile,
  }
  Object.assign(rootState, {
    appType,
    restaurant: hasRestaurant(appType),
    hideMenuAfterLout: true,
    RunLocation: APPCONFIG.appRunLocation,
    isLoggedIn: true,
    ...session,
    whyLoginAgain: undefined,
  })
  tabs.postMessage([configDataSvc.getKassaroServerUrl(), name])
  raise('employeeLogginSuccess')
}

/** The login module of the shop server, and the keeper of the session values. */
export const loginServerApis = {
  ...requests,

  async loginApi(loginData: LoginData): Promise<boolean> {
    const { user } = await login(loginData)
    startSession(user.name, JSON.parse(user.roles[0]!) as UserEntitlements, user.profile)
    return rootState.isLoggedIn === true
  },

  /** For callers to come: goes on with the login that the server still has of this device, or asks for one. */
  async checkSession(): Promise<void> {
    const session = await requests.isLogedInApi()
    if (session.logon !== 'true') {
      rootState.isLoggedIn = false
      return go(hasSeveralKinds() ? 'app.chooseapptype' : 'app.login')
    }
    startSession(session.Employee.person_id, session.subPermisssions, session.Employee.profile)
    if (rootState.currentState === 'app.login')
      await go(rootState.restaurant ? 'app.restaurant' : 'app.sales')
  },

  /** The sale, the purchase and what was put aside stay as the server has them. */
  async enterAgain(why: string): Promise<void> {
    // Whoever asked something at that moment may have learned first that the login has ended, but not why.
    if (rootState.whyLoginAgain === whyLoginAgain.ended) rootState.whyLoginAgain = why
    if (!rootState.isLoggedIn) return
    Object.assign(rootState, { isLoggedIn: false, whyLoginAgain: why })
    await showLogin()
  },

  async doLogOut(): Promise<void> {
    rootState.hideMenuAfterLout = false
    rootState.isLoggedIn = false
    raise('appLogOut')
    if (hasSeveralKinds()) return go('app.chooseapptype')
    const hasNoServerOfItsOwn =
      configDataSvc.isNotOnSiteAccess() ||
      (!configDataSvc.isOnHostKassaroClient() && !configDataSvc.isAppRunOnMobileDevice())
    await go(hasNoServerOfItsOwn ? 'app.servers' : 'app.login')
  },

  async go2HomeScreen(): Promise<void> {
    if (configDataSvc.isValidAppType(rootState.appType)) await go('app.permitted_modules')
  },

  async demoLogin(): Promise<void> {
    rootState.demoUser = { ...APPCONFIG.demoLogin }
    rootState.isDemoApp = true
    rootState.isLoggedIn = false
    await go('app.login')
  },

  /** For visitors of a demonstration shop: somebody of their own, whom the login screen names. */
  async createDemoEmployee(): Promise<void> {
    rootState.demoUser = await newDemoEmployee()
    rootState.isDemoApp = configDataSvc.isDemoApp()
    await go('app.login')
  },

  reconnectKassaroServer: () => (configDataSvc.isDemoApp() ? loginServerApis.demoLogin() : showLogin()),
}

export function startLoginServerApis(): void {
  tabs.onmessage = ({ data: [server, name] }) => {
    const isHere = configDataSvc.isOnSiteAccess() && server === configDataSvc.getKassaroServerUrl()
    if (isHere && name !== rootState.loggedInEmployeeId)
      void loginServerApis.enterAgain(whyLoginAgain.replaced)
  }
  listen('reconnectKassaroServer', () => void loginServerApis.reconnectKassaroServer())
  // Whoever asked tells of the failure first; the popup then closes with the login.
  listen('loginEnded', () => {
    // A restarted server may be asked before the push channel is back.
    const why = rootState.isKassaroServerAvailable ? whyLoginAgain.ended : whyLoginAgain.lost
    setTimeout(() => void loginServerApis.enterAgain(why))
  })
  // A session belongs to one server: another one asks for a login of its own.
  listen('kassaroServerInitDone', () => {
    rootState.isLoggedIn = false
  })
}
