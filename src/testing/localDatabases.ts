/*
 * Writes documents straight into a shop's local databases, then starts the database set on them,
 * with `fake-indexeddb` in place of a browser's storage. A shared counter gives each config a
 * serial number, which goes into the database names and so keeps shops of one run apart. Copies
 * are closed before the set starts, and the caller gets the config back once no feed is reading.
 */
import 'fake-indexeddb/auto'
import { vi } from 'vitest'
import { startDatabaseSet } from '@/connection/databaseSet'
import { documentFeeds, type DbSuffix } from '@/databases/documentFeed'
import { LocalCopy } from '@/databases/localCopy'
import type { ServerConfig } from '@/api/serverRecords'
import { configDataSvc } from '@/api/configDataSvc'
import { ACCESS_TYPE } from '@/api/serverRecords'
import { defaultSettings } from '@/documents/defaultSettings'
import { listen, raise } from '@/state/events'

export const eventually = (check: () => unknown) => vi.waitFor(check)

let shops = 0

export const shopConfig = (values: Partial<ServerConfig> = {}): ServerConfig => ({
  serverSerilaNumber: `SN${++shops}`,
  localCouch: {
    Port: 5984,
    UserName: 'couchadmin',
    Password: 'secret',
    DBPrefix: 'kz_collection',
    DBs: {
      coredb: { appSpecific: true },
      maindb: { appSpecific: true },
      _users: { appSpecific: false },
      hsndb: {},
    },
  },
  applicationSettings: defaultSettings(),
  appName: 'pharmacy',
  serverIp: 'localhost',
  port: 3004,
  ...values,
})

type Content = Partial<Record<DbSuffix, object[]>>

/**
 * Opens a new shop in memory, viewed off site, with these documents. Resolves when every store that follows the
 * databases has them. More can be written through `kassaroPouchSvc.getThisLocalPouchDB`.
 */
export async function openLocalDatabases(content: Content = {}): Promise<ServerConfig> {
  const config = shopConfig()
  for (const [suffix, documents] of Object.entries(content)) {
    // Prefix and app name repeat those in `shopConfig`, so they must change together: serial `SN1`
    // gives `kz_collection_SN1_pharmacy_` and the suffix.
    const name = `kz_collection_${config.serverSerilaNumber}_pharmacy_${suffix}`
    const copy = new LocalCopy(name)
    await copy.write([], { device: 'test' })
    await copy.write(documents as never, { device: 'test', isReadable: true, since: 1 })
    await copy.close()
  }
  configDataSvc.setConnectionType(ACCESS_TYPE.OFFSITE)
  startDatabaseSet()
  // Listens before raising, or an event that comes at once would be missed.
  const isOpen = new Promise((resolve) => listen('offSitePouchSvcInitDone', resolve))
  raise('initPouchSvc', config)
  await isOpen
  await vi.waitUntil(() => Object.values(documentFeeds).every((feed) => !feed.isReading))
  return config
}
