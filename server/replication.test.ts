// @vitest-environment node
import PouchDB from 'pouchdb-core'
import httpAdapter from 'pouchdb-adapter-http'
import memoryAdapter from 'pouchdb-adapter-memory'
import replication from 'pouchdb-replication'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { openTestShop, visitor, type TestShop } from './testing'

// The core package stores and copies nothing by itself: the http adapter reaches the shop's
// server, the memory adapter holds the devices' copies, and the replication plugin adds replicate.
PouchDB.plugin(httpAdapter).plugin(memoryAdapter).plugin(replication)

interface Config {
  serverConfig: { localCouch: { Port: string; UserName: string; Password: string } }
}

let shop: TestShop
let remote: (database: string) => PouchDB.Database
let copy: PouchDB.Database
let pull: PouchDB.Replication.Replication<object>

beforeAll(async () => {
  shop = await openTestShop()
  const { body } = await visitor(shop).call<Config>('GET', 'core/kassaroRestApis')
  const { Port, UserName: username, Password: password } = body.serverConfig.localCouch
  // Takes the database name so that the same account can be tried on the main database and on
  // _users.
  remote = (database) => new PouchDB(`http://127.0.0.1:${Port}/${database}`, { auth: { username, password } })
  copy = new PouchDB('copy', { adapter: 'memory' })
  pull = copy.replicate.from(remote('kz_collection_pharmacy_maindb'), { live: true, batch_size: 1000 })
  // A live pull has no end to wait for. It reports 'paused' once it has caught up, so from here on
  // the copy holds what the shop started with.
  await new Promise((resolve) => pull.on('paused', resolve))
})
afterAll(async () => {
  // The live pull goes first, or it would keep asking a server that has closed.
  pull.cancel()
  await shop.close()
})

/** Every document, without its revision. */
async function contentOf(database: PouchDB.Database): Promise<object> {
  // Deleted documents are not among the rows, so a deletion shows as a missing key. Revisions are
  // blanked because a document that is put back may have the same content under another revision.
  const { rows } = await database.allDocs({ include_docs: true })
  return Object.fromEntries(rows.map(({ id, doc }) => [id, { ...doc, _rev: '' }]))
}

/** What a device gets that copies the database now for the first time. */
async function contentForNewDevice(): Promise<object> {
  // Memory databases of one name share their content within the process. A random name gives an
  // empty one that has no checkpoint to continue from.
  const device = new PouchDB(`device${Math.random()}`, { adapter: 'memory' })
  await device.replicate.from(remote('kz_collection_pharmacy_maindb'), { batch_size: 1000 })
  return contentOf(device)
}

/**
 * The live pull lags behind the calls, so the comparison is repeated every 200 ms until it holds,
 * and fails after 20 seconds.
 */
const copyHolds = (content: object) =>
  vi.waitFor(async () => expect(await contentOf(copy)).toEqual(content), { timeout: 20_000, interval: 200 })

it('keeps a live copy in step through changes, a restored backup and a reset', async () => {
  const client = visitor(shop)
  await client.logIn('admin')
  const start = await contentOf(copy)
  // An empty object matches any document, so this only asks that the three exist. Without it, two
  // empty databases would pass as equal further down.
  expect(start).toMatchObject({ '_design/ui_data': {}, item_1: {}, sale_12: {} })

  // Taken before the first change, so restoring it has to lead back to start.
  await client.call('POST', 'backUpAndRestore/takeBackUp', { reason: 'casual', backUpLocation: '../..' })
  await client.call('POST', 'globalConfigs/createRack', { name: 'Cold store' })
  await client.call('POST', 'globalConfigs/deleteRack', { id: 1 })
  await client.call('POST', 'demoApp/runDataCreator', { items: 2, customers: 3, suppliers: null })
  await client.call('POST', 'demoApp/runTaxnsMaker', { sales: 5, salesDuration: 1 })
  const changed = await contentForNewDevice()
  // At least nine documents more than at the start. This shows that the calls did change
  // something, and that the next comparison is not one of two untouched databases.
  expect(Object.keys(changed).length).toBeGreaterThanOrEqual(Object.keys(start).length + 1 + 4 + 3 + 1)
  await copyHolds(changed)

  const { body } = await client.call<string[]>('GET', 'backUpAndRestore/listBackUps')
  const restore = (name: string) =>
    client.call('POST', 'backUpAndRestore/restoreBackUp', { reason: 'casual', restoreLocation: name })
  // A name that leads out to another folder is refused, and the restore after it still works.
  expect(await restore('../shop')).toMatchObject({ status: 400 })
  expect(await restore(body[0]!)).toMatchObject({ status: 200 })
  // The same pull goes on through the restore without being started again, and has to drop what
  // was added since the backup.
  await copyHolds(start)
  expect(await contentForNewDevice()).toEqual(start)

  // The content equals start at this point, so without a new item the reset would have nothing to
  // undo.
  await client.call('POST', 'demoApp/runDataCreator', { items: 1 })
  expect(await client.call('POST', 'demoApp/resetKassaroDbs', { restart: true })).toMatchObject({
    status: 200,
  })
  await copyHolds(start)
})

it('lets the account of the devices write nothing but checkpoints', async () => {
  // A known account without the right gets 403, while a caller without any account gets 401 in the
  // next line.
  await expect(remote('_users').put({ _id: 'org.couchdb.user:thief' })).rejects.toMatchObject({ status: 403 })
  await expect(new PouchDB(`${shop.dbUrl}/_users`).info()).rejects.toMatchObject({ status: 401 })
})
