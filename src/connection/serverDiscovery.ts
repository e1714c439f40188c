import { listen } from '@/state/events'
import { rootState } from '@/state/rootState'
import { phone } from '@/platform/phone'
import { APPCONFIG, type AppType } from '@/platform/APPCONFIG'
import { configDataSvc } from '@/api/configDataSvc'
import { ACCESS_TYPE, type AccessType } from '@/api/serverRecords'
import { request } from '@/api/http'
import { shopName } from '@/documents/settingsDocument'
import { showServers } from '@/frame/navigation/navigation'
import { isIPv4Address } from './addressChecks'
import { kassaroServerDetails } from '@/api/kassaroServerDetails'
import type { ServerConfig } from '@/api/serverRecords'

export interface PingReply {
  name: string
  serverId: string
  appType: string
  port: number
  serverIp: string
  locationName: string
}

/** A shop server that answered on the network. */
export interface FoundServer {
  name: string
  port: number
  serverIp: string
  kassaroServerUrl: string
  serverId: string
  appName: AppType
  locationName: string
  connectionType: AccessType
}

declare module '@/state/rootState' {
  interface RootState {
    /** Found servers by identity, as the server list shows them. */
    kassaroNuvikServers4MAPP: Record<string, FoundServer>
  }
}

const timeout = 10_000

/** A browser has room for some 250 connections; the shop in use must always find one free. */
const mostAtOnce = 180

/** Every server that answered, by identity, the last reply winning. */
const kassaroLocalServerList4MAPP: Record<string, FoundServer> = {}

const ping = (serverUrl: string, signal = AbortSignal.timeout(timeout)) =>
  request<PingReply>({
    method: 'GET',
    url: `${serverUrl}/licence/pingtestApi`,
    params: { time: Date.now() },
    signal,
    withoutCookies: true,
  })

/** For callers to come: of a machine's addresses the first at which a shop answers; none when none does. */
export const pingServer = ({ port, ipv4Addresses }: { port: number; ipv4Addresses: readonly string[] }) =>
  Promise.any(
    ipv4Addresses.map(async (address) => {
      await ping(`http://${address}:${port}`)
      return address
    }),
  ).catch(() => undefined)

const isServerChosen = (): boolean => isIPv4Address(kassaroServerDetails.serverIp)

/** Where a shop of this app type usually is comes first. */
function addressesOf(network: string): string[] {
  const { PORT, appName } = APPCONFIG
  const ports = new Set([PORT[appName as AppType], ...Object.values(PORT)].filter(Boolean))
  const hosts = Array.from({ length: 254 }, (_, index) => `${network}.${index + 1}`)
  return [...ports].flatMap((port) => hosts.map((host) => `http://${host}:${port}`))
}

let search = new AbortController()

/** With the whole search or after a while. */
function endOf(search: AbortSignal): AbortSignal {
  const end = new AbortController()
  const stop = () => {
    clearTimeout(timer)
    search.removeEventListener('abort', stop)
    end.abort()
  }
  const timer = setTimeout(stop, timeout)
  search.addEventListener('abort', stop)
  return end.signal
}

async function iterateAllIpsInLocalNetwork(): Promise<void> {
  const own = await phone.ipAddress()
  if (!own || isServerChosen()) return
  search.abort()
  search = new AbortController()
  const { signal } = search
  const addresses = addressesOf(own.split('.').slice(0, 3).join('.')).values()
  const lookOn = async () => {
    for (const address of addresses) {
      if (signal.aborted) return
      await lookAt(address, endOf(signal))
    }
  }
  for (let count = 0; count < mostAtOnce; count++) void lookOn()
}

async function lookAt(address: string, signal: AbortSignal): Promise<void> {
  try {
    const { data } = await ping(address, signal)
    if (!data?.name || !data.serverId || data.appType !== APPCONFIG.appName) return
    const { name, port, serverIp, serverId, locationName } = data
    kassaroLocalServerList4MAPP[serverId] = {
      name,
      port,
      serverIp,
      serverId,
      locationName,
      kassaroServerUrl: `http://${serverIp}:${port}`,
      appName: APPCONFIG.appName as AppType,
      connectionType: ACCESS_TYPE.ONSITE,
    }
    showFoundServers()
  } catch {
    // Most addresses of a network belong to no shop server.
  }
}

/** Lists new servers and refreshes remembered ones, until a server has been chosen. */
function showFoundServers(): void {
  if (isServerChosen()) return
  for (const found of Object.values(kassaroLocalServerList4MAPP)) {
    const remembered = rootState.recentlyConnectedServerInfos[found.serverId]
    if (remembered) {
      updateServerInfo(remembered.serverInfo, found)
      void isServerLive(remembered.serverInfo)
    } else if (!rootState.kassaroNuvikServers4MAPP[found.serverId]) {
      rootState.kassaroNuvikServers4MAPP[found.serverId] = found
      if (!rootState.isLoggedIn) void showServers()
    }
  }
}

