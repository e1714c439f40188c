/*
 * Drives a browser through the ways in which a device finds, loses and regains its shop: logins,
 * restarted servers, several tabs, and storage that is cleared, forbidden or full. The browser,
 * one shop and one client served from elsewhere start once and are shared, while each test takes a
 * device of its own, so that no login or stored copy passes from one test to the next. Tests that
 * stop a server or need another kind of shop open their own shop and close it at the end. New
 * categories stay in the shared shop, which is why later tests compare counts with one taken on
 * the spot.
 */
import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { startShop, type RunningShop } from '../server/shop'
import { openTestShop, visitor, type TestShop } from '../server/testing'
import { homeTitle, logIn, newDevice, openBrowser, openTill, serveClientElsewhere, typeLogin } from './till'

let browser: Browser
let shop: TestShop
let client: Awaited<ReturnType<typeof serveClientElsewhere>>

beforeAll(async () => {
  ;[browser, shop, client] = await Promise.all([openBrowser(), openTestShop(), serveClientElsewhere()])
})
afterAll(() => Promise.all([browser.close(), shop.close(), client.close()]))

/**
 * The whole text has to match, not a part of it. It resolves once the text is visible and throws
 * after the timeout, so that it serves as an assertion without `expect`.
 */
const seen = (page: Page, text: string) => page.getByText(text, { exact: true }).waitFor()
/**
 * Reads at once and does not wait: before the home screen is drawn, the list is empty. Call it
 * after `logIn`, or poll it.
 */
const modules = (page: Page) => page.locator('.module').allInnerTexts()

/**
 * Hands back a locator, not a list of elements. Each `count()` on it looks at the page anew, so
 * that the tests can watch the same list become empty and fill again.
 */
async function openCategories(page: Page) {
  await page.getByText('Item Management').click()
  await page.getByRole('button', { name: 'Change Categories Settings' }).click()
  await page.getByText('Details', { exact: true }).click()
  return page.getByRole('option')
}

/** The same shop again after a stop, at the same address and with its data. */
const reopen = ({ url, dbUrl, folder }: TestShop): Promise<RunningShop> =>
  startShop({
    dataFolder: folder,
    port: Number(new URL(url).port),
    databasePort: Number(new URL(dbUrl).port),
  })

it('finds its shop by the page address, logs in and offers what the rights allow', async () => {
  const device = await newDevice(browser)
  const page = await device.newPage()
  await page.goto(shop.pageUrl)

  await typeLogin(page, 'admin', 'wrong')
  await seen(page, 'Wrong user name or password')
  // The message has to be closed before the right login can be typed.
  await page.getByRole('button', { name: 'Close' }).click()
  await logIn(page)
  expect(await modules(page)).toEqual(
    expect.arrayContaining(['Sales', 'Doctors', 'Employees', 'Store Config']),
  )

  await page.getByRole('button', { name: 'Logout' }).click()
  await page.getByRole('heading', { name: 'LOGIN' }).waitFor()
  await page.goBack()
  // Nothing appears that could be waited for when the back button rightly does nothing. Without
  // this pause, the count of 0 could be taken before the page had reacted at all.
  await page.waitForTimeout(300)
  expect(await page.getByText(homeTitle).count(), 'the back button after logout').toBe(0)

  await logIn(page, 'ravi')
  // That Sales is there comes first: an empty list would also pass the check that Employees is
  // missing.
  expect(await modules(page)).toContain('Sales')
  expect(await modules(page)).not.toContain('Employees')

  await page.reload()
  await logIn(page)
  await device.close()
})

it('returns to the login screen when a restarted server is back, and says when it is away', async () => {
  // A shop of its own, because the shared one must keep running for the other tests.
  const restarting = await openTestShop()
  const device = await newDevice(browser)
  const page = await openTill(device, restarting)

  await restarting.stop()
  await page.getByRole('button', { name: 'Logout' }).click()
  await seen(page, 'Server is not Connected')
  await page.getByRole('button', { name: 'Close' }).click()
  // A count instead of a wait: the home screen has to be there still, not come back later.
  expect(await page.getByText(homeTitle).count(), 'a failed logout keeps the session').toBe(1)

  // The open page knows only the old address, so the server must return on the same ports. Nobody
  // touches the page before the next message: it has to notice the server by itself.
  const again = await reopen(restarting)
  await seen(page, 'The connection was lost. Please log in again')
  await page.getByRole('button', { name: 'My Shops' }).click()
  await page.getByText('CLICK TO CONNECT').click()
  await logIn(page)
  await device.close()
  await again.close()
  await restarting.close()
})

