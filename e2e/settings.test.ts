import type { Browser } from 'playwright-core'
import { afterAll, beforeAll, it } from 'vitest'
import { openTestShop, type TestShop } from '../server/testing'
import { newDevice, openBrowser, openTill } from './till'

let browser: Browser
let shop: TestShop

beforeAll(async () => {
  ;[browser, shop] = await Promise.all([openBrowser(), openTestShop()])
})
afterAll(() => Promise.all([browser.close(), shop.close()]))

it('shows a category made at one till on another that has the list open', async () => {
  const [owner, cashier] = await Promise.all(
    [1, 2].map(async () => {
      const till = await openTill(await newDevice(browser), shop)
      await till.getByText('Item Management').click()
      await till.getByText('Change Categories Settings').click()
      return till
    }),
  )
  await cashier!.getByText('Details', { exact: true }).click()
  await owner!.getByLabel('Category name').fill('Eye drops')
  await owner!.getByRole('button', { name: 'Submit' }).click()
  await cashier!.getByRole('option', { name: 'Eye drops' }).waitFor({ state: 'attached' })
})
