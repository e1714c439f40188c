import { listen, raise } from '@/state/events'
import { rootState } from '@/state/rootState'
import {
  ACCESS_TYPE,
  type AccessType,
  type KassaroServerDetails,
  type RecordTemplates,
  type RestTable,
  type ServerConfig,
  type ServerConnectionRecord,
} from './serverRecords'
import { APPCONFIG, appTypes, type AppConfig, type AppType } from '@/platform/APPCONFIG'
import { hasSeveralKinds, isDemoApp } from '@/platform/build'
import { request } from './http'
import { inBackground } from './inBackground'
import { serverInUse } from './kassaroServerDetails'
import { loadingOverlay } from '@/frame/dialogs/loadingOverlay'
import { go, showLogin, showLoginAgain } from '@/frame/navigation/navigation'

export const STATE = { CREATE: 0, EDIT: 1, VIEW: 2 } as const

declare module '@/state/rootState' {
  interface RootState {
    ACCESS_TYPE: typeof ACCESS_TYPE
    STATE: typeof STATE
    aboutMe: AppConfig
    message?: string
  }
}

declare module '@/state/events' {
  interface AppEvents {
    kassaroServerInitDone: KassaroServerDetails
    initPouchSvc: ServerConfig
  }
}

const builtInBase = 'http://localhost:3000'

let appName: string = APPCONFIG.appName
let connectionType: AccessType = ACCESS_TYPE.ONSITE
let selectedOffSiteServer: ServerConnectionRecord | undefined
let kassaroLock = { status: false, reason: '' }
let serverHost: string | undefined
let restApisAndServerConfig: RestTable | undefined
let kassaroElements: RecordTemplates | undefined
let kassaroConfigDone = false

const isPhone = () => APPCONFIG.runEnvironment === 'mobileDevice'
const isTerminal = () => APPCONFIG.isTerminal === true
const isLocalServer = () => APPCONFIG.bLocalServer ?? false
const isOnHost = () => (isTerminal() ? isLocalServer() : !isPhone())

/** What build this is, how it is connected, and where each endpoint of the shop server is found. */
export const configDataSvc = {
  isDemoApp,
  isAppRunOnMobileDevice: isPhone,
  isAppRunOnNW: () => APPCONFIG.runEnvironment === 'desktopShell',
  isAppDevRunInBrowser: () => APPCONFIG.runEnvironment === 'browserDev',
  isAppRunOnCloud: () => APPCONFIG.runEnvironment === 'cloud' || APPCONFIG.appName === 'cloud',
  /** For callers to come: the page comes from the build's own development server. */
  isAppRunWithDevServer: () => APPCONFIG.server === '',
  isTerminalKassaro: isTerminal,
  isLocalServer,
  isOnHostKassaroClient: isOnHost,
  isNonHostKassaroClient: () => (isTerminal() && !isLocalServer()) || isPhone(),
  /** For callers to come: a second till that runs beside no shop server. */
  isTerminalAPP: () => !!APPCONFIG.isTerminal && !isOnHost() && !isPhone(),
  doSerach4LocalKassaroServers: () =>
    (isTerminal() || isPhone()) && !configDataSvc.isAppRunOnCloud() && !isLocalServer(),
  isDesktopShellApp: () => configDataSvc.isAppRunOnNW(),
  isTerminalAppNew: isTerminal,
  isValidAppType: (name: unknown): name is AppType => appTypes.includes(name as AppType),
  /** The app is served to a browser by the shop server itself. */
  amIHostedMAPP: () => location.href.includes('mobileApp'),

  isOnSiteAccess: () => connectionType === ACCESS_TYPE.ONSITE,
  /** For callers to come: a shop that was looked at from its copy is asked directly again. */
  isOffSiteServerGoingLive: () => connectionType === ACCESS_TYPE.ONSITE,
  isOffSiteAccess: () => connectionType === ACCESS_TYPE.OFFSITE,
  isOnlineAccess: () => connectionType === ACCESS_TYPE.ONLINE,
  isNotOnSiteAccess: () => connectionType !== ACCESS_TYPE.ONSITE,
  /** For callers to come: whether a row of "My Shops" is the shop whose copy is open. */
  isThisCurrentOffSiteServer: (serverId: string, app: string) =>
    selectedOffSiteServer?.serverInfo.serverSerilaNumber === serverId &&
    selectedOffSiteServer.serverInfo.appName === app,
  /** For callers to come: the server has sent its configuration. */
  isKassaroServerConfigDone: () => kassaroConfigDone,

  getAppName: () => appName || APPCONFIG.appName,
  getKassaroServerIp: () => serverInUse.details?.serverIp,
  getKassaroServerUrl: () => serverInUse.details?.kassaroServerUrl,
  /** For callers to come: the server in use, with all that it told about itself. */
  getRecentKassaroServerInfo: () => serverInUse.details,
  getOffSiteServerDetails: () => selectedOffSiteServer,
  /** For callers to come: whether the server lets anybody in, and why not. */
  getKassaroLockStatus: () => kassaroLock,
  getConfigDataToStore4OffSiteApp: () => ({
    restApis: restApisAndServerConfig,
    elementsData: kassaroElements,
  }),
  getKassaroElement: (name: string) => kassaroElements?.[name],

  /** For callers to come: another kind of shop than the build or the server names. */
  setAppName(app: string) {
    appName = app
  },
  setConnectionType(type: AccessType) {
    connectionType = type
  },
  /** For callers to come: leaves the copy for the shop server itself. */
  bringOffsiteApp2Live() {
    connectionType = ACCESS_TYPE.ONSITE
  },
  setOffSiteServerDetails(record: ServerConnectionRecord) {
    selectedOffSiteServer = record
  },
  /** For callers to come: whether the shop is locked, and why. */
  setKassaroLockStatus(lock: { status: boolean; reason: string }) {
    kassaroLock = lock
  },
  loadOffSiteAppStoredConfig() {
    latestLoad++
    restApisAndServerConfig = selectedOffSiteServer?.coreData.restApis
    kassaroElements = selectedOffSiteServer?.coreData.elementsData
  },

  switch2Home: () =>
    APPCONFIG.appRunLocation === 'cloud' || hasSeveralKinds() ? go('app.chooseapptype') : showLogin(),

  reconnecKassaroServer() {
    rootState.message = 'KassaroServer Unreachable!!!, Try Reconnecting?'
  },

  /** The full URL of a REST key ("sales/additemRestApi") or of a path ("/…"); none while it cannot be known. */
  from(key: string): string | undefined {
    if (configDataSvc.isNotOnSiteAccess()) return `${builtInBase}/${key}`
    if (kassaroLock.status) {
      loadingOverlay.showLoading(kassaroLock.reason)
      return undefined
    }
    if (!serverHost) {
      configDataSvc.reconnecKassaroServer()
      return undefined
    }
    if (key.startsWith('/')) return serverHost + key
    const modules = restApisAndServerConfig?.[appName as AppType]
    if (!modules) {
      if (serverInUse.details) void loadCoreData(serverInUse.details)
      return undefined
    }
    const [module = '', api = ''] = key.split('/')
    return modules[module]?.[api]
  },
}

