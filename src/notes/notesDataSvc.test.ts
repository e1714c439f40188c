import '@/testing/localDatabases'
import { afterEach, expect, it, vi } from 'vitest'
import PouchDB from '@/databases/pouchDB'
import { APPCONFIG } from '@/platform/APPCONFIG'
import { notesDataSvc } from './notesDataSvc'

type Notes = ReturnType<typeof notesDataSvc>

const opened: Notes[] = []
let databases = 0

function openNotes(name = `notes${++databases}`): Notes {
  const notes = notesDataSvc(name, 'all_notes_data')
  opened.push(notes)
  return notes
}

afterEach(() => {
  for (const notes of opened.splice(0)) notes.$close()
  delete APPCONFIG.notesServer
})

const titles = ({ collection }: Notes) => collection.map(({ $index, title }) => `${$index} ${title}`)
const show = (notes: Notes, expected: string[]) => vi.waitFor(() => expect(titles(notes)).toEqual(expected))

it('follows what is added, changed and removed, and leaves other documents out', async () => {
  const notes = openNotes()
  await notes.$db.post({ title: 'of another list', completed: false, type: 'other' })
  for (const title of ['Order gloves', 'Call the dentist', 'Clean the fridge'])
    await notes.$add({ title, completed: false })
  await show(notes, ['0 Order gloves', '1 Call the dentist', '2 Clean the fridge'])
  await notes.$remove(notes.collection[0]!)
  await show(notes, ['0 Call the dentist', '1 Clean the fridge'])
  await notes.$update({ ...notes.collection[0]!, title: 'Call the doctor' })
  await show(notes, ['0 Call the doctor', '1 Clean the fridge'])
  expect(await notes.$db.get(notes.collection[0]!._id)).not.toHaveProperty('$index')
})

it('keeps every one of several changes made at once', async () => {
  const notes = openNotes()
  await notes.$add({ title: 'Order gloves', completed: false })
  await show(notes, ['0 Order gloves'])
  const note = notes.collection[0]!
  await Promise.all([true, false].map((completed) => notes.$update({ ...note, completed })))
  expect(await notes.$db.get(note._id)).toMatchObject({ completed: false, _rev: /^3-/ })
})

it('is in step with the database server while its sync is on', async () => {
  APPCONFIG.notesServer = { address: 'server', userName: 'admin', password: 'secret' }
  const server = new PouchDB('server/shared')
  await server.post({ title: 'From the server', completed: false, type: 'all_notes_data' })
  const notes = openNotes('shared')
  await show(notes, ['0 From the server'])
  notes.$syncOn()
  await notes.$add({ title: 'From the till', completed: false })
  await vi.waitFor(async () => expect((await server.info()).doc_count).toBe(2))
  notes.$syncOff()
})
