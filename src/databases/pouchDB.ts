import httpAdapter from 'pouchdb-adapter-http'
import indexeddbAdapter from 'pouchdb-adapter-indexeddb'
import PouchDB from 'pouchdb-core'
import replication from 'pouchdb-replication'

/** Local databases stand in the browser's IndexedDB, on phones too. */
export default PouchDB.plugin(httpAdapter).plugin(indexeddbAdapter).plugin(replication)