function updateServerInfo(serverInfo: ServerConfig, found: FoundServer): void {
  if (found.locationName) serverInfo.applicationSettings.locationName.value = found.locationName
  serverInfo.kassaroServerUrl = found.kassaroServerUrl
  serverInfo.serverIp = found.serverIp
  serverInfo.port = found.port
}

/** Another shop may answer at a remembered address by now, and the remembered one at another address. */
async function isServerLive(serverInfo: ServerConfig): Promise<void> {
  const address = serverInfo.kassaroServerUrl!
  const reply = await ping(address).catch(() => undefined)
  if (address !== serverInfo.kassaroServerUrl) return
  if (reply?.data?.serverId !== serverInfo.serverSerilaNumber) return processOfflineServer(serverInfo)
  serverInfo.connectionType = ACCESS_TYPE.ONSITE
  // While the shop was away, this was where its cloud copy lies.
  serverInfo.serverIp = new URL(address).hostname
}

async function processOfflineServer(serverInfo: ServerConfig): Promise<void> {
  serverInfo.connectionType = ACCESS_TYPE.OFFSITE
  const details = await getCloudCouchUrl(serverInfo)
  if (!details || serverInfo.connectionType !== ACCESS_TYPE.OFFSITE) return
  serverInfo.onlineCouch = details
  serverInfo.serverIp = details.Host
  serverInfo.connectionType = ACCESS_TYPE.ONLINE
}

/** For callers to come: the remembered shop of that name counts as away, whatever a ping would say. */
export async function makeLiveServerOffline(name: string): Promise<void> {
  const remembered = Object.values(rootState.recentlyConnectedServerInfos).find(
    ({ serverInfo }) => shopName(serverInfo.applicationSettings) === name,
  )
  if (remembered) await processOfflineServer(remembered.serverInfo)
}

/** Access to the shop's cloud copy; none when the shop has no cloud service or it does not answer. */
async function getCloudCouchUrl({ cloudCouch, serverSerilaNumber }: ServerConfig) {
  if (!cloudCouch?.host) return undefined
  try {
    const { data } = await request<ServerConfig['onlineCouch']>({
      method: 'GET',
      url: `https://${cloudCouch.host}${cloudCouch.api.cloudSyncDetails}`,
      params: { ServerId: serverSerilaNumber },
      headers: { 'Content-Type': 'application/json', 'x-api-key': cloudCouch.apiKey },
      timeout,
      withoutCookies: true,
    })
    return data || undefined
  } catch {
    return undefined
  }
}

/** The push channel tells at once when the shop in use goes away. */
export const isOutOfReach = ({ kassaroServerUrl }: Pick<ServerConfig, 'kassaroServerUrl'>): boolean =>
  !rootState.isKassaroServerAvailable && kassaroServerUrl === configDataSvc.getKassaroServerUrl()

function checkIfRecentlyConntdSrvrsAreLive(): void {
  for (const [serverId, { serverInfo }] of Object.entries(rootState.recentlyConnectedServerInfos)) {
    if (isOutOfReach(serverInfo)) serverInfo.connectionType = ACCESS_TYPE.OFFSITE
    void isServerLive(serverInfo)
    delete rootState.kassaroNuvikServers4MAPP[serverId]
  }
}

/** However it was chosen (found, typed, or by the page's address), the shop in use has its card. */
function listShopInUse(server: ServerConfig): void {
  if (!configDataSvc.isOnSiteAccess()) return
  const { serverSerilaNumber: serverId, applicationSettings, appName, serverIp, port } = server
  const shop: FoundServer = {
    name: serverId,
    port: Number(port),
    serverIp,
    serverId,
    locationName: shopName(applicationSettings),
    kassaroServerUrl: server.kassaroServerUrl!,
    appName,
    connectionType: ACCESS_TYPE.ONSITE,
  }
  const remembered = rootState.recentlyConnectedServerInfos[serverId]?.serverInfo
  if (!remembered) {
    rootState.kassaroNuvikServers4MAPP[serverId] = shop
    return
  }
  updateServerInfo(remembered, shop)
  remembered.connectionType = ACCESS_TYPE.ONSITE
}

/** Fills the lists from which a shop server is chosen. */
export function startServerDiscovery() {
  rootState.kassaroNuvikServers4MAPP = {}
  rootState.recentlyConnectedServerInfos ??= {}
  listen('checkIfRecentlyConntdSrvrsAreLive', checkIfRecentlyConntdSrvrsAreLive)
  listen('initPouchSvc', listShopInUse)
  listen('kassaroServerInitDone', () => search.abort())
  if (configDataSvc.doSerach4LocalKassaroServers() && configDataSvc.isAppRunOnMobileDevice()) {
    listen('deviceready', () => {
      if (!configDataSvc.amIHostedMAPP()) void iterateAllIpsInLocalNetwork()
    })
    listen('appLogOut', () => void iterateAllIpsInLocalNetwork())
  }
  return { showFoundServers }
}
