import vue from '@vitejs/plugin-vue'
import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'

/** Node.js 25 and newer have a `localStorage` of their own, which hides that of the tested page. */
const withoutNodeStorage = '--no-experimental-webstorage'

export default defineConfig({
  // Relative, because the same build is served by a shop server, opened by a phone shell and by a desktop shell.
  base: './',
  plugins: [vue()],
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  define: { global: 'globalThis' },
  build: {
    target: 'es2022',
    chunkSizeWarningLimit: 5000,
    // Whole from the start: a screen must open also when the server that the page came from is away.
    cssCodeSplit: false,
    rolldownOptions: { output: { codeSplitting: false } },
  },
  server: { host: '127.0.0.1', port: 5173 },
  preview: { host: '127.0.0.1' },
  test: {
    include: ['src/**/*.test.ts', 'server/**/*.test.ts'],
    environment: 'happy-dom',
    // Fixtures name days: they must be the same everywhere.
    env: { TZ: 'UTC' },
    execArgv: process.allowedNodeEnvironmentFlags.has(withoutNodeStorage) ? [withoutNodeStorage] : [],
    // A machine with other work to do is no reason to fail.
    testTimeout: 180_000,
    hookTimeout: 180_000,
    setupFiles: ['src/testing/setup.ts'],
  },
})
