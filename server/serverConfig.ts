import { readSettings } from './settings'
import type { Shop } from './data'

export const databasePrefix = 'kz_collection'

/** What a client must know to find and read the databases. Everybody may ask, so it holds no secret of the owner. */
export async function serverConfig(shop: Shop): Promise<object> {
  const { user, password } = shop.registers.replication
  return {
    sessionDbName: 'sessions',
    localCouch: {
      Host: 'localhost',
      Port: String(shop.databasePort),
      UserName: user,
      Password: password,
      DBPrefix: databasePrefix,
      DBs: {
        coredb: { replicate: false, umzug: true, appSpecific: true },
        maindb: { replicate: true, umzug: true, appSpecific: true },
        _users: { replicate: true, umzug: true, appSpecific: false },
        hsndb: { replicate: true, umzug: true, appSpecific: false },
      },
      kassaroDBsApps: [shop.appType],
    },
    cloudCouch: { host: '', ssl: true, apiKey: '', api: { cloudSyncDetails: '/kassaro/cloud-sync-details' } },
    serverSerilaNumber: shop.registers.serialNumber,
    applicationSettings: await readSettings(shop),
  }
}
