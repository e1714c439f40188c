import { configDataSvc } from '@/api/configDataSvc'
import { loggerSvc } from '@/logging/loggerSvc'
import { listen, raise } from '@/state/events'
import { rootState } from '@/state/rootState'
import { APPCONFIG } from '@/platform/APPCONFIG'
import type { DbSuffix } from '@/databases/documentFeed'
import type { LocalCopy } from '@/databases/localCopy'
import { Replica } from '@/databases/replica'
import type { ReplicaSource, ShopDatabase } from '@/databases/shopDatabase'
import type { ServerConfig } from '@/api/serverRecords'

declare module '@/state/events' {
  interface AppEvents {
    /** The databases of a shop are open with on-site access. Nothing is said of how much has arrived. */
    pouchSvcInitDone: OpenedSet
    /** The databases of a shop are open with off-site or online access. */
    offSitePouchSvcInitDone: OpenedSet
  }
}

export type OpenedSet = Pick<ServerConfig, 'appName' | 'serverSerilaNumber' | 'serverIp'>

const suffixes: readonly DbSuffix[] = ['coredb', '_users', 'maindb']

/** The local databases of the shop in use, by suffix. */
let databases: Partial<Record<DbSuffix, Replica>> = {}
/** What the open databases belong to; empty while none are open. */
let identityOfSet = ''
let serverConfig: ServerConfig | undefined
let lastChange = Promise.resolve()

export const getServerConfig = (): ServerConfig | undefined => serverConfig

export const isSetOpen = (): boolean => identityOfSet !== ''

const couchOf = (config: ServerConfig) =>
  (configDataSvc.isOnlineAccess() && config.onlineCouch) || config.localCouch

/** Selecting a shop once more keeps its databases open, unless something about the way to them has changed. */
const identityOf = (config: ServerConfig): string =>
  JSON.stringify([
    config.serverSerilaNumber,
    config.appName,
    config.serverIp,
    configDataSvc.isOffSiteAccess(),
    couchOf(config),
  ])

/** What the cloud does not hold is shown as it was last replicated. */
function isOffered(config: ServerConfig, suffix: DbSuffix): boolean {
  const inCloud = configDataSvc.isOnlineAccess() && config.onlineCouch?.DBs
  return !inCloud || (Array.isArray(inCloud) ? inCloud.includes(suffix) : suffix in inCloud)
}

function openDatabases(config: ServerConfig): void {
  const app = config.appName.toLowerCase()
  for (const suffix of suffixes) {
    const options = config.localCouch.DBs[suffix]
    if (!options) continue
    const localName = `${config.localCouch.DBPrefix}_${config.serverSerilaNumber}_${app}_${suffix}`
    const hasSource = !configDataSvc.isOffSiteAccess() && !options.bNoRemoteDB && isOffered(config, suffix)
    const database = new Replica(localName, suffix, hasSource ? sourceOf(config, suffix) : undefined)
    databases[suffix] = database
    database.start().catch(loggerSvc.error)
  }
}

/** The address carries no credentials, so that it may be logged. */
function sourceOf(config: ServerConfig, suffix: DbSuffix): ReplicaSource {
  const { DBPrefix, Port, UserName, Password } = couchOf(config)
  const app = config.appName.toLowerCase()
  const nameInShop = () => {
    if (suffix === '_users') return suffix
    return config.localCouch.DBs[suffix]!.appSpecific
      ? `${DBPrefix}_${app}_${suffix}`
      : `${DBPrefix}_${suffix}`
  }
  const nameInCloud = () => `${DBPrefix}_${app}_${suffix}_${config.serverSerilaNumber}`
  const name = configDataSvc.isOnlineAccess() ? nameInCloud() : nameInShop()
  return {
    couchUrl: `http://${config.serverIp}:${Port}/${name}`,
    couchInfo: { username: UserName, password: Password },
  }
}

/** Whatever goes wrong with the old databases, the new shop must open. */
async function closeAllPouchDBs(): Promise<void> {
  const old = Object.values(databases)
  databases = {}
  identityOfSet = ''
  for (const outcome of await Promise.allSettled(old.map((database) => database.close()))) {
    if (outcome.status === 'rejected') loggerSvc.error(outcome.reason)
  }
}

async function openSet(config: ServerConfig): Promise<void> {
  const identity = identityOf(config)
  if (identity !== identityOfSet) {
    await closeAllPouchDBs()
    openDatabases(config)
    identityOfSet = identity
  }
  const { appName, serverSerilaNumber, serverIp } = config
  APPCONFIG.serverSerialNumber = serverSerilaNumber
  const event = configDataSvc.isOnSiteAccess() ? 'pouchSvcInitDone' : 'offSitePouchSvcInitDone'
  raise(event, { appName, serverSerilaNumber, serverIp })
}

/** One change at a time; of several shops chosen in quick succession only the last one opens. */
function initKassaroPouchSvc(config: ServerConfig): Promise<void> {
  config.serverIp ||= 'localhost'
  serverConfig = config
  lastChange = lastChange
    .then(() => (config === serverConfig ? openSet(config) : undefined))
    .catch(loggerSvc.error)
  return lastChange
}

function find(DbName: string): Replica | undefined {
  const database = databases[DbName as DbSuffix]
  if (!database) loggerSvc.error(`${configDataSvc.getAppName()}App DB name: ${DbName}`)
  return database
}

export const databaseSet = {
  /** The local replica for a suffix. Ask again after a change of shop: the old one is closed by then. */
  getThisLocalPouchDB: (DbName: DbSuffix): LocalCopy | undefined => find(DbName)?.copy,

  /** The server's own database; none while the shop is viewed off site. */
  getThisRemotePouchDB: (DbName: DbSuffix): ShopDatabase | undefined => find(DbName)?.shop,

  /** Destroys the shop's replicas on this device and, with on-site access, fills them anew. */
  async destroyReplicas(): Promise<void> {
    const old = Object.values(databases)
    databases = {}
    identityOfSet = ''
    await Promise.all(old.map((database) => database.destroy()))
    if (serverConfig && configDataSvc.isOnSiteAccess()) await initKassaroPouchSvc(serverConfig)
  },
}

export function startDatabaseSet(): void {
  rootState.databaseProgress = {}
  rootState.areSalesArriving = false
  listen('initPouchSvc', (config) => void initKassaroPouchSvc(config))
}
