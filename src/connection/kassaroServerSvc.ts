/*
 * Settles which shop server the app talks to and announces it. Choices of a server or of an app
 * type arrive as events and are merged into the shared kassaroServerDetails; if the result suits
 * the build, or off-site access is enabled, kassaroServerInitDone goes out with the finished URL.
 * Once the databases are open on site, pouchSvcInitDone leads back here and is passed on as
 * syncToNewPouchDB.
 */
import { listen, raise } from '@/state/events'
import { rootState } from '@/state/rootState'
import { APPCONFIG, type AppType } from '@/platform/APPCONFIG'
import { hasSeveralKinds } from '@/platform/build'
import { configDataSvc } from '@/api/configDataSvc'
import { kassaroServerDetails } from '@/api/kassaroServerDetails'
import { isChoosingShop } from '@/frame/navigation/navigation'
import { isIPv4Address, validateURL } from './addressChecks'
import type { KassaroServerDetails, ServerSelection } from '@/api/serverRecords'
import { startServerDiscovery } from './serverDiscovery'
import { startTerminalServers } from './terminalServers'

declare module '@/state/events' {
  interface AppEvents {
    onKassaroServerSelect: ServerSelection
    /** For callers to come: this server's databases are the ones to copy from now on. */
    syncToNewPouchDB: KassaroServerDetails
    /**
     * Raised when the app type in use is chosen again and its address is usable, and in a demo app
     * whenever the databases have opened.
     */
    onAppSelectDone: void
    DemoLoginCntrlr_onAppSelect: AppType
  }
}

const hasUsableAddress = () =>
  isIPv4Address(kassaroServerDetails.serverIp) && validateURL(kassaroServerDetails.kassaroServerUrl ?? '')

/** Which addresses a build may connect to, by where it runs. */
function isKassaroServerIsReady2Go(): boolean {
  const { appName, serverIp } = kassaroServerDetails
  if (!configDataSvc.isValidAppType(appName)) return false
  const isTerminal = configDataSvc.isTerminalKassaro()
  switch (APPCONFIG.runEnvironment) {
    case 'browserDev':
      // Without a terminal, a missing address passes as well as the configured one; any other is
      // refused.
      return isTerminal ? isIPv4Address(serverIp) : !serverIp || serverIp === APPCONFIG.server
    case 'desktopShell':
      return isTerminal ? hasUsableAddress() : serverIp === 'localhost'
    case 'mobileDevice':
      return hasUsableAddress()
    default:
      // Here the address plays no part: only a build that runs in the cloud may go on.
      return APPCONFIG.appRunLocation === 'cloud'
  }
}

const detailFields = ['serverIp', 'appName', 'port', 'serverId', 'connectionType'] as const

/** Empty and zero values keep what stands there, so an on-site selection never changes the connection type. */
function kassaroServerInit(selection: Partial<ServerSelection>): void {
  for (const field of detailFields) {
    if (selection[field]) Object.assign(kassaroServerDetails, { [field]: selection[field] })
  }
  // Read after the merge, since a selection may bring only some fields: with localhost stored and
  // just an app type and port 3004 selected, the URL points to localhost:3004.
  const { serverIp, port } = kassaroServerDetails
  kassaroServerDetails.kassaroServerUrl = `http://${serverIp}:${port}${APPCONFIG.baseServerPath}`
  // With off-site access the announcement goes out even if the address fails the check.
  if (isKassaroServerIsReady2Go() || APPCONFIG.EnableOffSiteAccess)
    raise('kassaroServerInitDone', kassaroServerDetails)
  else configDataSvc.reconnecKassaroServer()
}

