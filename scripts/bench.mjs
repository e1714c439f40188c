// npm run bench [-- --only items,credit --rounds 5 --sales 50000 --years 10 …]: how long people wait in a large shop.
import { rmSync } from 'node:fs'
import { findChromium } from './chromium.mjs'
import { changed, install, root } from './prepare.mjs'

process.chdir(root)
install()
process.env.CHROMIUM = findChromium()
const folder = 'data/bench'
if (changed(`${folder}/shop/filled.json`) < changed('server/seed', 'server/books', 'server/fill.ts'))
  rmSync(folder, { recursive: true, force: true })
// Known before the shop server's code is loaded.
process.env.SHOP_CLIENT = `${root}${folder}/page`
const { register } = await import('tsx/esm/api')
register()
await import('../bench/run.ts')