it('loads the build that a restarted server brought', async () => {
  const restarting = await openTestShop()
  const device = await newDevice(browser)
  const page = await openTill(device, restarting)
  await restarting.stop()
  // Makes the same build look like a newer one: the first `/index-` in the page's HTML becomes
  // `/newer-`. It is set only after the till was opened, so that the tab still runs under the old
  // name.
  await device.route(restarting.pageUrl, async (route) => {
    const response = await route.fetch()
    await route.fulfill({ response, body: (await response.text()).replace('/index-', '/newer-') })
  })
  // The server has no file of the new name. A request for `/newer-x.js` is therefore sent on to
  // `/index-x.js`, and the app really starts.
  await device.route('**/newer-*.js', (route) =>
    route.fulfill({
      status: 301,
      headers: { location: route.request().url().replace('/newer-', '/index-') },
    }),
  )
  const again = await reopen(restarting)
  // A script element is never visible, so the wait is for its presence. The test itself does not
  // reload: the name can only come from a page that the app has fetched again.
  await page.locator('script[src*="/newer-"]').waitFor({ state: 'attached' })
  await logIn(page)
  await device.close()
  await again.close()
  await restarting.close()
})

it('reads its copy again when the storage is cleared under the open app', async () => {
  const device = await newDevice(browser)
  const page = await openTill(device, shop)
  const categories = await openCategories(page)
  const all = await categories.count()
  // The storage is cleared from outside, through the browser's debugging protocol, so that the app
  // gets no hint from a button or a call of its own.
  const storage = await device.newCDPSession(page)
  // The second round shows that the app is still prepared after it has recovered once.
  for (const _ of ['first', 'second']) {
    await storage.send('Storage.clearDataForOrigin', { origin: shop.url, storageTypes: 'indexeddb' })
    // The list may be empty for a moment only, so it is looked at every 5 ms; at longer intervals
    // the refilled list could be all that is seen.
    await expect.poll(() => categories.count(), { interval: 5 }).toBe(0)
    await expect.poll(() => categories.count()).toBe(all)
  }
  await device.close()
})

// Each function is sent to the page as text and runs there, so it can use only what the page
// itself knows, nothing from this module.
it.each([
  ['This browser is too old for the app.', () => Reflect.deleteProperty(Array.prototype, 'toSorted')],
  [
    'This browser stores nothing',
    () => {
      // Throws at the call itself instead of reporting through the request's error event, so the
      // app has to catch both ways of failing.
      IDBFactory.prototype.open = () => {
        throw new DOMException('Not allowed here', 'SecurityError')
      }
    },
  ],
])('says what it lacks: "%s"', async (text, takeAway) => {
  const device = await newDevice(browser)
  // Has to be in place before the page is opened: it runs ahead of the app's own scripts, which
  // then meet a browser that lacks the feature from the start.
  await device.addInitScript(takeAway)
  const page = await device.newPage()
  await page.goto(shop.pageUrl)
  await page.getByText(text).waitFor()
  await device.close()
})

it('keeps two tabs of a device in step, also when the one that asks the server closes', async () => {
  const device = await newDevice(browser)
  const first = await openTill(device, shop)
  const second = await openTill(device, shop)
  await openCategories(second)

  // A caller without a page, which hides the shared `client` inside this test. What it creates can
  // reach the tab only by way of the server.
  const client = visitor(shop)
  await client.logIn('admin')
  // The second tab is neither reloaded nor clicked, so the option must arrive by itself. Being in
  // the document is enough, even when it is not visible.
  const isSeen = async (name: string) => {
    await client.call('POST', 'globalConfigs/createCategory', { name })
    await second.getByRole('option', { name }).waitFor({ state: 'attached' })
  }
  await isSeen('Eye drops')
  // From here on, the second tab has to get its changes without the first one.
  await first.close()
  await isSeen('Bandages')
  await device.close()
})

