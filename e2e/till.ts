import type { AddressInfo } from 'node:net'
import {
  chromium,
  type Browser,
  type BrowserContext,
  type BrowserContextOptions,
  type Page,
} from 'playwright-core'
import { preview } from 'vite'
import type { demoLogins } from '../server/seed'
import type { RunningShop } from '../server/shop'

const flags = [
  '--disable-quic',
  '--no-first-run',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-sync',
]

export const openBrowser = (): Promise<Browser> =>
  chromium.launch({ executablePath: process.env.CHROMIUM, args: flags })

/** A device of its own, with its own local copies. An exception that nobody caught fails the test that sees it. */
export async function newDevice(browser: Browser, options?: BrowserContextOptions): Promise<BrowserContext> {
  const device = await browser.newContext({ viewport: { width: 412, height: 780 }, ...options })
  device.setDefaultTimeout(45_000)
  device.on('weberror', (error) => {
    throw error.error()
  })
  return device
}

/** The client's build at an address that belongs to no shop server, as in a phone's shell. */
export async function serveClientElsewhere() {
  const server = await preview({ preview: { port: 0 }, logLevel: 'error' })
  const { port } = server.httpServer.address() as AddressInfo
  return { url: `http://127.0.0.1:${port}/`, close: () => server.close() }
}

export async function typeLogin(page: Page, name: string, password: string): Promise<void> {
  await page.getByLabel('Username:').fill(name)
  await page.getByLabel('Password:').fill(password)
  await page.getByRole('button', { name: 'Login', exact: true }).click()
}

export const homeTitle = 'Kassaro POS Solutions'

export async function logIn(page: Page, name: keyof typeof demoLogins = 'admin'): Promise<void> {
  await typeLogin(page, name, `${name}123`)
  await page.getByRole('heading', { name: homeTitle }).waitFor()
}

/** A till at the shop's own address, logged in. */
export async function openTill(device: BrowserContext, shop: RunningShop, name?: keyof typeof demoLogins) {
  const page = await device.newPage()
  // Listened for from the start: on a busy machine the first frame comes before the page has loaded.
  const firstFrame = page.waitForEvent('websocket').then((channel) => channel.waitForEvent('framereceived'))
  await page.goto(shop.pageUrl)
  await firstFrame
  await logIn(page, name)
  return page
}

/** As the period of a report. On the first of a month it goes by the name of the other period with the same days. */
export async function chooseToday(page: Page): Promise<void> {
  const range = page.getByLabel('Select range')
  const today = range.locator('option', { hasText: /^\s*(This Month To )?Today\s*$/ }).first()
  await range.selectOption(await today.getAttribute('value'))
}
