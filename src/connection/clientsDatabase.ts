import { APPCONFIG } from '@/platform/APPCONFIG'
import { configDataSvc } from '@/api/configDataSvc'
import { DeviceDatabase } from '@/databases/deviceDatabase'
import { takeOver } from '@/databases/oldDatabases'
import { loggerSvc } from '@/logging/loggerSvc'
import { go } from '@/frame/navigation/navigation'
import { settingsServerApis } from '@/api/settingsServerApis'
import { listen, raise } from '@/state/events'
import { rootState } from '@/state/rootState'
import { getServerConfig } from './databaseSet'
import type { ServerConfig, ServerConnectionRecord } from '@/api/serverRecords'

declare module '@/state/rootState' {
  interface RootState {
    /** The remembered shop servers by serial number, as they were when "My Shops" last asked for them. */
    recentlyConnectedServerInfos: Record<string, ServerConnectionRecord>
  }
}

declare module '@/state/events' {
  interface AppEvents {
    /** The remembered servers have been read. */
    checkIfRecentlyConntdSrvrsAreLive: void
  }
}

type Servers = Record<string, ServerConnectionRecord>

const databaseName = 'kassaroClientsLocalDb'
const serversId = 'recentlyConnectedServerInfos'
const cloudIpId = 'cloudip'
const terminalId = `${APPCONFIG.appName}_terminalAppName`

/** This device's own notes. They belong to no shop and are never replicated. */
const notes = new DeviceDatabase(databaseName, 1, (created) => void created.createObjectStore('notes'))

/** What an earlier version stored comes first. */
let ready: Promise<void> | undefined

const takeOverNotes = (): Promise<void> =>
  takeOver(databaseName, async (docs) => {
    const database = await notes.open()
    await Promise.all(docs.map(({ _id, _rev, ...content }) => database.put('notes', content, _id)))
  })

async function open() {
  await ready
  return notes.open()
}

const read = async <T extends object>(id: string): Promise<T | undefined> => (await open()).get('notes', id)

/** Another login may write at the same time: one comes on top of the other. */
async function write<T extends object>(id: string, change: (stored?: T) => T): Promise<void> {
  const { store, done } = (await open()).transaction('notes', 'readwrite')
  const stored: T | undefined = await store.get(id)
  await Promise.all([store.put(change(stored), id), done])
}

const secrets = ['Password', 'dbUrl', 'emailPassword']

/** A remembered shop is viewed without its server or gets fresh credentials from it: none need lie on the device. */
const withoutCredentials = <T>(record: T): T =>
  JSON.parse(JSON.stringify(record, (name, value) => (secrets.includes(name) ? undefined : value)))

async function getRecentServerConnectionInfo(): Promise<void> {
  if (configDataSvc.isOffSiteAccess() || configDataSvc.amIHostedMAPP()) return
  const servers = await read<Servers>(serversId)
  if (!servers) return
  rootState.recentlyConnectedServerInfos = servers
  if (!configDataSvc.doSerach4LocalKassaroServers()) return
  void go('app.servers')
  raise('checkIfRecentlyConntdSrvrsAreLive')
}

async function saveServerConnectionInfo(serverInfo: ServerConfig): Promise<void> {
  delete rootState.userEntitlements?._id
  delete rootState.userEntitlements?._rev
  const { restaurant, hideMenuAfterLout, RunLocation, isLoggedIn } = rootState
  const { loggedInEmployeeId, userEntitlements } = rootState
  const key = serverInfo.serverSerilaNumber
  await write<Servers>(serversId, (servers) => ({
    ...servers,
    [key]: withoutCredentials({
      connectionCount: (servers?.[key]?.connectionCount ?? 0) + 1,
      serverInfo,
      userInfo: {
        restaurant,
        hideMenuAfterLout,
        RunLocation,
        isLoggedIn,
        loggedInEmployeeId,
        userEntitlements,
      },
      lastConnectedTime: new Date().toISOString(),
      coreData: configDataSvc.getConfigDataToStore4OffSiteApp(),
    }),
  }))
}

