import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { kassaroPouchSvc } from '@/connection/kassaroPouchSvc'
import { APPCONFIG } from '@/platform/APPCONFIG'
import { changeState } from './changeState'
import { followShop } from '@/frame/deviceReady'
import { installCommonToolkit } from '@/frame/commonToolkit'
import { withScreen } from '@/frame/dialogs/screenDialog'
import { configDataSvc } from '@/api/configDataSvc'
import type { HttpReply } from '@/api/http'
import { loadingOverlay } from '@/frame/dialogs/loadingOverlay'
import { loginServerApis, type LoginData } from '@/api/loginServerApis'
import { createModal } from '@/frame/dialogs/modals'
import { go, mayLeaveFor, showLogin, showServers } from '@/frame/navigation/navigation'
import { mayOpen } from '@/frame/navigation/screenRights'
import { mayLogOut } from '@/sales/openCart'

declare module '@/state/rootState' {
  interface RootState {
    /** For callers to come: the login name as it was typed. */
    sessionUser?: string
  }
}

export type AppScope = ReturnType<typeof AppCntrlr>

const demoLoginData = (): LoginData =>
  configDataSvc.isDemoApp()
    ? { name: rootState.demoUser?.userName, password: rootState.demoUser?.password }
    : {}

/** "MobileApp" on a phone; a desktop or a browser in which no phone reported ready is the desktop client. */
function clientTypeOfLogin(): string | undefined {
  if (rootState.deviceJson?.clientType === 'MobileApp') return 'MobileApp'
  if (APPCONFIG.appRunLocation === 'cloud') return rootState.clientType
  return rootState.deviceJson?.clientType === 'Cloud' ? 'MobileApp' : 'DeskTopApp'
}

/** Whose login has ended is out already. */
function unlessEnded(failure: HttpReply): void {
  if (failure.status !== 401) throw failure
}

/** Serves the frame, the login screen and the home module list; every other screen inherits its members. */
export function AppCntrlr(screen: RootState) {
  rootState.demoUser ??= {}
  const toolkit = installCommonToolkit(screen)
  let isLoggingIn = false
  let isLoggingOut = false
  const loginDialog = withScreen(createModal(() => import('@/screens/Login/loginDialog.vue'), toolkit))

  const scope = install(toolkit, {
    loginData: demoLoginData(),
    isCloudDemo: false,
    changeState,

    hasShopChoice: configDataSvc.doSerach4LocalKassaroServers(),
    showServers,

    login: async () => (await loginDialog).show(),
    closeLogin: async () => (await loginDialog).hide(),

    typeUserName(name: string) {
      scope.loginData.name = name
      // Keyboards of phones put a blank behind a word that they know.
      scope.loginData.username = name.trim().toLowerCase()
    },

    async doLogin() {
      // The overlay stops a second tap, but not a second Enter.
      if (isLoggingIn) return
      isLoggingIn = true
      const clientType = clientTypeOfLogin()
      scope.loginData.clientType = rootState.clientType = clientType
      rootState.sessionUser = scope.loginData.name
      loadingOverlay.showNotice('Logging in...')
      try {
        if (await loginServerApis.loginApi(scope.loginData)) await enterShop()
      } catch (error) {
        scope.handleError(error)
      } finally {
        loadingOverlay.hideNotice()
        isLoggingIn = false
      }
    },

    async logOut() {
      if (isLoggingOut || !(await mayLeaveFor('app.login'))) return
      isLoggingOut = true
      const mayEnd = !configDataSvc.isOnSiteAccess() || (await mayLogOut())
      isLoggingOut = false
      if (!mayEnd) return
      try {
        // A shop that is viewed without its server has no session to end.
        if (configDataSvc.isOnSiteAccess()) await loginServerApis.logOutApi().catch(unlessEnded)
        await loginServerApis.doLogOut()
      } catch (error) {
        scope.handleError(error)
      }
    },

    /** For callers to come: an address typed before any server was chosen. */
    async selectServer(address: string) {
      followShop(address)
      await showLogin()
    },
  })

  async function enterShop(): Promise<void> {
    await scope.closeLogin()
    scope.loginData = {}
    const isCrm = rootState.appType === 'crm'
    await (isCrm && mayOpen('app.promo', rootState.userEntitlements, false)
      ? go('app.promo')
      : loginServerApis.go2HomeScreen())
  }

  if (APPCONFIG.hostedDemo && APPCONFIG.server === APPCONFIG.hostedDemo.address) {
    scope.isCloudDemo = true
    kassaroPouchSvc.getDemoLoginUserCreds(({ userName, password }) => {
      rootState.demoUser = { userName, password }
      scope.loginData = { name: userName, password }
    })
  }
  return scope
}
