// npm run bench [-- --items 20000 --customers 5000 --sales 50000 --rounds 5]: how fast a till has its documents and finds its items.
import { findChromium } from './chromium.mjs'
import { build, install, root } from './prepare.mjs'

process.chdir(root)
install()
build()
process.env.CHROMIUM = findChromium()
const { register } = await import('tsx/esm/api')
register()
await import('../bench/run.ts')
