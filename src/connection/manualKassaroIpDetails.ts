import { APPCONFIG, type AppType } from '@/platform/APPCONFIG'
import { ACCESS_TYPE } from '@/api/serverRecords'
import { defaultSettings } from '@/documents/defaultSettings'
import { rootState } from '@/state/rootState'
import type { ServerConfig } from '@/api/serverRecords'

/** REST port of the app type in use; none for a type that no server has. */
export const updatePortNumber = (): number | undefined => APPCONFIG.PORT[rootState.appType as AppType]

/** A complete server record, for a server of which only the address is known. Passwords and keys stay empty. */
export function manualKassaroIpDetails(): ServerConfig {
  const appName = rootState.appType as AppType
  const port = updatePortNumber() ?? ''
  return {
    localCouch: {
      Port: '5984',
      UserName: 'couchadmin',
      Password: '',
      DBPrefix: 'kz_collection',
      DBs: {
        coredb: { appSpecific: true },
        maindb: { appSpecific: true },
        _users: { appSpecific: false },
        hsndb: { appSpecific: false },
      },
    },
    cloudCouch: { host: '', ssl: true, apiKey: '', api: { cloudSyncDetails: '/kassaro/cloud-sync-details' } },
    serverSerilaNumber: '',
    applicationSettings: defaultSettings(),
    appName,
    serverIp: 'localhost',
    port,
    connectionType: ACCESS_TYPE.ONSITE,
    kassaroServerUrl: `http://localhost:${port}`,
  }
}
