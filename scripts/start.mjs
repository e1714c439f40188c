// npm start [-- <app type>] [-- --fresh]: everything that a machine with nothing but Node.js needs to open the shop.
import { build, install, root } from './prepare.mjs'

process.chdir(root)
install()
build()
const { register } = await import('tsx/esm/api')
register()
await import('../server/main.ts')
