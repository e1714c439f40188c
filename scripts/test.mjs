// npm test: the whole check, on a machine with nothing but Node.js.
import { findChromium } from './chromium.mjs'
import { build, install, root, run } from './prepare.mjs'

process.chdir(root)
install()
process.env.CHROMIUM = findChromium()

const tool = (path, ...words) => run(process.execPath, `node_modules/${path}`, ...words)
tool('vue-tsc/bin/vue-tsc.js', '--noEmit')
tool('vitest/vitest.mjs', 'run')
build()
tool('vitest/vitest.mjs', 'run', '--config', 'e2e/vitest.config.ts')
