import type { AppType } from '@/platform/APPCONFIG'
import type { SettingsDocument } from '@/documents/settingsDocument'
import type { UserEntitlements } from '@/documents/entitlements'

export const ACCESS_TYPE = { ONSITE: 0, OFFSITE: 1, ONLINE: 2 } as const
export type AccessType = (typeof ACCESS_TYPE)[keyof typeof ACCESS_TYPE]

/** app type → module → api → URL written against `builtInBase`; beside the app types, the server's own description. */
export type RestTable = { [app in AppType]?: Record<string, Record<string, string>> } & {
  serverConfig?: ServerConfig
}

export type RecordTemplates = Record<string, unknown>

/** The one current shop server of the run. */
export interface KassaroServerDetails {
  appName: AppType
  serverIp: string
  port: number | string
  connectionType: AccessType
  serverId?: string
  kassaroServerUrl?: string
}

/** What a shop server describes itself with. */
export interface ServerConfig {
  serverSerilaNumber: string
  localCouch: CouchAccess & {
    DBs: Record<string, { appSpecific?: boolean; bNoRemoteDB?: boolean }>
    /** The kinds of shop that it serves. */
    kassaroDBsApps?: string[]
  }
  cloudCouch?: { host: string; apiKey: string; ssl?: boolean; api: { cloudSyncDetails: string } }
  applicationSettings: SettingsDocument

  // Written by the client into its copy.
  appName: AppType
  serverIp: string
  port: number | string
  kassaroServerUrl?: string
  connectionType?: AccessType
  /** Access to the shop's cloud copy, while it is viewed online. */
  onlineCouch?: CouchAccess & {
    Host: string
    DBs: string[] | Record<string, { appSpecific?: boolean; bNoRemoteDB?: boolean }>
  }
}

export interface CouchAccess {
  Port: string | number
  UserName: string
  Password: string
  DBPrefix: string
}

/** The session as it was at the last login, for viewing a shop without its server. */
export interface SessionSnapshot {
  restaurant?: boolean
  hideMenuAfterLout?: boolean
  RunLocation?: string
  isLoggedIn?: boolean
  loggedInEmployeeId?: string
  userEntitlements?: UserEntitlements
}

/** One remembered shop server. */
export interface ServerConnectionRecord {
  connectionCount: number
  serverInfo: ServerConfig
  lastConnectedTime: string
  userInfo: SessionSnapshot
  coreData: { restApis?: RestTable; elementsData?: RecordTemplates }
}

/** What a choice of server carries; everything else in the record rides along unread. */
export type ServerSelection = Partial<Omit<KassaroServerDetails, 'appName'>> & { appName: string }
