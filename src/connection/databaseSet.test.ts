/*
 * Opens, switches and clears whole sets of shop databases, for the most part against a real test
 * server that all tests share. Each test selects a shop by raising initPouchSvc and waits for the
 * event that announces the opened set. Documents then arrive through the change feed in one live
 * collection, which shows whether a replica was filled, read or emptied. Opening and filling are
 * separate waits, because the announcement can come before the first pull has ended.
 */
import pageConsole from 'node:console'
import { watch } from 'vue'
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { configDataSvc } from '@/api/configDataSvc'
import { ACCESS_TYPE } from '@/api/serverRecords'
import { request } from '@/api/http'
import { loggerSvc } from '@/logging/loggerSvc'
import { listen, raise } from '@/state/events'
import { rootState } from '@/state/rootState'
import { shopConfig } from '@/testing/localDatabases'
import { openTestShop, type TestShop } from '../../server/testing'
import { startDatabaseSet, type OpenedSet } from './databaseSet'
import { kassaroPouchSvc } from './kassaroPouchSvc'
import { createLiveCollection } from '@/databases/liveCollection'
import { pouchChangesEventHelper } from '@/databases/pouchChangesEventHelper'
import type { ServerConfig } from '@/api/serverRecords'

// A machine that runs all tests at once can be slow.
const patience = 20_000
// A test waits several times for up to the full patience, so its own limit must be longer than one
// wait.
vi.setConfig({ testTimeout: 3 * patience })

let shop: TestShop
let config: ServerConfig
const categories = createLiveCollection<{ _id: string; name: string }>()

beforeAll(async () => {
  // Connects the collection to documents of type category, so that the tests see what the feed
  // delivers.
  pouchChangesEventHelper.initCollection({ allConfigs: { category: categories } })
  shop = await openTestShop()
  const reply = await fetch(`${shop.url}/core/kassaroRestApis?appName=pharmacy`)
  const { serverConfig } = (await reply.json()) as { serverConfig: ServerConfig }
  // The server's description lacks what the app adds on selection: the chosen app type and the
  // address it was reached at.
  config = { ...serverConfig, appName: 'pharmacy', serverIp: '127.0.0.1' }
})
afterAll(() => shop.close())

const opened = vi.fn((_set: OpenedSet) => {})
const mainDb = () => kassaroPouchSvc.getThisLocalPouchDB('maindb')!

/**
 * The mock is cleared first, so an earlier opening cannot satisfy the wait, and exactly one
 * announcement may follow.
 */
async function open(server: ServerConfig): Promise<void> {
  opened.mockClear()
  raise('initPouchSvc', server)
  await vi.waitFor(() => expect(opened).toHaveBeenCalledOnce(), patience)
}

const log = vi.spyOn(loggerSvc, 'error').mockImplementation(() => {})
// The page's console tells of every request that ends with its database.
vi.spyOn(pageConsole, 'error').mockImplementation(() => {})

beforeEach(() => {
  configDataSvc.setConnectionType(ACCESS_TYPE.ONSITE)
  startDatabaseSet()
  listen('pouchSvcInitDone', opened)
  listen('offSitePouchSvcInitDone', opened)
})

/**
 * Both conditions are needed: progress is also empty before a pull has reported, and documents
 * alone do not prove that the pull has ended.
 */
const hasCaughtUp = () =>
  vi.waitFor(() => {
    expect(categories.collection.length).toBeGreaterThan(0)
    expect(rootState.databaseProgress).toEqual({})
  }, patience)

it('fills a new device from its shop and then follows the shop', async () => {
  const parts: number[] = []
  // A synchronous watcher sees each report; the default one would merge changes made in the same
  // tick.
  const stop = watch(
    () => rootState.databaseProgress.maindb,
    (copy) => copy && parts.push(copy.done / copy.total),
    { flush: 'sync' },
  )
  await open(config)
  await hasCaughtUp()
  stop()
  expect(parts.length).toBeGreaterThan(2)
  // The share of copied documents may stand still but never fall, and the last report lies within
  // 0.05 of 1.
  expect(parts).toEqual(parts.toSorted((a, b) => a - b))
  expect(parts.at(-1)).toBeCloseTo(1, 1)
  const send = (path: string, data: object) => request({ method: 'POST', url: `${shop.url}/${path}`, data })
  // The login comes first, since the category is created under its session.
  await send('login/loginRestApi', { name: 'admin', password: 'admin123' })
  await send('globalConfigs/createCategory', { name: 'Sweets' })
  await vi.waitFor(() => expect(categories.collection.map(({ name }) => name)).toContain('Sweets'), patience)
})

