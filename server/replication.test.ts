// @vitest-environment node
import PouchDB from 'pouchdb-core'
import httpAdapter from 'pouchdb-adapter-http'
import memoryAdapter from 'pouchdb-adapter-memory'
import replication from 'pouchdb-replication'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { openTestShop, visitor, type TestShop } from './testing'

PouchDB.plugin(httpAdapter).plugin(memoryAdapter).plugin(replication)

interface Config {
  serverConfig: { localCouch: { Port: string; UserName: string; Password: string } }
}

let shop: TestShop
let remote: (database: string) => PouchDB.Database

beforeAll(async () => {
  shop = await openTestShop()
  const { body } = await visitor(shop).call<Config>('GET', 'core/kassaroRestApis')
  const { Port, UserName: username, Password: password } = body.serverConfig.localCouch
  remote = (database) => new PouchDB(`http://127.0.0.1:${Port}/${database}`, { auth: { username, password } })
})
afterAll(() => shop.close())

it('keeps a live copy in step with changes and deletions', async () => {
  const copy = new PouchDB('copy', { adapter: 'memory' })
  const source = remote('kz_collection_pharmacy_maindb')
  const pull = copy.replicate.from(source, { live: true, batch_size: 1000 })
  await new Promise((resolve) => pull.on('paused', resolve))
  expect((await copy.info()).doc_count).toBe((await source.info()).doc_count)
  expect(await copy.get('_design/ui_data')).toHaveProperty('filters')

  const client = visitor(shop)
  await client.logIn('admin')
  await client.call('POST', 'globalConfigs/createRack', { name: 'Cold room' })
  await vi.waitFor(async () => {
    const { rows } = await copy.allDocs({ include_docs: true, startkey: 'rack_', endkey: 'rack_z' })
    expect(rows.map((row) => row.doc)).toContainEqual(expect.objectContaining({ name: 'Cold room' }))
  })
  pull.cancel()
})

it('lets the account of the devices write nothing but checkpoints', async () => {
  const users = remote('_users')
  await expect(users.put({ _id: 'org.couchdb.user:thief' })).rejects.toMatchObject({ status: 403 })
  const anybody = new PouchDB(`${shop.dbUrl}/_users`)
  await expect(anybody.info()).rejects.toMatchObject({ status: 401 })
})
