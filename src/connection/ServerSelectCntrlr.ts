import { watch } from 'vue'
import { listen, raise } from '@/state/events'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { APPCONFIG } from '@/platform/APPCONFIG'
import { hasSeveralKinds } from '@/platform/build'
import { configDataSvc } from '@/api/configDataSvc'
import { ACCESS_TYPE } from '@/api/serverRecords'
import { loginServerApis } from '@/api/loginServerApis'
import { followShop } from '@/frame/deviceReady'
import { go, showLogin } from '@/frame/navigation/navigation'
import { kassaroPouchSvc } from './kassaroPouchSvc'
import { installManualAddress } from './manualAddress'
import { isOutOfReach } from './serverDiscovery'
import type { ServerConnectionRecord, ServerSelection } from '@/api/serverRecords'

declare module '@/state/rootState' {
  interface RootState {
    /** A remembered shop is shown from its local copies, or through its cloud copy. */
    offsiteView?: boolean
    cloudOnlineView?: boolean
  }
}

export type ServerSelectScope = ReturnType<typeof ServerSelectCntrlr>

/** The server that served this page: "http://192.0.2.20:3004/mobileApp_pharmacy". */
export function serverOfPage(address: string): ServerSelection | undefined {
  const [, serverIp, port, appName] = address.match(/^[a-z]+:\/\/([^:/]+):(\d+)\/mobileApp_([^_#/?]+)/) ?? []
  return appName ? { serverIp, port, appName } : undefined
}

function selectServerOfPage(): void {
  if (!configDataSvc.amIHostedMAPP() || configDataSvc.getKassaroServerIp()) return
  const server = serverOfPage(location.href)
  if (!server) return
  rootState.setType = rootState.appType = server.appName
  raise('onKassaroServerSelect', server)
}

export function ServerSelectCntrlr(screen: RootState) {
  // Whoever comes back here wants to know which shops can be reached now.
  if (![undefined, 'app.servers'].includes(rootState.previousState))
    void kassaroPouchSvc.lookForRememberedShops()
  // A shop that did not answer can be viewed without its server.
  watch(
    () => rootState.message,
    (message) => message && void kassaroPouchSvc.lookForRememberedShops(),
  )
  const scope = install(installManualAddress(screen, selectThisKassaroServer), {
    isAppDevRunInBrowser: configDataSvc.isAppDevRunInBrowser(),
    isAppRunOnCloud: configDataSvc.isAppRunOnCloud(),
    selectThisKassaroServer,
    selectOffSiteKassaroServer,

    isOutOfReach,

    connect2LocalHost() {
      if (hasSeveralKinds()) return go('app.chooseapptype')
      rootState.setType = rootState.appType = APPCONFIG.appName
      return showLogin()
    },

    /** For callers to come: takes a shop off the list. */
    async deleteThiShopFromMyHistory(record: ServerConnectionRecord) {
      await kassaroPouchSvc.deleteServerConnectionInfo(record)
      delete rootState.recentlyConnectedServerInfos[record.serverInfo.serverSerilaNumber]
    },
  })
  if (!rootState.isLoggedIn) rootState.appType = APPCONFIG.appName
  selectServerOfPage()
  return scope
}

function selectThisKassaroServer(server: ServerSelection): void {
  rootState.offsiteView = rootState.cloudOnlineView = false
  configDataSvc.setConnectionType(server.connectionType ?? ACCESS_TYPE.ONSITE)
  rootState.setType = rootState.appType = server.appName
  raise('onKassaroServerSelect', server)
}

/** Opens a remembered shop without its server, as it was at the last login. */
function selectOffSiteKassaroServer(record: ServerConnectionRecord): void {
  const { serverInfo } = record
  const isOnline = serverInfo.connectionType === ACCESS_TYPE.ONLINE
  rootState.cloudOnlineView = isOnline
  rootState.offsiteView = !isOnline
  configDataSvc.setConnectionType(serverInfo.connectionType!)
  configDataSvc.setOffSiteServerDetails(record)
  rootState.appType = serverInfo.appName
  raise('initPouchSvc', serverInfo)
}

function openOffSiteShop(): void {
  const record = configDataSvc.getOffSiteServerDetails()
  if (!record) return
  Object.assign(rootState, record.userInfo)
  configDataSvc.loadOffSiteAppStoredConfig()
  void loginServerApis.go2HomeScreen()
}

/** What follows a choice on the server list, also after the screen was left. */
export function startServerSelection(): void {
  listen('offSitePouchSvcInitDone', openOffSiteShop)
  listen('initPouchSvc', ({ serverIp }) => followShop(serverIp))
  if (!configDataSvc.isDemoApp()) return
  // The databases open again after each loss of the connection.
  listen('onAppSelectDone', () => rootState.isLoggedIn || void loginServerApis.demoLogin())
  listen('appLogOut', () => void loginServerApis.demoLogin())
}