/** The settings then hold a place for the sections that this terminal overrides. */
async function addTerminalToSettings(name: string): Promise<void> {
  const settings = await settingsServerApis.getApplicationSettingsApi()
  if (settings.terminals?.[name]) return
  await settingsServerApis.updateApplicationSettingsApi({
    ...settings,
    terminals: { ...settings.terminals, [name]: {} },
  })
}

async function getTerminalName(): Promise<void> {
  if (configDataSvc.isOnHostKassaroClient() || configDataSvc.isAppRunOnMobileDevice()) return
  const stored = await read<{ name: string }>(terminalId)
  if (stored) APPCONFIG.terminalAppName = stored.name
  else loggerSvc.info('Terminal App Name Not Set')
}

/** Remembered servers, the address typed last, and the name of a desktop terminal. */
export const clientsDatabase = {
  /** A shop that was entered since the app started is remembered as well, with its newest login. */
  async lookForRememberedShops(): Promise<void> {
    const known = rootState.recentlyConnectedServerInfos
    const stored = await read<Servers>(serversId).catch(loggerSvc.error)
    for (const [id, record] of Object.entries(stored ?? {}))
      if (record.lastConnectedTime !== known[id]?.lastConnectedTime) known[id] = record
    raise('checkIfRecentlyConntdSrvrsAreLive')
  },

  async deleteServerConnectionInfo({ serverInfo }: ServerConnectionRecord): Promise<true> {
    await write<Servers>(serversId, (servers) => {
      const { [serverInfo.serverSerilaNumber]: _, ...others } = servers ?? {}
      return others
    })
    return true
  },

  /** For callers to come: whether a shop is on the device's list. */
  isThisKZServerInfoIsStored: (server: { serverId?: string; serverSerilaNumber?: string }) =>
    rootState.recentlyConnectedServerInfos[server.serverId ?? server.serverSerilaNumber ?? ''],

  saveCloudIp: (ip: string): Promise<void> => write(cloudIpId, () => ({ ip })),

  async getCloudIp(): Promise<{ ip?: string }> {
    const stored = await read<{ ip: string }>(cloudIpId).catch(() => undefined)
    if (!stored) loggerSvc.error('Cloud IP Not Set')
    return stored ?? {}
  },

  async registerTerminalAppName(terminalAppName: string, retryCount = 3): Promise<void> {
    if (retryCount === 0) return
    try {
      await addTerminalToSettings(terminalAppName)
      await write(terminalId, () => ({ name: terminalAppName }))
      APPCONFIG.terminalAppName = terminalAppName
    } catch {
      loggerSvc.error('registerTerminalAppName::Not expected to come here')
      loggerSvc.error('It can come only if user doesnt have permission')
      setTimeout(() => void clientsDatabase.registerTerminalAppName(terminalAppName, retryCount - 1), 2000)
    }
  },
}

export const destroyClientsDatabase = (): Promise<void> => notes.clear()

export function startClientsDatabase(): void {
  rootState.recentlyConnectedServerInfos ??= {}
  ready = takeOverNotes()
  getRecentServerConnectionInfo().catch(loggerSvc.error)
  getTerminalName().catch(loggerSvc.error)
  // A quick login comes before the server's description is complete: then the shop is remembered with it.
  const save = (server: ServerConfig) => void saveServerConnectionInfo(server).catch(loggerSvc.error)
  listen('employeeLogginSuccess', () => {
    const server = getServerConfig()
    if (server && server.kassaroServerUrl === configDataSvc.getKassaroServerUrl()) save(server)
  })
  listen('initPouchSvc', (server) => {
    if (rootState.isLoggedIn && configDataSvc.isOnSiteAccess()) save(server)
  })
}
