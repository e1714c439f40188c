/*
 * Keeps notes in a local PouchDB database that exchanges changes with a server's. Reading, writing
 * and following touch the local copy only; opening pulls from the server once, and `sync` starts
 * the lasting exchange both ways.
 */
import httpAdapter from 'pouchdb-adapter-http'
import indexeddbAdapter from 'pouchdb-adapter-indexeddb'
import PouchDB from 'pouchdb-core'
import replication from 'pouchdb-replication'
import type { AppConfig } from '@/platform/APPCONFIG'
import type { Note, NotesStore } from './notesStore'

// The core has neither adapters nor replication, so these must be in place before a database is
// made.
PouchDB.plugin(httpAdapter).plugin(indexeddbAdapter).plugin(replication)

/**
 * Notes that a database server has, too. Built as a file of its own, so it shares types with the app but no state.
 */
export function openSyncedNotes(
  name: string,
  { address, userName: username, password }: NonNullable<AppConfig['notesServer']>,
  log: (error: unknown) => void,
): NotesStore {
  const database = new PouchDB<Omit<Note, '_id' | '_rev'>>(name, { auto_compaction: true })
  const server = new PouchDB(`${address}/${name}`, { auth: { username, password }, auto_compaction: true })
  database.replicate.from(server).on('error', log)
  const feeds: { cancel(): void }[] = []

  return {
    async follow(handle) {
      // `since: 0` reports the stored notes first, and `live` keeps the feed open for later
      // changes.
      const changes = database.changes({ live: true, include_docs: true, since: 0 })
      feeds.push(changes.on('change', ({ id, deleted, doc }) => handle({ id, deleted, doc: doc! })))
      changes.on('error', log)
    },
    async put(note) {
      // A note not found gets no `_rev` and is created; otherwise the stored revision replaces the
      // caller's, so an older copy overwrites without a conflict.
      const before = await database.get(note._id).catch(() => undefined)
      return (await database.put({ ...note, _rev: before?._rev })).rev
    },
    async remove(id) {
      await database.remove(await database.get(id))
    },
    sync() {
      const running = database.sync(server, { live: true, retry: true }).on('error', log)
      return () => running.cancel()
    },
    close: () => feeds.forEach((feed) => feed.cancel()),
  }
}
