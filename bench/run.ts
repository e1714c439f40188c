import { mkdtempSync, rmSync } from 'node:fs'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { parseArgs } from 'node:util'
import { chromium, type BrowserContext, type Page } from 'playwright-core'
import { build, preview, type InlineConfig } from 'vite'
import type { ServerConfig } from '@/api/serverRecords'
import { fillShop } from '../server/fill'
import { startShop, type RunningShop } from '../server/shop'
import appConfig from '../vite.config'
import { measureItemsScreen } from './items'
import type { bench as Bench } from './page'

declare const bench: typeof Bench

const { values } = parseArgs({
  options: {
    items: { type: 'string', default: '20000' },
    customers: { type: 'string', default: '5000' },
    sales: { type: 'string', default: '50000' },
    rounds: { type: 'string', default: '5' },
  },
})
const size = { items: +values.items, customers: +values.customers, sales: +values.sales }

const pageFolder = fileURLToPath(new URL('.', import.meta.url))
const folder = mkdtempSync(join(tmpdir(), 'bench-'))

/** The page is built as the app is, but alone. */
async function servePage() {
  const { plugins, resolve, define } = appConfig as InlineConfig
  const outDir = join(folder, 'page')
  const config: InlineConfig = {
    configFile: false,
    root: pageFolder,
    logLevel: 'error',
    plugins,
    resolve,
    define,
    build: { outDir, target: 'es2022' },
    preview: { host: '127.0.0.1', port: 0 },
  }
  await build(config)
  const server = await preview(config)
  const { port } = server.httpServer.address() as AddressInfo
  return { url: `http://127.0.0.1:${port}`, close: () => server.close() }
}

async function configOf(shopUrl: string): Promise<ServerConfig> {
  const reply = await fetch(`${shopUrl}/core/kassaroRestApis?appName=pharmacy`)
  const { serverConfig } = (await reply.json()) as { serverConfig: ServerConfig }
  return { ...serverConfig, appName: 'pharmacy', serverIp: '127.0.0.1', port: new URL(shopUrl).port }
}

async function megabytes(page: Page): Promise<number> {
  const session = await page.context().newCDPSession(page)
  await session.send('HeapProfiler.collectGarbage')
  const { usedSize } = await session.send('Runtime.getHeapUsage')
  return usedSize / 1e6
}

const median = (numbers: number[]) => numbers.toSorted((a, b) => a - b)[Math.floor(numbers.length / 2)]!
const seconds = (milliseconds: number) => `${(milliseconds / 1000).toFixed(2)} s`
const thousandths = (milliseconds: number) => `${milliseconds.toFixed(milliseconds < 1 ? 4 : 1)} ms`

async function main(): Promise<void> {
  console.log(`Filling a shop: ${size.items} items, ${size.customers} customers, ${size.sales} sales …`)
  await fillShop(join(folder, 'shop'), size)
  const shop = await startShop({ dataFolder: join(folder, 'shop'), port: 0, databasePort: 0 })
  const page = await servePage()
  const browser = await chromium.launchPersistentContext(join(folder, 'profile'), {
    executablePath: process.env.CHROMIUM,
    args: [
      '--disable-quic',
      '--disable-background-networking',
      '--disable-component-update',
      '--disable-sync',
    ],
  })
  try {
    await measure(await browser.newPage(), page.url, await configOf(shop.url))
    await measureItems(browser, shop)
  } finally {
    await browser.close()
    await page.close()
    await shop.close()
  }
}

async function measure(page: Page, url: string, config: ServerConfig): Promise<void> {
  page.on('pageerror', (error) => console.error(error))
  const open = async (storesOfEachKind: number) => {
    await page.goto(url)
    return page.evaluate(([config, stores]) => bench.open(config, stores), [
      config,
      storesOfEachKind,
    ] as const)
  }
  const readBare = async () => {
    await page.goto(url)
    return page.evaluate((config) => bench.readBare(config), config)
  }

  const firstPull = await open(1)
  console.log(
    `First pull, until ${firstPull.documents} documents are in collections: ${seconds(firstPull.time)}`,
  )

  const rest = await page.evaluate(() => bench.waitUntilWhole())
  console.log(`First pull, whole: ${seconds(firstPull.time + rest)}`)

  const measured: Record<string, number[]> = {}
  const note = (what: string, time: number) => (measured[what] ??= []).push(time)
  for (let round = 0; round < +values.rounds; round++) {
    const bare = await readBare()
    note(`One bare read of the local copy (${bare.documents} documents)`, bare.whole)
    note('One bare read of those that the collections hold', bare.held)
    note('Restart, until the collections are complete', (await open(1)).time)
    if (!round) console.log(`Memory of the page after a restart: ${(await megabytes(page)).toFixed(0)} MB`)
    const { sales, month, credit } = await page.evaluate(() => bench.query())
    note(`The ${sales} sales of the last 30 days`, month)
    note('The open credit of a customer', credit)
    note('Restart with three times as many stores', (await open(3)).time)
  }
  for (const [what, times] of Object.entries(measured)) console.log(`${what}: ${seconds(median(times))}`)

  await open(1)
  const { items, scan, few, many } = await page.evaluate(() => bench.items())
  console.log(`A scanned code among ${items} items: ${thousandths(scan)}`)
  console.log(`One more item beside 100: ${thousandths(few)}, beside ${items}: ${thousandths(many)}`)
}

async function measureItems(browser: BrowserContext, shop: RunningShop): Promise<void> {
  const measured: Record<string, number[]> = {}
  const note = (what: string, time: number) => (measured[what] ??= []).push(time)
  await measureItemsScreen(browser, shop, +values.rounds, note)
  for (const [what, times] of Object.entries(measured))
    console.log(`${what}: ${thousandths(median(times))}, at most ${thousandths(Math.max(...times))}`)
}

try {
  await main()
} finally {
  rmSync(folder, { recursive: true, force: true })
}
