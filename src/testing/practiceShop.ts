import 'fake-indexeddb/auto'
import pageConsole from 'node:console'
import { afterAll, beforeAll, beforeEach, vi } from 'vitest'
import { configDataSvc, STATE, startConfigDataSvc } from '@/api/configDataSvc'
import { loginServerApis } from '@/api/loginServerApis'
import { ACCESS_TYPE } from '@/api/serverRecords'
import { databaseSet, startDatabaseSet } from '@/connection/databaseSet'
import { documentFeeds } from '@/databases/documentFeed'
import type { AppType } from '@/platform/APPCONFIG'
import { raise } from '@/state/events'
import { rootState } from '@/state/rootState'
import { openTestShop, type TestShop } from '../../server/testing'

/**
 * Connects the client's services to a practice shop of the file's own: requests and documents travel as in the app.
 * Start the stores first. Each test begins logged in as the administrator.
 */
export function usePracticeShop(startStores: () => void, appType: AppType = 'pharmacy') {
  // The page's console tells of every request that is broken off.
  vi.spyOn(pageConsole, 'error').mockImplementation(() => {})
  let shop: TestShop
  beforeAll(async () => {
    shop = await openTestShop({ appType })
    const { hostname, port } = new URL(shop.url)
    // The page comes from the shop, so that the browser sends its cookie along.
    ;(globalThis as never as { happyDOM: { setURL(url: string): void } }).happyDOM.setURL(shop.url)
    startConfigDataSvc()
    startDatabaseSet()
    startStores()
    raise('kassaroServerInitDone', {
      appName: appType,
      serverIp: hostname,
      port,
      connectionType: ACCESS_TYPE.ONSITE,
      kassaroServerUrl: shop.url,
    })
    const hasEverything = () =>
      Object.values(documentFeeds).every((feed) => !feed.isReading) &&
      !Object.keys(rootState.databaseProgress).length &&
      !rootState.areSalesArriving
    await vi.waitUntil(hasEverything)
  })
  afterAll(async () => {
    rootState.databaseProgress = {}
    configDataSvc.setConnectionType(ACCESS_TYPE.OFFSITE)
    await databaseSet.destroyReplicas()
    await shop.close()
  })
  beforeEach(() => logIn())

  const logIn = async (name = 'admin', password = `${name}123`) => {
    Object.assign(rootState, { isKassaroServerAvailable: true, databaseProgress: {}, STATE })
    await loginServerApis.loginApi({ username: name, password })
  }
  return { logIn, shop: () => shop }
}
