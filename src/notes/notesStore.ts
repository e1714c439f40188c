import type { StoredDocument } from '@/documents/storedDocument'
import type { DocumentChange } from '@/databases/documentFeed'
import { DeviceDatabase } from '@/databases/deviceDatabase'
import { takeOver } from '@/databases/oldDatabases'

export interface Note extends StoredDocument {
  title: string
  completed: boolean
  /** The list that the note belongs to. */
  type: string
}

export interface NotesStore {
  /** Hands over every stored note, then each change. */
  follow(handle: (change: DocumentChange<Note>) => void): Promise<void>
  /** Stores the note's next revision, and returns it. */
  put(note: Note): Promise<string>
  remove(id: string): Promise<void>
  /** Keeps the notes in step with those of a server, both ways, until the returned function is called. */
  sync?(): () => void
  close(): void
}

/** Notes that stay on this device, and nowhere else: what earlier versions wrote must remain readable. */
export function openNotesStore(name: string): NotesStore {
  const database = new DeviceDatabase(name, 1, (created) => {
    created.createObjectStore('documents', { keyPath: '_id' })
  })
  const tabs = new BroadcastChannel(name)
  let tellOwner = (_change: DocumentChange<Note>) => {}

  function tell(change: DocumentChange<Note>): void {
    tabs.postMessage(change)
    tellOwner(change)
  }

  return {
    async follow(handle) {
      await takeOver<Note>(name, async (notes) => {
        const opened = await database.open()
        await Promise.all(notes.map((note) => opened.put('documents', note)))
      })
      tellOwner = handle
      tabs.onmessage = ({ data }) => handle(data as DocumentChange<Note>)
      const stored = (await (await database.open()).getAll('documents')) as Note[]
      for (const doc of stored) handle({ id: doc._id, doc })
    },
    async put(note) {
      const { store, done } = (await database.open()).transaction('documents', 'readwrite')
      const before = (await store.get(note._id)) as Note | undefined
      const _rev = `${Number.parseInt(before?._rev ?? '0') + 1}-${Math.random().toString(36).slice(2)}`
      const doc = { ...note, _rev }
      await Promise.all([store.put(doc), done])
      tell({ id: note._id, doc })
      return _rev
    },
    async remove(_id) {
      await (await database.open()).delete('documents', _id)
      tell({ id: _id, deleted: true, doc: { _id } as Note })
    },
    close() {
      tabs.close()
      void database.close()
    },
  }
}
