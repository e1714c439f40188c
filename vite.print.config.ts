import { readdirSync } from 'node:fs'
import { defineConfig, mergeConfig } from 'vite'
import app from './vite.config.ts'

/** The pages that the desktop shell prints: small ones of their own beside the app. */
export default defineConfig(
  mergeConfig(app, {
    publicDir: false,
    build: {
      emptyOutDir: false,
      cssCodeSplit: true,
      rolldownOptions: {
        input: readdirSync('resourcesTemplates').map((page) => `resourcesTemplates/${page}`),
        output: { codeSplitting: true },
      },
    },
  }),
)
