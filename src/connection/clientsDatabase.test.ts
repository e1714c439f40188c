/*
 * Checks what the device keeps about shops and typed addresses by raising the app's own events and
 * then reading the stored notes. Saving runs in the background after an event, so the tests wait
 * for the stored record before going on. The list in rootState is a separate copy, which changes
 * only when the notes are read again.
 */
import { openDB } from 'idb'
import { beforeEach, expect, it, vi } from 'vitest'
import { configDataSvc } from '@/api/configDataSvc'
import { ACCESS_TYPE } from '@/api/serverRecords'
import { loggerSvc } from '@/logging/loggerSvc'
import { raise } from '@/state/events'
import { rootState } from '@/state/rootState'
import { eventually, openLocalDatabases } from '@/testing/localDatabases'
import { clientsDatabase, startClientsDatabase } from './clientsDatabase'
import type { ServerConfig } from '@/api/serverRecords'

// Reading remembered shops at the start may lead to the server list, and no screen exists here.
vi.mock('@/frame/navigation/navigation', () => ({ go: vi.fn(), showLogin: vi.fn() }))
vi.spyOn(loggerSvc, 'error').mockImplementation(() => {})

/**
 * Opens the database by itself, past clientsDatabase, to see what really lies on the device.
 */
const stored = async (): Promise<Record<string, object>> =>
  (await openDB('kassaroClientsLocalDb')).get('notes', 'recentlyConnectedServerInfos')

/**
 * The count tells one save from the next: a second login of the same shop leaves the key in place
 * and only raises the number from 1 to 2.
 */
async function logIn({ serverSerilaNumber }: ServerConfig, connectionCount: number): Promise<void> {
  raise('employeeLogginSuccess')
  await eventually(async () =>
    expect(await stored()).toHaveProperty(`${serverSerilaNumber}.connectionCount`, connectionCount),
  )
}

beforeEach(startClientsDatabase)

it('remembers each shop that was entered, without its passwords, until it is deleted', async () => {
  rootState.userEntitlements = { _id: 'x', _rev: '1-x' } as never
  const first = await openLocalDatabases()
  // A password deep inside the settings must be dropped too, as the filter goes by property name
  // at any depth.
  first.applicationSettings.ownersInfo.emailPassword = 'secret'
  configDataSvc.setOffSiteServerDetails({ coreData: { restApis: { serverConfig: first } } } as never)
  configDataSvc.loadOffSiteAppStoredConfig()
  await logIn(first, 1)
  await logIn(first, 2)
  // Saving strips _id and _rev from the live entitlements, so this also shows that the save went
  // through rootState.
  expect(rootState.userEntitlements).toEqual({})
  // Only the stored copy loses its credentials; the running app still needs them.
  expect(first.localCouch.Password).toBe('secret')
  const second = await openLocalDatabases()
  await logIn(second, 1)
  expect(JSON.stringify(await stored())).not.toContain('secret')

  configDataSvc.setConnectionType(ACCESS_TYPE.ONSITE)
  // Saving writes to the device alone, so the list in memory stays empty until the next start
  // reads it.
  expect(rootState.recentlyConnectedServerInfos).toEqual({})
  startClientsDatabase()
  const numbers = [first.serverSerilaNumber, second.serverSerilaNumber]
  await eventually(() => expect(Object.keys(rootState.recentlyConnectedServerInfos)).toEqual(numbers))
  const record = clientsDatabase.isThisKZServerInfoIsStored({ serverId: numbers[0] })!
  expect(record).toMatchObject({
    connectionCount: 2,
    coreData: { restApis: { serverConfig: { appName: 'pharmacy' } } },
  })

  await clientsDatabase.deleteServerConnectionInfo(record)
  expect(Object.keys(await stored())).toEqual([numbers[1]])
})

// At the login the open databases still belong to the shop that was left. Its address differs from
// the selected one, so nothing is saved until initPouchSvc brings the entered shop's description.
it('remembers a shop under its own number when the login came before its databases opened', async () => {
  const left = await openLocalDatabases()
  const address = vi.spyOn(configDataSvc, 'getKassaroServerUrl').mockReturnValue('http://192.0.2.21:3004')
  const access = vi.spyOn(configDataSvc, 'isOnSiteAccess').mockReturnValue(true)
  rootState.isLoggedIn = true
  raise('employeeLogginSuccess')
  const entered = { ...left, serverSerilaNumber: 'SN-entered', kassaroServerUrl: 'http://192.0.2.21:3004' }
  raise('initPouchSvc', entered)
  await eventually(async () => expect(await stored()).toHaveProperty('SN-entered'))
  expect(await stored()).not.toHaveProperty(left.serverSerilaNumber)
  address.mockRestore()
  access.mockRestore()
})

// The second round matters: the shop is already listed then, and only its newer lastConnectedTime
// makes the look-up replace the record, so "ravi" follows "admin".
it('offers a shop that was entered since the app started, as it was at the last login', async () => {
  const shop = await openLocalDatabases()
  for (const [index, name] of ['admin', 'ravi'].entries()) {
    rootState.loggedInEmployeeId = name
    await logIn(shop, index + 1)
    await clientsDatabase.lookForRememberedShops()
    const record = rootState.recentlyConnectedServerInfos[shop.serverSerilaNumber]
    expect(record?.userInfo.loggedInEmployeeId).toBe(name)
  }
})

it('remembers the address that was typed last', async () => {
  // With nothing stored the answer is an empty object, not a failure.
  expect(await clientsDatabase.getCloudIp()).toEqual({})
  await clientsDatabase.saveCloudIp('10.0.0.1')
  await clientsDatabase.saveCloudIp('10.0.0.2')
  expect(await clientsDatabase.getCloudIp()).toMatchObject({ ip: '10.0.0.2' })
})