it('lets nobody go on in a tab beside which somebody else has logged in', async () => {
  const device = await newDevice(browser)
  // The two are opened one after the other, as the second `await` starts only when the first is
  // done. The second login by the same employee must leave the first tab alone.
  const [first, sameEmployee] = [await openTill(device, shop), await openTill(device, shop)]
  expect(await first.getByText(homeTitle).count(), 'after the same login').toBe(1)
  // The login of another employee, by contrast, must end both older tabs.
  await openTill(device, shop, 'ravi')
  for (const page of [first, sameEmployee])
    await seen(page, 'Somebody else has logged in with this browser. Please log in again')
  await device.close()
})

it('fills every tab of a device anew after one has cleared the storage, any number of times', async () => {
  const device = await newDevice(browser)
  const [clearing, other] = [await openTill(device, shop), await openTill(device, shop)]
  const categories = await openCategories(other)
  const all = await categories.count()
  // A browser hardly draws a tab that is covered by another.
  await clearing.bringToFront()
  for (const _ of ['first', 'second']) {
    await clearing.getByText('Store Config').click()
    await clearing.getByRole('button', { name: 'About' }).click()
    await clearing.getByRole('button', { name: 'clear Local Storage' }).click()
    // Two messages come one after the other, and each needs its own OK before the app goes on.
    for (const text of ['After DB-RESET', 'NOW']) {
      await clearing.getByText(`Please Restart The Application ${text}`).waitFor()
      await clearing.getByRole('button', { name: 'OK' }).click()
    }
    // The clearing tab has to come back to the home screen without a new login.
    await clearing.getByRole('heading', { name: homeTitle }).waitFor()
    await expect.poll(() => categories.count()).toBe(all)
  }
  await device.close()
})

it('says when the shop does not fit on the device, and goes on when there is room', async () => {
  const device = await newDevice(browser)
  const page = await device.newPage()
  const { origin } = new URL(shop.pageUrl)
  const storage = await device.newCDPSession(page)
  // Set before the page is opened, so that the very first copy of the shop's data meets the limit
  // of 20,000 bytes.
  await storage.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: 20_000 })
  await page.goto(shop.pageUrl)
  await page.getByRole('heading', { name: 'Storage is full' }).waitFor()
  // Without `quotaSize` the override is lifted. That has to happen before OK is pressed, or the
  // app would run into the same limit again.
  await storage.send('Storage.overrideQuotaForOrigin', { origin })
  await page.getByRole('button', { name: 'OK' }).click()
  await logIn(page)
  // Also passes when the notice has already gone, so a quick load does no harm.
  await page.getByText("Loading the shop's data").waitFor({ state: 'hidden' })
  await device.close()
})

it('remembers a shop that was typed in, shows it without its server, and can leave it again', async () => {
  const away = await openTestShop()
  const device = await newDevice(browser)
  // A phone build asks the app type's own port; this shop stands on another one.
  await device.addInitScript(`globalThis.APPCONFIG = { PORT: { pharmacy: ${new URL(away.url).port} } }`)
  const page = await device.newPage()
  // This page comes from the client's own server, not from the shop, so its address does not tell
  // the app where the shop is.
  await page.goto(client.url)
  await page.getByRole('button', { name: 'Enter server ip' }).click()
  await page.getByPlaceholder('Enter Ip Address').fill('127.0.0.1')
  await page.getByRole('button', { name: 'Submit' }).click()
  await logIn(page)
  // Remembering a shop takes the device a moment.
  await page.waitForTimeout(1000)

  await page.reload()
  await seen(page, 'STATUS: Live')
  // The server keeps running, but this device no longer reaches it. The entry was live a moment
  // ago, so only the failed attempt to connect can turn it into an offline view.
  await device.route(`${away.url}/**`, (route) => route.abort())
  await page.getByText('CLICK TO CONNECT').click()
  await seen(page, 'CLICK FOR OFFLINE VIEW')
  await device.unroute(`${away.url}/**`)
  await page.reload()
  await page.getByText('CLICK TO CONNECT').click()
  await logIn(page)

  // Now the server itself is gone, and what follows has to come from the device, also after a
  // reload.
  await away.stop()
  await page.getByRole('button', { name: 'My Shops' }).click()
  await page.getByText('CLICK FOR OFFLINE VIEW').click()
  await page.getByRole('heading', { name: homeTitle }).waitFor()
  await page.reload()
  await page.getByText('CLICK FOR OFFLINE VIEW').click()
  await page.getByRole('heading', { name: homeTitle }).waitFor()
  // With the shop open offline, a logout leads back to the list although no server answers. After
  // a lost connection, as tested above, it keeps the session instead.
  await page.getByRole('button', { name: 'Logout' }).click()
  await page.getByRole('heading', { name: 'My Shops' }).waitFor()
  await page.getByText('CLICK FOR OFFLINE VIEW').click()
  await page.getByRole('heading', { name: homeTitle }).waitFor()
  await device.close()
  await away.close()
})