/** What was chosen may be a guess, as for an address that somebody typed: the server knows what shop it is. */
function kindOf({ serverConfig }: RestTable, chosen: AppType): AppType {
  const told = serverConfig?.localCouch?.kassaroDBsApps ?? []
  return told.includes(chosen) ? chosen : (told.find(configDataSvc.isValidAppType) ?? chosen)
}

let latestLoad = 0
let hasLoadFailed = false
const betweenLoads = 2000

/** A reply that comes after another server was chosen must not bring back the addresses of the first. */
async function loadCoreData(details: KassaroServerDetails, show = showLogin): Promise<void> {
  const load = ++latestLoad
  hasLoadFailed = false
  rootState.message = undefined
  const { kassaroServerUrl } = details
  serverInUse.details = details
  appName = details.appName
  // An address at which nobody answers would otherwise lock the screen for minutes.
  const ask = <T>(path: string) =>
    request<T>({
      method: 'GET',
      url: `${kassaroServerUrl}${path}`,
      params: { appName },
      timeout: 10_000,
    })
  try {
    const { data: restApis } = await ask<RestTable>('/core/kassaroRestApis')
    if (load !== latestLoad) return
    restApisAndServerConfig = restApis
    appName = details.appName = kindOf(restApis, details.appName)
    if (!rootState.isLoggedIn) rootState.setType = rootState.appType = appName
    replaceHost(kassaroServerUrl!, appName)
    // A connection that comes back under a till that is selling interrupts nobody.
    if (!rootState.isLoggedIn) void show()
    const { data: elements } = await ask<RecordTemplates>('/core/kassaroElements')
    if (load !== latestLoad) return
    kassaroElements = elements
    openDatabases(details)
  } catch {
    if (load !== latestLoad) return
    hasLoadFailed = true
    configDataSvc.reconnecKassaroServer()
    setTimeout(loadRest, betweenLoads)
  }
}

/** Whoever is in would find an empty shop where only the first answer had arrived. */
function loadRest(): void {
  if (hasLoadFailed && rootState.isLoggedIn && configDataSvc.isOnSiteAccess())
    void inBackground(() => loadCoreData(serverInUse.details!))
}

function replaceHost(serverUrl: string, app: string): void {
  serverHost = serverUrl
  for (const apis of Object.values(restApisAndServerConfig?.[app as AppType] ?? {})) {
    for (const api of Object.keys(apis)) apis[api] = apis[api]!.replace(builtInBase, serverUrl)
  }
}

function openDatabases({ appName, serverIp, port, kassaroServerUrl }: KassaroServerDetails): void {
  rootState.isKassaroServerAvailable = true
  const serverConfig = restApisAndServerConfig?.serverConfig
  if (!serverConfig) return configDataSvc.reconnecKassaroServer()
  raise('initPouchSvc', Object.assign(serverConfig, { appName, serverIp, port, kassaroServerUrl }))
  kassaroConfigDone = true
}

export function startConfigDataSvc(): void {
  Object.assign(rootState, { ACCESS_TYPE, STATE, aboutMe: APPCONFIG, disableRestApiLoading: false })
  rootState.isKassaroServerAvailable = false
  listen('kassaroServerInitDone', (details) => void loadCoreData(details))
  listen('employeeLogginSuccess', loadRest)
  // The push channel keeps trying: a server that was still starting when it was chosen is ready now, and one that
  // comes back may have begun a new shop or opened its databases elsewhere.
  listen('kassaroSocktServr_Connctd', (isReconnect) => {
    if (isReconnect || hasLoadFailed)
      void loadCoreData(serverInUse.details!, isReconnect ? showLoginAgain : showLogin)
  })
}
