/*
 * Builds the page, opens a filled shop and prints a table of times, at full speed and with the
 * processor slowed down. The shop of one year comes first, because its times are kept and those of
 * an older shop are told as multiples of them. The pulls start from an empty profile and leave a
 * filled one behind, with which the measurements of the domains go on.
 */
import { rmSync } from 'node:fs'
import { availableParallelism, loadavg } from 'node:os'
import { fileURLToPath } from 'node:url'
import { parseArgs } from 'node:util'
import { build, type InlineConfig } from 'vite'
import appConfig from '../vite.config'
import { badLine, sellOverBadLine } from './badLine'
import { Browser } from './browser'
import { openFilledShop } from './filledShop'
import { measureServer } from './server'
import type { Limits } from './till'

const { values } = parseArgs({
  options: {
    only: { type: 'string' },
    rounds: { type: 'string', default: '5' },
    items: { type: 'string', default: '20000' },
    customers: { type: 'string', default: '5000' },
    sales: { type: 'string', default: '50000' },
    purchases: { type: 'string', default: '2500' },
    years: { type: 'string', default: '1' },
  },
})
const size = {
  items: +values.items,
  customers: +values.customers,
  sales: +values.sales,
  purchases: +values.purchases,
  years: 1,
}
const years = +values.years
const rounds = +values.rounds
/**
 * With --only=items,sales just these two are measured. The names 'server' and 'line' choose steps
 * of measureShop, and 'databases' chooses the pulls as well as the domain of that name.
 */
const isWanted = (domain: string) => !values.only || values.only.split(',').includes(domain)

const folder = 'data/bench'
const profile = `${folder}/profile`
/** As slow as a cheap phone. */
const slowed = 6
const nameWidth = 84

/** The app as it is built, with the measurements beside it. */
async function buildPage(): Promise<void> {
  // Only these three parts of the app's configuration are taken over; configFile: false keeps Vite
  // from loading one by itself.
  const { plugins, resolve, define } = appConfig as InlineConfig
  const outDir = fileURLToPath(new URL(`../${folder}/page`, import.meta.url))
  await build({
    configFile: false,
    root: fileURLToPath(new URL('.', import.meta.url)),
    base: './',
    logLevel: 'error',
    plugins,
    resolve,
    define,
    build: { outDir, emptyOutDir: true, target: 'es2022', chunkSizeWarningLimit: 5000 },
  })
}

/**
 * Of an even count it takes the upper of the two in the middle: 1, 2, 3, 4 give 3. At least one
 * number is needed.
 */
const median = (numbers: number[]) => numbers.toSorted((a, b) => a - b)[Math.floor(numbers.length / 2)]!

function text(milliseconds: number): string {
  // Examples: 1234 gives '1.23 s', 123.4 gives '123 ms', 12.34 gives '12.3 ms' and 0.1234 gives
  // '0.123 ms'.
  if (milliseconds >= 1000) return `${(milliseconds / 1000).toFixed(2)} s`
  return `${milliseconds.toFixed(milliseconds < 1 ? 3 : milliseconds < 20 ? 1 : 0)} ms`
}

/** In a shop of one year: whatever follows the number of past sales shows when there are more. */
const ofOneYear = new Map<string, number>()

function verdictOn(time: number | undefined, limit: number | undefined): string {
  if (time === undefined || limit === undefined) return ''
  return `${time > limit ? 'MORE THAN' : 'at most'} ${text(limit)}`
}

function tell(name: string, fast: number, slow: number | undefined, limits: Limits): void {
  // Without a limit of its own the phone gets six times that of the PC, 600 ms for 100. A limit of
  // 0 stays 0, and a missing one stays missing.
  const { limit, phoneLimit = limit && limit * slowed } = limits
  const before = ofOneYear.get(name)
  // The first time told under a name stays the measure for it, so names must differ across all
  // domains.
  ofOneYear.set(name, before ?? fast)
  const atMost = [verdictOn(fast, limit), verdictOn(slow, phoneLimit)].filter(Boolean).join('; ')
  // In the second shop the factor takes the place of the limits: 150 ms after 100 ms reads '×
  // 1.5'.
  const verdict = before === undefined ? atMost && `  (${atMost})` : `  × ${(fast / before).toFixed(1)}`
  console.log(
    `${name.padEnd(nameWidth)}${text(fast).padStart(9)}${(slow === undefined ? '' : text(slow)).padStart(10)}${verdict}`,
  )
}

