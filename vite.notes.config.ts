import { defineConfig, mergeConfig, type Plugin } from 'vite'
import app from './vite.config.ts'

/** Faults of the databases' package through which notes are lost, each with its remedy. */
const databaseFaults = [
  // Every browser tab counted changes by itself: with two of them open, feeds passed over changes for good.
  [
    'fetchExistingDocs(txn, docs);',
    `txn.objectStore(META_LOCAL_STORE).get(META_LOCAL_STORE).onsuccess = ({ target }) => {
        Object.assign(metadata, target.result);
        fetchExistingDocs(txn, docs);
      };`,
  ],
  // A document stood in no index when the first record in it needed no rewriting, nor did such a record itself.
  ['return needsRewrite(data[key]);', 'if (needsRewrite(data[key])) return true;'],
  ['clone[safeKey] = rewrite(data[key]);', 'clone[safeKey] = rewrite(data[key]) || data[key];'],
] as const

const mendDatabases: Plugin = {
  name: 'mend-databases',
  transform(code, id) {
    if (!id.includes('/pouchdb-adapter-indexeddb/')) return undefined
    return databaseFaults.reduce((mended, [fault, remedy]) => {
      if (!mended.includes(fault))
        this.error(`Another version of the package: is this still to mend? ${fault}`)
      return mended.replace(fault, remedy)
    }, code)
  },
}

/** What only installations load that share the staff's notes with a database server. */
export default defineConfig(
  mergeConfig(app, {
    publicDir: false,
    plugins: [mendDatabases],
    build: {
      emptyOutDir: false,
      rolldownOptions: {
        input: 'src/notes/syncedNotes.ts',
        preserveEntrySignatures: 'strict',
        output: { entryFileNames: '[name].js' },
      },
    },
  }),
)
