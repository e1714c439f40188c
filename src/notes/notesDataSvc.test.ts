/*
 * Runs the notes service against a fake IndexedDB, over the device store or, where
 * `APPCONFIG.notesServer` is set, over the PouchDB store. The service fills its list from the
 * store's change feed, so the tests await a write and then poll with `show` until the list agrees.
 * Services made through `openNotes` are gathered in `opened` and closed after each test.
 */
import 'fake-indexeddb/auto'
import { afterEach, expect, it, vi } from 'vitest'
import { APPCONFIG } from '@/platform/APPCONFIG'
import { notesDataSvc } from './notesDataSvc'
import { openNotesStore } from './notesStore'
import { openSyncedNotes } from './syncedNotes'

type Notes = ReturnType<typeof notesDataSvc>

const opened: Notes[] = []
/**
 * Gives each unnamed service a database of its own; a test passes a name where two openings must
 * meet in the same data.
 */
let databases = 0

function openNotes(name = `notes${++databases}`): Notes {
  const notes = notesDataSvc(name, 'all_notes_data')
  opened.push(notes)
  return notes
}

// `splice(0)` empties the array while handing over its services, so the next test starts with
// none.
afterEach(() => {
  for (const notes of opened.splice(0)) notes.$close()
  delete APPCONFIG.notesServer
})

const titles = ({ collection }: Notes) => collection.map(({ $index, title }) => `${$index} ${title}`)
const show = (notes: Notes, expected: string[]) => vi.waitFor(() => expect(titles(notes)).toEqual(expected))

const notesServer = { address: 'server', userName: 'admin', password: 'secret' }

it.each([
  ['on this device', undefined],
  ['shared with a server', notesServer],
])('follows what is added, changed and removed %s, and leaves other documents out', async (_, server) => {
  // Must come before `openNotes`, because the service picks its store from this setting as it is
  // made.
  APPCONFIG.notesServer = server
  const notes = openNotes()
  await (await notes.$db).put({ _id: 'x', title: 'of another list', completed: false, type: 'other' })
  for (const title of ['Order gloves', 'Call the dentist', 'Clean the fridge'])
    await notes.$add({ title, completed: false })
  await show(notes, ['0 Order gloves', '1 Call the dentist', '2 Clean the fridge'])
  await notes.$remove(notes.collection[0]!)
  await show(notes, ['0 Call the dentist', '1 Clean the fridge'])
  await notes.$update({ ...notes.collection[0]!, title: 'Call the doctor' })
  await show(notes, ['0 Call the doctor', '1 Clean the fridge'])
})

it('keeps every one of several changes made at once', async () => {
  const notes = openNotes('device')
  await notes.$add({ title: 'Order gloves', completed: false })
  await show(notes, ['0 Order gloves'])
  const note = notes.collection[0]!
  // Both copies carry the `_rev` of the first write. The store counts on from the stored revision
  // instead, so 1 becomes 2 and then 3, and the last change, `completed: false`, stays.
  await Promise.all([true, false].map((completed) => notes.$update({ ...note, completed })))
  const stored = vi.fn()
  await openNotesStore('device').follow(stored)
  // `$index` belongs to the list and is not stored.
  const { $index, ...content } = note
  expect(stored).toHaveBeenCalledWith({
    id: note._id,
    doc: { ...content, _rev: expect.stringMatching(/^3-/) },
  })
})

it('takes over the notes that an earlier version stored', async () => {
  const earlier = openSyncedNotes('earlier', notesServer, () => {})
  await earlier.put({ _id: '1', title: 'Order gloves', completed: false, type: 'all_notes_data' })
  const notes = openNotes('earlier')
  await show(notes, ['0 Order gloves'])
  await notes.$remove(notes.collection[0]!)
  notes.$close()
  // Opened again to show that the removed note does not come back with a second takeover.
  const later = openNotes('earlier')
  await later.$add({ title: 'Call the dentist', completed: false })
  await show(later, ['0 Call the dentist'])
})

it('is in step with the database server while its sync is on', async () => {
  // A database of this device stands in for the server's.
  const server = openSyncedNotes('server/shared', { ...notesServer, address: 'nowhere' }, () => {})
  await server.put({ _id: '1', title: 'From the server', completed: false, type: 'all_notes_data' })
  // With the name `shared`, this address makes `server/shared`, the database opened above.
  APPCONFIG.notesServer = notesServer
  const notes = openNotes('shared')
  await show(notes, ['0 From the server'])
  await notes.$syncOn()
  const onServer = vi.fn()
  await server.follow(onServer)
  await notes.$add({ title: 'From the till', completed: false })
  // One call for the note already there, one for the note that sync brings over.
  await vi.waitFor(() => expect(onServer).toHaveBeenCalledTimes(2))
  notes.$syncOff()
})
