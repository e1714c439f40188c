import type { StoredDocument } from '@/documents/storedDocument'
import type { DocumentChange } from '@/databases/documentFeed'
import { LocalCopy } from '@/databases/localCopy'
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

/** Notes that stay on this device. */
export function openNotesStore(name: string): NotesStore {
  const copy = new LocalCopy(name)
  return {
    async follow(handle) {
      await takeOver<Note>(name, (notes) => copy.write(notes))
      copy.listen((news) => 'changes' in news && (news.changes as DocumentChange<Note>[]).forEach(handle))
      for (const doc of await copy.range<Note>('', '\uffff')) handle({ id: doc._id, doc })
    },
    async put(note) {
      const before = await copy.get<Note>(note._id)
      const _rev = `${Number.parseInt(before?._rev ?? '0') + 1}-${Math.random().toString(36).slice(2)}`
      await copy.write([{ ...note, _rev }])
      return _rev
    },
    remove: (_id) => copy.write([{ _id, _deleted: true }]),
    close: () => void copy.close(),
  }
}