/** What a quick PC took with nothing else to do, and a third on top: a loss is seen, and so is a slower machine. */
const pulls: [string, Limits][] = [
  ['First pull, until the till can be used', { limit: 3200, phoneLimit: 7900 }],
  ['First pull, until the last sale is there', { limit: 6900, phoneLimit: 8500 }],
  ['Restart, until all lists are complete', { limit: 550, phoneLimit: 3900 }],
  ['Restart, from the login until the first scan is on the bill', { limit: 700 }],
]

/** A device that has never seen the shop, and then the same after a restart. */
async function pull(address: string, rate: number): Promise<number[]> {
  rmSync(profile, { recursive: true, force: true })
  const browser = await Browser.open(profile)
  await browser.slowDown(rate)
  await browser.load(address)
  const usable = await browser.call('timeUntilUsable')
  const whole = await browser.call('timeUntilWhole')
  const restarts: number[] = []
  const firstScans: number[] = []
  for (let round = 0; round < rounds; round++) {
    // Loading the address again in the same browser is the restart: the script begins anew, while
    // the local copy remains.
    await browser.load(address)
    restarts.push(await browser.call('timeUntilUsable'))
    // The code is fetched before the next load, so that choosing it is not part of the time until
    // the first scan.
    const code = await browser.call('plainCode')
    await browser.load(address)
    firstScans.push(await browser.call('timeUntilFirstScan', code))
    // Empties the bill, so that the next round does not start with this sale.
    await browser.call('cancelSale')
  }
  await browser.close()
  return [usable, whole, median(restarts), median(firstScans)]
}

async function measureBadLine(address: string): Promise<void> {
  const [name, limit] = badLine
  const onPhone = await sellOverBadLine(address, profile, slowed)
  // The phone gets the same limit here, where tell would otherwise allow it six times as much.
  tell(name, await sellOverBadLine(address, profile, 1), onPhone, { limit, phoneLimit: limit })
}

async function measurePulls(address: string): Promise<void> {
  const slow = await pull(address, slowed)
  const fast = await pull(address, 1)
  pulls.forEach(([name, limits], index) => tell(name, fast[index]!, slow[index]!, limits))
}

async function measureDomains(address: string): Promise<void> {
  const browser = await Browser.open(profile)
  await browser.load(address)
  // The profile may hold a full copy, an old one or none, so the measurements wait until all sales
  // have arrived.
  await browser.call('timeUntilWhole')
  await browser.call('logIn')
  const measure = async (domain: string, name: string, rate: number) => {
    // The rate holds until it is set again, so each series sets its own before the first round.
    await browser.slowDown(rate)
    const times: number[] = []
    for (let round = 0; round < rounds; round++) times.push(await browser.call('run', domain, name))
    return median(times)
  }
  // What remains of an entry besides domain and name are its limits, which go to tell as they are.
  for (const { domain, name, ...limits } of (await browser.call('list')).filter(({ domain }) =>
    isWanted(domain),
  ))
    tell(name, await measure(domain, name, 1), await measure(domain, name, slowed), limits)
  await browser.call('cancelSale')
  await browser.close()
}

async function measureShop(folder: string, years: number): Promise<void> {
  // The years handed in replace the 1 in size, and openFilledShop compares the whole size with its
  // note before it takes an earlier shop.
  const shop = await openFilledShop(folder, { ...size, years })
  try {
    console.log(
      `\n${`After ${years} year${years > 1 ? 's' : ''}`.padEnd(nameWidth)}${'PC'.padStart(9)}${'phone'.padStart(10)}`,
    )
    if (isWanted('server'))
      await measureServer(shop, (name, time, limit) => tell(name, time, undefined, { limit }))
    if (isWanted('line')) await measureBadLine(shop.pageUrl)
    if (isWanted('databases')) await measurePulls(shop.pageUrl)
    await measureDomains(shop.pageUrl)
  } finally {
    // Closes the shop after a failed measurement too.
    await shop.close()
  }
}

await buildPage()
// This is the mean load of the last minute, so the build just done counts in it. On Windows it is
// always 0, and the warning never comes.
if (loadavg()[0]! > availableParallelism())
  console.log('Others keep this machine busy: all times are too long.')
await measureShop(`${folder}/shop`, 1)
if (years > 1) await measureShop(`${folder}/older`, years)
// Ends the process even if something still keeps the event loop busy.
process.exit()