it('lists a shop that answers on the network of a phone', async () => {
  const device = await newDevice(browser)
  const port = new URL(shop.url).port
  // Stands in for the phone's shell: on wifi, with an address in 127.0.0.x, among whose neighbours
  // the app is to find the shop. It is a string because the port has to be written into it.
  await device.addInitScript(`
    globalThis.APPCONFIG = { PORT: { pharmacy: ${port} } }
    globalThis.phoneShell = {
      ready: Promise.resolve(),
      connectionType: () => 'wifi',
      onBackButton: () => {},
      ipAddress: async () => '127.0.0.77',
    }`)
  // A handful of loopback addresses is network enough.
  await device.route(/licence\/pingtestApi/, (route) =>
    /\/\/127\.0\.0\.[1-4]:/.test(route.request().url()) ? route.continue() : route.abort(),
  )
  const page = await device.newPage()
  await page.goto(client.url)
  await page.getByText('CLICK TO CONNECT').click()
  await logIn(page)
  await device.close()
})

it('shows several kinds of shop in the cloud, one after the other', async () => {
  const shops = await Promise.all([
    openTestShop({ appType: 'retail' }),
    openTestShop({ appType: 'restaurant' }),
  ])
  const [retail, restaurant] = shops.map(({ url }) => Number(new URL(url).port))
  const build = {
    appName: 'cloud',
    appRunLocation: 'cloud',
    runEnvironment: 'cloud',
    server: '127.0.0.1',
    PORT: { retail, restaurant },
    demoLogin: { userName: 'admin', password: 'admin123' },
  }
  const device = await newDevice(browser)
  await device.addInitScript(`globalThis.APPCONFIG = ${JSON.stringify(build)}`)
  const page = await device.newPage()
  await page.goto(client.url)
  // Retail comes twice, so that the way back to a kind already visited is tested too, not just the
  // first change.
  for (const [kind, module] of [
    ['Retail', 'Sales'],
    ['Restaurant', 'TakeAway'],
    ['Retail', 'Sales'],
  ] as const) {
    await page.getByLabel(kind).click()
    await page.getByText('Credentials for Demo Login').waitFor()
    await logIn(page)
    // Polled, since the modules of the chosen kind may appear only after the login has returned.
    await expect.poll(() => modules(page)).toContain(module)
    await page.getByRole('button', { name: 'Logout' }).click()
  }
  await device.close()
  await Promise.all(shops.map((shop) => shop.close()))
})

it('offers a desktop terminal the shops that its terminal server knows, as what they are', async () => {
  const restaurant = await openTestShop({ appType: 'restaurant' })
  const device = await newDevice(browser)
  const terminal = {
    isTerminal: true,
    runEnvironment: 'desktopShell',
    terminalServer: 'http://terminal.example',
  }
  await device.addInitScript(`globalThis.APPCONFIG = ${JSON.stringify(terminal)}`)
  const { hostname, port } = new URL(restaurant.url)
  const entry = { txt: { serverip: hostname, apptype: 'restaurant' }, port: Number(port), isLocalHost: false }
  // The request goes to another origin with credentials, for which a browser accepts no `*` but
  // only the exact origin. An origin ends without a slash, so the last character of the address is
  // cut off.
  const headers = {
    'Access-Control-Allow-Origin': client.url.slice(0, -1),
    'Access-Control-Allow-Credentials': 'true',
  }
  // No such server exists: the list of shops is answered here, and whatever else is asked of it
  // fails.
  await device.route('http://terminal.example/**', (route) =>
    route.request().url().includes('getKassaroServers')
      ? route.fulfill({ json: { serverList: [entry] }, headers })
      : route.abort(),
  )
  const page = await device.newPage()
  await page.goto(client.url)
  await page.getByText('CLICK TO CONNECT').click()
  await logIn(page)
  await expect.poll(() => modules(page)).toContain('TakeAway')
  await device.close()
  await restaurant.close()
})
