import vue from '@vitejs/plugin-vue'
import { fileURLToPath } from 'node:url'
import type { Plugin } from 'vite'
import { defineConfig } from 'vitest/config'

/** Faults of the local databases' package through which a till loses documents, each with its remedy. */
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

export default defineConfig({
  // Relative, because the same build is served by a shop server, opened by a phone shell and by a desktop shell.
  base: './',
  plugins: [vue(), mendDatabases],
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  define: { global: 'globalThis' },
  build: {
    target: 'es2022',
    chunkSizeWarningLimit: 5000,
    // Whole from the start: a screen must open also when the server that the page came from is away.
    cssCodeSplit: false,
    rolldownOptions: { output: { codeSplitting: false } },
  },
  optimizeDeps: { rolldownOptions: { plugins: [mendDatabases] } },
  server: { host: '127.0.0.1', port: 5173 },
  preview: { host: '127.0.0.1' },
  test: {
    include: ['src/**/*.test.ts', 'server/**/*.test.ts'],
    environment: 'happy-dom',
    setupFiles: ['src/testing/setup.ts'],
  },
})
