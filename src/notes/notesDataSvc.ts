import { applyChange, createLiveCollection, type CollectionItem } from '@/databases/liveCollection'
import PouchDB from '@/databases/pouchDB'
import { APPCONFIG } from '@/platform/APPCONFIG'
import { loggerSvc } from '@/logging/loggerSvc'

interface NoteContent {
  title: string
  completed: boolean
  type: string
}

export type Note = PouchDB.Core.ExistingDocument<NoteContent>

/** The copy on the database server of this machine; only installations that name one have it. */
function openRemote(name: string): PouchDB.Database | undefined {
  if (!APPCONFIG.notesServer) return undefined
  const { address, userName: username, password } = APPCONFIG.notesServer
  return new PouchDB(`${address}/${name}`, { auth: { username, password }, auto_compaction: true })
}

/** A live list of the notes in one local database. Its writes happen one after the other. */
export function notesDataSvc(userDB: string, collectionName: string) {
  const notes = createLiveCollection<Note>()
  const database = new PouchDB<NoteContent>(userDB, { auto_compaction: true })
  const remote = openRemote(userDB)
  let sync: PouchDB.Replication.Sync<{}> | undefined
  let lastWrite: Promise<unknown> = Promise.resolve()

  const write = (work: () => Promise<unknown>) => (lastWrite = lastWrite.then(work).catch(loggerSvc.error))

  const feed = database
    .changes({ live: true, include_docs: true, since: 0 })
    .on('change', ({ id, deleted, doc }) => {
      if (deleted || doc?.type === collectionName) applyChange({ id, deleted, doc: doc! }, notes)
    })
    .on('error', loggerSvc.error)
  if (remote) database.replicate.from(remote).on('error', loggerSvc.error)

  function $syncOff(): void {
    sync?.cancel()
    sync = undefined
  }

  return {
    ...notes,
    $db: database,

    /** The item learns its `_id` and `_rev`; the list takes the note from the database. */
    $add: (item: Omit<NoteContent, 'type'>) =>
      write(async () => {
        const { id: _id, rev: _rev } = await database.post({ ...item, type: collectionName })
        Object.assign(item, { _id, _rev })
      }),

    $remove: ({ _id }: Note) => write(async () => database.remove(await database.get(_id))),

    $update({ $index, ...note }: CollectionItem<Note>) {
      return write(async () => database.put({ ...note, _rev: (await database.get(note._id))._rev }))
    },

    hasRemote: !!remote,

    $syncOn() {
      if (remote) sync ??= database.sync(remote, { live: true, retry: true }).on('error', loggerSvc.error)
      return sync
    },

    $syncOff,

    $close() {
      feed.cancel()
      $syncOff()
    },
  }
}
