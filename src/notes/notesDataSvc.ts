import { applyChange, createLiveCollection, type CollectionItem } from '@/databases/liveCollection'
import { loggerSvc } from '@/logging/loggerSvc'
import { APPCONFIG } from '@/platform/APPCONFIG'
import { openNotesStore, type Note, type NotesStore } from './notesStore'

/** A quarter of the app's size, so it is loaded only where a server is named. */
const loadSyncedNotes = (): Promise<typeof import('./syncedNotes')> =>
  import.meta.env.DEV
    ? import('./syncedNotes')
    : import(/* @vite-ignore */ new URL('syncedNotes.js', document.baseURI).href)

async function openStore(name: string): Promise<NotesStore> {
  const { notesServer } = APPCONFIG
  if (!notesServer) return openNotesStore(name)
  return (await loadSyncedNotes()).openSyncedNotes(name, notesServer, loggerSvc.error)
}

/** Sorts by the time of its making, so that a list keeps its order. */
const newId = () => `${new Date().toISOString()}_${Math.random().toString(36).slice(2)}`

/** A live list of the notes in one local database. Its writes happen one after the other. */
export function notesDataSvc(userDB: string, collectionName: string) {
  const notes = createLiveCollection<Note>()
  const store = openStore(userDB)
  let sync: Promise<(() => void) | undefined> | undefined
  let lastWork = Promise.resolve()

  const queue = (work: (store: NotesStore) => Promise<unknown>): Promise<void> =>
    (lastWork = lastWork.then(async () => void (await work(await store))).catch(loggerSvc.error))

  void queue(({ follow }) =>
    follow((change) => {
      if (change.deleted || change.doc.type === collectionName) applyChange(change, notes)
    }),
  )

  function $syncOff(): void {
    void sync?.then((stop) => stop?.())
    sync = undefined
  }

  return {
    ...notes,
    /** For callers to come: the notes' own database. */
    $db: store,

    /** The item learns its `_id` and `_rev`; the list takes the note from the database. */
    $add: (item: Pick<Note, 'title' | 'completed'>) =>
      queue(async ({ put }) => {
        const note: Note = { ...item, type: collectionName, _id: newId() }
        Object.assign(item, { _id: note._id, _rev: await put(note) })
      }),

    $remove: ({ _id }: Note) => queue(({ remove }) => remove(_id)),

    $update: ({ $index, ...note }: CollectionItem<Note>) => queue(({ put }) => put(note)),

    hasRemote: !!APPCONFIG.notesServer,

    $syncOn: () => (sync ??= store.then((opened) => opened.sync?.())),

    $syncOff,

    $close() {
      $syncOff()
      void store.then((opened) => opened.close())
    },
  }
}