it('keeps the databases open when the same shop is selected again', async () => {
  await open(config)
  const before = mainDb()
  // The copy is a new object with equal contents, so the comparison must go by value for the
  // databases to stay.
  await open({ ...config })
  expect(mainDb()).toBe(before)
})

it.each([
  ['address', { serverIp: 'localhost' }],
  ['app type', { appName: 'retail' }],
  ['serial number', { serverSerilaNumber: 'another' }],
] as const)('closes the databases of a shop when the %s changes, even if that fails', async (_, change) => {
  await open(config)
  await hasCaughtUp()
  const old = mainDb()
  const users = kassaroPouchSvc.getThisLocalPouchDB('_users')!
  vi.spyOn(users, 'close').mockRejectedValue(new Error('Disk failure'))
  // When the new set is announced, the old shop's documents must already be gone from the
  // collection, or two shops would mix.
  listen('pouchSvcInitDone', () => expect(categories.collection).toEqual([]))

  await open({ ...config, ...change })
  expect(log).toHaveBeenCalledWith(new Error('Disk failure'))
  // One database that fails to close must not keep the others open: maindb rejects reads although
  // _users failed.
  await expect(old.get('x')).rejects.toThrow()
})

it('opens only the last of several shops chosen in quick succession', async () => {
  const last = shopConfig()
  // This opening is not awaited, so the second choice overtakes it; open() then accepts a single
  // announcement.
  raise('initPouchSvc', shopConfig())
  await open(last)
  expect(opened).toHaveBeenCalledWith(
    expect.objectContaining({ serverSerilaNumber: last.serverSerilaNumber }),
  )
})

/**
 * coredb is left out of DBs, and so gets no remote database with online access.
 */
const onlineCouch = {
  Port: 80,
  UserName: 'u',
  Password: 'p',
  DBPrefix: 'cloud',
  Host: '',
  DBs: ['maindb', '_users'],
}

it.each([
  ['ONSITE', 'maindb', 'http://localhost:5984/kz_collection_pharmacy_maindb'],
  ['ONSITE', '_users', 'http://localhost:5984/_users'],
  ['ONLINE', 'maindb', 'http://localhost:80/cloud_pharmacy_maindb_SN'],
  ['ONLINE', '_users', 'http://localhost:80/cloud_pharmacy__users_SN'],
  ['ONLINE', 'coredb', undefined],
  ['OFFSITE', 'maindb', undefined],
] as const)('with access %s, pulls %s from %s', async (access, suffix, address) => {
  configDataSvc.setConnectionType(ACCESS_TYPE[access])
  await open(shopConfig({ serverSerilaNumber: 'SN', serverIp: '', onlineCouch }))
  expect(kassaroPouchSvc.getThisRemotePouchDB(suffix)?.name).toBe(address)
  // The local name holds the serial number whatever the access, so a shop viewed off site finds
  // the replica that was filled on site.
  expect(kassaroPouchSvc.getThisLocalPouchDB(suffix)?.name).toBe(`kz_collection_SN_pharmacy_${suffix}`)
})

it.each([
  ['viewed off site', 'OFFSITE', {}],
  ['opened while its server is away', 'ONSITE', { serverIp: '127.0.0.2' }],
] as const)('shows a shop as it was last replicated when it is %s', async (_, access, change) => {
  await open(config)
  await hasCaughtUp()
  configDataSvc.setConnectionType(ACCESS_TYPE[access])
  await open({ ...config, ...change })
  // No pull can succeed here, so the categories can come only from the replica filled above.
  await hasCaughtUp()
})

it('fills the replicas anew after they were cleared', async () => {
  await open(config)
  await hasCaughtUp()
  await expect(kassaroPouchSvc.clearLocalPouchDBStorage()).resolves.toBe('done')
  // The collection is empty as soon as clearing resolves, and fills again without another
  // selection of the shop.
  expect(categories.collection).toEqual([])
  await hasCaughtUp()
})
