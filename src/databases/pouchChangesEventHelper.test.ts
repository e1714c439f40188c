/*
 * Checks how stores hear of documents, from a write to a local copy up to the reactive collection.
 * The room collection is registered once, when the module loads, and outlives the databases, which
 * are opened afresh before each test. Changes arrive asynchronously, so the tests write first and
 * then wait with eventually until the collection or the recorded calls show the result.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { computed } from 'vue'
import { eventually, openLocalDatabases } from '@/testing/localDatabases'
import type { StoredDocument } from '@/documents/storedDocument'
import type { DocumentChange } from './documentFeed'
import { kassaroPouchSvc } from '@/connection/kassaroPouchSvc'
import { createLiveCollection, documentOf, type CollectionItem } from './liveCollection'
import { pouchChangesEventHelper } from './pouchChangesEventHelper'

interface Room extends StoredDocument {
  status?: number
}

const rooms = createLiveCollection<Room>()
const postProcessing = vi.fn((_id: string, _room: CollectionItem<Room>, _bDeleted: boolean) => {})
const pop = ({ status = 0 }: Room) => status > 1
// The spread copies references only, so the entry fills the same array and index that rooms shows.
pouchChangesEventHelper.initCollection({ allConfigs: { room: { ...rooms, postProcessing, pop } } })

const mainDb = () => kassaroPouchSvc.getThisLocalPouchDB('maindb')!
const ids = () => rooms.collection.map(({ _id }) => _id)

/**
 * A write replaces the whole document, so the stored fields are laid under the new ones. An
 * unknown or deleted id yields no stored fields, and a new document is written.
 */
async function change(id: string, fields: object): Promise<void> {
  await mainDb().write([{ ...(await mainDb().get<object>(id)), ...fields, _id: id }])
}

beforeEach(async () => {
  // The last two ids begin like the type but do not belong to it.
  await openLocalDatabases({
    maindb: [
      { _id: 'room_1' },
      { _id: 'room_2' },
      { _id: 'room_3' },
      { _id: 'roomTrans_1' },
      { _id: 'room' },
    ],
  })
  // Calls made while opening would otherwise count in the test that expects exactly one.
  postProcessing.mockClear()
})

it('holds the stored documents of its type, and those that come later', async () => {
  expect(ids()).toEqual(['room_1', 'room_2', 'room_3'])
  const shownIds = computed(ids)
  const awaited = computed(() => documentOf(rooms, 'room_0')?._id)
  // Reading both values here makes Vue track them, one for a document still missing. Otherwise the
  // checks below would compute them for the first time and prove no update.
  expect([shownIds.value.length, awaited.value]).toEqual([3, undefined])
  await change('room_0', {})
  await eventually(() => expect(shownIds.value).toEqual(['room_1', 'room_2', 'room_3', 'room_0']))
  expect(awaited.value).toBe('room_0')
})

it.each([
  ['a deletion', { _deleted: true }],
  ['the mark of a removed record', { deleted: '1' }],
  ['its own rule', { status: 2 }],
])('drops a document by %s, and the ones behind it move up', async (_, fields) => {
  await change('room_2', fields)
  await eventually(() => expect(ids()).toEqual(['room_1', 'room_3']))
  expect(rooms.collection.map(({ $index }) => $index)).toEqual([0, 1])
  expect(rooms.indexes).toMatchObject({ room_1: 0, room_2: undefined, room_3: 1 })
  expect(postProcessing).toHaveBeenCalledExactlyOnceWith('room_2', expect.anything(), true)

  // Undoes all three causes at once; the room comes back as a newcomer, behind room_3.
  await change('room_2', { _deleted: false, deleted: '0', status: 0 })
  await eventually(() => expect(ids()).toEqual(['room_1', 'room_3', 'room_2']))
})

it('holds nothing but the new documents after another shop was opened', async () => {
  // Held from before the switch: the array has to be emptied and refilled, not replaced, or
  // whoever holds it would keep the old shop's rooms.
  const { collection } = rooms
  const old = mainDb()
  await openLocalDatabases({ maindb: [{ _id: 'room_3', status: 1 }] })
  expect(collection).toEqual([expect.objectContaining({ _id: 'room_3', status: 1, $index: 0 })])
  expect(rooms.indexes).toEqual({ room_3: 0 })
  await expect(old.get('room_1')).rejects.toThrow()
})

it('never lets an older row overwrite a change that came during the first read', async () => {
  const seen: DocumentChange<Room>[] = []
  const db = mainDb()
  // Bound before the spy takes its place, or the mock would call itself.
  const parts = db.parts.bind(db)
  vi.spyOn(db, 'parts').mockImplementation(async function* (from: string, to: string) {
    for await (const rows of parts<any>(from, to)) {
      // The rows in hand are now older than the stored room_1. Its change has to wait until they
      // are delivered, so status 1 comes fourth and last.
      await change('room_1', { status: 1 })
      await eventually(() => expect(rooms.collection[0]!.status).toBe(1))
      yield rows
    }
  })
  pouchChangesEventHelper.listenToPouchDbChangesEvents2<Room>({
    dbSufix: 'maindb',
    docType: 'room',
    handlePouchChangesEvent: (event) => seen.push(event),
    forgetDocuments: () => {},
  })
  await eventually(() => expect(seen).toHaveLength(4))
  expect(seen.map(({ id, doc }) => [id, doc.status])).toEqual([
    ['room_1', undefined],
    ['room_2', undefined],
    ['room_3', undefined],
    ['room_1', 1],
  ])
})

it('reads a type once for all stores that begin to follow it together', async () => {
  const allDocs = vi.spyOn(mainDb(), 'parts')
  const stores = [0, 1, 2].map(() => createLiveCollection())
  // No await separates the registrations, so they all stand before the first rows can arrive.
  for (const store of stores) pouchChangesEventHelper.initCollection({ allConfigs: { roomTrans: store } })
  await eventually(() => expect(stores.map(({ collection }) => collection.length)).toEqual([1, 1, 1]))
  expect(allDocs).toHaveBeenCalledOnce()
})

it('tells employees by the whole of their names, and leaves out what a view leaves out', async () => {
  const employees = createLiveCollection()
  const customers = vi.fn()
  pouchChangesEventHelper.initCollection({
    dbSufix: '_users',
    allConfigs: { 'org.couchdb.user:': employees },
  })
  pouchChangesEventHelper.listenToPouchDbChangesEvents({
    dbSufix: 'maindb',
    view: 'all_customers_data/all_customers_data',
    handlePouchChangesEvent: ({ id }) => customers(id),
    forgetDocuments: () => {},
  })
  await openLocalDatabases({
    _users: [{ _id: 'org.couchdb.user:ravi_k' }],
    maindb: [{ _id: 'customer_tags' }, { _id: 'customer_1' }],
  })
  await kassaroPouchSvc.getThisLocalPouchDB('_users')!.write([{ _id: 'org.couchdb.user:anu_r' }])
  // Written before customer_2, so that a change let through by mistake would stand between the two
  // expected calls.
  await change('customer_tags', { tags: [] })
  await change('customer_2', {})
  await eventually(() => expect(employees.collection).toHaveLength(2))
  await eventually(() => expect(customers.mock.calls).toEqual([['customer_1'], ['customer_2']]))
})