function doKassaroServerIpSelectChange(selection: ServerSelection): void {
  // Compared before the address is overwritten, because the app name further down depends on it
  // too.
  const isOtherAddress = selection.serverIp !== kassaroServerDetails.serverIp
  // A selection without an address empties the stored one here; kassaroServerInit would skip the
  // empty value and keep the old server.
  if (isOtherAddress) kassaroServerDetails.serverIp = selection.serverIp ?? ''
  // Without a valid app type no connection is started: the address is kept and the user is sent
  // home.
  if (configDataSvc.isValidAppType(selection.appName)) return kassaroServerInit(selection)
  if (isOtherAddress) kassaroServerDetails.appName = APPCONFIG.appName as AppType
  void configDataSvc.switch2Home()
}

function onDatabasesOpen(): void {
  if (configDataSvc.isDemoApp()) {
    raise('onAppSelectDone')
    // Whatever onAppSelectDone sets in motion has a tenth of a second before the copying is
    // announced.
    setTimeout(() => raise('syncToNewPouchDB', kassaroServerDetails), 100)
    return
  }
  if (configDataSvc.isNonHostKassaroClient() && !rootState.isLoggedIn && !isChoosingShop())
    void configDataSvc.switch2Home()
  // Also reached after the user was sent home, as this announcement does not depend on a login.
  raise('syncToNewPouchDB', kassaroServerDetails)
}

/**
 * Only a client away from the host and outside the cloud needs an IPv4 address; for the others
 * this holds even while none is stored.
 */
const isServerIpSet = (): boolean =>
  !configDataSvc.isNonHostKassaroClient() ||
  configDataSvc.isAppRunOnCloud() ||
  isIPv4Address(kassaroServerDetails.serverIp)

function onAppSelectChangeHandler(appName: AppType, searchAgain: () => void): void {
  if (appName === kassaroServerDetails.appName) {
    // The app type in use needs no new kassaroServerInit, which would announce the server again
    // and make the socket service replace its connection.
    if (isKassaroServerIsReady2Go()) raise('onAppSelectDone')
    else searchAgain()
  } else if (isServerIpSet()) {
    // Only app type and port change; the empty fields leave the stored address alone.
    kassaroServerInit({ appName, port: APPCONFIG.PORT[appName] })
  } else {
    searchAgain()
  }
}

/** Turns every choice of a shop server into its address and starts the connection to it. */
export function startKassaroServerSvc(): void {
  rootState.appType = rootState.setType = APPCONFIG.appName
  if (APPCONFIG.appRunLocation === 'cloud') {
    // With a single kind of shop there is nothing to choose, so the connection starts at once and
    // no listener is bound.
    if (!hasSeveralKinds()) return kassaroServerInit({})
    listen('DemoLoginCntrlr_onAppSelect', (appName) => onAppSelectChangeHandler(appName, () => {}))
    listen('pouchSvcInitDone', onDatabasesOpen)
    return
  }
  // Must come before kassaroServerInit and the check further down, which both read this flag.
  if (APPCONFIG.server === 'localhost') APPCONFIG.EnableOffSiteAccess = false

  const discovery = startServerDiscovery()
  const terminal = startTerminalServers()
  const searches = configDataSvc.doSerach4LocalKassaroServers()

  if (searches || configDataSvc.isOnHostKassaroClient())
    listen('onKassaroServerSelect', doKassaroServerIpSelectChange)
  if (configDataSvc.isDemoApp()) {
    const searchAgain = () => {
      if (!searches) return
      if (configDataSvc.isTerminalKassaro()) terminal.processServerList()
      else discovery.showFoundServers()
    }
    listen('DemoLoginCntrlr_onAppSelect', (appName) => onAppSelectChangeHandler(appName, searchAgain))
  }
  // Bound before a connection can start below, so that the opening of its databases is not missed.
  listen('pouchSvcInitDone', onDatabasesOpen)

  // With off-site access nothing connects by itself from here on; a selection has to come first.
  if (APPCONFIG.EnableOffSiteAccess) return
  if (configDataSvc.isTerminalKassaro()) terminal.getKassaroServersOnNetwork4TerminalDAPP()
  // A build for several kinds of shop waits until one is chosen.
  else if (configDataSvc.isOnHostKassaroClient() && configDataSvc.isValidAppType(APPCONFIG.appName))
    kassaroServerInit({})
}
