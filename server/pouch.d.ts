/**
 * Types the LevelDB adapter's default export as a PouchDB plugin.
 */
declare module 'pouchdb-adapter-leveldb' {
  const plugin: PouchDB.Plugin
  export default plugin
}
