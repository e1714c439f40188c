// @vitest-environment node
import 'fake-indexeddb/auto'
import { cpSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import type { ServerConfig } from '@/api/serverRecords'
import { startShop, type RunningShop } from '../../server/shop'
import { SlowLine } from '../../bench/slowLine'
import { openTestShop, visitor, type TestShop } from '../../server/testing'
import { isWhole, LocalCopy } from './localCopy'
import { keepPulling } from './keepPulling'
import { pull } from './pull'
import { ShopDatabase, type ReplicaSource } from './shopDatabase'

/**
 * Milliseconds for one wait. The test over a bad line waits twice for up to 2 * patience, which
 * makes the 4 * patience that a whole test may take.
 */
const patience = 20_000
vi.setConfig({ testTimeout: 4 * patience })

let shop: TestShop
let running: RunningShop
let source: ReplicaSource
/**
 * Shared by the tests below, which therefore depend on their order: the first leaves it filled
 * from the server, and the test of the older state goes on from there.
 */
const copy = new LocalCopy('maindb')

/** A stopped shop opens again at the same address. */
async function reopen(): Promise<void> {
  // The ports are read from the old addresses, so that `source`, which is built only once, still
  // reaches the shop after each restart.
  const [port, databasePort] = [shop.url, shop.dbUrl].map((url) => Number(new URL(url).port))
  running = await startShop({ dataFolder: shop.folder, port, databasePort })
}

async function createRack(name: string): Promise<void> {
  const client = visitor(running)
  await client.logIn('admin')
  await client.call('POST', 'globalConfigs/createRack', { name })
}

beforeAll(async () => {
  shop = await openTestShop()
  await shop.stop()
  await reopen()
  const { body } = await visitor(running).call<{ serverConfig: ServerConfig }>('GET', 'core/kassaroRestApis')
  const { UserName: username, Password: password } = body.serverConfig.localCouch
  const couchUrl = `${shop.dbUrl}/kz_collection_pharmacy_maindb`
  source = { couchUrl, couchInfo: { username, password } }
})
afterAll(async () => {
  await running.close()
  await shop.close()
})

/** Pulls until the copy is what the server holds, then breaks off. */
async function catchUp(): Promise<void> {
  // `pull` never returns by itself, as it ends in an endless loop of long polls. Aborting makes
  // the request under way fail, and the `catch` turns that into a normal end. A pull that fails
  // earlier is swallowed too and shows only as a wait that runs out.
  const end = new AbortController()
  const database = new ShopDatabase(source, end.signal)
  const pulling = pull(copy, database).catch(() => undefined)
  await vi.waitFor(async () => {
    // Both are needed: `pull` writes the last documents before the state that marks the copy as
    // complete, so the revisions can be equal a moment too early.
    expect(await copy.revisions()).toEqual(await database.revisions())
    expect(isWhole(await copy.state())).toBe(true)
  }, patience)
  end.abort()
  await pulling
}

it('goes on where it was interrupted', async () => {
  // Taken before the spy replaces it on the prototype. Read afterwards, it would be the mock,
  // which would call itself without end.
  const { documents } = ShopDatabase.prototype
  const fetch = vi.spyOn(ShopDatabase.prototype, 'documents')
  fetch.mockImplementation(async function (this: ShopDatabase, revisions) {
    // With a status the error counts as an answer, so `insist` passes it on at once. Without one
    // it would repeat 30 times with pauses of 2 seconds, a full minute. And 503 is not among the
    // refusals that make `pull` fall back on comparing everything.
    if (revisions.some(([id]) => id === 'sale_1')) throw Object.assign(new Error('Offline'), { status: 503 })
    return documents.call(this, revisions)
  })
  await expect(pull(copy, new ShopDatabase(source))).rejects.toThrow('Offline')
  expect(await copy.state()).toMatchObject({ isReadable: true })
  expect(isWhole(await copy.state())).toBe(false)

  // Forgets the recorded calls as well as the failure, so `fetched` holds only what the second
  // pull asked for. The item had arrived before the failure and must not be among it.
  fetch.mockReset()
  await catchUp()
  const fetched = fetch.mock.calls.flatMap(([revisions]) => revisions.map(([id]) => id))
  expect(fetched).toContain('sale_1')
  expect(fetched).not.toContain('item_1')
})

it('loses to each drop of a bad line no more than what was under way', async () => {
  const port = Number(new URL(source.couchUrl).port)
  const pullOver = async (line: SlowLine, name: string) => {
    // Only the port is exchanged, so the same database is reached through the line.
    const couchUrl = source.couchUrl.replace(`:${port}/`, `:${await line.to(port)}/`)
    const end = new AbortController()
    const copy = new LocalCopy(name)
    const pulling = keepPulling(copy, { ...source, couchUrl }, () => {}, end.signal)
    await vi.waitFor(async () => expect(isWhole(await copy.state())).toBe(true), 2 * patience)
    end.abort()
    await pulling
    return copy
  }
  // The undisturbed pull gives the two measures for the bad one: the revisions to end with, and
  // the amount received.
  const goodLine = new SlowLine({ rate: 1e8 })
  const expected = await (await pullOver(goodLine, 'good')).revisions()

  const whole = goodLine.received
  const badLine = new SlowLine({ rate: whole })
  // Amounts received at which the line drops: with a whole of 1000, at 300 and at 800.
  const drops = [0.3, 0.8].map((part) => part * whole)
  const dropping = setInterval(() => {
    if (!drops.length || badLine.received < drops[0]!) return
    drops.shift()
    badLine.drop()
  }, 20)
  const copy = await pullOver(badLine, 'bad')
  clearInterval(dropping)
  // If the pull had ended before both drops took place, the other expectations would prove
  // nothing.
  expect(drops).toEqual([])
  expect(await copy.revisions()).toEqual(expected)
  expect(await copy.get('inventory_1')).toHaveProperty('transactions')
  // Both drops together may cost less than one more whole transfer.
  expect(badLine.received).toBeLessThan(2 * whole)
})

it('hears of changes while past sales are still arriving', async () => {
  const { changed } = ShopDatabase.prototype
  const asked = vi.spyOn(ShopDatabase.prototype, 'changed')
  // The rack is created just before the first request for changes goes out, so it must come as a
  // change and cannot be part of the lists copied earlier. Later calls run the real method.
  asked.mockImplementationOnce(async function (this: ShopDatabase, ...words) {
    await createRack('New')
    return changed.apply(this, words)
  })
  const early = new LocalCopy('early')
  const heard: string[] = []
  early.listen((news) => {
    if ('changes' in news && news.changes.some(({ doc }) => 'name' in doc && doc.name === 'New'))
      heard.push('rack')
    if ('isWhole' in news) heard.push(news.isWhole ? 'whole' : 'lists')
  })
  const end = new AbortController()
  const pulling = pull(early, new ShopDatabase(source, end.signal)).catch(() => undefined)
  // The exact order is the point: the rack is heard after the lists are readable and before the
  // past sales are complete.
  await vi.waitFor(() => expect(heard).toEqual(['lists', 'rack', 'whole']), patience)
  end.abort()
  await pulling
})

it('becomes equal to a server that was set back to an older state', async () => {
  const older = mkdtempSync(join(tmpdir(), 'older-'))
  // Closed first, so that the folder is copied while the shop is not writing to it.
  await running.close()
  cpSync(shop.folder, older, { recursive: true })
  await reopen()
  await createRack('Lost')
  // Brings the copy, and the place noted for it on the server, beyond the state saved in `older`.
  await catchUp()
  expect(await copy.range('rack_', 'rack_z')).toContainEqual(expect.objectContaining({ name: 'Lost' }))

  await running.close()
  rmSync(shop.folder, { recursive: true })
  cpSync(older, shop.folder, { recursive: true })
  await reopen()
  await createRack('Cold store')
  // The restored server no longer has the place where the copy stands among its notes, so `pull`
  // compares all revisions and deletes the ids that the server does not list.
  await catchUp()
  expect(await copy.range('rack_', 'rack_z')).not.toContainEqual(expect.objectContaining({ name: 'Lost' }))
  rmSync(older, { recursive: true })
})

it('is told the ids of the documents that are there, and of none that was deleted', async () => {
  const database = new ShopDatabase(source)
  const client = visitor(running)
  await client.logIn('admin')
  await client.call('POST', 'backUpAndRestore/takeBackUp', { reason: 'casual' })
  const { body: backups } = await client.call<string[]>('GET', 'backUpAndRestore/listBackUps')
  await createRack('Gone again')
  // Counted while the rack made after the backup is still there; restoring takes it away, so fewer
  // ids must be listed afterwards.
  const { size } = await database.revisions()
  await client.call('POST', 'backUpAndRestore/restoreBackUp', {
    reason: 'casual',
    restoreLocation: backups[0],
  })

  const ids: string[] = []
  for await (const docs of database.fieldsIn({ from: '', to: '\uffff' }, ['_id']))
    ids.push(...docs.map(({ _id }) => _id))
  expect(ids.length).toBeLessThan(size)
  // Both sides are sorted the same way, as the revisions come in the order of changes and not of
  // ids.
  expect(ids.toSorted()).toEqual([...(await database.revisions()).keys()].sort())
})
