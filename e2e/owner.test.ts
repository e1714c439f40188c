/*
 * Checks that an owner whose phone cannot reach the shop server still sees the day's sales and a
 * payments report. A sale is made by direct calls to the server, then a phone logs in to the shop
 * while it is reachable. After that its requests to the server and the database are aborted, and
 * the page is loaded again for the offline view. The client comes from an address of its own, so
 * it still loads when the shop is cut off.
 */
import type { Browser } from 'playwright-core'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openTestShop, visitor, type TestShop } from '../server/testing'
import { chooseToday, homeTitle, logIn, newDevice, openBrowser, serveClientElsewhere } from './till'

let browser: Browser
let shop: TestShop
let client: Awaited<ReturnType<typeof serveClientElsewhere>>

beforeAll(async () => {
  ;[browser, shop, client] = await Promise.all([
    openBrowser(),
    openTestShop({ brokerPort: 0 }),
    serveClientElsewhere(),
  ])
})
afterAll(() => Promise.all([browser.close(), shop.close(), client.close()]))

it("shows the owner the shop's day and a report, out of reach of the shop server", async () => {
  const till = visitor(shop)
  await till.logIn('admin')
  await till.call('POST', 'sales/additemRestApi', { item: 2 })
  // This one cash sale of 59 is the source of the figures below: Rs 59.00 on the home view and the
  // single row of the report.
  await till.call('POST', 'sales/quickSaleRestApi', { payment_type: 'Cash', amount_tendered: 59 })

  const device = await newDevice(browser, { ignoreHTTPSErrors: true })
  const endpoint = new URL(shop.brokerUrl!).host
  await device.addInitScript(`
    globalThis.APPCONFIG = {
      PORT: { pharmacy: ${new URL(shop.url).port} },
      deviceConnectOptions: { endpoint: '${endpoint}', accessKey: 'KEY', secretKey: 'secret' },
    }
    globalThis.phoneShell = {
      ready: Promise.resolve(),
      connectionType: () => 'cellular',
      onBackButton: () => {},
    }`)
  const page = await device.newPage()
  await page.goto(client.url)
  await page.getByRole('button', { name: 'Enter server ip' }).click()
  await page.getByPlaceholder('Enter Ip Address').fill('127.0.0.1')
  await page.getByRole('button', { name: 'Submit' }).click()
  await logIn(page)
  // Remembering a shop takes the device a moment.
  await page.waitForTimeout(1000)

  // The routes are set only now because the login above needs the server. The broker's address is
  // not among them.
  for (const url of [shop.url, shop.dbUrl]) await device.route(`${url}/**`, (route) => route.abort())
  await page.reload()
  await page.getByText('CLICK FOR OFFLINE VIEW').click()
  await page.getByRole('heading', { name: homeTitle }).waitFor()
  await page.getByRole('button', { name: 'Items', exact: true }).click()

  const choose = async (entry: string) => {
    await page.getByRole('button', { name: 'Menu' }).click()
    await page.getByRole('dialog').getByRole('button', { name: entry }).click()
  }
  await choose('iotHome')
  await page.getByText('Rs 59.00').filter({ visible: true }).first().waitFor()

  await choose('iotReports')
  await page.getByRole('button', { name: 'Summary Reports' }).click()
  await page.getByRole('button', { name: 'iPayments' }).click()
  await chooseToday(page)
  await page.getByRole('button', { name: 'Submit' }).click()
  await page.getByRole('heading', { name: 'Payments Summary Report' }).waitFor()
  // Comparing the whole list also checks that there is one row and no other: Cash, 1 payment,
  // 59.00.
  expect(await page.locator('tbody tr').allInnerTexts()).toEqual([expect.stringMatching(/Cash\s+1\s+59\.00/)])
  await device.close()
})
